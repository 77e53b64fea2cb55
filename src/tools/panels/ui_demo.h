#pragma once
// For trying out windows and their texts: a demo window ("DemoHome"), chat bubbles, links, and a label that tells who
// changes it.

#include "engine/ui/input_field.h"
#include "resources/loaders/sprite_loader.h"
#include "ui/text/rich_link_text.h"
#include "ui/window/ui_controller.h"

class ZUIDemoHome : public Corvel::UI::UIController {
    TARN_TYPE(ZUIDemoHome, Corvel::UI::UIController, "ZUIDemoHome")
  public:
    void OnInit() override;
    void OnOpen(const Arguments& args) override;
    void OnUninit() override;
    void ReplaceButton3(const std::string& path);  // the picture of it

  private:
    engine::Routine DemoUIAnimate();

    engine::Ref<engine::Button> Button1, Button2, Button3;
    engine::Ref<engine::Text> HomeLabel, TipLabel;
    std::shared_ptr<Corvel::TextureLoader> button3_loader;
};

// Puts what was typed into a bubble below the one before.
class ChatTest : public engine::Component {
    TARN_TYPE(ChatTest, engine::Component, "ChatTest")
  public:
    static void Describe(engine::TypeBuilder<ChatTest>& type);
    engine::Ref<engine::SceneObject> _PreChatItem;  // the pattern: a "Text" and the "BG" behind it
    engine::Ref<engine::SceneObject> _ChatParent;
    engine::Ref<engine::RectTransform> _ViewContent;  // grows with the bubbles
    engine::Ref<engine::InputField> _InputText;
    engine::Vec2 _ChatTextSize{330, 26};  // the widest and the lowest bubble
    float _ViewHight = 0;                 // where the next one goes, downwards from 0

    void OnClickSend();
};

// Both tell which link of the text beside them was tapped, the first one also its place among them.
class ClickTest : public engine::Component {
    TARN_TYPE(ClickTest, engine::Component, "ClickTest")
  public:
    void Created() override { _text = GetComponent<RichLinkText>(); }
    void Enabled() override;
    void Disabled() override;
    void OnHrefClick(const std::string& hrefName, int id);

  private:
    void FindHref(const std::string& hrefName);
    engine::Ref<RichLinkText> _text;
};

class RichTestHref : public engine::Component {
    TARN_TYPE(RichTestHref, engine::Component, "RichTestHref")
  public:
    void Created() override { textPic = GetComponent<RichLinkText>(); }
    void Enabled() override;
    void Disabled() override;
    void OnHrefClick(const std::string& hrefName);

  private:
    engine::Ref<RichLinkText> textPic;
};

class YellowText : public engine::Text {
    TARN_TYPE(YellowText, engine::Text, "YellowText")
  public:
    void SetText(std::string_view text) override;
};
