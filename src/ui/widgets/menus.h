#pragma once
// What a player chooses from.

#include "engine/script/handles.h"
#include "engine/ui/event_system.h"
#include "engine/ui/stored_listener.h"

namespace engine {
class Button;
class Canvas;
class Dropdown;
}  // namespace engine

// Opens a menu of texts below the button on its object, from the child "Template" with its "Viewport/Content/Item",
// which both stay inactive. A choice, a touch beside it and a second press close it.
class UIMenuView : public engine::Component {
    TARN_TYPE(UIMenuView, engine::Component, "UIMenuView")
  public:
    using UIMenuViewEvent = engine::Event<int>;
    static void Describe(engine::TypeBuilder<UIMenuView>& type);

    std::vector<std::string> DataList;
    UIMenuViewEvent
        onSubClick;  // with the number of the item, from 0; a template stores listeners under this name
    void SetDataList(std::vector<std::string> dataList) { DataList = std::move(dataList); }
    void CreateMenu();
    void Hide();
    bool IsShown() const { return isShow; }
    // Covers the canvas behind the menu and takes the touch that closes it.
    virtual engine::SceneObject* CreateBlocker(engine::Canvas& rootCanvas);

    void Created() override;
    void Disabled() override { Hide(); }

  private:
    void AddItem(engine::SceneObject& content, int index);
    void Choose(int index);

    std::vector<engine::StoredListener> storedSubClicks_;
    engine::Ref<engine::Button> thisBtn;
    engine::Ref<engine::SceneObject> TemplateView, item;
    engine::Ref<engine::SceneObject> InsView, myBlocker;
    bool isShow = false;
};

// Tells a script what was chosen in the drop-down on its object.
class DropDownScripts : public engine::Component {
    TARN_TYPE(DropDownScripts, engine::Component, "DropDownScripts")
  public:
    void RegisterValueChange(const engine::script::Table& table, const engine::script::Function& func);

  private:
    engine::Ref<engine::Dropdown> dp;
};

// Puts the caret of the input field on its object behind the text when the field is chosen.
class UIInputSelect : public engine::Component, public engine::UiEventHandler {
    TARN_TYPE(UIInputSelect, engine::Component, "UIInputSelect")
  public:
    UIInputSelect() : UiEventHandler({engine::UiEventKind::Select}) {}
    void HandleEvent(engine::UiEventKind kind, engine::UiEvent& event) override;

  private:
    engine::Routine MoveCaret();
};
