#pragma once
// What the centre of the static data shares with its asset: a table or another part. Used like a std::shared_ptr, which
// would cost much more to compile: the centre has a hundred of them, and a quarter of the client includes it.

#include <memory>

#include "engine/reflect/object.h"

template <class T>
class SharedPart {
  public:
    SharedPart(std::nullptr_t = nullptr) {}  // NOLINT: as a std::shared_ptr converts
    template <class U>
    SharedPart(std::shared_ptr<U> part) : part_(std::move(part)) {  // NOLINT: the same
        static_assert(std::is_convertible_v<U*, T*> || std::is_same_v<U, engine::Object>, "another part");
    }

    T* get() const { return static_cast<T*>(part_.get()); }
    T* operator->() const { return get(); }
    T& operator*() const { return *get(); }
    bool operator==(const SharedPart& other) const = default;
    explicit operator bool() const { return part_ != nullptr; }
    const std::shared_ptr<engine::Object>& Part() const { return part_; }

  private:
    std::shared_ptr<engine::Object> part_;
};

template <class T>
struct engine::detail::ValueTraits<SharedPart<T>> {
    static ValueType Make() {
        ValueType type = SimpleValue<SharedPart<T>>(ValueKind::Asset);
        type.type = [] { return TypeIfDescribed<T>(); };
        type.getObject = [](const void* value) { return Of(value).Part().get(); };
        type.getAsset = [](const void* value) { return Of(value).Part(); };
        type.setAsset = [](void* value, const std::shared_ptr<Object>& asset) {
            if (asset && !As<T>(asset.get())) return false;
            *static_cast<SharedPart<T>*>(value) = asset;
            return true;
        };
        return type;
    }
    static const SharedPart<T>& Of(const void* value) { return *static_cast<const SharedPart<T>*>(value); }
};
