/*
 * Does the conversions that need more than a line: 64-bit integers, vectors, open arguments and
 * classes, and words the errors for values that don't fit. Integers and vectors are made by
 * functions kept in the interpreter's registry, which also holds the part names and the table of
 * classes, so those slots must be filled before the first conversion. Reading uses raw table
 * access and so runs no metamethods. The Fits functions only test and leave the stack as it was,
 * while the Get functions throw WrongKind with the position of the offending value.
 */
#include <cmath>

#include "engine/script/handles.h"

namespace engine::script {

std::string KindName(lua_State* L, int index) {
    if (const Box* box = FindBox(L, index)) {
        const std::string& name = box->binding->name;
        // An object that no longer resolves keeps its class name in the message, as in "destroyed
        // list".
        return (Resolve(L, *box) ? "" : "destroyed ") + (name.empty() ? "object" : name);
    }
    switch (lua_type(L, index)) {
        case LUA_TNONE:
            return "nothing";
        // Scripts see a 64-bit integer as a number too, so messages don't use the interpreter's
        // own name for its type.
        case wholeNumberType:
            return "number";
        default:
            return lua_typename(L, lua_type(L, index));
    }
}

std::string KeyText(lua_State* L, int index) {
    const Value key = Value::At(L, index);
    return key.IsText() ? key.Text() : KindName(L, index);
}

WrongKind::WrongKind(lua_State* L, int at, std::string_view expected)
    : ScriptError(std::string(expected) + " expected, got " + KindName(L, at)), index(at) {}

void ThrowWrongKind(lua_State* L, int index, std::string_view expected) {
    throw WrongKind(L, index, expected);
}

void ThrowOutOfRange(lua_State* L, int index) {
    throw WrongKind("number " + Value::At(L, index).Text() + " is out of range", index);
}

std::string_view GetText(lua_State* L, int index) {
    // Checked first because lua_tolstring gives null for other types. It also turns a number on
    // the stack into a string in place, which is why ReadTable hands out a copy of each key.
    if (lua_type(L, index) != LUA_TSTRING && lua_type(L, index) != LUA_TNUMBER)
        ThrowWrongKind(L, index, "string");
    size_t size;
    const char* text = lua_tolstring(L, index, &size);
    return {text, size};
}

// 64-bit integers --------------------------------------------------------------------------------------

namespace {

// A double holds every whole number up to 2^53 exactly, but not 2^53 + 1.
constexpr int64_t exactInNumber = int64_t{1} << 53;

// Passes the value in two halves, since each 32-bit half is exact as a double. 2^53 + 1 goes as 1
// and 2097152.
void PushLong(lua_State* L, uint64_t bits, bool isUnsigned) {
    lua_rawgeti(L, LUA_REGISTRYINDEX, keyWholeNumber);
    lua_pushnumber(L, static_cast<lua_Number>(bits & 0xffffffff));
    lua_pushnumber(L, static_cast<lua_Number>(bits >> 32));
    lua_pushboolean(L, isUnsigned);
    lua_call(L, 3, 1);
}

}  // namespace

void PushWholeNumber(lua_State* L, int64_t value) {
    if (value >= -exactInNumber && value <= exactInNumber) {
        lua_pushnumber(L, static_cast<lua_Number>(value));
    } else {
        PushLong(L, static_cast<uint64_t>(value), false);
    }
}

void PushWholeNumber(lua_State* L, uint64_t value) {
    if (value <= static_cast<uint64_t>(exactInNumber)) {
        lua_pushnumber(L, static_cast<lua_Number>(value));
    } else {
        // Marked unsigned only above the signed range, so a value that fits both types reaches the
        // script the same from either overload.
        PushLong(L, value, value > static_cast<uint64_t>(INT64_MAX));
    }
}

bool GetWholeNumber(lua_State* L, int index, uint64_t& bits, bool& isUnsigned) {
    if (lua_type(L, index) != wholeNumberType) return false;
    // The value is copied before the function is pushed, since a negative index would shift;
    // lua_insert then puts the function below its argument.
    lua_pushvalue(L, index);
    lua_rawgeti(L, LUA_REGISTRYINDEX, keySplitWholeNumber);
    lua_insert(L, -2);
    lua_call(L, 1, 3);
    // Other values can have this type as well; for them the split function's first result is no
    // number, and `bits` and `isUnsigned` stay unset.
    const bool isWhole = lua_type(L, -3) == LUA_TNUMBER;
    if (isWhole) {
        bits = static_cast<uint64_t>(lua_tonumber(L, -3)) | static_cast<uint64_t>(lua_tonumber(L, -2)) << 32;
        isUnsigned = lua_toboolean(L, -1) != 0;
    }
    lua_pop(L, 3);
    return isWhole;
}

// Vectors ----------------------------------------------------------------------------------------------

namespace {

// `firstPart` is the place of the first part among the names x y z w r g b a, so colours start at
// 4.
struct VectorShape {
    const char* name;
    int firstPart, count;
};
// In the order of VectorKind, whose value is the index here.
constexpr VectorShape shapes[] = {
    {"Vector2", 0, 2}, {"Vector3", 0, 3}, {"Vector4", 0, 4}, {"Quaternion", 0, 4}, {"Color", 4, 4}};
constexpr int alpha = 3;

const VectorShape& ShapeOf(VectorKind kind) {
    return shapes[static_cast<int>(kind)];
}

}  // namespace

float GetOddPart(lua_State* L, int from, VectorKind kind, int part, int vector) {
    // A colour without alpha is opaque. Any other part that is missing or no number is an error.
    if (kind == VectorKind::Color && part == alpha && lua_isnoneornil(L, from)) return 1;
    const VectorShape& shape = ShapeOf(kind);
    // For the third part of a Vector3, 0 + 2 picks z: "Vector3 expected, but z is no number". The
    // error points at the vector, as the part may stand in a temporary slot.
    throw WrongKind(
        std::string(shape.name) + " expected, but " + "xyzwrgba"[shape.firstPart + part] + " is no number",
        vector);
}

void PushVector(lua_State* L, VectorKind kind, const float* parts) {
    lua_rawgeti(L, LUA_REGISTRYINDEX, keyVectors + static_cast<int>(kind));
    const int count = ShapeOf(kind).count;
    for (int i = 0; i < count; ++i) lua_pushnumber(L, static_cast<lua_Number>(parts[i]));
    lua_call(L, count, 1);
}

void GetVector(lua_State* L, int index, VectorKind kind, float* parts) {
    const VectorShape& shape = ShapeOf(kind);
    if (lua_type(L, index) != LUA_TTABLE) ThrowWrongKind(L, index, shape.name);
    if (index < 0) index = lua_gettop(L) + index + 1;
    for (int i = 0; i < shape.count; ++i) {
        lua_rawgeti(L, LUA_REGISTRYINDEX, keyPartNames + shape.firstPart + i);
        // Replaces the part's name on the stack with its value, so one pop clears the round.
        lua_rawget(L, index);
        parts[i] = GetPart(L, -1, kind, i, index);
        lua_pop(L, 1);
    }
}

const char* VectorName(VectorKind kind) {
    return ShapeOf(kind).name;
}

Fit VectorFits(lua_State* L, int index, VectorKind kind) {
    if (lua_type(L, index) != LUA_TTABLE) return Fit::No;
    const VectorShape& shape = ShapeOf(kind);
    if (index < 0) index = lua_gettop(L) + index + 1;
    // Takes a place among all part names, not one counted from the vector's first part.
    auto has = [&](int part) {
        lua_rawgeti(L, LUA_REGISTRYINDEX, keyPartNames + part);
        lua_rawget(L, index);
        const bool isNumber = lua_type(L, -1) == LUA_TNUMBER;
        lua_pop(L, 1);
        return isNumber;
    };
    if (!has(shape.firstPart)) return Fit::No;
    // Red alone decides; GetVector checks the other parts later.
    if (kind == VectorKind::Color) return Fit::Exact;
    // A longer vector passes for a shorter one, but not as well as for itself.
    if (!has(shape.count - 1)) return Fit::No;
    // A table with x, y and z is Loose for Vector2, since it also has part 2, and Exact for
    // Vector3. For Vector4 the line above has already refused it, as w is missing.
    return shape.count < 4 && has(shape.count) ? Fit::Loose : Fit::Exact;
}

// Open arguments ---------------------------------------------------------------------------------------

void Convert<Arguments>::Push(lua_State* L, const Arguments& values) {
    if (values.empty()) return lua_pushnil(L);  // so that a script can ask whether there were any
    lua_createtable(L, static_cast<int>(values.size()), 0);
    for (size_t i = 0; i < values.size(); ++i) {
        values[i].Push(L);
        lua_rawseti(L, -2, static_cast<int>(i) + 1);
    }
}

Arguments Convert<Arguments>::Get(lua_State* L, int index) {
    Arguments values;
    // Takes everything up to the top of the stack, so this must be the last parameter and `index`
    // must be positive. Past the top the result is empty.
    for (int last = lua_gettop(L); index <= last; ++index) values.push_back(Value::At(L, index));
    return values;
}

// Classes ----------------------------------------------------------------------------------------------

namespace {

// Looks the table up as a key in the registry's table of classes. An unknown one yields nil, which
// lua_touserdata turns into null.
const ClassBinding* ClassAt(lua_State* L, int index) {
    if (lua_type(L, index) != LUA_TTABLE) return nullptr;
    lua_pushvalue(L, index);
    lua_rawgeti(L, LUA_REGISTRYINDEX, keyClasses);
    lua_insert(L, -2);
    lua_rawget(L, -2);
    auto* binding = static_cast<const ClassBinding*>(lua_touserdata(L, -1));
    lua_pop(L, 2);
    return binding;
}

}  // namespace

void Convert<const TypeInfo*>::Push(lua_State* L, const TypeInfo* type) {
    if (type) {
        PushClass(L, BindingOf(*type));
    } else {
        lua_pushnil(L);
    }
}

const TypeInfo* Convert<const TypeInfo*>::Get(lua_State* L, int index) {
    if (lua_type(L, index) == LUA_TSTRING) {
        const std::string_view name = GetText(L, index);
        if (const TypeInfo* type = FindType(name)) return type;
        throw WrongKind("there is no class " + std::string(name), index);
    }
    const ClassBinding* binding = ClassAt(L, index);
    // A binding may have no type information; its table then doesn't count as a class here.
    if (!binding || !binding->type) ThrowWrongKind(L, index, "class");
    return binding->type;
}

Fit Convert<const TypeInfo*>::Fits(lua_State* L, int index) {
    // The name isn't looked up yet, so Get may still refuse it. Loose lets an overload that takes
    // a string go first.
    if (lua_type(L, index) == LUA_TSTRING) return Fit::Loose;
    return ClassAt(L, index) ? Fit::Exact : Fit::No;
}

}  // namespace engine::script
