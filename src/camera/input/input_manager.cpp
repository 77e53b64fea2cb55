/*
 * Turns joystick directions, taps and keypad keys into orders for the one character that the
 * player controls. Joystick vectors are read in the axes of the default camera and laid flat on
 * the ground before the character gets them. Skill releases go to SkillMonitor, but only after a
 * press has set preparingSkill, so press and release must come in that order. Taps on colliders
 * arrive as targets, and places on the map as walks to the nearest walkable point.
 */
#include "camera/input/input_manager.h"

#include "camera/camera_manager.h"
#include "combat/ai/ai_manager_x.h"
#include "combat/skills/skill_manager.h"
#include "combat/skills/skill_monitor.h"
#include "core/game_util.h"
#include "core/log.h"
#include "engine/gfx/camera.h"
#include "engine/physics/collider.h"
#include "engine/ui/event_system.h"
#include "engine/ui/input_field.h"
#include "entity/model/actor.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/strategies/interact_strategy.h"
#include "ui/ui_manager.h"
#include "world/game.h"
#include "world/level_manager.h"

using engine::Key;
using engine::Vec3;

namespace {

struct KeySlot {
    Key key;
    int slot;
};
// Slots needn't equal the digit: Keypad0 stands for slot 10 and KeypadEnter for 30. Update hands
// on just the keys listed here.
constexpr KeySlot keySlots[] = {{Key::Keypad0, 10}, {Key::Keypad1, 1},     {Key::Keypad2, 2},
                                {Key::Keypad3, 3},  {Key::Keypad4, 4},     {Key::Keypad5, 5},
                                {Key::Keypad6, 6},  {Key::Keypad7, 7},     {Key::Keypad8, 8},
                                {Key::Keypad9, 9},  {Key::KeypadEnter, 30}};

bool TakesTouches() {
    return UIManager::Instance()->IsUIRootCanvasActiveTouch();
}

}  // namespace

Actor* InputManager::ControllingActor() const {
    return controllingActor.Get();
}

void InputManager::SetControllingActor(Actor* actor) {
    controllingActor = actor;
}

bool InputManager::IsControllingProxy(const ActorProxy* proxy) const {
    // Without a controlled character the answer is false, even for a proxy that has no actor.
    return controllingActor && proxy && proxy->Actor() == controllingActor.Get();
}

void InputManager::Started() {
    LogMgr::LogErrorRuvo("InputManager : Start Start");
    LogMgr::LogErrorRuvo("InputManager : Start End");
}

// --- Skill keys

void InputManager::Update() {
    if (GameUtil::IsFocusInputField() || !TakesTouches()) return;
    const engine::Input& input = engine::Input::Get();
    // Presses go before releases, so a key that went down and up within one frame still sets
    // preparingSkill first and then triggers its skill.
    for (const KeySlot& entry : keySlots) {
        if (input.IsKeyPressed(entry.key)) OnKeyBoardClick(entry.key, true);
    }
    for (const KeySlot& entry : keySlots) {
        if (input.IsKeyReleased(entry.key)) OnKeyBoardClick(entry.key, false);
    }
}

bool InputManager::CanUseBoardToControl() const {
    const engine::EventSystem* events = engine::EventSystem::Current();
    // A selected input field keeps the keypad to itself, so that typed digits cast nothing.
    const engine::SceneObject* selected = events ? events->Selected() : nullptr;
    if (selected && selected->GetComponent<engine::InputField>()) return false;
    return TakesTouches() && game::IsPlaying();
}

void InputManager::OnKeyBoardClick(Key key, bool isDown) {
    if (!CanUseBoardToControl() || !controllingActor) return;
    // The entry is used without a check for the end, so the key must be one of keySlots.
    const auto* entry =
        std::find_if(std::begin(keySlots), std::end(keySlots), [&](auto& e) { return e.key == key; });
    const auto skill = SkillManager::Instance()->SkillInSlot(entry->slot);
    if (!skill) return;
    if (isDown) {
        preparingSkill = true;
    } else {
        OnSkillBtnUp(*skill, false);
    }
}

void InputManager::OnSkillBtnUp(int skillId, bool cancelled) {
    // The release uses up the press. One without a press, or after ResetSkillBtnClickState, does
    // nothing; with two keys held, the first release triggers its skill and the second is dropped.
    if (!std::exchange(preparingSkill, false)) return;
    if (!cancelled) {
        SkillMonitor::Instance()->TryTriggerSkill(skillId, false);
    } else if (controllingActor && controllingActor->IsCasting()) {
        controllingActor->ForceStopCurrentCommand();
        controllingActor->SendSpellCancel();
    }
}

// --- Movement

void InputManager::RestrictDir(bool on, Vec3 dir) {
    // The length of dir doesn't matter, because UpdateDragging normalizes what comes of it.
    restricting = on;
    restrictingDir = dir;
}

void InputManager::UpdateDragging(Vec3 vec) {
    const CameraManager* cameras = CameraManager::Instance();
    const CameraMan* man = cameras->DefaultCam();
    const engine::Camera* camera = man ? man->CachedCam() : nullptr;
    if (!controllingActor || !controllingActor->Proxy() || !camera) {
        IsDragging = false;
        return;
    }
    // Seen from below, up on the screen leads back to the camera.
    const engine::Transform* eye = camera->GetTransform();
    if (controllingActor->Proxy()->GetTransform()->Position().y >= eye->Position().y) vec.y = -vec.y;
    // The stick's x and y follow the view's right and up, so the same push means another direction
    // in the world once the camera has turned.
    Vec3 direction = eye->Right() * vec.x + eye->Up() * vec.y;
    if (restricting) {
        // The push only chooses the way along the line. With the line (1, 0, 0), a push of (-0.3,
        // 0, 0.9) gives -0.3 and so (-1, 0, 0); one square to the line gives no movement.
        const float along = glm::dot(restrictingDir, direction);
        direction = along == 0 ? engine::zero3 : restrictingDir * std::copysign(1.0f, along);
    }
    // Flattened before normalizing, so the camera's tilt doesn't shorten the step. How far the
    // stick is pushed is lost here as well.
    direction.y = 0;
    direction = engine::Normalized(direction);
    IsDragging = direction != engine::zero3;
    controllingActor->UpdateDragging(direction);
    if (const auto view = cameras->GetPlayerCurrentCameraData()) view->noFollow = IsDragging;
}

void InputManager::MoveTo(Vec3 dest) {
    if (!controllingActor || !controllingActor->Proxy()) return;
    if (CameraManager::Instance()->ActiveMode() == CameraFollowType::Horiz) return;
    const LevelManager* level = LevelManager::Instance();
    // A place outside the bounds is first brought inside, starting from where the character
    // stands, and then moved to walkable ground.
    if (!level->InsidePlaneBound(dest)) {
        const Vec3 from = controllingActor->Proxy()->GetTransform()->Position();
        dest = level->PositionWithinBound(from, dest - from);
    }
    const Vec3 goal = level->FindNearestWalkablePointInCurrentScene(dest);
    if (goal != engine::zero3) controllingActor->MoveTo(goal, false, true);  // zero: there is none
}

// --- Targets

bool InputManager::SelectTarget(const engine::Collider* collider) {
    // The lock is tried last, so a collider without an actor, or the player's own character, never
    // reaches SkillMonitor. A false result lets the caller try something else with the tap.
    const auto* body = collider ? collider->GetComponent<ActorProxy>() : nullptr;
    Actor* actor = body ? body->Actor() : nullptr;
    if (!actor || actor == controllingActor.Get() || !SkillMonitor::Instance()->LockTarget(actor))
        return false;
    if (actor->InteractStrategy() && actor->InteractStrategy()->CanInteract(actor, true))
        AIManagerX::Instance()->AddTarget_TalkNpc(actor->UID);
    return true;
}
