#pragma once
// For the bind_*.cpp files: a manager with what the scripts reach it by.

#include "engine/script/binder.h"

template <class T>
engine::script::ClassBuilder<T> BindSingleton(engine::script::Binder& binder) {
    return binder.Class<T>()
        .StaticProperty("Instance", &T::Instance)
        .StaticMethod("IsInstanceExist", &T::IsInstanceExist);
}
