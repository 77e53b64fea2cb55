#pragma once
// For the bind_*.cpp files: a manager with what the scripts reach it by.

#include <stdexcept>
#include <type_traits>

#include "engine/scene/component.h"
#include "engine/script/binder.h"

template <class T>
engine::script::ClassBuilder<T> BindSingleton(engine::script::Binder& binder) {
    auto builder = binder.Class<T>();
    builder.StaticProperty("Instance", &T::Instance).StaticMethod("IsInstanceExist", &T::IsInstanceExist);
    if constexpr (std::is_base_of_v<engine::Component, T>) {
        // The next who asks would get a new one that start-up hasn't prepared.
        constexpr auto refuse = [](T&) { throw std::logic_error("a manager lives as long as the game"); };
        builder.Method("Destroy", refuse).Method("DestroyNow", refuse);
    }
    return builder;
}
