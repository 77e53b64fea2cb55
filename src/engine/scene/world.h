#pragma once
// The running scene: all live objects and their components, the steps of a frame that concern them, routines,
// later calls and destruction. One for the process. RunFrame calls the steps in order; nobody else does.

#include <exception>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/scene_object.h"

namespace engine {

class Template;

class World {
  public:
    static World& Get();

    // Searches over the live scene, active objects only
    SceneObject* FindObject(std::string_view name) const;
    Component* FindComponent(const TypeInfo& type) const;
    template <class T>
    T* FindComponent() const {
        T* found = nullptr;
        VisitComponents(TypeIfAny<T>(),
                        [&](Component* component) { return (found = As<T>(component)) == nullptr; });
        return found;
    }
    template <class T>
    std::vector<T*> FindComponents() const {
        std::vector<T*> all;
        VisitComponents(TypeIfAny<T>(), [&](Component* component) {
            if (T* found = As<T>(component)) all.push_back(found);
            return true;
        });
        return all;
    }
    const std::vector<SceneObject*>& Roots() const { return roots_; }

    // Destroys everything except the trees marked to survive, then brings in the new scene's objects.
    void ChangeScene(std::string_view name, const Template* content = nullptr);
    const std::string& SceneName() const { return sceneName_; }

    // The frame's steps
    void StartComponents();
    void FixedUpdate();
    void Update();
    void RunRoutinesAndCalls();
    void LateUpdate();
    void RunEndOfFrame();
    void DestroyMarked();

    void Pause(bool paused);  // tells every component
    void Quit();              // tells every component, then destroys everything
    bool IsQuitting() const { return quitting_; }
    void Clear();  // everything goes, also what would survive a scene change; for tests and the end

    RoutineScheduler& Routines() { return routines_; }

    // Logs what left a hook, a routine or a later call, with the component it came from.
    void ReportException(const Component* component, std::exception_ptr error);

    // Allocation-free counters for tests and the developer's overlay
    size_t ComponentCount() const;

  private:
    friend class Component;
    friend class SceneObject;
    friend class TreeCopier;

    // A list for each of the frame's walks, and one of all components.
    static constexpr size_t listAll = frameWalkCount, listCount = listAll + 1;

    // Components in the order of their creation. Removing leaves a hole, so that walks and places stay valid;
    // the holes close between frames.
    struct Entry {
        Component* component;
        bool runs;
    };
    struct List {
        std::vector<Entry> entries;
        size_t holes = 0;
    };

    struct LaterCall {
        Ref<Component> host;
        std::string name;
        double due;
        double interval;  // 0: once
        uint64_t frame;   // never runs in the frame in which it was asked for
        bool realTime;
        bool cancelled;
        std::function<void()> call;
    };
    struct LateDestruction {
        Ref<SceneObject> object;
        double due;
    };
    struct NewComponent {
        Ref<Component> component;
        uint64_t frame;
    };

    template <class T>
    static const TypeInfo* TypeIfAny() {
        return detail::TypeIfDescribed<T>();
    }
    static bool IsOn(const Component* component, size_t list) {
        return list == listAll || component->Type().hooks >> list & 1;
    }
    template <class F>
    void VisitComponents(const TypeInfo* type, F&& visit) const {
        const std::vector<Entry>& entries = lists_[listAll].entries;
        for (size_t i = 0; i < entries.size(); ++i) {
            Component* component = entries[i].component;
            if (!component || !component->Owner()->IsActiveInHierarchy()) continue;
            if (type && !component->Type().IsA(*type)) continue;
            if (!visit(component)) return;
        }
    }

    // Trees join the scene: their components join the lists, then hooks run, which can find all of them.
    void Enter(std::span<SceneObject* const> objects);
    void EnterLists(SceneObject* object);
    void EnterLists(Component* component);
    void LeaveLists(Component* component);
    void SetRuns(Component* component, bool runs);
    void QueueStart(Component* component);
    void Walk(FrameWalk walk);
    void CloseHoles(size_t list);
    void RunLaterCalls();
    void Remove(SceneObject* object);
    void RemoveTreeHooks(SceneObject* object);
    void Remove(Component* component);
    void End(Component* component);  // its last hooks, and every handle to it

    List lists_[listCount];
    std::vector<SceneObject*> roots_;
    std::vector<NewComponent> starting_, startingNow_;
    std::vector<LaterCall> calls_;
    std::vector<LateDestruction> lateDestructions_;
    std::vector<Ref<SceneObject>> goingObjects_;
    std::vector<Ref<Component>> goingComponents_;
    std::vector<std::unique_ptr<SceneObject>> deadObjects_;
    std::vector<std::unique_ptr<Component>> deadComponents_;
    RoutineScheduler routines_;
    std::string sceneName_;
    int syncs_ = 0;  // walks under way that run the hooks of trees whose active state changed
    bool quitting_ = false;
};

}  // namespace engine
