/*
 * Holds two independent helpers for the camera's object. One remembers where a press landed and,
 * on release, turns the camera around its target by the horizontal distance between the two
 * points. The other casts a ray from the seat to the camera at start and deactivates the objects
 * it hits.
 */
#include "cutscene/studio/simulation_camera_parts.h"

#include "core/game_const.h"
#include "engine/physics/physics.h"
#include "engine/platform/input.h"
#include "engine/ui/event_system.h"

void DragTSSimulation::Describe(engine::TypeBuilder<DragTSSimulation>& type) {
    using D = DragTSSimulation;
    type.Fields<&D::target, &D::rotateSpeed, &D::effectiveTouchRangeX, &D::ShootPos>();
}

void DragTSSimulation::Started() {
    tlcamera = GetComponent<engine::Camera>();
}

// The camera turns once, when the finger leaves the screen.
void DragTSSimulation::Update() {
    if (!tlcamera || !tlcamera->IsEnabled() || !target) return;
    const engine::Input& input = engine::Input::Get();
    if (input.IsMousePressed(0)) {
        Press(input.MousePosition());
    } else if (input.IsMouseReleased(0) && std::exchange(isDrag, false)) {
        // The flag is cleared as it is read, so a release whose press was refused turns nothing.
        Drag(input.MousePosition());
    }
}

void DragTSSimulation::Press(engine::Vec2 position) {
    const engine::EventSystem* windows = engine::EventSystem::Current();
    const float beside = tlcamera->WorldToScreenPoint(target->Position()).x - position.x;
    // A press on UI doesn't count, and only the horizontal distance matters: with the target at x
    // = 500 and a range of 200, presses from 300 to 700 begin a drag.
    isDrag = !(windows && windows->Raycast(position).object) && std::abs(beside) <= effectiveTouchRangeX;
    lastPos = position;
}

void DragTSSimulation::Drag(engine::Vec2 position) {
    // At 5 degrees a pixel, 30 pixels to the right give 150 degrees.
    const float angle = (position.x - lastPos.x) * rotateSpeed;
    GetTransform()->RotateAround(target->Position(), engine::up3, angle);
    if (ShootPos) ShootPos->RotateAround(target->Position(), engine::up3, angle);
}

void TSSimulateCameraFilter::Describe(engine::TypeBuilder<TSSimulateCameraFilter>& type) {
    type.Fields<&TSSimulateCameraFilter::seat>();
}

void TSSimulateCameraFilter::Started() {
    if (!seat) return;
    const engine::Vec3 from = seat->Position(), way = GetTransform()->Position() - from;
    constexpr uint32_t layers = GameConst::Layers::LayerMask(GameConst::Layers::Default);
    for (const engine::RayHit& hit :
         engine::Physics::RaycastAll({from, engine::Normalized(way)}, engine::Length(way), layers)) {
        engine::SceneObject* object = hit.collider->Owner();
        // An object with several colliders can be hit more than once but is listed once.
        if (std::find(filterObjs.begin(), filterObjs.end(), object) != filterObjs.end()) continue;
        filterObjs.emplace_back(object);
        object->SetActive(false);
    }
}
