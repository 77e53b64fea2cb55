/*
 * Looks up the scroll view, endless list or slider on the objects it is given and hangs script
 * functions on it. Where the object, the component or a needed script value is absent, nothing is
 * attached and nothing is logged.
 */
#include "ui/lists/ui_util_scroll_view.h"

#include "engine/scene/scene_object.h"
#include "engine/ui/slider.h"
#include "ui/lists/scroll_view_endless.h"

using engine::SceneObject;

namespace {

ScrollViewEndless* FindEndless(const SceneObject* object) {
    const SceneObject* content = object ? object->Find("ScrollView/Content") : nullptr;
    return content ? content->GetComponent<ScrollViewEndless>() : nullptr;
}

}  // namespace

void UIUtilScrollView::Init(SceneObject* scrollView, const std::string&, int) {
    FindEndless(scrollView);
}

void UIUtilScrollView::AddScrollListener(SceneObject* go, const engine::script::Function& luafunc) {
    auto* scroll = go ? go->GetComponent<engine::ScrollRect>() : nullptr;
    // The function is captured by value, so the listener has its own handle after this call
    // returns.
    if (scroll && luafunc) scroll->onValueChanged.Add([luafunc](const engine::Vec2&) { luafunc.Call(); });
}

void UIUtilScrollView::AddRefreshItem(SceneObject* obj, const engine::script::Function& luafunc) {
    if (ScrollViewEndless* endless = FindEndless(obj)) endless->refreshItem = luafunc;
}

// The item must be a direct child of the object with the endless list, as its local position is
// what the entry is worked out from. Without an item or such a parent the result is 0.
int UIUtilScrollView::GetItemIndex(const engine::RectTransform* item) {
    const SceneObject* content = item ? item->Owner()->Parent() : nullptr;
    const auto* endless = content ? content->GetComponent<ScrollViewEndless>() : nullptr;
    return endless ? endless->GetRealPosition(item->LocalPosition()) : 0;
}

void UIUtilSlider::AddValueChangeEvent(engine::Transform* sliderT, const engine::script::Table& table,
                                       const engine::script::Function& func) {
    auto* slider = sliderT ? sliderT->Owner()->GetComponent<engine::Slider>() : nullptr;
    if (slider && table && func) slider->onValueChanged.Add([table, func](float) { func.Call(table); });
}
