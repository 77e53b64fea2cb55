#pragma once
// MakeReused is std::make_shared in memory that the next of the kind uses again: for what comes and goes many
// times a second, such as the callbacks of effects. Main thread only.

#include <memory>
#include <memory_resource>

template <class T, class... Args>
std::shared_ptr<T> MakeReused(Args&&... args) {
    // Never freed: some of these outlive every static object.
    static auto& memory = *new std::pmr::unsynchronized_pool_resource;
    return std::allocate_shared<T>(std::pmr::polymorphic_allocator<T>(&memory), std::forward<Args>(args)...);
}
