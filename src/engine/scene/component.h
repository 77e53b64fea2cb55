#pragma once
// Base of everything that gives a scene object behaviour. Override only the hooks you need: one that isn't
// overridden costs nothing in its step. An exception that leaves a hook is logged and ends that call only.
//
// Order: Created (once, when the object is first active in the hierarchy; inside AddComponent if it is),
// Enabled, Started (once, at the begin of a later frame, before any per-frame hook), then FixedUpdate,
// Update, LateUpdate each frame in the order of creation; Disabled, Destroyed. Raw pointers to components are
// good for the running frame only: hold a Ref<T>.

#include <functional>

#include "engine/reflect/object.h"
#include "engine/scene/routine.h"

namespace engine {

class Collider;
class SceneObject;
class Transform;
class World;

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

    void Destroy();     // at the end of the frame
    void DestroyNow();  // hooks run and handles end at once

    // "Object name(TarnGame.LuaManager)", for messages.
    std::string DisplayText() const;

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
    virtual void TriggerEntered(Collider&) {}
    virtual void TriggerLeft(Collider&) {}
    virtual void ParentChanged() {}  // its object or one above has another parent
    virtual void RectChanged() {}    // its object's rectangle has another size
    virtual void Spawned() {}        // taken from a spawn pool
    virtual void Despawned() {}      // given back to it
    virtual void Paused(bool paused) {}
    virtual void Quitting() {}

    enum Hook : uint8_t { hookFixedUpdate = 1, hookUpdate = 2, hookLateUpdate = 4, hookLateUpdateLast = 8 };
    // Which per-frame hooks class T overrides. A class with `static constexpr bool lateUpdateLast = true`
    // gets its LateUpdate after those of all others.
    template <class T>
    static constexpr uint8_t FindHooks();

  protected:
    Component() = default;

  private:
    friend class RectTransform;
    friend class SceneObject;
    friend class SpawnPool;
    friend class World;

    void Sync();  // brings Created, Enabled and Disabled in line with the flags
    void Call(void (Component::*hook)());

    SceneObject* owner_ = nullptr;
    uint32_t places_[5] = {};   // where it stands in the world's lists
    bool hasRoutines_ = false;  // or had some since it was last stopped
    bool enabled_ = true;
    bool created_ = false;
    bool on_ = false;  // Enabled has run and Disabled hasn't
    bool started_ = false;
    bool gone_ = false;
    bool inWorld_ = false;
};

namespace detail {
// False as well when the override is private or overloaded, that is, when the name stands for something else
// in T.
template <class T>
concept KeepsFixedUpdate = requires {
    requires std::is_same_v<decltype(&T::FixedUpdate), void (Component::*)()>;
};
template <class T>
concept KeepsUpdate = requires {
    requires std::is_same_v<decltype(&T::Update), void (Component::*)()>;
};
template <class T>
concept KeepsLateUpdate = requires {
    requires std::is_same_v<decltype(&T::LateUpdate), void (Component::*)()>;
};
}  // namespace detail

template <class T>
constexpr uint8_t Component::FindHooks() {
    uint8_t hooks = 0;
    if (!detail::KeepsFixedUpdate<T>) hooks |= hookFixedUpdate;
    if (!detail::KeepsUpdate<T>) hooks |= hookUpdate;
    if (!detail::KeepsLateUpdate<T>) {
        if constexpr (requires { requires T::lateUpdateLast; }) {
            hooks |= hookLateUpdateLast;
        } else {
            hooks |= hookLateUpdate;
        }
    }
    return hooks;
}

}  // namespace engine
