#pragma once
// Shows C++ classes to the scripts. Described classes and fields need nothing here; methods and properties do:
//
//     void BindActors(engine::script::Binder& binder) {
//         binder.Class<ActorManager>()
//             .Methods<&ActorManager::Find, &ActorManager::Hide>()      // manager:Find(id)
//             .Method<&ActorManager::Show>(true)                        // the last argument's default
//             .Properties<&ActorManager::Instance>()                    // ActorManager.Instance, read-only
//             .Property<&ActorManager::Limit, &ActorManager::SetLimit>()
//             .Fields<&ActorManager::onMoved>()                         // events and maps
//             .Methods<Overload<int, Vec3>(&ActorManager::Move),        // chosen by the arguments
//                      Overload<Actor*, Vec3>(&ActorManager::Move)>()
//             .Method("Name", [](ActorManager& self) {})                // made for the scripts
//             .TakesNil()                                               // all so far may go without objects
//             .Methods<&ActorManager::Add>();                           // but this one needs its actor
//     }
//
// The build finds every such function (its name begins with Bind, it stands in no unnamed namespace): in the
// class's own .cpp, or in a bind_*.cpp beside several classes. Names come from C++; properties of the engine
// begin with a small letter. What is static in C++ belongs to the class.
//
// An object, table or function that a script leaves out is refused by name before C++ sees it, unless the
// parameter has a default value or is a std::optional, or the class says so: .TakesNil() after the methods that
// do without. Among overloads that suit a call equally well the one bound first is taken. How types pass: convert.h.

#include "engine/scene/scene_object.h"  // passes almost everywhere
#include "engine/script/state.h"

namespace engine::script {

template <class T>
class ClassBuilder;
struct ScriptReference;

namespace detail {

template <auto getter>
std::string ShownName() {
    std::string name(MemberName<getter>());
    if (IsEngineMember<getter>()) name[0] = static_cast<char>(std::tolower(name[0]));
    return name;
}

}  // namespace detail

class Binder {
  public:
    // A class without a description needs its name, with dots.
    template <class T>
    ClassBuilder<T> Class(std::string_view name = {}) {
        ClassBinding& binding = ClassOf<T>();
        Touch(binding, name.empty() && binding.name.empty() ? std::string_view(TypeName<T>()) : name);
        return ClassBuilder<T>(*this, binding);
    }

    // Everything that the build has found in a library.
    Binder& Add(const FoundClasses& found);

    // The members come from DescribeEnum, or from the list. What TARN_ENUM declares is here already.
    template <class E>
    Binder& Enum(std::string_view name = {}) {
        const EnumInfo& info = DescribeEnum(E{});
        return AddEnum(name.empty() ? info.name : name, info.members);
    }
    template <class E>
    Binder& Enum(std::string_view name, std::initializer_list<std::pair<std::string_view, E>> members) {
        std::vector<EnumInfo::Member> list;
        for (const auto& [member, value] : members) list.push_back({member, static_cast<int64_t>(value)});
        return AddEnum(name, list);
    }

    // A function without a class, by its path: "print", "Vector3.Distance".
    template <class F, class... D>
    Binder& Function(std::string_view path, F function, D... defaults) {
        return AddFunction(path, detail::MakeFunction(function, defaults...));
    }

  private:
    friend class State;
    friend ScriptReference MakeReference(const std::vector<BindFunction>& bindings);
    struct EnumTable {
        std::string name;
        std::vector<std::pair<std::string, int64_t>> members;
    };

    void Install(lua_State* L) const;
    void Touch(ClassBinding& binding, std::string_view name);
    Binder& AddEnum(std::string_view name, const std::vector<EnumInfo::Member>& members);
    Binder& AddFunction(std::string_view path, const BoundFunction* function);

    std::vector<ClassBinding*> classes_;
    std::vector<EnumTable> enums_;
    std::deque<Member> functions_;
};

// For State::Bind: everything that the build has found in a library.
template <const FoundClasses& (*found)()>
void BindFound(Binder& binder) {
    binder.Add(found());
}

// The next form of a member goes behind those before it.
void AddForm(const BoundFunction*& forms, const BoundFunction* added);

template <class T>
class ClassBuilder {
  public:
    ClassBuilder(Binder& binder, ClassBinding& binding) : binder_(binder), binding_(binding) {}

    // A base that is bound, too, unless the description has named it. What C++ returns as a B shows up as a T
    // where it is one. Engine objects need none of it.
    template <class B>
    ClassBuilder& Base() {
        static_assert(std::is_base_of_v<B, T>);
        ClassBinding& base = ClassOf<B>();
        if (!binding_.base) {
            binding_.base = &base;
            alignas(T) static char space[sizeof(T)];
            T* object = reinterpret_cast<T*>(space);
            binding_.baseOffset = reinterpret_cast<char*>(static_cast<B*>(object)) - space;
        }
        if constexpr (std::is_polymorphic_v<B>) {
            base.AddDerived({&binding_, [](void* pointer) -> void* {
                                 return dynamic_cast<T*>(static_cast<B*>(pointer));
                             }});
        }
        return *this;
    }
    // Scripts may read the fields of such objects but write none, nor change the lists, maps and records in them.
    // Classes below it are so, too; what has a setter of its own can be set.
    ClassBuilder& ReadOnly() {
        binding_.isReadOnly = true;
        return *this;
    }
    // The members of an interface that is bound as a class of its own.
    template <class I>
    ClassBuilder& Interface() {
        binding_.interfaces.push_back(
            {&ClassOf<I>(), [](void* object) -> void* { return static_cast<I*>(static_cast<T*>(object)); }});
        return *this;
    }

    // Scripts write Name(...): the class's own constructor with these parameters, or a function that makes
    // one.
    template <class... P, class... D>
    ClassBuilder& Constructor(D... defaults) {
        return Factory(
            +[](P... parameters) { return T(std::forward<P>(parameters)...); }, defaults...);
    }
    template <class F, class... D>
    ClassBuilder& Factory(F function, D... defaults) {
        AddForm(binding_.constructor.call, detail::MakeFunction(function, defaults...));
        return *this;
    }

    // Members by themselves: their names are theirs in C++.
    template <auto... members>
    ClassBuilder& Methods() {
        (Method<members>(), ...);
        return *this;
    }
    template <auto member, class... D>
    ClassBuilder& Method(D... defaults) {
        if constexpr (std::is_member_function_pointer_v<decltype(member)>) {
            return Method(MemberName<member>(), member, defaults...);
        } else {
            return StaticMethod(MemberName<member>(), member, defaults...);
        }
    }
    // All functions so far do something sensible without their objects, tables and functions: nil isn't refused.
    ClassBuilder& TakesNil() {
        binding_.TakeNil();
        return *this;
    }
    template <auto... getters>
    ClassBuilder& Properties() {
        (Property<getters>(), ...);
        return *this;
    }
    template <auto getter>
    ClassBuilder& Property() {
        if constexpr (std::is_member_function_pointer_v<decltype(getter)>) {
            return Property(detail::ShownName<getter>(), getter);
        } else {
            return StaticProperty(detail::ShownName<getter>(), getter);
        }
    }
    template <auto getter, auto setter>
    ClassBuilder& Property() {
        if constexpr (std::is_member_function_pointer_v<decltype(getter)>) {
            return Property(detail::ShownName<getter>(), getter, setter);
        } else {
            return StaticProperty(detail::ShownName<getter>(), getter, setter);
        }
    }
    // For fields of the description that must not be written past the class: SetSpeed for "speed" or "Speed".
    template <auto... setters>
    ClassBuilder& Setters() {
        (Setter(SetName(MemberName<setters>()), setters), ...);
        return *this;
    }
    // Public fields that the class's description doesn't name. Writable where C++ can assign them and the
    // description doesn't say ReadOnly.
    template <auto... fields>
    ClassBuilder& Fields() {
        (AddField(MemberName<fields>(), fields), ...);
        return *this;
    }

    template <class F, class... D>
    ClassBuilder& Method(std::string_view name, F function, D... defaults) {
        AddForm(binding_.Add(name, false).call, detail::MakeMethod<T>(function, defaults...));
        return *this;
    }
    template <class F, class... D>
    ClassBuilder& StaticMethod(std::string_view name, F function, D... defaults) {
        AddForm(binding_.Add(name, true).call, detail::MakeFunction(function, defaults...));
        return *this;
    }

    template <class G>
    ClassBuilder& Property(std::string_view name, G getter) {
        binding_.Add(name, false).get = detail::MakeMethod<T>(getter);
        return *this;
    }
    template <class G, class S>
    ClassBuilder& Property(std::string_view name, G getter, S setter) {
        Property(name, getter);
        binding_.Add(name, false).set = detail::TakingNil(detail::MakeMethod<T>(setter));
        return *this;
    }
    // For a field of the description that must not be written past the class.
    template <class S>
    ClassBuilder& Setter(std::string_view field, S setter) {
        binding_.Add(field, false).set = detail::TakingNil(detail::MakeMethod<T>(setter));
        return *this;
    }
    template <class G>
    ClassBuilder& StaticProperty(std::string_view name, G getter) {
        binding_.Add(name, true).get = detail::MakeFunction(getter);
        return *this;
    }
    template <class G, class S>
    ClassBuilder& StaticProperty(std::string_view name, G getter, S setter) {
        StaticProperty(name, getter);
        binding_.Add(name, true).set = detail::TakingNil(detail::MakeFunction(setter));
        return *this;
    }

    template <class M, class C>
    ClassBuilder& Field(std::string_view name, M C::*field) {
        Property(name, [field](T& self) -> M& { return self.*field; });
        if constexpr (isSettable<M>) {
            BoundFunction* set =
                detail::MakeMethod<T>([field](T& self, const M& value) { self.*field = value; });
            set->setsField = true;
            binding_.Add(name, false).set = detail::TakingNil(set);
        }
        return *this;
    }
    template <class M>
    ClassBuilder& StaticField(std::string_view name, M* variable) {
        StaticProperty(name, [variable]() -> M& { return *variable; });
        if constexpr (isSettable<M>) {
            binding_.Add(name, true).set =
                detail::TakingNil(detail::MakeFunction([variable](const M& value) { *variable = value; }));
        }
        return *this;
    }
    template <class M>
    ClassBuilder& Constant(std::string_view name, M value) {
        return StaticProperty(name, [value] { return value; });
    }

    // An enumeration inside the class: Class.Kind.Member.
    template <class E>
    ClassBuilder& Enum(std::string_view name, std::initializer_list<std::pair<std::string_view, E>> members) {
        binder_.Enum<E>(binding_.name + "." + std::string(name), members);
        return *this;
    }

  private:
    template <class M>
    static constexpr bool isSettable = !std::is_const_v<M> && std::is_copy_assignable_v<M>;

    template <class M, class C>
    void AddField(std::string_view name, M C::*field) {
        Field(name, field);
    }
    template <class M>
    void AddField(std::string_view name, M* variable) {
        StaticField(name, variable);
    }
    // The field that a setter is for.
    std::string SetName(std::string_view setter) const {
        std::string name(setter.starts_with("Set") ? setter.substr(3) : setter);
        if (binding_.type && !binding_.type->FindField(name)) {
            name[0] = static_cast<char>(std::tolower(name[0]));
        }
        return name;
    }

    Binder& binder_;
    ClassBinding& binding_;
};

}  // namespace engine::script
