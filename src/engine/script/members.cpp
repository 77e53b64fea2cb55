// The functions that the interpreter calls when a script touches a C++ object or class: finding the member,
// calling it, and turning what C++ throws into a script error. An error is raised only after the try block
// has ended, so nothing on the C++ side is skipped.

#include "engine/scene/scene_object.h"
#include "engine/script/described.h"
#include "engine/script/handles.h"
#include "engine/script/prelude.h"

namespace engine::script {

namespace {

// What stands behind the functions that are a member: one value, since every call has to fetch it.
struct Access {
    Core& core;
    const Member& member;
};
const Access& AccessAt(lua_State* L) {
    return *static_cast<const Access*>(lua_touserdata(L, lua_upvalueindex(1)));
}

// What stands behind the others: their state, the class and what else MakeAccess gives them.
enum Upvalue { upCore = 1, upBinding, upClassWide, upKnown, upKnownGetters };

Core& CoreAt(lua_State* L) {
    return *static_cast<Core*>(lua_touserdata(L, lua_upvalueindex(upCore)));
}
const ClassBinding& BindingAt(lua_State* L) {
    return *static_cast<const ClassBinding*>(lua_touserdata(L, lua_upvalueindex(upBinding)));
}

std::string Parameters(const BoundFunction& form, bool isMethod) {
    std::string text = "(";
    for (size_t i = isMethod; i < form.arguments.size(); ++i) {
        if (i > size_t{isMethod}) text += ", ";
        text += form.arguments[i].name();
    }
    return text + ")";
}

// How well the arguments on the stack suit the form; below 0 when they don't.
int Score(lua_State* L, const BoundFunction& form) {
    const size_t given = static_cast<size_t>(lua_gettop(L));
    const bool isOpen = !form.arguments.empty() && form.arguments.back().fits == Convert<Arguments>::Fits;
    if (given < form.needed || (given > form.arguments.size() && !isOpen)) return -1;
    int score = 0;
    for (size_t i = 0; i < given && i < form.arguments.size(); ++i) {
        const int at = static_cast<int>(i) + 1;
        if (form.arguments[i].refusesNil && !form.takesNil && lua_isnil(L, at)) return -1;
        const Fit fit = form.arguments[i].fits(L, at);
        if (fit == Fit::No) return -1;
        score += fit == Fit::Exact ? 2 : 1;
    }
    return score;
}

const BoundFunction& Choose(lua_State* L, const Member& member) {
    const BoundFunction* best = nullptr;
    int bestScore = -1;
    for (const BoundFunction* form = member.call; form; form = form->next) {
        const int score = Score(L, *form);
        if (score > bestScore) {
            best = form;
            bestScore = score;
        }
    }
    if (best) return *best;
    if (member.owner && !member.classWide &&
        (!FindBox(L, 1) || member.call->arguments[0].fits(L, 1) == Fit::No)) {
        ThrowWrongKind(L, 1, member.owner->name);
    }
    const bool isMethod = member.owner && !member.classWide;
    std::string text = "no form takes (";
    for (int i = 1 + isMethod; i <= lua_gettop(L); ++i)
        text += (i > 1 + isMethod ? ", " : "") + KindName(L, i);
    text += "), only ";
    for (const BoundFunction* form = member.call; form; form = form->next) {
        text += (form == member.call ? "" : " or ") + Parameters(*form, isMethod);
    }
    throw ScriptError(text);
}

int InvokeMember(lua_State* L, Core& core, const Member& member, const BoundFunction* form) {
    core.running = L;
    try {
        if (form->next) form = &Choose(L, member);
        return form->invoke(L, *form);
    } catch (const std::exception& error) {
        PushError(L, core, member, error);
    }
    return lua_error(L);
}

int CallMember(lua_State* L) {
    const Access& access = AccessAt(L);
    return InvokeMember(L, access.core, access.member, access.member.call);
}

// A function of the class, called on one of its objects, for which it has no use.
int CallOnObject(lua_State* L) {
    if (!FindBox(L, 1)) {
        const Access& access = AccessAt(L);
        PushError(L, access.core, access.member, ScriptError("on an object it must be called with ':'"));
        return lua_error(L);
    }
    lua_remove(L, 1);
    return CallMember(L);
}

int CallGetter(lua_State* L) {
    const Access& access = AccessAt(L);
    return InvokeMember(L, access.core, access.member, access.member.get);
}

// With the object and the value. A class-wide one has no use for the class.
int CallSetter(lua_State* L) {
    const Access& access = AccessAt(L);
    if (access.member.classWide) lua_remove(L, 1);
    return InvokeMember(L, access.core, access.member, access.member.set);
}

void PushAccess(lua_State* L, Core& core, const Member& member, lua_CFunction access) {
    new (lua_newuserdata(L, sizeof(Access))) Access{core, member};
    lua_pushcclosure(L, access, 1);
}

int CallParts(lua_State* L, const BoundFunction* function) {
    const Access& access = AccessAt(L);
    access.core.running = L;
    try {
        return function->invokeParts(L, *function);
    } catch (const std::exception& error) {
        PushError(L, access.core, access.member, error);
    }
    return lua_error(L);
}
int CallPartsGetter(lua_State* L) {
    return CallParts(L, AccessAt(L).member.get);
}
int CallPartsSetter(lua_State* L) {
    return CallParts(L, AccessAt(L).member.set);
}

// The access that the prelude makes for a vector.
void PushPartsGetter(lua_State* L, Core& core, const Member& member) {
    lua_rawgeti(L, LUA_REGISTRYINDEX, keyVectorGetter);
    lua_pushinteger(L, member.get->vectorKind);
    PushAccess(L, core, member, CallPartsGetter);
    lua_call(L, 2, 1);
}
void PushPartsSetter(lua_State* L, Core& core, const Member& member) {
    lua_rawgeti(L, LUA_REGISTRYINDEX, keyVectorSetter);
    lua_pushinteger(L, member.set->vectorKind);
    PushAccess(L, core, member, CallPartsSetter);
    PushAccess(L, core, member, CallSetter);
    lua_call(L, 3, 1);
}

// Leaves a text as an error with the script's position on the stack, for lua_error.
void PushFailure(lua_State* L, const std::string& text) {
    int level = 1;
    lua_Debug caller;
    while (lua_getstack(L, level, &caller) && lua_getinfo(L, "S", &caller) &&
           std::string_view(caller.source) == preludeName) {
        ++level;
    }
    luaL_where(L, level);
    lua_pushlstring(L, text.data(), text.size());
    lua_concat(L, 2);
}

int FailUnknown(lua_State* L, const ClassBinding& binding) {
    PushFailure(
        L, binding.name + " has no member " +
               (lua_type(L, 2) == LUA_TSTRING ? "'" + std::string(GetText(L, 2)) + "'" : KindName(L, 2)));
    return lua_error(L);
}

bool IsClassWide(lua_State* L) {
    return lua_toboolean(L, lua_upvalueindex(upClassWide)) != 0;
}

// The member of the class under the key at index 2; null when there is none.
const Member* FindMember(lua_State* L, bool classWide) {
    return lua_type(L, 2) == LUA_TSTRING ? BindingAt(L).Find(GetText(L, 2), classWide) : nullptr;
}

// Puts the access on top of the stack into the table of those known, so that the next use finds it without
// coming here.
void RememberMember(lua_State* L, Upvalue known) {
    lua_pushvalue(L, 2);
    lua_pushvalue(L, -2);
    lua_rawset(L, lua_upvalueindex(known));
}

// The first use of `object.key`. Lists and maps take their entries' keys beside the names of their members.
int FirstGet(lua_State* L) {
    const ClassBinding& binding = BindingAt(L);
    const Member* member = FindMember(L, IsClassWide(L));
    if (member && member->call) {
        PushAccess(L, CoreAt(L), *member, CallMember);
        RememberMember(L, upKnown);
        return 1;
    }
    if (member && member->get) {
        if (member->get->invokeParts) {
            PushPartsGetter(L, CoreAt(L), *member);
        } else {
            PushAccess(L, CoreAt(L), *member, CallGetter);
        }
        RememberMember(L, upKnownGetters);
        return InvokeMember(L, CoreAt(L), *member, member->get);
    }
    if (binding.list || binding.map) return InvokeMember(L, CoreAt(L), EntryMember(), EntryMember().get);
    const Member* ofClass = FindMember(L, true);
    if (!ofClass || !ofClass->call) return FailUnknown(L, binding);
    PushAccess(L, CoreAt(L), *ofClass, CallOnObject);
    RememberMember(L, upKnown);
    return 1;
}

// The first `object.key = value`.
int FirstSet(lua_State* L) {
    const ClassBinding& binding = BindingAt(L);
    const Member* member = FindMember(L, IsClassWide(L));
    if (!member) {
        if (binding.list || binding.map) return InvokeMember(L, CoreAt(L), EntryMember(), EntryMember().set);
        return FailUnknown(L, binding);
    }
    if (!member->set || (member->set->setsField && binding.IsReadOnly())) {
        PushFailure(L, member->DisplayName() + (member->call ? " is a function" : " is read-only"));
        return lua_error(L);
    }
    if (member->set->invokeParts) {
        PushPartsSetter(L, CoreAt(L), *member);
    } else {
        PushAccess(L, CoreAt(L), *member, CallSetter);
    }
    RememberMember(L, upKnown);
    lua_settop(L, 3);
    lua_remove(L, 2);
    if (member->classWide) lua_remove(L, 1);
    return InvokeMember(L, CoreAt(L), *member, member->set);
}

int Construct(lua_State* L) {
    const ClassBinding& binding = BindingAt(L);
    if (!binding.constructor.call) {
        PushFailure(L, binding.name + " can't be made by scripts");
        return lua_error(L);
    }
    lua_remove(L, 1);
    return InvokeMember(L, CoreAt(L), binding.constructor, binding.constructor.call);
}

int DescribeObject(lua_State* L) {
    const std::string name = KindName(L, 1);
    const Box* box = FindBox(L, 1);
    const void* content = box ? Resolve(L, *box) : nullptr;
    if (content && box->binding->isObject) {
        if (auto* object = dynamic_cast<const SceneObject*>(static_cast<const Object*>(content))) {
            lua_pushfstring(L, "%s(%s)", object->name.c_str(), name.c_str());
            return 1;
        }
    }
    lua_pushlstring(L, name.data(), name.size());
    return 1;
}

void PushFirstUse(lua_State* L, lua_CFunction use, const ClassBinding& binding, bool classWide, int known) {
    lua_pushlightuserdata(L, &CoreOf(L));
    lua_pushlightuserdata(L, const_cast<ClassBinding*>(&binding));
    lua_pushboolean(L, classWide);
    lua_pushvalue(L, known);
    lua_pushvalue(L, known + 1);
    lua_pushcclosure(L, use, 5);
}

// The functions behind `object.key` and `object.key = value`, on top of the stack. They are the prelude's
// own, since the interpreter runs those faster than any of C++.
void MakeAccess(lua_State* L, const ClassBinding& binding, bool classWide) {
    lua_rawgeti(L, LUA_REGISTRYINDEX, keyAccess);
    const int methods = lua_gettop(L) + 1, setters = methods + 2;
    for (int i = 0; i < 3; ++i) lua_newtable(L);
    PushFirstUse(L, FirstGet, binding, classWide, methods);
    PushFirstUse(L, FirstSet, binding, classWide, setters);
    lua_call(L, 5, 2);
}

// With the functions of MakeAccess at `access`.
void MakeMetatable(lua_State* L, const ClassBinding& binding, int access, bool endsItself) {
    lua_newtable(L);
    lua_pushvalue(L, access);
    lua_setfield(L, -2, "__index");
    lua_pushvalue(L, access + 1);
    lua_setfield(L, -2, "__newindex");
    lua_pushcfunction(L, DescribeObject);
    lua_setfield(L, -2, "__tostring");
    if (endsItself) {
        lua_pushcfunction(L, EndBox);
        lua_setfield(L, -2, "__gc");
    }
    if (const Member* call = binding.Find(callName, false)) {
        PushFunction(L, CoreOf(L), *call);
        lua_setfield(L, -2, "__call");
    }
    Convert<std::string>::Push(L, binding.name);
    lua_setfield(L, -2, "__metatable");  // what getmetatable gives: scripts can't reach the functions above
}

}  // namespace

void PushFunction(lua_State* L, Core& core, const Member& member) {
    PushAccess(L, core, member, CallMember);
}

void PushMetatable(lua_State* L, const ClassBinding& binding, bool endsItself) {
    const int at = 2 * binding.number + endsItself;
    lua_rawgeti(L, LUA_REGISTRYINDEX, keyMetatables);
    lua_rawgeti(L, -1, at);
    if (lua_isnil(L, -1)) {
        lua_pop(L, 1);
        const int metatables = lua_gettop(L);
        MakeAccess(L, binding, false);
        for (const bool ends : {false, true}) {
            MakeMetatable(L, binding, metatables + 1, ends);
            lua_rawseti(L, metatables, 2 * binding.number + ends);
        }
        lua_settop(L, metatables);
        lua_rawgeti(L, -1, at);
    }
    lua_remove(L, -2);
}

void MakeClass(lua_State* L, const ClassBinding& binding) {
    const int table = lua_gettop(L);
    lua_newtable(L);
    MakeAccess(L, binding, true);
    lua_setfield(L, table + 1, "__newindex");
    lua_setfield(L, table + 1, "__index");
    lua_pushlightuserdata(L, &CoreOf(L));
    lua_pushlightuserdata(L, const_cast<ClassBinding*>(&binding));
    lua_pushcclosure(L, Construct, 2);
    lua_setfield(L, -2, "__call");
    Convert<std::string>::Push(L, binding.name);
    lua_setfield(L, -2, "__metatable");
    lua_setmetatable(L, table);

    // Both ways, for classes as arguments and results.
    lua_rawgeti(L, LUA_REGISTRYINDEX, keyClasses);
    lua_pushvalue(L, table);
    lua_pushlightuserdata(L, const_cast<ClassBinding*>(&binding));
    lua_rawset(L, -3);
    lua_pushlightuserdata(L, const_cast<ClassBinding*>(&binding));
    lua_pushvalue(L, table);
    lua_rawset(L, -3);
    lua_settop(L, table);
}

void PushClass(lua_State* L, const ClassBinding& binding) {
    lua_rawgeti(L, LUA_REGISTRYINDEX, keyClasses);
    lua_pushlightuserdata(L, const_cast<ClassBinding*>(&binding));
    lua_rawget(L, -2);
    lua_remove(L, -2);
}

// Errors -----------------------------------------------------------------------------------------------

namespace {

std::string Explain(lua_State* L, const Member& member, const WrongKind& error) {
    const std::string name = member.DisplayName();
    const std::string message(error.Message());
    const bool hasObject = member.owner && !member.classWide;
    if (hasObject && error.index == 1) {
        const Box* box = FindBox(L, 1);
        if (box && !Resolve(L, *box)) return name + " used on a " + KindName(L, 1);
        return name + " must be called with ':' on its object: " + message;
    }
    if (!member.call) return name + ": " + message;
    return name + ": argument " + std::to_string(error.index - hasObject) + ": " + message;
}

}  // namespace

void PushError(lua_State* L, Core& core, const Member& member, const std::exception& error) {
    auto* scriptError = dynamic_cast<const ScriptError*>(&error);
    if (scriptError &&
        !scriptError->Trace().empty()) {  // on its way from a script called by the C++ function
        core.trace = scriptError->Trace();
        core.tracedMessage = scriptError->Message();
        Convert<std::string_view>::Push(L, scriptError->Message());
    } else if (auto* wrongKind = dynamic_cast<const WrongKind*>(&error)) {
        PushFailure(L, Explain(L, member, *wrongKind));
    } else {
        PushFailure(L, member.DisplayName() + ": " + error.what());
    }
}

int HandleError(lua_State* L) {
    Core& core = CoreOf(L);
    if (!lua_isstring(L, 1)) {
        if (!luaL_callmeta(L, 1, "__tostring") || !lua_isstring(L, -1)) {
            lua_pushfstring(L, "error of the kind %s", luaL_typename(L, 1));
        }
        lua_replace(L, 1);
    }
    // An error that passes several calls between the languages gathers the trace of each, up to a length.
    constexpr size_t longestTrace = 8000;
    const std::string_view message = GetText(L, 1);
    if (core.tracedMessage != message) core.trace.clear();
    if (core.trace.size() < longestTrace) {
        luaL_traceback(L, L, nullptr, 1);
        if (!core.trace.empty()) core.trace += '\n';
        core.trace += GetText(L, -1);
    }
    core.tracedMessage = message;
    lua_settop(L, 1);
    return 1;
}

}  // namespace engine::script
