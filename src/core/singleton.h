#pragma once
// The two bases that give a class exactly one reachable instance.
//
// VoskSingleton<T> is for managers, components of a scene object:
//     class LevelManager : public VoskSingleton<LevelManager> {
//         TARN_TYPE(LevelManager, VoskSingleton, "LevelManager")
// Start-up adds them all. Instance() finds the component that is there, and creates one only as a last
// resort, with an error in the log. Keep no pointer over frames: ask again. An override of Destroyed calls the
// base's.
//
// Instance() is null only in hooks that run while the world is taken down (Disabled, Destroyed, destructors)
// and in what they call; only these test it. The asan build reports each null with its place.
//
// VoskSlimSingleton<T> is for plain objects. They are made when first asked for and stay. Main thread only.

#include "engine/scene/component.h"

namespace detail {
// The live component of that class, or a new one on an object of its own. Null while the world is taken down.
engine::Component* FindOrCreateSingleton(const engine::TypeInfo& type);
void LogSingletonGone(const engine::Component& singleton);
}  // namespace detail

template <class T>
class VoskSingleton : public engine::Component {
    TARN_TYPE(VoskSingleton, engine::Component, "VoskSingleton")
  public:
    static T* Instance() {
        if (T* live = m_instance.Get()) return live;
        m_instance = static_cast<T*>(detail::FindOrCreateSingleton(engine::TypeOf<T>()));
        return m_instance.Get();
    }
    // Never searches and never creates.
    static bool IsInstanceExist() { return static_cast<bool>(m_instance); }

    void Destroyed() override {
        detail::LogSingletonGone(*this);
        m_instance = nullptr;
    }

  protected:
    VoskSingleton() = default;

  private:
    static inline engine::Ref<T> m_instance;
};

template <class T>
class VoskSlimSingleton {
  public:
    static T* Instance() {
        if (!m_instance) m_instance = new T;
        return m_instance;
    }
    static bool IsInstanceExist() { return m_instance != nullptr; }

  private:
    static inline T* m_instance = nullptr;
};
