/*
 * Keeps one ClassBinding per described type for the whole process and answers lookups in it.
 * BindingOf makes a binding, and those of its bases, on first request; Add fills it, and Find
 * searches it by name, turning described fields into members as they are asked for. FindShownAs
 * uses the registered derived classes to tell what a pointer really refers to, and remembers the
 * answer, so classes have to be bound before the first such pointer arrives.
 */
#include "engine/script/class_binding.h"

#include <memory>

#include "engine/reflect/object.h"
#include "engine/script/box.h"
#include "engine/script/described.h"

namespace engine::script {

namespace {

std::deque<ClassBinding>& Bindings() {
    // A deque leaves its elements in place as it grows, so the references and pointers handed out
    // stay valid. It is never deleted and thus outlasts static destruction.
    static auto* all = new std::deque<ClassBinding>;
    return *all;
}

}  // namespace

ClassBinding& BindingOf(const TypeInfo& type) {
    if (type.binding) return *type.binding;
    ClassBinding& binding = Bindings().emplace_back();
    type.binding = &binding;
    binding.name = type.name;
    binding.type = &type;
    // Taken before the base is visited: if the first type asked for has one unbound base, it
    // becomes 1 and its base 2.
    binding.number = static_cast<int>(Bindings().size());
    binding.isObject = type.IsA(TypeOf<Object>());
    if (type.base) binding.base = &BindingOf(*type.base);
    return binding;
}

std::string Member::DisplayName() const {
    if (!owner) return name;
    if (name == callName) return owner->name;
    return owner->name + (call && !classWide ? ":" : ".") + name;
}

Member NativeMember(std::string name, int (*invoke)(lua_State*, const BoundFunction&)) {
    // Never freed, because copies of the Member share the bare pointer.
    auto* function = new BoundFunction;
    function->invoke = invoke;
    Member member;
    member.name = std::move(name);
    member.call = function;
    return member;
}

Member& ClassBinding::Add(std::string_view memberName, bool classWide) {
    Member& member = (classWide ? classMembers : members)[std::string(memberName)];
    if (!member.owner) {
        member.name = memberName;
        member.owner = this;
        member.classWide = classWide;
    }
    return member;
}

void ClassBinding::AddDerived(const Derived& added) {
    const auto isSame = [&](const Derived& known) { return known.binding == added.binding; };
    // Engine objects are left out, as their own Type() already names the real class. Adding a
    // class twice keeps the first entry.
    if (!isObject && std::ranges::none_of(derived, isSame)) derived.push_back(added);
}

void ClassBinding::TakeNil() {
    const auto allow = [](const Member& member) {
        // Walks all forms under one name. Getters and setters stay as they are.
        for (const BoundFunction* form = member.call; form; form = form->next) {
            const_cast<BoundFunction*>(form)->TakeNil();  // bindings are made by whoever binds the class
        }
    };
    for (const auto& [name, member] : members) allow(member);
    for (const auto& [name, member] : classMembers) allow(member);
    allow(constructor);
}

// A setter may stand in a class that inherits the field, so it looks further.
const FieldInfo* ClassBinding::DescribedField(std::string_view fieldName, bool alsoInherited) const {
    if (alsoInherited) return type->FindField(fieldName);
    for (const FieldInfo& field : type->fields) {
        if (field.name == fieldName) return &field;
    }
    return nullptr;
}

const Member* ClassBinding::Find(std::string_view memberName, bool classWide) const {
    const auto& own = classWide ? classMembers : members;
    const auto found = own.find(memberName);
    // A member with only a setter doesn't end the search: a described field, even an inherited
    // one, may still supply the rest.
    const bool isSetterOnly = found != own.end() && !found->second.call && !found->second.get;
    if (found != own.end() && !isSetterOnly) return &found->second;
    if (const FieldInfo* field = classWide || !type ? nullptr : DescribedField(memberName, isSetterOnly)) {
        // Stored in the class where the field was found, so this const lookup can change
        // `members`.
        Member& member = const_cast<ClassBinding*>(this)->Add(memberName, false);
        BindField(member, *field);
        return &member;
    }
    if (base) {
        if (const Member* member = base->Find(memberName, classWide)) return member;
    }
    for (const Interface& interface : interfaces) {
        if (const Member* member = interface.binding->Find(memberName, classWide)) return member;
    }
    return nullptr;
}

// What a pointer refers to -----------------------------------------------------------------------------

namespace {

// The most derived bound class that the object is, below `shown`.
ShownAs Descend(ShownAs shown) {
    // The first class whose cast succeeds is followed further down, so among siblings the order of
    // binding decides.
    for (const ClassBinding::Derived& derived : shown.binding->derived) {
        if (void* pointer = derived.cast(shown.pointer)) return Descend({derived.binding, pointer, nullptr});
    }
    return shown;
}

struct KnownType {
    const std::type_info* dynamicType;
    // Part of the key because offsets count from the part that the pointer refers to, which
    // differs between the classes asked for.
    const ClassBinding* asked;
    bool operator==(const KnownType&) const = default;
};
struct KnownTypeHash {
    size_t operator()(const KnownType& known) const {
        return reinterpret_cast<size_t>(known.dynamicType) * 31 + reinterpret_cast<size_t>(known.asked);
    }
};
struct Way {
    const ClassBinding* binding;
    std::ptrdiff_t offset;
    bool isObject;
};

}  // namespace

ShownAs FindShownAs(void* pointer, const std::type_info& dynamicType, const ClassBinding& binding,
                    Object* (*toObject)(void*)) {
    // All objects of one dynamic type have their parts in the same places.
    static std::unordered_map<KnownType, Way, KnownTypeHash> ways;
    const auto [known, isNew] = ways.try_emplace({&dynamicType, &binding});
    Way& way = known->second;
    if (isNew) {
        if (Object* object = toObject ? toObject(pointer) : nullptr) {
            // If `pointer` lies 16 bytes into the object, the offset is -16 and leads from any
            // later pointer of this kind back to its own object. The binding stays the one asked
            // for.
            way = {&binding, reinterpret_cast<char*>(object) - static_cast<char*>(pointer), true};
        } else {
            const ShownAs shown = Descend({&binding, pointer, nullptr});
            way = {shown.binding, static_cast<char*>(shown.pointer) - static_cast<char*>(pointer), false};
        }
    }
    void* place = static_cast<char*>(pointer) + way.offset;
    return {way.binding, place, way.isObject ? static_cast<Object*>(place) : nullptr};
}

}  // namespace engine::script
