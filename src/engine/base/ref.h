#pragma once
// Ref<T> is how anybody holds an engine object longer than a frame: it tests false once the object is
// destroyed. Each live object has a slot in one table; a slot's generation changes when its object goes, so
// an old handle never finds the slot's next owner. Main thread only.

#include <cstddef>
#include <cstdint>
#include <type_traits>
#include <vector>

namespace engine {

class Object;

namespace detail {

struct ObjectSlot {
    Object* object = nullptr;
    uint32_t generation = 1;
    Object* copy = nullptr;  // while a tree is being copied: what this object became in the copy
};

extern std::vector<ObjectSlot> objectSlots;

struct ObjectHandle {
    uint32_t slot = 0;
    uint32_t generation = 0;  // 0: no object

    bool IsAlive() const { return generation != 0 && objectSlots[slot].generation == generation; }
    friend bool operator==(const ObjectHandle&, const ObjectHandle&) = default;
};

ObjectHandle HandleOf(const Object* object);

template <class T>
ObjectHandle HandleOfAny(const T* object) {
    if constexpr (std::is_base_of_v<Object, T>) {
        return HandleOf(object);
    } else {
        return HandleOf(dynamic_cast<const Object*>(object));  // an interface that components implement
    }
}

}  // namespace detail

// The parts of Ref that need no type, for code that works through type descriptions.
class RefBase {
  public:
    explicit operator bool() const { return handle_.IsAlive(); }
    Object* GetObject() const {
        return handle_.IsAlive() ? detail::objectSlots[handle_.slot].object : nullptr;
    }
    const detail::ObjectHandle& Handle() const { return handle_; }

  protected:
    RefBase() = default;
    RefBase(void* pointer, detail::ObjectHandle handle) : pointer_(pointer), handle_(handle) {}

    void* pointer_ = nullptr;
    detail::ObjectHandle handle_;
};

template <class T>
class Ref : public RefBase {
  public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object)
        : RefBase(const_cast<std::remove_const_t<T>*>(object),
                  object ? detail::HandleOfAny(object) : detail::ObjectHandle()) {}
    template <class U>
    requires(std::is_convertible_v<U*, T*> && !std::is_same_v<U, T>) Ref(const Ref<U>& other)
        : Ref(static_cast<T*>(other.Get())) {}

    T* Get() const { return handle_.IsAlive() ? static_cast<T*>(pointer_) : nullptr; }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }

    friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }
    friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }
    friend bool operator==(const Ref& a, std::nullptr_t) { return !a; }
};

// Watches whatever a callback is bound to: an engine object by handle; anything else counts as living for
// ever.
class WeakOwner {
  public:
    template <class T>
    explicit WeakOwner(const T* owner) {
        if constexpr (std::is_base_of_v<Object, T> || std::is_polymorphic_v<T>) {
            handle_ = detail::HandleOfAny(owner);
            watched_ = handle_.generation != 0;
        }
    }
    explicit operator bool() const { return !watched_ || handle_.IsAlive(); }
    friend bool operator==(const WeakOwner&, const WeakOwner&) = default;

  private:
    detail::ObjectHandle handle_;
    bool watched_ = false;
};

}  // namespace engine
