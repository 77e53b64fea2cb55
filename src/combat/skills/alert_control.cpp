/*
 * Runs the warning effects over time. SetAlertTime restarts the clock, and Update hands the share
 * of time that has passed to Show, with which the rectangle slides its arrow. The round one leaves
 * its growth to a particle system whose lifetime is set to the alert time.
 */
#include "combat/skills/alert_control.h"

#include "engine/base/time.h"
#include "engine/particles/particle_system.h"
#include "engine/scene/scene_object.h"

void AlertControl_Rectangle::Describe(engine::TypeBuilder<AlertControl_Rectangle>& type) {
    using A = AlertControl_Rectangle;
    type.Fields<&A::moveAnimationCurve, &A::zOffset_start, &A::zOffset_end, &A::alert_base, &A::alert_arrow,
                &A::zScale>();
}

void AlertControl_Round::Describe(engine::TypeBuilder<AlertControl_Round>& type) {
    type.Fields<&AlertControl_Round::alertScale>();
}

void AlertControl::SetAlertTime(float time) {
    alertTime = time;
    elapseTime = 0;
}

void AlertControl::SetAlertScale(engine::Vec3 scale) {
    GetTransform()->SetLocalScale(scale);
}

void AlertControl::Update() {
    elapseTime += engine::Time::Delta();
    // A time of 0 counts as fully passed, which avoids the division. The share is not capped: 3
    // seconds into a 2 second alert it is 1.5.
    Show(alertTime > 0 ? elapseTime / alertTime : 1);
}

void AlertControl_Rectangle::SetAlertScale(engine::Vec3 scale) {
    zScale = scale.z;
    if (alert_base) alert_base->GetTransform()->SetLocalScale(scale);
    // The arrow is not stretched lengthwise; the length reaches it through zScale, as the way it
    // has to travel.
    if (alert_arrow) alert_arrow->GetTransform()->SetLocalScale({scale.x, scale.y, 1});
}

void AlertControl_Rectangle::Show(float share) {
    if (!alert_arrow) return;
    engine::Vec3 place = alert_arrow->GetTransform()->LocalPosition();
    // With both offsets at 0.3 and a zScale of 5, a curve value of 0 puts the arrow at 0.3 and a
    // value of 1 at 0.3 + 4.4 = 4.7.
    place.z = zOffset_start + moveAnimationCurve.Evaluate(share) * (zScale - zOffset_end - zOffset_start);
    alert_arrow->GetTransform()->SetLocalPosition(place);
}

void AlertControl_Round::SetAlertTime(float time) {
    AlertControl::SetAlertTime(time);
    if (alertScale) alertScale->startLifetime = time;
}
