/*
 * Changes how an element is sorted, where an object hangs and which window a button closes.
 * CanvasOrderController notes the element's sorting before its first change, and each public way
 * in goes through RememberOrder for that. UIButtonClose hooks Send to the button once it has
 * started, and Send chooses between the window module and UIManager.
 */
#include "ui/widgets/window_parts.h"

#include "core/log.h"
#include "engine/script/binder.h"
#include "engine/ui/selectable.h"
#include "ui/ui_manager.h"
#include "ui/window/ui_module.h"

// --- CanvasOrderController

engine::Canvas* CanvasOrderController::_Canvas() {
    RememberOrder();
    if (!canvas) canvas = GetComponent<engine::Canvas>();
    if (!canvas) canvas = Owner()->AddComponent<engine::Canvas>();
    return canvas.Get();
}

// A script may ask for another order before the element has started.
void CanvasOrderController::RememberOrder() {
    // Only the first call looks; a later one would take the lifted order for the original.
    if (std::exchange(knowsOrder_, true)) return;
    canvas = GetComponent<engine::Canvas>();
    if (!canvas) return;
    originOverride = canvas->OverridesSorting();
    // Even 0 is stored here, because having a value is what marks that the element had a canvas.
    originalOrder = originOverride ? canvas->SortingOrder() : 0;
    originalLayer = canvas->SortingLayer();
}

void CanvasOrderController::OverMaskOrder(engine::SceneObject& mask) {
    constexpr int above = 15;
    const auto* below = mask.GetComponentInParent<engine::Canvas>(true);
    if (!below) {
        LogMgr::LogAlertFormat("CanvasOrderController: 没有在Mask：{0}中找到canvas组件", mask.name);
        return;
    }
    // A mask drawn at order 20 puts the element at 35, in the mask's layer.
    const int order = below->Drawn()->SortingOrder() + above, layer = below->Drawn()->SortingLayer();
    _Canvas()->SetOverrideSorting(true);
    _Canvas()->SetSortingLayer(layer);
    _Canvas()->SetSortingOrder(order);
}

void CanvasOrderController::TurnOrderBack() {
    RememberOrder();
    // Tests whether an order was noted, not whether it differs from 0.
    if (originalOrder) {
        _Canvas()->SetSortingLayer(originalLayer);
        _Canvas()->SetSortingOrder(*originalOrder);
        _Canvas()->SetOverrideSorting(originOverride);
    } else if (canvas) {
        // There was no canvas at first, so the one added since is taken away again.
        canvas->DestroyNow();
    }
}

// --- Others

void AttachToUICanvas::Enabled() {
    // Without a root the object keeps its parent, but it is switched off all the same.
    if (const engine::RectTransform* root = UIManager::Instance()->CanvasRoot())
        Owner()->SetParent(root->Owner());
    Owner()->SetActive(false);
}

void UIButtonClose::Describe(engine::TypeBuilder<UIButtonClose>& type) {
    type.Fields<&UIButtonClose::mCloseWindowName>();
}

void UIButtonClose::Started() {
    mStarted = true;
    if (auto* button = GetComponent<engine::Button>()) {
        button->onClick.Add(this, &UIButtonClose::Send);
    } else {
        LOG::logError("Now is not UI Button >" + Owner()->name);
    }
}

void UIButtonClose::Send() {
    // A window made from the template "Shop" under the name "Shop#2" is a copy: its button says
    // "Shop", yet the copy itself has to close.
    const auto* window = Owner()->GetComponentInParent<Corvel::UI::UIController>();
    const bool isInCopy =
        window && window->UITemplateName == mCloseWindowName && window->UIName != mCloseWindowName;
    if (!isInCopy) return Corvel::UI::UIModule::Instance()->CloseWindow(true, mCloseWindowName);
    // A string of its own, so that the name is still there for the second call if the first
    // destroys the window.
    const std::string copy = window->UIName;
    UIManager::Instance()->CloseWindow(true, copy, 0);  // it may be none of the pop-ups
    UIManager::Instance()->DismissPrecisely(copy);
}

void BindWindowParts(engine::script::Binder& binder) {
    using T = CanvasOrderController;
    binder.Class<T>().Methods<&T::OverMaskOrder, &T::TurnOrderBack>().Property("_Canvas", &T::_Canvas);
}
