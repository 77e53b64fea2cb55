/*
 * Interprets touches outside the windows for two components that run side by side. In both,
 * FixedUpdate notes where touches begin and Update acts when they end or move.
 * MainUITouchController drives the character while the joystick is held, changes the view by
 * pinches and keys, and turns short taps into targets, items or ground points.
 * MainWindowTouchSupport works out which pattern the game is in, switches the joystick to match,
 * and selects what a finger both came down on and left. They share the helpers below, and both ask
 * CameraManager whether a near view is on.
 */
#include "camera/input/main_window_touch.h"

#include "camera/camera_manager.h"
#include "camera/input/input_manager.h"
#include "camera/input/simple_joystick.h"
#include "combat/ai/ai_manager_x.h"
#include "combat/items/item_manager.h"
#include "core/game_const.h"
#include "core/game_util.h"
#include "cutscene/cut_scene_manager.h"
#include "engine/gfx/camera.h"
#include "engine/physics/physics.h"
#include "engine/platform/window.h"
#include "engine/ui/canvas.h"
#include "entity/model/actor.h"
#include "entity/model/drop_item.h"
#include "entity/proxies/drop_item_proxy.h"
#include "hud/guide/guide_manager.h"
#include "ui/ui_manager.h"

using engine::Touch;
using engine::TouchPhase;
using engine::Vec2;

void MainUITouchController::Describe(engine::TypeBuilder<MainUITouchController>& type) {
    using M = MainUITouchController;
    type.Fields<&M::joystickScript, &M::activeJoystickFingerID, &M::joyHeight, &M::joyWidth>();
}

void MainWindowTouchSupport::Describe(engine::TypeBuilder<MainWindowTouchSupport>& type) {
    type.Fields<&MainWindowTouchSupport::joystickScript>();
}

namespace {

constexpr float tapLength = 100;  // how far a tap reaches into the scene, in metres

bool IsOver(const Touch& touch) {
    // Cancelled counts as over too, so a touch that the system takes away still clears what was
    // noted for it.
    return touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled;
}

std::vector<engine::UiHit> HitsUi(Vec2 position) {
    std::vector<engine::UiHit> hits;
    if (const engine::EventSystem* events = engine::EventSystem::Current())
        events->RaycastAll(position, hits);
    return hits;
}

// Windows that show nothing take nothing.
bool IsOverUi(const Touch& touch) {
    if (!UIManager::Instance()->IsUIRootCanvasActiveTouch()) return false;
    const engine::EventSystem* events = engine::EventSystem::Current();
    // Either sign is enough: the event system's record for the finger, or a fresh ray at its
    // position.
    return (events && events->IsPointerOverUi(touch.finger)) || !HitsUi(touch.position).empty();
}

bool IsMeantForWorld(const Touch& touch, const engine::SceneObject* exception = nullptr) {
    const engine::EventSystem* events = engine::EventSystem::Current();
    // Without an event system there are no windows to claim the touch, so it goes to the world.
    return !events || events->IsMeantForWorld(touch, exception);
}

// Whether the window takes touches at all.
bool WindowTakesTouches(const engine::Component& window) {
    const auto* group = window.GetComponent<engine::CanvasGroup>();
    // A window without a CanvasGroup counts as open. With one, it must both block rays and be
    // interactable.
    return !GameUtil::IsFocusInputField() && UIManager::Instance()->IsUIRootCanvasActiveTouch() &&
           (!group || (group->blocksRaycasts && group->Interactable()));
}

// No main camera and no hit look the same to callers. Each ray sees a single layer, so the order
// in which callers try the layers decides what wins, not which object is nearer.
std::optional<engine::RayHit> HitScene(Vec2 position, GameConst::Layers::Name layer) {
    const engine::Camera* camera = engine::Camera::Main();
    if (!camera) return std::nullopt;
    return engine::Physics::Raycast(camera->ScreenPointToRay(position), tapLength,
                                    GameConst::Layers::LayerMask(layer));
}

void PickItem(const engine::Collider& collider) {
    if (auto* drop = collider.GetComponent<DropItemProxy>()) ItemManager::Instance()->PickItem(drop);
}

}  // namespace

// --- Joystick, taps and pinches

void MainUITouchController::ResetJoystick() {
    if (joystickScript) joystickScript->ResetJoystick();
}

bool MainUITouchController::IsTouchable() const {
    // SetJoystickOpen(false) therefore stops taps along with the joystick.
    return joystickEnable && WindowTakesTouches(*this);
}

bool MainUITouchController::IsPointerOverUIObject(Vec2 screenPosition, float radius) const {
    const auto isOver = [&](float x, float y) { return !HitsUi(screenPosition + Vec2(x, y)).empty(); };
    if (isOver(0, 0)) return true;
    // With a radius of 20 around (100, 100) it also tries (120, 100), (100, 120), (80, 100) and
    // (100, 80). One hit is enough.
    return radius > 0 && (isOver(radius, 0) || isOver(0, radius) || isOver(-radius, 0) || isOver(0, -radius));
}

// The end of a tap on a window begins nothing.
void MainUITouchController::TryEnableJoystick(Vec2 touchPosition, int, float) {
    const auto touches = engine::Input::Get().Touches();
    const bool isTapOnUi = touches.size() == 1 && IsOver(touches[0]) &&
                           touches[0].finger == activeJoystickFingerID && IsOverUi(touches[0]);
    if (!isTapOnUi) pointDownPos = touchPosition;
}

bool MainUITouchController::IsTouchInJoystickRange(Vec2 touchPosition) const {
    const Vec2 screen = engine::Window::Size();
    // With the default sizes this is the left half at full height: on a screen of 1920 by 1080, x
    // below 960 and y below 1080.
    return touchPosition.x < screen.x * joyWidth && touchPosition.y < screen.y * joyHeight;
}

// The near views switch off all windows and with them the joystick and taps, but what leads into them leads back.
bool MainUITouchController::IsInNearView() {
    // During a cutscene the view's number doesn't count as a near view.
    return CameraManager::Instance()->CurrentViewStrategy != 0 &&
           !Vosk::Manager::CutSceneManager::Instance()->CurCutscene();
}

void MainUITouchController::ChangeView(std::span<const Touch> touches) {
    const engine::Input& input = engine::Input::Get();
    // Down passes false like fingers that spread, Up passes true like fingers that close. If both
    // are pressed in one frame, Down wins.
    if (input.IsKeyPressed(engine::Key::Down)) {
        CameraManager::Instance()->ChangeViewStrategy(false);
    } else if (input.IsKeyPressed(engine::Key::Up)) {
        CameraManager::Instance()->ChangeViewStrategy(true);
    }
    // While one finger steers, a second one must not change the view.
    const bool isSteering = joystickScript && joystickScript->IsHeld();
    if (touches.size() >= 2 && !isSteering) Pinch(touches[0], touches[1]);
}

void MainUITouchController::Update() {
    const UIManager& windows = *UIManager::Instance();
    const bool isForced = GuideManager::Instance()->isForce, isInNearView = IsInNearView();
    // What opens meanwhile wants to be seen.
    if (isInNearView && (isForced || windows.HasFullWindow() || windows.HasPoping()))
        return CameraManager::Instance()->ChangeViewStrategy(true);
    // In a near view the windows are off and this is false, yet ChangeView must still run, or no
    // pinch could lead back out. A forced guide stops both.
    const bool isTouchable = IsTouchable();
    if (isForced || !(isTouchable || isInNearView)) return;
    const auto touches = engine::Input::Get().Touches();
    ChangeView(touches);
    if (!isTouchable) return;
    if (joystickScript && joystickScript->IsHeld()) {
        AIManagerX::Instance()->StopAutoAI();
        // Sent again each frame, because SimpleJoystick itself sends only on drag events, while
        // the direction in the world also depends on how the camera stands now.
        InputManager::Instance()->UpdateDragging(joystickScript->GetInputDirection());
        return;
    }
    if (touches.size() >= 2) {
        // Zero means that no start is noted; HandleSingleTouch then makes no check of the
        // distance.
        pointDownPos = Vec2(0);
    } else if (touches.size() == 1 && IsOver(touches[0])) {
        const bool isTap = touches[0].finger == activeJoystickFingerID && IsMeantForWorld(touches[0]);
        if (isTap && !IsOverUi(touches[0])) HandleSingleTouch(touches[0].position);
        pointDownPos = Vec2(0);
    }
}

void MainUITouchController::Pinch(const Touch& first, const Touch& second) {
    if (IsOverUi(first) || IsOverUi(second) || IsOver(first) || IsOver(second)) {
        // Once a finger lifts or touches a window, the old distance must go, or the next pinch
        // would be compared with it.
        lastDist = 0;
    } else if (first.phase == TouchPhase::Moved || second.phase == TouchPhase::Moved) {
        const float distance = engine::Length(first.position - second.position);
        if (lastDist <= 0) {
            // The distance stays the one from the start until the change is large enough, so slow
            // pinches add up. From 200 pixels, 203 does nothing and 206 calls
            // ChangeViewStrategy(false); 194 would call it with true.
            lastDist = distance;
        } else if (std::abs(distance - lastDist) >= MinResponseDistance) {
            CameraManager::Instance()->ChangeViewStrategy(distance < lastDist);
            // Starting over makes the next step need a change of its own, so one long pinch goes
            // through several steps.
            lastDist = 0;
        }
    }
}

void MainUITouchController::HandleSingleTouch(Vec2 touchPosition) {
    if (!joystickScript) return;
    // Must be read before the reset, which ends the hold.
    const bool wasHeld = joystickScript->IsHeld();
    joystickScript->ResetJoystick();
    // From (300, 200) to (304, 203) is exactly 5 pixels and still a tap; to (306, 200) is 6 and
    // counts as a drag.
    const bool hasMoved = pointDownPos != Vec2(0) && engine::Length(touchPosition - pointDownPos) > 5;
    if (wasHeld || hasMoved || !hitNavAndNpcFlg) return;
    InputManager* input = InputManager::Instance();
    const auto creature = HitScene(touchPosition, GameConst::Layers::Creature);
    // A creature that SelectTarget refuses doesn't end the tap: items and ground get their turn.
    if (creature && input->SelectTarget(creature->collider)) return;
    if (const auto item = HitScene(touchPosition, GameConst::Layers::Item)) PickItem(*item->collider);
    // The ground point is stored even when the same tap picked up an item.
    if (const auto ground = HitScene(touchPosition, GameConst::Layers::EditNav))
        input->touchLocationInMap = ground->point;
}

void MainUITouchController::FixedUpdate() {
    if (!IsTouchable()) return;
    const auto touches = engine::Input::Get().Touches();
    const auto begins = [&](size_t i) { return i < touches.size() && touches[i].phase == TouchPhase::Began; };
    // Two fingers that come down together outside the windows begin a pinch, so no start of a tap
    // is noted.
    if (begins(0) && begins(1) && !IsOverUi(touches[0]) && !IsOverUi(touches[1])) return;
    for (size_t i = 0; i < 2; ++i) {
        if (begins(i)) TryEnableJoystick(touches[i].position, touches[i].finger, touches[i].radius);
    }
}

// --- What a touch has begun on

void MainWindowTouchSupport::SetJoystickActive(bool value) {
    if (joystickScript) {
        // Switching off always goes through, switching on only outside the near views. Without
        // force, a repeated value changes nothing, so the calls made for new touches don't break
        // off a hold.
        joystickScript->SetJoystickActive(value && CameraManager::Instance()->CurrentViewStrategy == 0,
                                          false);
    }
}

void MainWindowTouchSupport::UpdatePlayPattern() {
    Pattern pattern = Pattern::FreeControlRole;
    // The order ranks the patterns: a cutscene goes before a near view, and that before a full
    // window.
    if (Vosk::Manager::CutSceneManager::Instance()->CurCutscene()) {
        pattern = Pattern::Cutscene;
    } else if (CameraManager::Instance()->CurrentViewStrategy != 0) {
        pattern = Pattern::CloseRangeObserve;
    } else if (UIManager::Instance()->HasFullWindow()) {
        pattern = Pattern::FullScreenUI;
    }
    // Only a change goes on from here. The first call always does, since the pattern starts as
    // None and no case above yields None.
    if (pattern == std::exchange(currentPlayPattern, pattern)) return;
    // What a finger came down on under the former pattern must not be selected under the new one.
    activeCollider = nullptr;
    SetJoystickActive(pattern == Pattern::FreeControlRole);
}

bool MainWindowTouchSupport::IsTouchable() const {
    return WindowTakesTouches(*this);
}

// The joystick's own area doesn't count.
bool MainWindowTouchSupport::IsPointerOverUIElement(Vec2 touchPosition) const {
    const auto hits = HitsUi(touchPosition);
    // The exception holds only for a lone hit: if anything else lies at the same point as the
    // joystick's area, the touch counts as on a window.
    if (hits.size() != 1) return !hits.empty();
    return joystickScript && hits[0].object.Get() != joystickScript->Owner();
}

void MainWindowTouchSupport::FixedUpdate() {
    if (currentPlayPattern != Pattern::FreeControlRole) return;
    if (!IsTouchable()) return SetJoystickActive(false);
    // At most two touches are looked at; the minimum keeps first() from asking for more than there
    // are.
    for (const Touch& touch :
         engine::Input::Get().Touches().first(std::min<size_t>(2, engine::Input::Get().Touches().size()))) {
        if (touch.phase == TouchPhase::Began) OnSelectionBegan(touch.position);
    }
}

void MainWindowTouchSupport::Update() {
    UpdatePlayPattern();
    if (currentPlayPattern != Pattern::FreeControlRole) return;
    if (!IsTouchable()) return SetJoystickActive(false);
    const auto touches = engine::Input::Get().Touches();
    if (touches.size() != 1 || !IsOver(touches[0])) return;
    // A cancelled touch is passed on as well, as not valid, so that it selects nothing but still
    // drops the collider. The joystick's own object is given as the exception, since its area
    // shouldn't swallow taps.
    const bool isTap = touches[0].phase == TouchPhase::Ended &&
                       IsMeantForWorld(touches[0], joystickScript ? joystickScript->Owner() : nullptr);
    OnSelectionEnd(touches[0].position, touches[0].finger, isTap);
}

void MainWindowTouchSupport::OnSelectionBegan(Vec2 touchPosition) {
    if (!IsPointerOverUIElement(touchPosition)) {
        auto hit = HitScene(touchPosition, GameConst::Layers::Creature);
        // Items are tried only where the ray meets no creature, so a creature wins even behind an
        // item.
        if (!hit) hit = HitScene(touchPosition, GameConst::Layers::Item);
        activeCollider = hit ? hit->collider : nullptr;
    }
    SetJoystickActive(true);
}

// Only the first finger selects, and only what it came down on.
void MainWindowTouchSupport::OnSelectionEnd(Vec2 touchPosition, int fingerId, bool isValid) {
    if (fingerId != 0 || !activeCollider) return;
    if (isValid && !IsPointerOverUIElement(touchPosition)) {
        // The scene is asked again, since the camera or the object may have moved since the touch
        // began. Only the same collider counts; sliding from one creature to another selects
        // neither.
        const auto creature = HitScene(touchPosition, GameConst::Layers::Creature);
        const auto item = creature ? std::nullopt : HitScene(touchPosition, GameConst::Layers::Item);
        if (creature && activeCollider == creature->collider) {
            InputManager::Instance()->SelectTarget(creature->collider);
            return;
        }
        if (item && activeCollider == item->collider) return PickItem(*item->collider);
    }
    // Reached when the tap was cancelled, ended on a window or met something else than at its
    // start.
    activeCollider = nullptr;
    SetJoystickActive(true);
}
