#pragma once
// Texts, lists and asset references for large read-only data, such as the rows of tables. They are small
// because they only point into a PoolMemory, which keeps everything until it ends itself. Rows therefore cost
// no allocation of their own, and copying one of these values copies a pointer.

#include <cstddef>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/ordered_map.h"
#include "engine/reflect/object.h"
#include "engine/reflect/value_type.h"

namespace engine {

// Never null; an unset text is empty. Ends with a zero byte, so it can't hold one.
class PoolText {
  public:
    constexpr PoolText() = default;
    explicit constexpr PoolText(const char* text) : text_(text) {}  // the text must outlive it

    constexpr operator std::string_view() const { return text_; }
    constexpr std::string_view View() const { return text_; }
    std::string Str() const { return text_; }
    constexpr const char* c_str() const { return text_; }
    constexpr bool empty() const { return *text_ == 0; }

    friend constexpr bool operator==(PoolText a, PoolText b) { return a.View() == b.View(); }
    friend constexpr bool operator==(PoolText a, std::string_view b) { return a.View() == b; }

  private:
    const char* text_ = "";
};

struct PoolListData {
    const void* items = nullptr;
    uint32_t count = 0;
};

template <class T>
class PoolList : public PoolListData {
  public:
    using value_type = T;

    constexpr PoolList() = default;
    constexpr PoolList(const T* first, size_t size) : PoolListData{first, static_cast<uint32_t>(size)} {}

    const T* begin() const { return static_cast<const T*>(items); }
    const T* end() const { return begin() + count; }
    size_t size() const { return count; }
    bool empty() const { return count == 0; }
    // Content may hold fewer entries than the code that reads them expects: the missing ones read as fresh.
    const T& operator[](size_t index) const {
        static const T fresh{};
        return index < count ? begin()[index] : fresh;
    }
    operator std::span<const T>() const { return {begin(), size()}; }
};

// What a list field holds in a new record: `count` fresh entries.
template <class T, size_t count>
PoolList<T> FreshList() {
    static const T items[count]{};
    return {items, count};
}

// One asset that data refers to, shared by all references to it.
struct AssetSlot {
    PoolText path;
    std::shared_ptr<Object> object;
};

class PoolAssetBase {
  public:
    PoolText Path() const { return slot_ ? slot_->path : PoolText(); }
    bool IsSet() const { return slot_ != nullptr; }  // names an asset, whether or not it could be loaded
    Object* GetObject() const { return slot_ ? slot_->object.get() : nullptr; }
    std::shared_ptr<Object> GetShared() const { return slot_ ? slot_->object : nullptr; }
    void SetSlot(AssetSlot* slot) { slot_ = slot; }

  private:
    AssetSlot* slot_ = nullptr;
};

template <class T>
class PoolAsset : public PoolAssetBase {
  public:
    T* Get() const { return As<T>(GetObject()); }  // null when unset or not loaded
    T* operator->() const { return Get(); }
    explicit operator bool() const { return Get() != nullptr; }
};

class PoolMemory {
  public:
    PoolMemory() = default;
    PoolMemory(const PoolMemory&) = delete;
    PoolMemory& operator=(const PoolMemory&) = delete;

    void* Allocate(size_t bytes, size_t alignment = alignof(std::max_align_t));
    PoolText AddText(std::string_view text);  // up to its first zero byte
    AssetSlot* AddAsset(PoolText path);       // null for an empty path
    const OrderedMap<std::string, std::unique_ptr<AssetSlot>>& Assets() const { return assets_; }
    size_t Bytes() const { return bytes_; }

  private:
    std::vector<std::unique_ptr<std::byte[]>> blocks_;
    std::byte* free_ = nullptr;
    size_t left_ = 0;
    size_t bytes_ = 0;
    OrderedMap<std::string, std::unique_ptr<AssetSlot>> assets_;
};

namespace detail {

template <>
struct ValueTraits<PoolText> {
    static ValueType Make() {
        ValueType type = SimpleValue<PoolText>(ValueKind::Text);
        type.getText = [](const void* text) { return static_cast<const PoolText*>(text)->View(); };
        return type;
    }
};

template <class T>
struct ValueTraits<PoolList<T>> {
    static ValueType Make() {
        ValueType type = SimpleValue<PoolList<T>>(ValueKind::List);
        type.element = [] { return &ValueTypeOf<T>(); };
        type.count = [](const void* list) {
            return static_cast<const PoolListData*>(list)->count + size_t{};
        };
        type.at = [](void* list, size_t index) -> void* {
            return const_cast<T*>(static_cast<const PoolList<T>*>(list)->begin()) + index;
        };
        return type;
    }
};

template <class T>
struct ValueTraits<PoolAsset<T>> {
    static ValueType Make() {
        ValueType type = SimpleValue<PoolAsset<T>>(ValueKind::Asset);
        type.type = []() -> const TypeInfo* { return nullptr; };
        type.getObject = [](const void* value) {
            return static_cast<const PoolAssetBase*>(value)->GetObject();
        };
        type.getAsset = [](const void* value) {
            return static_cast<const PoolAssetBase*>(value)->GetShared();
        };
        return type;
    }
};

}  // namespace detail

}  // namespace engine
