// For whoever looks for what is never released: on a keyboard, Q tells which objects have come since the last
// time, R which loaders, T which textures and materials. The debug switch must be on, since players type.

#include <map>

#include "core/game_const.h"
#include "core/log.h"
#include "effects/performance_manager.h"
#include "engine/gfx/material.h"
#include "engine/platform/input.h"
#include "engine/reflect/all_objects.h"
#include "engine/scene/world.h"

namespace {

using Names = PerformanceManager::Names;

// Assets and scene objects have names of their own, while a component goes by the name of the
// object that it sits on. Anything else gives an empty name.
std::string NameOf(engine::Object* object) {
    if (const auto* asset = engine::As<engine::Asset>(object)) return asset->name;
    if (const auto* inScene = engine::As<engine::SceneObject>(object)) return inScene->name;
    const auto* component = engine::As<engine::Component>(object);
    return component && component->Owner() ? component->Owner()->name : std::string();
}

// Of each group what wasn't there before.
Names Difference(const Names& now, const Names& before) {
    // A group gets an entry only once a new name turns up in it, so unchanged groups are absent
    // from the result. With A:{x} before and A:{x, y}, B:{z} now, the result is A:{y}, B:{z}.
    // Names that have vanished are not reported.
    Names added;
    for (const auto& [group, names] : now) {
        const auto known = before.find(group);
        for (const std::string& name : names) {
            if (known == before.end() || !known->second.contains(name)) added[group].insert(name);
        }
    }
    return added;
}

void Print(const Names& added, bool withCounts) {
    engine::LogWarning("Difference Begin");
    for (const auto& [group, names] : added) {
        // The count is that of the new names, not of all names in the group.
        if (withCounts) {
            engine::LogWarning("Diff Begin for {0}, count={1}", group, names.size());
        } else {
            engine::LogWarning("Diff Begin for {0}", group);
        }
        for (const std::string& name : names) engine::LogWarning("{0}", name);
        engine::LogWarning("Diff End for {0}", group);
    }
    engine::LogWarning("Difference End");
}

}  // namespace

void PerformanceManager::TakeSnapshots() {
    if (!GameConst::IsDebug) return;
    const engine::Input& input = engine::Input::Get();
    // At most one snapshot is taken per call; with several keys down, Q wins over R and R over T.
    if (input.IsKeyPressed(engine::Key::Q)) {
        SnapshotObjects();
    } else if (input.IsKeyPressed(engine::Key::R)) {
        SnapshotLoaders();
    } else if (input.IsKeyPressed(engine::Key::T)) {
        SnapshotTypes();
    }
}

void PerformanceManager::SnapshotObjects() {
    // Compares by instance id and not by name, so a further object with a familiar name is still
    // reported. The first press lists everything, because the stored set starts empty.
    std::unordered_set<int> now;
    LogMgr::LogParam(LogMgr::Resource, "snapshot begin");
    for (engine::Object* object : engine::AllObjects()) {
        now.insert(object->InstanceId());
        if (!snapshot.contains(object->InstanceId()))
            LogMgr::LogParam(LogMgr::Resource, "not in snapshot:{0}", NameOf(object));
    }
    LogMgr::LogParam(LogMgr::Resource, "snapshot end");
    // The new set replaces the old one rather than adding to it, so each press compares with the
    // press before.
    snapshot = std::move(now);
}

// Below that object, where there is one, stand the kinds of loaders, and below each kind its loaders.
void PerformanceManager::SnapshotLoaders() {
    const engine::SceneObject* root = engine::World::Get().FindObject("__ResourceLoaderDebuger__");
    // Leaves the last snapshot untouched, so a later press still compares with it.
    if (!root) return;
    Names now;
    for (const engine::SceneObject* group : root->Children()) {
        // Cuts the name at the first bracket, so that "Kind(3)" and a later "Kind(5)" count as the
        // same group. Without a bracket find returns npos and substr keeps the whole name.
        std::set<std::string>& names = now[group->name.substr(0, group->name.find('('))];
        for (const engine::SceneObject* loader : group->Children()) names.insert(loader->name);
    }
    diff = Difference(now, snap);
    Print(diff, false);
    snap = std::move(now);
}

void PerformanceManager::SnapshotTypes() {
    Names now;
    const auto add = [&now](std::string_view type, const std::string& name) {
        // Names are kept as a set, so a second object of the same type and name doesn't show in
        // the difference; this error line is the only sign of it.
        if (!now[std::string(type)].insert(name).second) engine::LogError("{0} Exist {1}", type, name);
    };
    for (engine::Object* object : engine::AllObjects()) {
        if (engine::As<engine::Texture>(object)) add("Texture", NameOf(object));
        if (engine::As<engine::Material>(object)) add("Material", NameOf(object));
    }
    // Has its own stored snapshot, so T and R don't disturb each other's comparison; only `diff`
    // is shared, and each run overwrites it.
    diff = Difference(now, snapType);
    Print(diff, true);
    snapType = std::move(now);
}
