/*
 * Opens a menu copied from a template, links a drop-down to a script and moves an input field's
 * caret. In UIMenuView, Created finds the template and listens to the button, CreateMenu builds
 * the copy with a row for each entry of DataList, and a click on a row goes through Choose to the
 * listeners and then to Hide. `isShow` makes CreateMenu a switch: called while the menu is open,
 * it closes it.
 */
#include "ui/widgets/menus.h"

#include "core/log.h"
#include "engine/scene/template.h"
#include "engine/script/binder.h"
#include "engine/ui/canvas.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/image.h"
#include "engine/ui/input_field.h"

using engine::Canvas;
using engine::SceneObject;

namespace {

// In front of everything else in its window.
Canvas& AddCanvas(SceneObject& object, int layer, int order) {
    auto* canvas = object.GetComponent<Canvas>();
    if (!canvas) canvas = object.AddComponent<Canvas>();
    canvas->SetOverrideSorting(true);
    canvas->SetSortingLayer(layer);
    canvas->SetSortingOrder(order);
    // The raycaster lets the graphics on this canvas receive clicks.
    if (!object.GetComponent<engine::GraphicRaycaster>()) object.AddComponent<engine::GraphicRaycaster>();
    return *canvas;
}

}  // namespace

// --- UIMenuView

void UIMenuView::Describe(engine::TypeBuilder<UIMenuView>& type) {
    // The stored field "onSubClick" fills storedSubClicks_, while scripts get the event of that
    // name from BindMenus. Choose calls both.
    type.Fields<&UIMenuView::DataList>().Field("onSubClick", &UIMenuView::storedSubClicks_,
                                               engine::fieldReadOnly);
}

void UIMenuView::Created() {
    thisBtn = GetComponent<engine::Button>();
    TemplateView = Owner()->Find("Template");
    item = Owner()->Find("Template/Viewport/Content/Item");
    if (!TemplateView || !item) {
        LogMgr::LogError("Menu script missing child !");
    } else if (thisBtn) {
        thisBtn->onClick.Add(this, &UIMenuView::CreateMenu);
    }
}

void UIMenuView::CreateMenu() {
    constexpr int order = 30000;
    if (isShow) {
        Hide();
        return;
    }
    if (!TemplateView || !item) return;
    // Checked before anything is created, because AddItem uses the row's button without a check.
    if (!item->GetComponent<engine::Button>()) {
        LogMgr::LogError("Menu script: sub item must has a component named \"Button\"!");
        return;
    }
    if (DataList.empty()) {
        LogMgr::LogError("Menu script doesn't have any data!");
        return;
    }
    InsView = engine::Instantiate(*TemplateView, Owner());
    InsView->name = "Menu";
    InsView->SetActive(true);
    AddCanvas(*InsView, 0, order);
    if (!InsView->GetComponent<engine::CanvasGroup>()) InsView->AddComponent<engine::CanvasGroup>();
    SceneObject* content = InsView->Find("Viewport/Content");
    for (int i = 0; i < static_cast<int>(DataList.size()); ++i) AddItem(*content, i);
    isShow = true;
    Canvas* canvas = engine::CanvasOf(Owner());
    // The blocker comes last, since it takes its layer and order from the canvas added to InsView
    // above. Without a canvas around the owner there is no blocker, and the menu closes by a
    // choice or another call.
    if (canvas) myBlocker = CreateBlocker(*canvas->GetRoot());
}

void UIMenuView::AddItem(SceneObject& content, int index) {
    // Rows are copied from the original template, not from the copy in InsView, and switched on
    // once filled, so the template's item can be inactive.
    SceneObject* row = engine::Instantiate(*item, &content);
    row->GetTransform()->SetLocalScale(engine::Vec3(1));
    const SceneObject* label = row->FindDeep("Item Label");
    if (auto* text = label ? label->GetComponent<engine::Text>() : nullptr)
        text->SetText(DataList[static_cast<size_t>(index)]);
    // The index is captured by value, so each row reports its own position in DataList.
    row->GetComponent<engine::Button>()->onClick.Add(this, [this, index] { Choose(index); });
    row->SetActive(true);
}

void UIMenuView::Choose(int index) {
    // A listener may destroy this menu. `self` shows afterwards whether it still exists, and the
    // local copy of the stored clicks can be called without touching the member.
    const engine::Ref<UIMenuView> self = this;
    const auto stored = storedSubClicks_;
    onSubClick(index);
    engine::CallStored(stored, index);
    if (self) Hide();
}

SceneObject* UIMenuView::CreateBlocker(Canvas& rootCanvas) {
    SceneObject* blocker = SceneObject::Create("Blocker", rootCanvas.Owner());
    blocker->SetLayer(rootCanvas.Owner()->Layer());
    blocker->AddComponent<engine::RectTransform>()->FillParent();
    const auto* menu = InsView ? InsView->GetComponent<Canvas>() : nullptr;
    if (!menu && InsView) menu = InsView->AddComponent<Canvas>();
    // One below the menu and on the same layer: with the menu at 30000 the blocker gets 29999, so
    // it catches clicks beside the menu but not those on it.
    AddCanvas(*blocker, menu ? menu->SortingLayer() : 0, menu ? menu->SortingOrder() - 1 : 0);
    // Fully transparent, yet it gives the button a graphic to be hit.
    blocker->AddComponent<engine::Image>()->SetColor({0, 0, 0, 0});
    blocker->AddComponent<engine::Button>()->onClick.Add(this, &UIMenuView::Hide);
    return blocker;
}

// May be called with no menu open, as both objects are checked. Clearing them keeps a second call
// from destroying them again.
void UIMenuView::Hide() {
    isShow = false;
    if (myBlocker) myBlocker->Destroy();
    if (InsView) InsView->Destroy();
    myBlocker = InsView = nullptr;
}

// --- DropDownScripts

void DropDownScripts::RegisterValueChange(const engine::script::Table& table,
                                          const engine::script::Function& func) {
    dp = GetComponent<engine::Dropdown>();
    if (!dp) {
        engine::LogError("{0} has no drop-down to listen to", DisplayText());
        return;
    }
    // The listener is added to those already there, so a second registration doesn't replace the
    // first.
    dp->onValueChanged.Add(this, [table, func](int index) {
        if (table) func.Call(table, index);
    });
}

// --- UIInputSelect

void UIInputSelect::HandleEvent(engine::UiEventKind, engine::UiEvent&) {
    // Whatever the kind of event, the caret moves one frame later, through the routine.
    StartRoutine(MoveCaret());
}

engine::Routine UIInputSelect::MoveCaret() {
    co_await engine::NextFrame{};  // the field places its caret itself when it is chosen
    if (auto* field = GetComponent<engine::InputField>()) field->MoveTextEnd();
}

void BindMenus(engine::script::Binder& binder) {
    using T = UIMenuView;
    binder.Class<T>().Methods<&T::SetDataList, &T::CreateMenu, &T::Hide>().Fields<&T::onSubClick>();
    binder.Class<DropDownScripts>().Methods<&DropDownScripts::RegisterValueChange>().TakesNil();
}
