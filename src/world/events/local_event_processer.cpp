/*
 * Turns the event type of an area's record into the object that carries out the event. The area
 * calls it once when it starts, sets owner on the result and only then calls OnInit, so
 * constructors here can't rely on owner. A type without a class ends in an error in the log and a
 * null result, which the area takes as having nothing to tell.
 */
#include "world/events/local_event_processer.h"

#include "core/log.h"
#include "world/events/story_processers.h"
#include "world/events/view_processers.h"
#include "world/events/x_ray_sight_processer.h"

std::unique_ptr<LocalEventProcesser> MakeProcesser(EventAreaInfo::EventType type) {
    using Type = EventAreaInfo::EventType;
    // There is no default, so a compiler that warns of unhandled enumerators can point out a new
    // type that has no case yet. A number outside the enum matches no case and goes on to the
    // error below.
    switch (type) {
        case Type::PostProcessing:
            return std::make_unique<LocalEventPostEffectProcesser>();
        case Type::EnviromentSound:
            return std::make_unique<LocalEventSoundProcesser>();
        case Type::DeparturePoint:
            return std::make_unique<LocalEventDepartureProcesser>();
        case Type::ServerEvent:
            return std::make_unique<LocalEventServerArea>();
        case Type::AnimatorBool:
            return std::make_unique<LocalEventAnimatorBoolProcesser>();
        case Type::AnimatorTrigger:
            return std::make_unique<LocalEventAnimatorTriggerProcesser>();
        case Type::CutScene:
            return std::make_unique<CutSceneProcesser>();
        case Type::PassiveCameraMode:
            return std::make_unique<LocalEventCameraModeProcesser>();
        case Type::QuestPoint:
            return std::make_unique<QuestPointProcesser>();
        case Type::ReplaceSkybox:
            return std::make_unique<ReplaceSkyboxProcesser>();
        case Type::LayerDefinedArea:
            return std::make_unique<LayerDefinedAreaProcesser>();
        case Type::ReplaceFogSetting:
            return std::make_unique<ReplaceFogSettingProcesser>();
        case Type::ReplaceFrustumSetting:
            return std::make_unique<ReplaceViewFrustumProcesser>();
        case Type::AnimatorBoolUI:
            return std::make_unique<LocalEventAnimatorBoolUIProcesser>();
        case Type::TransparentByXRaySight:
            return std::make_unique<LocalEventTransparentByXRaySightProcesser>();
        case Type::DressNPC:
            return std::make_unique<LocalEventDressNPCProcesser>();
        // Both are known types without a class, so they share the way of unknown numbers: logged,
        // then null.
        case Type::Invalid:
        case Type::ShakeCamera:
            break;
    }
    // An enumerator is logged by its name. A number that has none gives an empty name, and the
    // number itself is logged instead.
    const std::string_view name = DescribeEnum(type).NameOf(static_cast<int64_t>(type));
    LogMgr::ErrorParam(LogMgr::Map, "No processer match for {0}",
                       name.empty() ? std::to_string(static_cast<int>(type)) : std::string(name));
    return nullptr;
}
