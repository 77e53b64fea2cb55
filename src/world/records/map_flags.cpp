/*
 * Carries the value of a numbered map flag to whatever the level's slots drive: animators, active
 * states, movies, script functions or camera shakes. Init must run first, since flags and
 * instances find their slots only through the two index maps that it builds. Both kinds of event
 * end in SyncFlag, which stores the value in the slot before acting on it. That stored value is
 * applied again when an instance streams in or is shown anew.
 */
#include "world/records/map_flags.h"

#include "camera/camera_manager.h"
#include "core/log.h"
#include "cutscene/cut_scene_manager.h"
#include "engine/animation/animator.h"
#include "engine/base/guard.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/template.h"
#include "engine/ui/rect_transform.h"
#include "script/lua_manager.h"
#include "ui/ui_manager.h"
#include "world/streaming/map_loader.h"

using engine::TypeBuilder;
using Slot = CustomDefinedFlagSlot;

// savedValue is not among the described fields, so a slot that has had no flag yet holds its
// initial 1, not 0.
void CustomDefinedFlagSlot::Describe(TypeBuilder<Slot>& type) {
    type.Fields<&Slot::flag, &Slot::driveType, &Slot::driveTarget, &Slot::driveTargetInstId,
                &Slot::driveEventName, &Slot::maploaderTarget, &Slot::paramsName, &Slot::integerParams,
                &Slot::floatParams, &Slot::vectorParams, &Slot::curveParams>();
}

void MapInfoServerMapFlag::Describe(TypeBuilder<MapInfoServerMapFlag>& type) {
    type.Fields<&MapInfoServerMapFlag::driveSlots, &MapInfoServerMapFlag::owner>();
}

void MapInfoServerMapFlagConfig::Describe(TypeBuilder<MapInfoServerMapFlagConfig>& type) {
    type.Fields<&MapInfoServerMapFlagConfig::driveSlots, &MapInfoServerMapFlagConfig::driveSlotsRole>();
}

// The maps hold positions in driveSlots, so that list must not change order or size afterwards
// without another Init. Slots with flags 5, 7, 5 give 5 -> {0, 2} and 7 -> {1}. A second Init
// needs OnDestroy before it, or the new UI copies replace the references to the old ones.
void MapInfoServerMapFlag::Init() {
    flagToArrayIndex.Clear();
    instIdToArrayIndex.Clear();
    for (size_t i = 0; i < driveSlots.size(); ++i) {
        flagToArrayIndex[driveSlots[i].flag].push_back(i);
        instIdToArrayIndex[driveSlots[i].driveTargetInstId].push_back(i);
        InitFlag(driveSlots[i]);
    }
}

// Only UI slots get a target of their own here; the instances of the others are looked up at each
// sync. Without a canvas or a template the slot's driveTarget stays as it was.
void MapInfoServerMapFlag::InitFlag(Slot& slot) {
    const engine::RectTransform* canvas = UIManager::Instance()->CanvasRoot();
    if (!slot.DrivesUI() || !slot.maploaderTarget || !canvas) return;
    slot.driveTarget = engine::Instantiate(*slot.maploaderTarget, canvas->Owner());
}

// A value that comes while there is no owner is not remembered either, because saving happens in
// SyncFlag.
void MapInfoServerMapFlag::OnFlag(int flag, int val) {
    const auto* places = flagToArrayIndex.Find(flag);
    if (!owner || !places) return;
    for (const size_t place : *places) SyncFlag(driveSlots[place], val);
}

void MapInfoServerMapFlag::OnDefault(int val) {
    for (const auto& [flag, places] : flagToArrayIndex) OnFlag(flag, val);
}

// A value that came while the instance was away takes effect now.
void MapInfoServerMapFlag::OnInstanceLoaded(engine::SceneObject*, int instId) {
    // Replays slots of every drive type, unlike OnInstanceShown. If no flag has come yet, the
    // value is the slot's initial 1.
    const auto* places = instIdToArrayIndex.Find(instId);
    if (!owner || !places) return;
    for (const size_t place : *places) SyncFlag(driveSlots[place], driveSlots[place].GetSavedValue());
}

void MapInfoServerMapFlag::OnInstanceShown(int instId) {
    const auto* places = instIdToArrayIndex.Find(instId);
    if (!owner || !places) return;
    for (const size_t place : *places) {
        // Triggers are passed over, so showing an instance does not fire them again. DepartureBool
        // slots are too, so the call from SyncFlag does not lead back to another one.
        if (driveSlots[place].HoldsState()) SyncFlag(driveSlots[place], driveSlots[place].GetSavedValue());
    }
}

void MapInfoServerMapFlag::OnDestroy() {
    for (Slot& slot : driveSlots) DestroyFlag(slot);
}

void MapInfoServerMapFlag::DestroyFlag(Slot& slot) {
    if (slot.DrivesUI() && slot.driveTarget) slot.driveTarget->DestroyNow();
}

namespace {

// Each list is checked before it is indexed; a slot that lacks a parameter logs an error and does
// not shake.
void ShakeCamera(const Slot& slot) {
    if (slot.floatParams.empty()) return LogMgr::LogError("slot.floatParams.Length==0");
    if (slot.vectorParams.empty()) return LogMgr::LogError("slot.vectorParams.Length==0");
    if (slot.curveParams.size() < 2) return LogMgr::LogError("slot.curveParams.Length<2");
    CameraManager::Instance()->Shake(slot.floatParams[0], slot.vectorParams[0], slot.curveParams[0],
                                     slot.curveParams[1]);
}

void CallScript(const Slot& slot, int val) {
    engine::CallGuarded(slot.driveEventName,
                        [&] { TarnGame::LuaManager::CallMethod("Game", slot.driveEventName, {val}); });
}

// Values count the movies from 1: with two names, 1 plays the first, 2 the second, while 0 and 3
// play nothing.
void PlayMovie(const Slot& slot, int val) {
    if (val < 1 || val > static_cast<int>(slot.paramsName.size())) return;
    Vosk::Manager::CutSceneManager::Instance()->PlayMovie(slot.paramsName[static_cast<size_t>(val - 1)]);
}

}  // namespace

void MapInfoServerMapFlag::SyncFlag(Slot& slot, int val) {
    using Type = CustomFlagSlotDriveType;
    // Saved before anything can return early, so a value for an instance that is not loaded waits
    // for OnInstanceLoaded.
    slot.SaveValue(val);
    switch (slot.driveType) {
        case Type::CutScene:
            return PlayMovie(slot, val);
        case Type::DoScript:
            return CallScript(slot, val);
        case Type::ShakeCamera:
            return val == 0 ? void() : ShakeCamera(slot);
        default:
            break;
    }
    // A slot before this one may have had the level left.
    if (!owner) return;
    engine::SceneObject* target =
        slot.DrivesUI() ? slot.driveTarget.Get() : owner->FindLoadedInstance(slot.driveTargetInstId);
    if (target && slot.driveType == Type::DepartureBool) {
        // Has to be read before SetActive changes it. Only a switch from inactive to active makes
        // the animator slots of this instance apply their values again.
        const bool appears = val > 0 && !target->IsActive();
        target->SetActive(val > 0);
        if (slot.maploaderTarget) slot.maploaderTarget->SetActive(val > 0);
        if (appears && owner) owner->OnInstanceShown(slot.driveTargetInstId);
        return;
    }
    auto* animator = target ? target->GetComponent<engine::Animator>() : nullptr;
    // DepartureBool slots whose instance is not loaded end here as well, and their maploaderTarget
    // is then left unswitched.
    if (!animator) return LogMgr::WarningParam(LogMgr::Map, "Flag target is null");
    switch (slot.driveType) {
        case Type::AnimatorBool:
        case Type::UIAnimatorBool:
            animator->SetBool(slot.driveEventName, val > 0);
            break;
        case Type::AnimatorTrigger:
            animator->SetTrigger(slot.driveEventName);
            break;
        case Type::AnimatorInt:
            animator->SetInteger(slot.driveEventName, val);
            break;
        case Type::AnimatorIntergerEqual:
        case Type::UIAnimatorInt:
            // With integerParams[0] at 3, the value 3 sets the parameter to true and any other
            // sets it to false.
            if (!slot.integerParams.empty())
                animator->SetBool(slot.driveEventName, val == slot.integerParams[0]);
            break;
        default:
            break;
    }
}
