/*
 * Answers VoskSingleton's Instance() once its own reference is empty. A component already in the
 * world wins; failing that, one is added to a new scene object, and an error is logged because
 * start-up should have made it.
 */
#include "core/singleton.h"

#include "core/log.h"
#include "core/upper_rooms.h"
#include "engine/scene/world.h"

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/common_interface_defs.h>
#endif

namespace {

// Whoever asks for a manager that has gone must test the answer: shows who does ask.
void ReportNull([[maybe_unused]] const engine::TypeInfo& type) {
#ifdef __SANITIZE_ADDRESS__
    engine::LogWarning("{0}::Instance() is null, as the world is being taken down", type.name);
    __sanitizer_print_stack_trace();
#endif
}

}  // namespace

namespace detail {

engine::Component* FindOrCreateSingleton(const engine::TypeInfo& type) {
    // Has to come before the search and the creation: a late caller would otherwise bring a
    // manager back.
    if (upper_rooms::isQuitting) {
        ReportNull(type);
        return nullptr;
    }
    if (engine::Component* present = engine::World::Get().FindComponent(type)) return present;
    engine::LogError("意外的创建 {0}", type.name);
    return engine::SceneObject::Create("Singleton of " + type.name)->AddComponent(type);
}

void LogSingletonGone(const engine::Component& singleton) {
    LogMgr::LogFormat("Singleton {0} OnDestroy", singleton.DisplayText());
}

}  // namespace detail
