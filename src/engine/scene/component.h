#pragma once
// Base of everything that gives a scene object behaviour. Override only the hooks you need: one that isn't
// overridden costs nothing in its step. An exception that leaves a hook is logged and ends that call only.
// What only some rooms tell has an interface there, which a component class can implement: RectListener
// (windows), SpawnListener (pools), TriggerListener (physics).
//
// Order: Created (once, when the object is first active in the hierarchy; inside AddComponent if it is),
// Enabled, Started (once, at the begin of a later frame, before any per-frame hook), then FixedUpdate,
// Update, LateUpdate each frame in the order of creation; Disabled, Destroyed. Raw pointers to components are
// good for the running frame only: hold a Ref<T>.

#include <functional>

#include "engine/base/guard.h"
#include "engine/reflect/object.h"
#include "engine/scene/routine.h"

namespace engine {

class SceneObject;
class Transform;
class World;

// The walks over components that a frame makes: its name, the hook that it calls, and which of the classes
// that override the hook take part. Bits, lists and places all follow from this list.
#define TARN_FRAME_WALKS(WALK)               \
    WALK(FixedUpdate, FixedUpdate, true)     \
    WALK(Update, Update, true)               \
    WALK(LateUpdate, LateUpdate, !comesLast) \
    WALK(LateUpdateLast, LateUpdate, comesLast)

enum class FrameWalk : uint8_t {
#define TARN_NAME(walk, hook, takesPart) walk,
    TARN_FRAME_WALKS(TARN_NAME)
#undef TARN_NAME
        count
};
constexpr size_t frameWalkCount = static_cast<size_t>(FrameWalk::count);

class Component : public Object {
    TARN_TYPE(Component, Object, "Component")
  public:
    static void Describe(TypeBuilder<Component>& type);

    SceneObject* Owner() const { return owner_; }
    Transform* GetTransform() const;
    // The component of that class, an interface or a derived class on the same object.
    template <class T>
    T* GetComponent() const;

    bool IsEnabled() const { return enabled_; }
    void SetEnabled(bool enabled);  // runs Enabled or Disabled before it returns
    bool IsActiveAndEnabled() const { return on_; }
    bool IsCreated() const { return created_; }  // so that it can be called

    void Destroy();     // at the end of the frame
    void DestroyNow();  // hooks run and handles end at once

    // "Object name(TarnGame.LuaManager)", for messages.
    std::string DisplayText() const;
    // Runs a callback of this component: what leaves it is logged under the component's name.
    template <class F>
    void CallGuarded(F&& call) const {
        engine::CallGuarded([this] { return DisplayText(); }, std::forward<F>(call));
    }

    // Runs the routine at once up to its first wait. Does nothing on an inactive object.
    RoutineHandle StartRoutine(Routine routine);
    // The same, with the handle set before the first segment runs.
    void StartRoutine(RoutineHandle& handle, Routine routine);
    void StopAllRoutines();

    // Calls later: they go on while the object is inactive and end when it is destroyed. Zero seconds is the
    // next update. Several may share a name; cancelling ends all of that name, or all when it is empty.
    void CallLater(float seconds, std::function<void()> call, std::string_view name = {});
    void CallLaterRealTime(float seconds, std::function<void()> call, std::string_view name = {});
    void CallEvery(float seconds, std::function<void()> call,
                   std::string_view name = {});  // the first one at once
    void CancelCalls(std::string_view name = {});

    virtual void Created() {}
    virtual void Enabled() {}
    virtual void Started() {}
    virtual void FixedUpdate() {}
    virtual void Update() {}
    virtual void LateUpdate() {}
    virtual void Disabled() {}
    virtual void Destroyed() {}
    virtual void ParentChanged() {}  // its object or one above has another parent
    virtual void Paused(bool paused) {}
    virtual void Quitting() {}

    // In which of the frame's walks class T takes part, a bit each. A class with
    // `static constexpr bool lateUpdateLast = true` gets its LateUpdate after those of all others.
    template <class T>
    static constexpr uint8_t FindHooks();

  protected:
    Component() = default;

  private:
    friend class SceneObject;
    friend class World;

    void Sync();  // brings Created, Enabled and Disabled in line with the flags
    void Call(void (Component::*hook)());

    SceneObject* owner_ = nullptr;
    uint32_t places_[frameWalkCount + 1] = {};  // where it stands in the world's lists
    bool hasRoutines_ = false;                  // or had some since it was last stopped
    bool enabled_ = true;
    bool created_ = false;
    bool on_ = false;  // Enabled has run and Disabled hasn't
    bool started_ = false;
    bool gone_ = false;
    bool inWorld_ = false;
};

template <class T>
constexpr uint8_t Component::FindHooks() {
    constexpr bool comesLast = requires {
        requires T::lateUpdateLast;
    };
    uint8_t walks = 0;
    // The name stands for something else in T when it is overridden, also by a private or overloaded
    // function.
#define TARN_FIND(walk, hook, takesPart)                                                                \
    if (takesPart && !requires { requires std::is_same_v<decltype(&T::hook), void (Component::*)()>; }) \
        walks |= 1 << static_cast<int>(FrameWalk::walk);
    TARN_FRAME_WALKS(TARN_FIND)
#undef TARN_FIND
    return walks;
}

}  // namespace engine
