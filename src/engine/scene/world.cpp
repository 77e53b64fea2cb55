/*
 * Drives the components of the running scene. Enter puts a tree's components on the lists for the
 * frame's walks before it activates them, and each component remembers its place in every list it
 * is on. One that leaves has its entries blanked, and DestroyMarked closes the gaps later, so it
 * must not run inside a walk. Destruction has two stages as well: Remove runs the hooks and
 * unlinks, while the memory is freed near the end of DestroyMarked, so pointers held by code that
 * is still running stay good until then.
 */
#include "engine/scene/world.h"

#include "engine/base/console.h"
#include "engine/base/time.h"
#include "engine/scene/template.h"

namespace engine {

namespace {

// A destructor may make others go, which then join the list.
template <class T>
void Free(std::vector<std::unique_ptr<T>>& dead) {
    for (size_t i = 0; i < dead.size(); ++i) const std::unique_ptr<T> last = std::move(dead[i]);
    dead.clear();
}

}  // namespace

World& World::Get() {
    static auto* world = new World;  // outlives static objects that still hold engine objects
    return *world;
}

void World::ReportException(const Component* component, std::exception_ptr error) {
    CallGuarded([component] { return component ? component->DisplayText() : "a callback"; },
                [&error] { std::rethrow_exception(error); });
}

SceneObject* World::FindObject(std::string_view name) const {
    const auto find = [&](const auto& self, std::span<SceneObject* const> objects) -> SceneObject* {
        // Depth first, an object before its children. An inactive object hides all that is below
        // it.
        for (SceneObject* object : objects) {
            if (!object->activeInHierarchy_) continue;
            if (object->name == name) return object;
            if (SceneObject* found = self(self, object->Children())) return found;
        }
        return nullptr;
    };
    return find(find, roots_);
}

Component* World::FindComponent(const TypeInfo& type) const {
    Component* found = nullptr;
    VisitComponents(&type, [&](Component* component) {
        found = component;
        return false;
    });
    return found;
}

size_t World::ComponentCount() const {
    return lists_[listAll].entries.size() - lists_[listAll].holes;
}

// --- Joining and leaving

void World::Enter(std::span<SceneObject* const> objects) {
    // Each step is done for all objects before the next: hooks of the first then find the
    // components of the last on the lists already.
    for (SceneObject* object : objects) EnterLists(object);
    for (SceneObject* object : objects) {
        object->MarkActive(!object->parent_ || object->parent_->activeInHierarchy_);
    }
    for (SceneObject* object : objects) {
        if (object->activeInHierarchy_) object->SyncTree();
    }
}

void World::EnterLists(SceneObject* object) {
    object->inWorld_ = true;
    for (Component* component : object->components_) EnterLists(component);
    for (SceneObject* child : object->children_) EnterLists(child);
}

void World::EnterLists(Component* component) {
    component->inWorld_ = true;
    for (size_t list = 0; list < listCount; ++list) {
        if (!IsOn(component, list)) continue;
        component->places_[list] = static_cast<uint32_t>(lists_[list].entries.size());
        lists_[list].entries.push_back({component, false});
    }
}

void World::LeaveLists(Component* component) {
    for (size_t list = 0; list < listCount; ++list) {
        if (!IsOn(component, list)) continue;
        // Blanked instead of erased, so a walk that is under way keeps its index and the places_
        // of the others stay right.
        lists_[list].entries[component->places_[list]] = {nullptr, false};
        ++lists_[list].holes;
    }
    component->inWorld_ = false;
}

void World::SetRuns(Component* component, bool runs) {
    for (size_t list = 0; list < listAll; ++list) {
        if (IsOn(component, list)) lists_[list].entries[component->places_[list]].runs = runs;
    }
}

void World::CloseHoles(size_t id) {
    List& list = lists_[id];
    // Packing waits until it pays: with 800 entries, 116 gaps are left alone and 117 are closed.
    if (list.holes <= 16 + list.entries.size() / 8) return;
    size_t to = 0;
    for (const Entry& entry : list.entries) {
        if (!entry.component) continue;
        entry.component->places_[id] = static_cast<uint32_t>(to);
        list.entries[to++] = entry;
    }
    list.entries.resize(to);
    list.holes = 0;
}

// --- The frame's steps

void World::QueueStart(Component* component) {
    starting_.push_back({component, Time::Frame()});
}

void World::StartComponents() {
    if (starting_.empty()) return;
    // Swapped out, so that what a Started hook queues lands in starting_ and doesn't disturb this
    // loop.
    startingNow_.swap(starting_);
    for (const NewComponent& entry : startingNow_) {
        Component* component = entry.component.Get();
        if (!component || component->started_ || !component->on_) continue;  // activation queues it again
        if (entry.frame == Time::Frame()) {
            starting_.push_back(entry);
            continue;
        }
        component->started_ = true;
        component->Call(&Component::Started);
        // on_ is read again after the hook, which may have switched the component off.
        SetRuns(component, component->on_);
    }
    startingNow_.clear();
}

void World::Walk(FrameWalk walk) {
    static constexpr void (Component::*hooks[])() = {
#define TARN_HOOK(walk, hook, takesPart) &Component::hook,
        TARN_FRAME_WALKS(TARN_HOOK)
#undef TARN_HOOK
    };
    const auto hook = hooks[static_cast<size_t>(walk)];
    std::vector<Entry>& entries = lists_[static_cast<size_t>(walk)].entries;
    // Fixed at the start: components that join during the walk have their turn in the next one.
    // Entries are reached by index since the list may move.
    const size_t count = entries.size();
    size_t i = 0;
    while (i < count) {
        // The try block is outside the inner loop, so it is entered once unless something throws.
        // If entry 5 of 10 does, it is reported and the walk goes on with entry 6.
        try {
            for (; i < count; ++i) {
                if (entries[i].runs) (entries[i].component->*hook)();
            }
        } catch (...) {
            // Null if the hook took its own component off the lists before it threw; the report
            // then speaks of a callback.
            ReportException(entries[i].component, std::current_exception());
            ++i;
        }
    }
}

void World::FixedUpdate() {
    Walk(FrameWalk::FixedUpdate);
}
void World::Update() {
    Walk(FrameWalk::Update);
}

void World::LateUpdate() {
    Walk(FrameWalk::LateUpdate);
    Walk(FrameWalk::LateUpdateLast);
}

void World::RunRoutinesAndCalls() {
    routines_.RunFrame();
    RunLaterCalls();
}

void World::RunLaterCalls() {
    // Calls added by a call lie beyond count and wait for the next run.
    const size_t count = calls_.size();
    for (size_t i = 0; i < count; ++i) {
        if (!calls_[i].host) calls_[i].cancelled = true;
        const double now = calls_[i].realTime ? Time::RealExact() : Time::NowExact();
        if (calls_[i].cancelled || calls_[i].frame == Time::Frame() || now < calls_[i].due) continue;
        // Out of the list while it runs: the call may add others, which moves the list.
        std::function<void()> call = std::move(calls_[i].call);
        if (calls_[i].interval > 0) {
            // Keeps the beat without making up for lost turns: with interval 1 and due 10, a run
            // at 10.2 sets 11, one at 15.3 sets 15.3.
            calls_[i].due = std::max(calls_[i].due + calls_[i].interval, now);
        } else {
            calls_[i].cancelled = true;
        }
        try {
            call();
        } catch (...) {
            ReportException(calls_[i].host.Get(), std::current_exception());
        }
        if (!calls_[i].cancelled) calls_[i].call = std::move(call);
    }
    std::erase_if(calls_, [](const LaterCall& call) { return call.cancelled; });
}

void World::RunEndOfFrame() {
    routines_.RunEndOfFrame();
}

void World::DestroyMarked() {
    for (size_t i = 0; i < lateDestructions_.size(); ++i) {
        if (lateDestructions_[i].due <= Time::NowExact())
            goingObjects_.push_back(lateDestructions_[i].object);
    }
    std::erase_if(lateDestructions_,
                  [](const auto& late) { return late.due <= Time::NowExact() || !late.object; });
    // The hooks of what goes may mark more, of either kind.
    for (size_t components = 0, objects = 0;;) {
        // Components go first, also those that an object's hooks have just marked. Indices are
        // used because both lists can grow.
        if (components < goingComponents_.size()) {
            if (Component* component = goingComponents_[components++].Get()) Remove(component);
        } else if (objects < goingObjects_.size()) {
            if (SceneObject* object = goingObjects_[objects++].Get()) Remove(object);
        } else {
            break;
        }
    }
    goingComponents_.clear();
    goingObjects_.clear();
    routines_.Sweep();
    // Freed after the hooks of this round, which may still use what has gone.
    Free(deadComponents_);
    Free(deadObjects_);
    for (size_t list = 0; list < listCount; ++list) CloseHoles(list);
}

// --- Destruction

void World::Remove(Component* component) {
    // It was marked twice, or has gone with its owner. A second entry in deadComponents_ would
    // free it twice.
    if (component->gone_) return;
    if (component == component->owner_->transform_) {
        LogError("{0} can't do without its transform", component->owner_->name);
        return;
    }
    End(component);
    SceneObject* owner = component->owner_;
    if (std::erase(owner->components_, component) != 0) ++owner->removals_;
    deadComponents_.emplace_back(component);
}

void World::End(Component* component) {
    component->gone_ = true;
    if (component->inWorld_) {
        component->Sync();
        if (component->created_) component->Call(&Component::Destroyed);
        LeaveLists(component);
    }
    component->Retire();
}

void World::Remove(SceneObject* object) {
    if (object->gone_ || !object->inWorld_) return;
    object->gone_ = true;
    object->RefreshActive();  // Disabled runs in the whole tree before the first Destroyed
    RemoveTreeHooks(object);
    // Comes after the hooks, so they still find the object in its place. The tree stays together
    // below it, so its root alone joins the list.
    object->Detach();
    deadObjects_.emplace_back(object);
}

void World::RemoveTreeHooks(SceneObject* object) {
    object->gone_ = true;
    // What has gone already is passed over, so a walk that a hook has upset can start again.
    for (size_t i = 0; i < object->components_.size();) {
        const uint32_t removals = object->removals_;
        if (!object->components_[i]->gone_) End(object->components_[i]);
        // If ending B in A, B, C also removed A, C would now be at index 1 and i + 1 would miss
        // it. Starting again passes over B, which is gone, and reaches C.
        i = removals == object->removals_ ? i + 1 : 0;
    }
    object->inWorld_ = false;  // what hooks still add to it joins no list
    for (size_t i = 0; i < object->children_.size();) {
        const uint32_t removals = object->removals_;
        if (!object->children_[i]->gone_) RemoveTreeHooks(object->children_[i]);
        i = removals == object->removals_ ? i + 1 : 0;
    }
    object->Retire();
}

void World::ChangeScene(std::string_view name, const Template* content) {
    // A copy, since Remove takes objects out of roots_. Roots that hooks make meanwhile aren't in
    // it and stay.
    const std::vector<SceneObject*> before = roots_;
    for (SceneObject* root : before) {
        if (!root->SurvivesSceneChanges()) Remove(root);
    }
    // Set first, so hooks of the new content run under the new name.
    sceneName_ = name;
    if (content) content->InstantiateScene();
}

void World::Pause(bool paused) {
    // The size is read anew each time, so a component that a hook adds is reached too.
    for (size_t i = 0; i < lists_[listAll].entries.size(); ++i) {
        Component* component = lists_[listAll].entries[i].component;
        if (!component || !component->on_) continue;
        try {
            component->Paused(paused);
        } catch (...) {
            ReportException(component, std::current_exception());
        }
    }
}

void World::Quit() {
    quitting_ = true;
    for (size_t i = 0; i < lists_[listAll].entries.size(); ++i) {
        Component* component = lists_[listAll].entries[i].component;
        if (component && component->created_) component->Call(&Component::Quitting);
    }
    Clear();
}

void World::Clear() {
    // Hooks and destructors of what goes may still make new objects.
    do {
        while (!roots_.empty()) Remove(roots_.back());
        routines_.Clear();
        calls_.clear();
        lateDestructions_.clear();
        DestroyMarked();
    } while (!roots_.empty());
    // Emptied after the loop, since hooks may have queued components until then.
    starting_.clear();
    sceneName_.clear();
    quitting_ = false;
}

}  // namespace engine
