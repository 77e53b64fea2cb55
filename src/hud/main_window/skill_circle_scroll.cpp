/*
 * Lets a finger turn a wheel with two pages, and changes the page when the turn ends. The drag
 * methods measure angles around the origin of touchArea; FinishTurn then sets the wheel upright,
 * switches the pages and tells the scripts. Update ends a turn whose finger has come to rest, and
 * rules out a drag after a long hold.
 */
#include "hud/main_window/skill_circle_scroll.h"

#include "core/log.h"
#include "engine/base/time.h"
#include "engine/gfx/camera.h"
#include "engine/ui/image.h"
#include "engine/ui/screen_points.h"
#include "ui/ui_manager.h"
#include "world/game.h"

using engine::Vec3;

void SkillCircleScroll::Describe(engine::TypeBuilder<SkillCircleScroll>& type) {
    using T = SkillCircleScroll;
    type.Fields<&T::touchArea, &T::maskTouchArea, &T::scrollArea, &T::page_1, &T::page_2,
                &T::dragStartDistance, &T::deltaTime>();
}

void SkillCircleScroll::Started() {
    camera = UIManager::Instance()->UICamera();
}

void SkillCircleScroll::OnPointerDown(Event*) {
    lastTime = engine::Time::NowExact();
    isStopDelta = isIgnoreDrag = false;
}

void SkillCircleScroll::OnPointerUp(Event*) {
    isStopDelta = true;
}

Vec3 SkillCircleScroll::TouchPoint(const Event& event) const {
    const auto point = engine::ScreenToLocalPoint(*touchArea->Rectangle(), event.position, camera.Get());
    // A point that can't be mapped counts as the centre.
    return Vec3(point.value_or(engine::Vec2(0)), 0);
}

void SkillCircleScroll::OnBeginDrag(Event* event) {
    if (!event || isIgnoreDrag) return;
    isStopDelta = true;
    isReset = isStartDrag = false;
    // Arms the check for a resting finger in Update; FinishTurn disarms it.
    forceReset = touchArea && scrollArea;
    if (forceReset) {
        lastPos = TouchPoint(*event);
    } else {
        LogMgr::LogErrorFormat("{0} needs its touchArea and its scrollArea to turn", Owner()->Path());
    }
}

void SkillCircleScroll::OnDrag(Event* event) {
    if (!event || isIgnoreDrag || !touchArea || !scrollArea) return;
    dragingTime = engine::Time::RealExact();
    curPos = TouchPoint(*event);
    // lastPos stays where it was until the drag counts, so slow, small movements add up to the
    // distance.
    if (!isStartDrag && engine::Distance(lastPos, curPos) < dragStartDistance) return;
    isStartDrag = true;
    // From (1, 0) to (0, 1) the cross product's z is 0*0 - 1*1 = -1, so the wheel turns by a
    // positive angle, counter-clockwise.
    const bool isClockwise = glm::cross(curPos, lastPos).z >= 0;
    const float angle = engine::Angle(lastPos, curPos);
    scrollArea->GetTransform()->Rotate({0, 0, isClockwise ? -angle : angle});
    lastPos = curPos;
}

void SkillCircleScroll::OnEndDrag(Event* event) {
    // If Update has already ended this turn, the wheel is set upright again without another change
    // of page.
    if (event && !isIgnoreDrag && isStartDrag) FinishTurn();
}

void SkillCircleScroll::Update() {
    constexpr double restSeconds = 0.3;
    // Held too long without a drag: drags are ignored until the next press.
    if (!isStopDelta && engine::Time::NowExact() - lastTime > static_cast<double>(deltaTime))
        isStopDelta = isIgnoreDrag = true;
    // Rest is measured in real time, so a slowed game doesn't prolong it.
    if (forceReset && isStartDrag && engine::Time::RealExact() - dragingTime > restSeconds) FinishTurn();
}

// Expects 1 or 2: a page other than the current one simply means a flip. Clearing isReset lets
// FinishTurn change the page without a drag.
void SkillCircleScroll::SetPage(int targetPage) {
    if (targetPage == curPage) return;
    isReset = false;
    FinishTurn();
}

// Once for a drag; after that the wheel only goes back to where its page is upright.
void SkillCircleScroll::FinishTurn() {
    const bool isNewPage = !std::exchange(isReset, true);
    forceReset = false;
    if (isNewPage) curPage = curPage == 1 ? 2 : 1;
    // Page 1 is upright at 180 degrees, page 2 at 0.
    if (scrollArea) scrollArea->GetTransform()->SetEuler({0, 0, curPage == 1 ? 180 : 0});
    if (!isNewPage) return;
    if (page_1) page_1->SetActive(curPage == 1);
    if (page_2) page_2->SetActive(curPage == 2);
    game::CallFight("OnSkillCircleDragOver");
}

void BindSkillCircleScroll(engine::script::Binder& binder) {
    using T = SkillCircleScroll;
    auto shown = binder.Class<T>();
    T::Bind(shown);
    shown.Fields<&T::camera>().Methods<&T::SetPage>();
}
