/*
 * Carries values between the Lua stack and C++ memory, led by a ValueType that describes the
 * memory at run time. BindField gives a member its getter and setter. These find the object at
 * stack index 1, go on to the field's place in it, and leave the value itself to PushDescribed and
 * SetDescribed. Records and lists go to scripts as references to their place, through the bindings
 * that PartBinding finds, and DescribedList then serves the entries of such a list with the same
 * two functions, so nesting works to any depth. Refused values are reported by exceptions, so what
 * was changed on the way is put back in catch blocks.
 */
#include "engine/script/described.h"

#include <unordered_map>

#include "engine/reflect/plain_value.h"
#include "engine/script/handles.h"

namespace engine::script {

namespace {

// Declared ahead because the three need each other: DescribedList pushes entries through
// PartBinding, which calls ListBinding, which holds a DescribedList.
const ClassBinding& PartBinding(const ValueType& type);

// One adapter serves one list type and holds no list itself: each call gets the list's address. A
// type without resize has a fixed size; one whose `most` isn't SIZE_MAX can be resized, but only
// by assigning the whole list, not by Insert or Remove.
class DescribedList final : public ListAdapter {
  public:
    explicit DescribedList(const ValueType& type) : type_(type) {}

    size_t Count(const void* list) const override { return type_.count(list); }
    void* Place(void* list, size_t index) const override { return type_.at(list, index); }

    // Plain entries are pushed as values. Here readOnly makes no difference, since PushDescribed
    // uses it for records and lists alone.
    void Push(lua_State* L, int owner, void* list, size_t index) const override {
        const ValueType& element = *type_.element();
        if (element.kind != ValueKind::Record && element.kind != ValueKind::List) {
            PushDescribed(L, owner, element, Place(list, index), false);
        } else if (type_.resize) {
            // A list that can be resized may move its entries, so the script gets owner and index
            // instead of an address.
            PushEntry(L, owner, index, PartBinding(element));
        } else {  // a pooled list stands still for ever
            PushPointer(L, Place(list, index), PartBinding(element), true);
        }
    }

    // Replaces one entry in place. The count stays, so lists with a limit allow it too.
    void Set(lua_State* L, void* list, size_t index, int value) const override {
        if (!type_.resize) ThrowFixedSize();
        SetDescribed(L, *type_.element(), Place(list, index), value);
    }

    // With [a, b, c] and index 1 the list grows to five places and the value goes to place 4. Then
    // c moves to 3 and b to 2, the value is copied to 1, and the list is cut to four: [a, value,
    // b, c].
    void Insert(lua_State* L, void* list, size_t index, int value) const override {
        const size_t count = Count(list);
        if (!type_.resize || type_.most != SIZE_MAX) ThrowFixedSize();
        // The value may be refused, and the others must not have moved by then: it goes to the end first,
        // with a place beyond it to change over.
        type_.resize(list, count + 2);
        try {
            SetDescribed(L, *type_.element(), Place(list, count + 1), value);
        } catch (...) {
            // Both added places go again; the entries before them haven't been touched yet.
            type_.resize(list, count);
            throw;
        }
        // Runs from the end down, so that each entry is copied on before its place is overwritten.
        for (size_t at = count; at > index; --at) Copy(list, at, at - 1);
        Copy(list, index, count + 1);
        type_.resize(list, count + 1);
    }

    // Closes the gap from the front, then drops the last place: [a, b, c] without index 0 becomes
    // [b, c, c], then [b, c]. The index must be below the count; an empty list has nothing to
    // remove, and count - 1 would wrap round.
    void Remove(void* list, size_t index) const override {
        const size_t count = Count(list);
        if (!type_.resize || type_.most != SIZE_MAX) ThrowFixedSize();
        for (size_t at = index; at + 1 < count; ++at) Copy(list, at, at + 1);
        type_.resize(list, count - 1);
    }

  private:
    void Copy(void* list, size_t to, size_t from) const {
        type_.element()->assign(Place(list, to), Place(list, from));
    }

    // Kept by reference, so the description has to outlive the adapter.
    const ValueType& type_;
};

// Makes the binding for a list type at its first use and returns the same one afterwards. Types
// are told apart by their address.
const ClassBinding& ListBinding(const ValueType& type) {
    struct Kind {
        explicit Kind(const ValueType& type) : adapter(type) {}
        TypeInfo info;
        DescribedList adapter;
    };
    // The binding points to the adapter in here. An unordered_map leaves its elements where they
    // are when it grows, so that pointer stays good; a container that moves its elements wouldn't
    // do.
    static std::unordered_map<const ValueType*, Kind> kinds;
    const auto [found, isNew] = kinds.try_emplace(&type, type);
    Kind& kind = found->second;
    if (isNew) {
        kind.info.Finish();
        ClassBinding& binding = BindingOf(kind.info);
        binding.name = "list";
        binding.base = &ListBase();
        binding.list = &kind.adapter;
    }
    return *kind.info.binding;
}

const ClassBinding& PartBinding(const ValueType& type) {
    return type.kind == ValueKind::List ? ListBinding(type) : BindingOf(*type.type());
}

// Members ----------------------------------------------------------------------------------------------

// The object or record that stands there, as a `wanted`.
void* ContentAt(lua_State* L, int index, const ClassBinding& wanted) {
    // Three failures end in the same error: no box at the index, a box whose object can't be
    // resolved, and an object that can't be cast to the wanted class. The cast is skipped when the
    // binding is the wanted one already.
    const Box* box = FindBox(L, index);
    void* content = box ? Resolve(L, *box) : nullptr;
    if (content && box->binding != &wanted) content = CastTo(*box, content, wanted, nullptr);
    if (!content) ThrowWrongKind(L, index, wanted.name);
    return content;
}

// What a getter or setter needs beyond BoundFunction to get from the object on the stack to the
// field.
struct FieldAccess : BoundFunction {
    const FieldInfo* field = nullptr;
    const ClassBinding* owner = nullptr;
    bool isReadOnly = false;

    void* Place(lua_State* L) const { return field->In(ContentAt(L, 1, *owner)); }
    // Place comes first because it proves that index 1 holds a box; only then may the userdata be
    // read as one. This checks the box's own flag. A read-only field is dealt with in BindField,
    // which gives it no setter.
    void* PlaceToSet(lua_State* L) const {
        void* place = Place(L);
        if (static_cast<const Box*>(lua_touserdata(L, 1))->readOnly) ThrowReadOnly();
        return place;
    }
};

// The cast holds because BindField installs the functions below on FieldAccess objects only.
const FieldAccess& AccessOf(const BoundFunction& self) {
    return static_cast<const FieldAccess&>(self);
}

// T must be the type that the field really has, as nothing is checked here; Getter picks it by the
// field's kind.
template <class T>
int GetPlain(lua_State* L, const BoundFunction& self) {
    Convert<T>::Push(L, *static_cast<const T*>(AccessOf(self).Place(L)));
    return 1;
}

int GetAny(lua_State* L, const BoundFunction& self) {
    const FieldAccess& access = AccessOf(self);
    void* place = access.Place(L);
    // The object at index 1 is passed as owner, for fields that are pushed as a reference into it.
    PushDescribed(L, 1, *access.field->type, place, access.isReadOnly);
    return 1;
}

int SetAny(lua_State* L, const BoundFunction& self) {
    const FieldAccess& access = AccessOf(self);
    // The object is found and checked before the value at index 2 is read.
    SetDescribed(L, *access.field->type, access.PlaceToSet(L), 2);
    return 0;
}

// Gives the components as separate Lua values instead of one vector; the result is how many there
// are.
template <class T>
int GetVectorParts(lua_State* L, const BoundFunction& self) {
    return PushParts(L, *static_cast<const T*>(AccessOf(self).Place(L)));
}

template <class T>
int SetVectorParts(lua_State* L, const BoundFunction& self) {
    // Read before the place is looked up, so that a component of the wrong kind leaves the field
    // as it was.
    const T value = GetParts<T>(L);
    *static_cast<T*>(AccessOf(self).PlaceToSet(L)) = value;
    return 0;
}

using InvokeParts = int (*)(lua_State* L, const BoundFunction& self);
// The kind stays -1 and both functions null for a field that isn't a vector.
struct VectorAccess {
    int kind = -1;
    InvokeParts get = nullptr, set = nullptr;
};
template <class T>
constexpr VectorAccess vectorAccess{vectorKind<T>, GetVectorParts<T>, SetVectorParts<T>};

VectorAccess VectorAccessOf(ValueKind kind) {
    switch (kind) {
        case ValueKind::Vec2:
            return vectorAccess<Vec2>;
        case ValueKind::Vec3:
            return vectorAccess<Vec3>;
        case ValueKind::Vec4:
            return vectorAccess<Vec4>;
        case ValueKind::Quat:
            return vectorAccess<Quat>;
        case ValueKind::Color:
            return vectorAccess<Color>;
        default:
            return {};
    }
}

// The kinds that scripts read all the time have a function of their own.
auto Getter(ValueKind kind) {
    switch (kind) {
        case ValueKind::Bool:
            return GetPlain<bool>;
        case ValueKind::Int32:
            return GetPlain<int32_t>;
        case ValueKind::UInt32:
            return GetPlain<uint32_t>;
        case ValueKind::Float:
            return GetPlain<float>;
        default:
            return GetAny;
    }
}

}  // namespace

// The getter is replaced in any case, but a setter that the member already has is kept. The field
// is held by address and must outlive the member.
void BindField(Member& member, const FieldInfo& field) {
    const VectorAccess vector = VectorAccessOf(field.type->kind);
    auto* get = new FieldAccess;
    get->invoke = Getter(field.type->kind);
    get->field = &field;
    get->owner = member.owner;
    get->isReadOnly = (field.flags & fieldReadOnly) != 0;
    get->vectorKind = vector.kind;
    get->invokeParts = vector.get;
    member.get = get;
    if (member.set || (field.flags & fieldReadOnly)) return;
    // Starts as a copy of the getter, which brings along field, owner and vector kind; only the
    // two functions differ.
    auto* set = new FieldAccess(*get);
    set->invoke = SetAny;
    set->invokeParts = vector.set;
    member.set = set;
}

// Values -----------------------------------------------------------------------------------------------

void PushDescribed(lua_State* L, int owner, const ValueType& type, void* value, bool readOnly) {
    switch (type.kind) {
        case ValueKind::Bool:
            lua_pushboolean(L, *static_cast<bool*>(value));
            return;
        case ValueKind::Float:
            lua_pushnumber(L, static_cast<lua_Number>(*static_cast<float*>(value)));
            return;
        case ValueKind::Double:
            lua_pushnumber(L, *static_cast<double*>(value));
            return;
        case ValueKind::Text:
            Convert<std::string_view>::Push(L, type.getText(value));
            return;
        case ValueKind::Vec2:
            Convert<Vec2>::Push(L, *static_cast<Vec2*>(value));
            return;
        case ValueKind::Vec3:
            Convert<Vec3>::Push(L, *static_cast<Vec3*>(value));
            return;
        case ValueKind::Vec4:
            Convert<Vec4>::Push(L, *static_cast<Vec4*>(value));
            return;
        case ValueKind::Quat:
            Convert<Quat>::Push(L, *static_cast<Quat*>(value));
            return;
        case ValueKind::Color:
            Convert<Color>::Push(L, *static_cast<Color*>(value));
            return;
        case ValueKind::Record:
        case ValueKind::List:
            PushPart(L, owner, value, PartBinding(type), readOnly);
            return;
        case ValueKind::Object:
            PushObject(L, type.getObject(value));
            return;
        case ValueKind::Asset:
            Convert<std::shared_ptr<Object>>::Push(L, type.getAsset(value));
            return;
        case ValueKind::Link:
            // A link is a pointer to a row elsewhere, so the row is pushed and not the field's
            // place. A null link becomes nil.
            if (void* row = *static_cast<void**>(value)) {
                PushPointer(L, row, BindingOf(*type.type()), true);
            } else {
                lua_pushnil(L);
            }
            return;
        default:
            // The remaining kinds are whole numbers. Unsigned 64-bit ones are passed on as
            // uint64_t, so that values from 2^63 up don't turn negative.
            if (IsUnsigned64(type)) {
                PushWholeNumber(L, static_cast<uint64_t>(WholeOf(type, value)));
            } else {
                PushWholeNumber(L, WholeOf(type, value));
            }
    }
}

namespace {

void SetWholeNumber(lua_State* L, const ValueType& type, void* value, int index) {
    // The type decides how the script's number is read, and SetWhole then reports whether the
    // field can take it.
    const bool isSet = IsUnsigned64(type) ? SetWhole(type, value, Convert<uint64_t>::Get(L, index))
                                          : SetWhole(type, value, Convert<int64_t>::Get(L, index));
    if (!isSet) ThrowOutOfRange(L, index);
}

// The new entries may be present ones in another order, and one may be refused. So they go behind the present
// ones first, where the list can grow.
void SetList(lua_State* L, const ValueType& type, void* list, int index) {
    if (!type.resize) ThrowFixedSize();
    // A list with a limit might have no room for both sets, so it starts at 0 and is overwritten
    // directly. If an entry is refused there, the list ends up empty, whereas a list without a
    // limit gets its old entries back.
    const size_t before = type.most == SIZE_MAX ? type.count(list) : 0;
    size_t count = 0, at = before;
    try {
        ReadList(
            L, index,
            [&](size_t given) {
                // Makes all places before the first entry is read. For [a, b] set to {b, a} the
                // list grows to four and becomes [a, b, b, a]; places 2 and 3 are then copied to 0
                // and 1, and the list is cut to two.
                if (!type.resize(list, before + given)) throw WrongKind("the list is too long", index);
                count = given;
            },
            [&](int entry) { SetDescribed(L, *type.element(), type.at(list, at++), entry); });
    } catch (...) {
        type.resize(list, before);
        throw;
    }
    if (before == 0) return;
    for (size_t i = 0; i < count; ++i) type.element()->assign(type.at(list, i), type.at(list, before + i));
    type.resize(list, count);
}

}  // namespace

// The counterpart of PushDescribed. Convert runs before the store, so a value that it refuses
// leaves the old one in place.
void SetDescribed(lua_State* L, const ValueType& type, void* value, int index) {
    switch (type.kind) {
        case ValueKind::Bool:
            *static_cast<bool*>(value) = Convert<bool>::Get(L, index);
            return;
        case ValueKind::UInt32:
            *static_cast<uint32_t*>(value) = Convert<uint32_t>::Get(L, index);
            return;
        case ValueKind::Float:
            *static_cast<float*>(value) = Convert<float>::Get(L, index);
            return;
        case ValueKind::Double:
            *static_cast<double*>(value) = Convert<double>::Get(L, index);
            return;
        case ValueKind::Text:
            if (!type.setText) ThrowReadOnly();
            type.setText(value, GetText(L, index));
            return;
        case ValueKind::Vec2:
            *static_cast<Vec2*>(value) = Convert<Vec2>::Get(L, index);
            return;
        case ValueKind::Vec3:
            *static_cast<Vec3*>(value) = Convert<Vec3>::Get(L, index);
            return;
        case ValueKind::Vec4:
            *static_cast<Vec4*>(value) = Convert<Vec4>::Get(L, index);
            return;
        case ValueKind::Quat:
            *static_cast<Quat*>(value) = Convert<Quat>::Get(L, index);
            return;
        case ValueKind::Color:
            *static_cast<Color*>(value) = Convert<Color>::Get(L, index);
            return;
        case ValueKind::Record:
            // Copies the content of the other record, whose class ContentAt has checked; the two
            // stay separate afterwards.
            type.assign(value, ContentAt(L, index, BindingOf(*type.type())));
            return;
        case ValueKind::List:
            SetList(L, type, value, index);
            return;
        case ValueKind::Object:
            if (!type.setObject(value, Convert<Object*>::Get(L, index)))
                ThrowWrongKind(L, index, "another class");
            return;
        case ValueKind::Asset:
            if (!type.setAsset) ThrowReadOnly();
            if (!type.setAsset(value, Convert<std::shared_ptr<Object>>::Get(L, index))) {
                ThrowWrongKind(L, index, "another class");
            }
            return;
        case ValueKind::Link:
            ThrowReadOnly();  // nobody would keep the row alive
        default:
            SetWholeNumber(L, type, value, index);
    }
}

}  // namespace engine::script
