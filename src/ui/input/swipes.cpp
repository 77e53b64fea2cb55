/*
 * Turns drags into swipes and either tells a script of them or moves a horizontal list.
 * SwipeListener notes where a drag began, and the first OnDrag beyond dragDist sets isRight and
 * calls TriggerEvent, which the two derived classes fill in. CustomDragEvent needs its markers
 * placed by Created before the first swipe, as it measures its way from them.
 */
#include "ui/input/swipes.h"

#include "core/log.h"

using engine::RectTransform;
using engine::Transform;
using engine::Vec3;

void SwipeListener::Describe(engine::TypeBuilder<SwipeListener>& type) {
    type.Fields<&SwipeListener::dragDist>();
}

void SwipeListener::OnBeginDrag(Event& event) {
    dragFlg = true;
    beginPos = event.position;
}

void SwipeListener::OnDrag(Event& event) {
    // The distance counts in both axes, the side comes from x alone. From (100, 50) to (90, 50) it
    // is 10, more than 0.5, and isRight becomes true.
    if (!dragFlg || glm::distance(beginPos, event.position) <= dragDist) return;
    // Cleared before the call, so a drag gives one swipe at most, even if TriggerEvent ignores it.
    dragFlg = false;
    isRight = event.position.x < beginPos.x;
    TriggerEvent();
}

void SwipeListener::OnEndDrag(Event&) {
    dragFlg = false;
    beginPos = {0, 0};
}

void CustomDragSupport::RegisterLuaEvent(engine::script::Table table, engine::script::Function func) {
    eventTable = std::move(table);
    eventFunc = std::move(func);
}

void CustomDragSupport::TriggerEvent() {
    if (eventFunc && eventTable) eventFunc.Call(eventTable, isRight);
}

// --- Pages

void CustomDragEvent::Describe(engine::TypeBuilder<CustomDragEvent>& type) {
    using T = CustomDragEvent;
    type.Fields<&T::scrollRect, &T::cell, &T::cellCountToRoll, &T::duration, &T::rightPos, &T::leftPos>();
}

void CustomDragEvent::Created() {
    if (!scrollRect) {
        LogMgr::LogAlert("scorllRect is nil");
        return;
    }
    const RectTransform* content = scrollRect->content.Get();
    layoutGroup = content ? content->GetComponent<engine::HorizontalLayoutGroup>() : nullptr;
    if (!cell || !layoutGroup) return;
    // Four gaps, however many cells there are: that is what the lists are made for.
    const float width = cell->SizeDelta().x, first = width * 0.5f + layoutGroup->Padding().x;
    // With cells 100 wide, a padding of 10, a spacing of 5 and 5 cells to a page, first is 50 + 10
    // = 60 and last is 400 + 60 + 20 = 480: the middles of the first and the last cell.
    const float last = width * static_cast<float>(cellCountToRoll - 1) + first + layoutGroup->Spacing() * 4;
    if (rightPos) rightPos->SetAnchoredPosition({last, rightPos->AnchoredPosition().y});
    if (leftPos) leftPos->SetAnchoredPosition({first, leftPos->AnchoredPosition().y});
}

void CustomDragEvent::TriggerEvent() {
    // A swipe during the movement is dropped, not kept for later; from and way would otherwise be
    // measured on a list that is still moving.
    if (moving_.IsRunning()) return;
    RectTransform* content = scrollRect ? scrollRect->content.Get() : nullptr;
    if (!content || !rightPos || !leftPos) {
        LogMgr::LogAlertFormat("{0} is nil", !content ? "scorllRect" : !rightPos ? "rightPos" : "leftPos");
        return;
    }
    // The cell at the far end of what is there goes to the marker on this side.
    const Transform* farthest = isRight ? leftPos.Get() : rightPos.Get();
    // The search starts at the marker on this side. If no cell lies beyond it, farthest stays the
    // marker, way is 0 and the list keeps its place. With the left marker at 60 and the last cell
    // at 460, way is -400.
    for (const engine::SceneObject* child : content->Owner()->Children()) {
        // Children that merely fill space must not count as the last cell.
        if (child->name.find("Padding") != std::string::npos) continue;
        const float x = child->GetTransform()->Position().x, best = farthest->Position().x;
        if (isRight ? x > best : x < best) farthest = child->GetTransform();
    }
    const Transform* marker = isRight ? leftPos.Get() : rightPos.Get();
    const float from = content->Position().x, way = marker->Position().x - farthest->Position().x;
    const auto moveTo = [content](float x) {
        // Read anew at each step, so that the tween changes x and leaves y and z to others.
        const Vec3& place = content->Position();
        content->SetPosition(Vec3(x, place.y, place.z));
    };
    moving_ = engine::Tween::Values(content, from, from + way, duration, moveTo).SetUiTime();
}

void BindSwipes(engine::script::Binder& binder) {
    auto shown = binder.Class<SwipeListener>();
    SwipeListener::Bind(shown);
    binder.Class<CustomDragSupport>().Methods<&CustomDragSupport::RegisterLuaEvent>().TakesNil();
}
