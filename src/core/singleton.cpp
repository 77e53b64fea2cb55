#include "core/singleton.h"

#include "core/log.h"
#include "core/upper_rooms.h"
#include "engine/scene/world.h"

namespace detail {

engine::Component* FindOrCreateSingleton(const engine::TypeInfo& type) {
    if (upper_rooms::isQuitting) return nullptr;
    if (engine::Component* present = engine::World::Get().FindComponent(type)) return present;
    engine::LogError("意外的创建 {0}", type.name);
    return engine::SceneObject::Create("Singleton of " + type.name)->AddComponent(type);
}

void LogSingletonGone(const engine::Component& singleton) {
    LogMgr::LogFormat("Singleton {0} OnDestroy", singleton.DisplayText());
}

}  // namespace detail
