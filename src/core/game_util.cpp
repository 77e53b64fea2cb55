/*
 * Joins paths, finds scene objects and switches objects or components, without any state of its
 * own. The functions that take an object or a component accept null.
 */
#include "core/game_util.h"

#include <algorithm>

#include "engine/animation/animator.h"
#include "engine/application.h"
#include "engine/ui/event_system.h"

std::string GameUtil::SafeCombinePath(std::string_view path1, std::string_view path2) {
    std::string path(path1);
    // An empty first part gets the slash too. "ui" and "a\b" give "ui/a/b".
    if (!path.ends_with('/') && !path.ends_with('\\')) path += '/';
    path += path2;
    std::ranges::replace(path, '\\', '/');
    return path;
}

engine::SceneObject* GameUtil::FindChildRecursive(const engine::SceneObject* parent, std::string_view name) {
    if (!parent) return nullptr;
    engine::SceneObject* found = parent->FindDeep(name);
    // Bones have objects only once somebody has asked for them.
    parent->ForEachComponent<engine::Animator>(
        [&](engine::Animator* animator) {
            // Asked only while nothing is found, so the first animator with such a bone wins.
            if (!found) found = animator->FindBone(name);
        },
        true);
    return found;
}

engine::SceneObject* GameUtil::FindByObjectPath(engine::SceneObject* parent, std::string_view path) {
    if (!parent || path.empty() || path.size() < parent->name.size()) return nullptr;
    if (path.size() == parent->name.size()) return path == parent->name ? parent : nullptr;
    // The 1 skips the separator: below "Root", "Root/Body/Head" leaves "Body/Head". The path is
    // longer than the name here, so substr can't throw.
    const std::string_view below = path.substr(parent->name.size() + 1);
    return below.empty() ? nullptr : parent->Find(below);
}

void GameUtil::ClearUISelection() {
    if (engine::EventSystem* events = engine::EventSystem::Current()) events->SetSelected(nullptr);
}

void GameUtil::SetActiveOptimized(engine::SceneObject* object, bool active) {
    if (object && object->IsActive() != active) object->SetActive(active);
}

void GameUtil::EnableComponentOptimized(engine::Component* component, bool enabled) {
    if (component && component->IsEnabled() != enabled) component->SetEnabled(enabled);
}

bool GameUtil::NeedDebugLua() {
    return engine::Application::IsEditor() && !engine::Application::IsMobile();
}
