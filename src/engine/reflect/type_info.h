#pragma once
// The one description of a type: its name, base and fields. Loading, copying, JSON and script access all come
// from it, so a field is named in one place only.
//
// An engine object (component, asset) says, first thing in its class:
//     class Mover : public engine::Component {
//         TARN_TYPE(Mover, engine::Component, "TarnGame.Mover")
//       public:
//         static void Describe(engine::TypeBuilder<Mover>& type);   // only when it has fields of its own
// and in the .cpp
//     void Mover::Describe(engine::TypeBuilder<Mover>& type) { type.Fields<&Mover::speed, &Mover::range_>();
//     }
// Fields take their names from C++ ("speed", "range"). Its engine base stands first among its bases. A plain
// record (a struct without virtual functions) needs no macro, only a Describe, which also gives its base
// where it has one, and its name where that isn't the C++ one:
//     type.Name("SEffectItem").Base<SItem>().Fields<&SEffectItem::id>();
// Nothing else has to name the class: the build finds every TARN_TYPE in a header and makes it known by name
// to templates, outlets, windows and scripts (cmake/find_classes.py). What scripts may call: script/binder.h.

#include <new>
#include <string>
#include <string_view>
#include <vector>

#include "engine/reflect/found_classes.h"
#include "engine/reflect/value_type.h"

namespace engine {

namespace script {
struct ClassBinding;
}

enum FieldFlags : uint8_t {
    fieldStored = 0,
    fieldRuntime = 1,   // shown to scripts, but neither loaded, copied nor written
    fieldReadOnly = 2,  // scripts can't write it
    fieldAsset = 4,     // a text that names an asset, or a reference to one: reported when content is checked
    fieldAssetIfSet = 8,  // the same, but only when it isn't empty
};

struct FieldInfo {
    std::string_view name;
    const ValueType* type;
    uint32_t offset;
    uint8_t flags;

    void* In(void* object) const { return static_cast<char*>(object) + offset; }
    const void* In(const void* object) const { return static_cast<const char*>(object) + offset; }
    bool IsStored() const { return !(flags & fieldRuntime); }
};

class TypeInfo {
  public:
    std::string name;  // with dots: "TarnGame.LuaManager"
    const TypeInfo* base = nullptr;
    size_t size = 0;
    std::vector<FieldInfo> fields;  // its own, in the order of declaration
    uint8_t hooks = 0;              // a component's overridden per-frame callbacks
    // The kind of transform that a component's object must have: `using NeededTransform = ...` in its class.
    const TypeInfo* neededTransform = nullptr;

    // Makes an engine object on the heap. None for records and abstract classes.
    Object* (*create)() = nullptr;
    // Builds and ends a record in place. None for engine objects.
    void (*construct)(void* memory) = nullptr;
    void (*destruct)(void* record) = nullptr;

    std::string_view ShortName() const;  // the part after the last dot
    bool IsA(const TypeInfo& other) const {
        return ancestors_.size() >= other.ancestors_.size() &&
               ancestors_[other.ancestors_.size() - 1] == &other;
    }
    const FieldInfo* FindField(std::string_view fieldName) const;  // its own or an inherited one
    const std::vector<const FieldInfo*>& AllFields() const { return allFields_; }  // the base's first
    // Whether a Ref<> stands somewhere in its stored fields, so that copies of a tree must be looked through.
    bool HoldsReferences() const;

    // What the scripts see of it, kept here by the script layer.
    mutable script::ClassBinding* binding = nullptr;

    void Finish();  // once, after the description is complete

  private:
    enum class Search : uint8_t { Open, Running, No, Yes };

    std::vector<const TypeInfo*> ancestors_;  // from the root to itself
    std::vector<const FieldInfo*> allFields_;
    mutable Search references_ = Search::Open;
};

template <class T>
class TypeBuilder {
  public:
    explicit TypeBuilder(TypeInfo& info) : info_(info) {}

    TypeBuilder& Name(std::string_view name) {
        info_.name = name;
        return *this;
    }
    template <class B>
    TypeBuilder& Base() {
        static_assert(std::is_base_of_v<B, T>);
        info_.base = &TypeOf<B>();
        return *this;
    }
    template <auto... members>
    TypeBuilder& Fields(int flags = fieldStored) {
        (Field(MemberName<members>(), members, flags), ...);
        return *this;
    }
    // Under a name that differs from the member's; it must be a literal.
    template <class M, class C>
    TypeBuilder& Field(std::string_view name, M C::*member, int flags = fieldStored) {
        static_assert(std::is_base_of_v<C, T>);
        const char* place = reinterpret_cast<const char*>(&(reinterpret_cast<T*>(Space())->*member));
        info_.fields.push_back(
            {name, &ValueTypeOf<M>(), static_cast<uint32_t>(place - Space()), static_cast<uint8_t>(flags)});
        return *this;
    }

  private:
    // Offsets are taken on raw memory, since an abstract class has no object to take them on.
    static char* Space() {
        alignas(T) static char space[sizeof(T)];
        return space;
    }

    TypeInfo& info_;
};

// Records that can't name their own fields, such as those of the maths, have a function beside them.
void DescribeRecord(TypeBuilder<CurveKey>& type);
void DescribeRecord(TypeBuilder<Rect>& type);
void DescribeRecord(TypeBuilder<Bounds>& type);

namespace detail {

template <class T>
void Build(TypeInfo& info) {
    info.size = sizeof(T);
    if constexpr (std::is_base_of_v<Object, T>) {
        info.name = T::typeName;
        if constexpr (!std::is_same_v<T, Object>) info.base = &TypeOf<typename T::Super>();
        if constexpr (!std::is_abstract_v<T> && std::is_default_constructible_v<T>) {
            info.create = []() -> Object* { return new T; };
        }
        if constexpr (requires { typename T::NeededTransform; })
            info.neededTransform = &TypeOf<typename T::NeededTransform>();
        if constexpr (requires { T::template FindHooks<T>(); }) info.hooks = T::template FindHooks<T>();
    } else if constexpr (std::is_default_constructible_v<T>) {
        info.construct = [](void* memory) { new (memory) T(); };
        info.destruct = [](void* record) { static_cast<T*>(record)->~T(); };
    }
    // A class without a Describe of its own inherits its base's, which doesn't take this builder.
    TypeBuilder<T> builder(info);
    if constexpr (requires { T::Describe(builder); }) {
        T::Describe(builder);
    } else if constexpr (requires { DescribeRecord(builder); }) {
        DescribeRecord(builder);
    }
    if (info.name.empty() && !info.fields.empty()) info.name = TypeName<T>();
    info.Finish();
}

struct TypeHolder {
    explicit TypeHolder(void (*build)(TypeInfo&)) { build(info); }
    TypeHolder(const TypeHolder&) = delete;
    TypeInfo info;
};

// The type of a class that the build finds. Only the lists of found classes hold its definition, so that the other
// files needn't each compile every description (found_type.h).
template <class T>
const TypeInfo& FoundType();

template <class T>
inline constexpr bool isOfTemplate = false;
template <template <class...> class C, class... Arguments>
inline constexpr bool isOfTemplate<C<Arguments...>> = true;

template <class T>
const TypeInfo* TypeIfDescribed() {
    if constexpr (std::is_base_of_v<Object, T>) {
        return &TypeOf<T>();
    } else {
        return nullptr;
    }
}

}  // namespace detail

template <class T>
const TypeInfo& TypeOf() {
    if constexpr (requires { requires T::isFound && !detail::isOfTemplate<T>; }) {
        return detail::FoundType<T>();
    } else {
        static const detail::TypeHolder holder(detail::Build<T>);
        return holder.info;
    }
}

// Makes types findable by name: full ("TarnGame.LuaManager") or short ("LuaManager"; the first registered
// wins).
void RegisterType(const TypeInfo& type);
template <class... T>
void RegisterTypes() {
    (RegisterType(TypeOf<T>()), ...);
}
void RegisterTypes(const FoundClasses& found);
const TypeInfo* FindType(std::string_view name);
const std::vector<const TypeInfo*>& RegisteredTypes();

}  // namespace engine

#define TARN_TYPE(Class, Base, Name)                                            \
  public:                                                                       \
    using Super = Base;                                                         \
    static constexpr std::string_view typeName = Name;                          \
    static constexpr bool isFound = std::string_view(__FILE__).ends_with(".h"); \
    const ::engine::TypeInfo& Type() const override {                           \
        return ::engine::TypeOf<Class>();                                       \
    }                                                                           \
                                                                                \
  private:
