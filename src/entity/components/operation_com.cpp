/*
 * Keeps two counters in step: how often each control flag is set, and how many set flags forbid
 * each operation. AddCtrlFlag and ReleaseCtrlFlag go through the same table, so a release takes
 * back exactly what the matching add put in. With a stun and a ccfNoMove set, NoMove stands at 2
 * and NoAttack at 1; releasing the stun leaves 1 and 0, so the actor may attack but still not
 * move. The empty SP state and invisibility are also passed on to the actor or its body.
 */
#include "entity/components/operation_com.h"

#include <span>

#include "core/log.h"
#include "engine/base/format.h"
#include "entity/model/actor.h"
#include "entity/proxies/entity_proxy.h"

namespace {

using enum OperationType;

// By flag; those without a line forbid nothing.
std::span<const OperationType> OperationsOf(CHAR_CONTROL_FLAG flag) {
    // The arrays must be static: a span owns nothing and would otherwise point at memory that is
    // gone after the return. A change here applies to adding, releasing and IsOperationInFlg
    // alike.
    static constexpr OperationType fear[] = {NoAttack, NoControl, NoMove, NoSpell, NoUseItem, NoSoul};
    static constexpr OperationType invisible[] = {Invisible};
    static constexpr OperationType detect[] = {DetectInvisible};
    static constexpr OperationType noItem[] = {NoUseItem};
    static constexpr OperationType noMove[] = {NoMove};
    static constexpr OperationType noSelected[] = {NoneTargetable};
    static constexpr OperationType silent[] = {NoSpell};
    static constexpr OperationType stun[] = {NoAttack, NoMove, NoSpell, NoUseItem};
    static constexpr OperationType superStun[] = {NoAttack, NoMove, NoSpell, NoUseItem, SuperStun};
    static constexpr OperationType imune[] = {ImuneToControl};
    static constexpr OperationType spEmpty[] = {SpEmpty};
    static constexpr OperationType transform[] = {Normal};
    static constexpr OperationType noSoul[] = {NoSoul};
    static constexpr OperationType changeCamp[] = {SuperPose, NoMove, NoSpell, NoUseItem, SuperStun};
    static constexpr OperationType noAttack[] = {NoAttack};
    switch (flag) {
        case CHAR_CONTROL_FLAG::ccfFear:
            return fear;
        case CHAR_CONTROL_FLAG::ccfInvisible:
            return invisible;
        case CHAR_CONTROL_FLAG::ccfDetectInvisible:
            return detect;
        case CHAR_CONTROL_FLAG::ccfNoItem:
            return noItem;
        case CHAR_CONTROL_FLAG::ccfNoMove:
            return noMove;
        case CHAR_CONTROL_FLAG::ccfNoSelected:
            return noSelected;
        case CHAR_CONTROL_FLAG::ccfSilent:
            return silent;
        case CHAR_CONTROL_FLAG::ccfStun:
            return stun;
        case CHAR_CONTROL_FLAG::ccfSuperStun:
            return superStun;
        case CHAR_CONTROL_FLAG::ccfImuneToControl:
            return imune;
        case CHAR_CONTROL_FLAG::ccfSpEmpty:
            return spEmpty;
        case CHAR_CONTROL_FLAG::ccfTransform:
            return transform;
        case CHAR_CONTROL_FLAG::ccfNoSoul:
            return noSoul;
        case CHAR_CONTROL_FLAG::ccfChangeCamp:
            return changeCamp;
        case CHAR_CONTROL_FLAG::ccfCanSelectNotAtc:
            return noAttack;
        default:
            // Such a flag is still counted, so IsOn reports it although it touches no operation.
            return {};
    }
}

std::string FlagName(CHAR_CONTROL_FLAG flag) {
    return std::string(DescribeEnum(flag).NameOf(static_cast<int64_t>(flag)));
}

// Numbers come from tables and scripts.
bool IsKnown(CHAR_CONTROL_FLAG flag) {
    // A number without a name in the enum is turned away before it can make an entry in the map.
    const bool known = flag != CHAR_CONTROL_FLAG::ccfInvalid && !FlagName(flag).empty();
    if (!known) LogMgr::ErrorParam(LogMgr::Character, "There is no control flag {0}", static_cast<int>(flag));
    return known;
}

void RefreshVisible(Entity* entity) {
    // Both a missing entity and a missing body are passed over.
    if (EntityProxy* proxy = entity ? entity->EntityProxy() : nullptr) proxy->UpdateVisible(false);
}

}  // namespace

void OperationCom::InitStatic() {}

void OperationCom::ClearCtrlFlags() {
    // Both counters go together: an operation count left behind would have no flag whose release
    // could lower it. Neither the actor nor its body is told.
    charCtrlFlagCounter.clear();
    operationCounter = {};
}

void OperationCom::AddCtrlFlag(CHAR_CONTROL_FLAG which, bool isNew) {
    if (!IsKnown(which)) return;
    // A flag that isn't in the map yet starts at 0, so its first add gives 1.
    const int count = ++charCtrlFlagCounter[which];
    for (const OperationType operation : OperationsOf(which))
        ++operationCounter[static_cast<size_t>(operation)];
    if (which == CHAR_CONTROL_FLAG::ccfDetectInvisible) {
        LogMgr::LogFormat("entity {0}: sync flag to detect in {1}", Entity ? Entity->UID : 0, +1);
    }
    // Null for a missing entity as well as for one that isn't an actor.
    auto* actor = dynamic_cast<Actor*>(Entity);
    // Only the step from 0 to 1 tells the actor; a second add of the same flag just counts.
    // Visibility, in contrast, is refreshed at each add.
    if (which == CHAR_CONTROL_FLAG::ccfSpEmpty && count == 1 && actor) actor->UpdateSpEmptyState(true, isNew);
    if (which == CHAR_CONTROL_FLAG::ccfInvisible) RefreshVisible(Entity);
}

void OperationCom::ReleaseCtrlFlag(CHAR_CONTROL_FLAG which) {
    if (!IsKnown(which)) return;
    const auto counter = charCtrlFlagCounter.find(which);
    const int count = counter == charCtrlFlagCounter.end() ? 0 : --counter->second;
    // A release without an add is logged and leaves the operation counts alone, so they can't sink
    // below what the other flags need.
    if (counter == charCtrlFlagCounter.end()) {
        LogMgr::ErrorParam(LogMgr::Character, "charCtrlFlagCounter {0} below zero", FlagName(which));
    } else {
        // IsOn only asks whether the entry exists, so one left at 0 would still read as on. The
        // iterator is invalid from here on, which is why the count was copied before.
        if (count == 0) charCtrlFlagCounter.erase(counter);
        for (const OperationType operation : OperationsOf(which))
            --operationCounter[static_cast<size_t>(operation)];
    }
    auto* actor = dynamic_cast<Actor*>(Entity);
    // The count is 0 after the last release and also when the flag wasn't on, so the actor is told
    // in both cases.
    if (which == CHAR_CONTROL_FLAG::ccfSpEmpty && count == 0 && actor) actor->UpdateSpEmptyState(false, true);
    if (which == CHAR_CONTROL_FLAG::ccfInvisible) RefreshVisible(Entity);
}

bool OperationCom::IsOperationInFlg(CHAR_CONTROL_FLAG flg, OperationType operType) {
    const std::span<const OperationType> operations = OperationsOf(flg);
    // Asks the table alone, whatever is set on the entity. A flag that forbids nothing raises an
    // alert and gives false.
    if (operations.empty()) LogMgr::LogAlert(engine::Format("这是未知的状态！{0}", FlagName(flg)));
    return std::find(operations.begin(), operations.end(), operType) != operations.end();
}
