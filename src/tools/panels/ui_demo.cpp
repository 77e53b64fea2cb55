/*
 * Tries out windows and texts: a demo window that swaps a button's picture and runs through some
 * captions, a chat that stacks bubbles, two listeners for tapped links, and a label that logs each
 * change of its text. They share no state. The link listeners are connected just between Enabled
 * and Disabled.
 */
#include "tools/panels/ui_demo.h"

#include <algorithm>

#include "core/debuger.h"
#include "core/log.h"
#include "engine/base/time.h"
#include "engine/scene/template.h"

// --- ZUIDemoHome

void ZUIDemoHome::OnInit() {
    UIController::OnInit();
    // The pairs hold the addresses of the fields, so the loop fills Button1 to Button3 themselves.
    for (auto [button, name] :
         {std::pair(&Button1, "Button1"), {&Button2, "Button2"}, {&Button3, "Button3"}}) {
        *button = GetControl<engine::Button>(name);
        Corvel::Debuger::Assert(button->Get());
    }
    HomeLabel = GetControl<engine::Text>("HomeText");
    TipLabel = GetControl<engine::Text>("Tip");
    for (auto [button, picture] :
         {std::pair(Button1, "UI/Textures/button_yellow.png"), {Button2, "UI/Textures/button_red.png"}}) {
        if (button) button->onClick.Add({this, [this, picture] { ReplaceButton3(picture); }});
    }
}

void ZUIDemoHome::ReplaceButton3(const std::string& path) {
    const auto put = [this](bool isOk, const std::shared_ptr<engine::Texture>& texture) {
        auto* image = Button3 ? Button3->GetComponent<engine::Image>() : nullptr;
        if (isOk && image) image->SetSprite(engine::Sprite::Create(texture));
    };
    // The new load starts before the former loader is released, and button3_loader keeps just the
    // latest.
    const auto previous = std::exchange(button3_loader, Corvel::TextureLoader::Load(path, {this, put}));
    if (previous) previous->Release();
}

void ZUIDemoHome::OnOpen(const Arguments& args) {
    UIController::OnOpen(args);
    StartRoutine(DemoUIAnimate());
}

engine::Routine ZUIDemoHome::DemoUIAnimate() {
    for (const char* text :
         {"Change UI Label...... 1", "Change UI Label...... 2", "Change UI Label...... 3", "Corvel Demo!"}) {
        // One second before each text, so the last of the four shows about four seconds after
        // opening. The label is checked after each wait, as it may have gone by then.
        co_await engine::WaitSeconds{1};
        if (HomeLabel) HomeLabel->SetText(text);
    }
}

void ZUIDemoHome::OnUninit() {
    if (const auto loader = std::exchange(button3_loader, nullptr)) loader->Release();
    UIController::OnUninit();
}

// --- ChatTest

void ChatTest::Describe(engine::TypeBuilder<ChatTest>& type) {
    using C = ChatTest;
    type.Fields<&C::_PreChatItem, &C::_ChatParent, &C::_ViewContent, &C::_InputText, &C::_ChatTextSize,
                &C::_ViewHight>();
    engine::MayBeStored<ChatTest, &ChatTest::OnClickSend>();
}

void ChatTest::OnClickSend() {
    const std::string text = _InputText ? _InputText->GetText() : "";
    if (text.empty() || !_PreChatItem || !_ChatParent) return;
    engine::SceneObject* item = engine::Instantiate(*_PreChatItem, _ChatParent.Get());
    item->SetActive(true);
    const engine::SceneObject* label = item->Find("Text");
    const engine::SceneObject* background = item->Find("BG");
    auto* shown = label ? label->GetComponent<RichLinkText>() : nullptr;
    if (!shown || !background) return;
    shown->SetText(text);
    // Measured after SetText, as both sizes depend on the text.
    const float width = shown->PreferredWidth(), height = shown->PreferredHeight();
    // A text 200 wide and 20 high gets a bubble of 200.3 by 26; one 500 wide and 60 high gets 330
    // by 60.8.
    const engine::Vec2 bubble(width < _ChatTextSize.x ? width + 0.3f : _ChatTextSize.x,
                              height > _ChatTextSize.y ? height + 0.8f : _ChatTextSize.y);
    engine::RectOf(background)->SetSizeDelta(bubble);
    engine::RectOf(item)->SetAnchoredPosition({0, _ViewHight});
    // Leaves a gap of 20: after a first bubble 26 high the next one goes to -46, and the content
    // becomes 46 high.
    _ViewHight -= 20 + bubble.y;
    if (_ViewContent) _ViewContent->SetSizeDelta({_ViewContent->SizeDelta().x, -_ViewHight});
}

// --- Links

void ClickTest::Enabled() {
    if (_text) _text->onHrefClick.Add(this, &ClickTest::FindHref);
}

void ClickTest::Disabled() {
    if (_text) _text->onHrefClick.Remove(this, &ClickTest::FindHref);
}

void ClickTest::FindHref(const std::string& hrefName) {
    // Of two links with the same name the first one counts. A name that isn't in the list gives
    // the number of links, so 3 where the places are 0 to 2.
    const auto& links = _text->Hrefs();
    OnHrefClick(hrefName, static_cast<int>(std::ranges::find(links, hrefName, &RichLinkText::HrefInfo::name) -
                                           links.begin()));
}

void ClickTest::OnHrefClick(const std::string& hrefName, int id) {
    engine::Log("点击了 {0}  id:{1}", hrefName, id);
}

void RichTestHref::Enabled() {
    if (textPic) textPic->onHrefClick.Add(this, &RichTestHref::OnHrefClick);
}

void RichTestHref::Disabled() {
    if (textPic) textPic->onHrefClick.Remove(this, &RichTestHref::OnHrefClick);
}

void RichTestHref::OnHrefClick(const std::string& hrefName) {
    LogMgr::Log("点击了 " + hrefName);
}

// --- YellowText

void YellowText::SetText(std::string_view text) {
    // The yellow is markup for the log line alone; the text goes to the base class unchanged.
    engine::LogWarning("{0} {1} <color=yellow>设置文本</color> {2}", engine::Time::Real(), Owner()->name,
                       text);
    engine::Text::SetText(text);
}
