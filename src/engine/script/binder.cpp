/*
 * Gathers bindings first and writes them into a Lua state later. Touch, AddEnum and AddFunction
 * only fill the Binder's lists; Install then walks classes, enumerations and free functions in
 * that order. PushTable finds or makes the table for each, so equal paths share one table,
 * whichever binding comes first.
 */
#include "engine/script/binder.h"

namespace engine::script {

// Walks to the end of the chain, so forms keep the order in which they were bound. With no form
// yet, the head itself is set.
void AddForm(const BoundFunction*& forms, const BoundFunction* added) {
    const BoundFunction** last = &forms;
    while (*last) last = &const_cast<BoundFunction*>(*last)->next;
    *last = added;
}

void Binder::Touch(ClassBinding& binding, std::string_view name) {
    // An empty name keeps the one that the binding has; Add relies on this when it passes {}.
    if (!name.empty()) binding.name = name;
    binding.constructor.name = binding.name;
    if (std::find(classes_.begin(), classes_.end(), &binding) == classes_.end()) classes_.push_back(&binding);
}

Binder& Binder::Add(const FoundClasses& found) {
    for (const TypeInfo& (*type)() : found.types) Touch(BindingOf(type()), {});
    for (const EnumInfo& (*info)() : found.enumerations) AddEnum(info().name, info().members);
    for (const BindFunction bind : found.bindings) bind(*this);
    return *this;
}

Binder& Binder::AddEnum(std::string_view name, const std::vector<EnumInfo::Member>& members) {
    // The same name bound twice makes two entries, which Install merges into one table.
    EnumTable& table = enums_.emplace_back(EnumTable{std::string(name), {}});
    for (const EnumInfo::Member& member : members) table.members.emplace_back(member.name, member.value);
    return *this;
}

Binder& Binder::AddFunction(std::string_view path, const BoundFunction* function) {
    for (Member& member : functions_) {
        if (member.name != path) continue;
        AddForm(member.call, function);
        return *this;
    }
    Member& member = functions_.emplace_back();
    member.name = path;
    member.call = function;
    return *this;
}

namespace {

// Leaves the table at the path on the stack and makes what is missing on the way.
void PushTable(lua_State* L, std::string_view path) {
    lua_pushvalue(L, LUA_GLOBALSINDEX);
    while (!path.empty()) {
        const size_t end = std::min(path.find('.'), path.size());
        lua_pushlstring(L, path.data(), end);
        lua_rawget(L, -2);
        // Whatever stands in the way and isn't a table is replaced, not just nil.
        if (!lua_istable(L, -1)) {
            lua_pop(L, 1);
            lua_newtable(L);
            lua_pushlstring(L, path.data(), end);
            lua_pushvalue(L, -2);
            // The stack holds parent, new table, key, new table, so -4 is the parent.
            lua_rawset(L, -4);
        }
        lua_remove(L, -2);
        path.remove_prefix(std::min(end + 1, path.size()));
    }
}

// Lua asks __index only for keys that the table lacks, so a misspelt member raises an error here
// instead of reading as nil.
int FailEnum(lua_State* L) {
    return luaL_error(L, "%s has no member '%s'", lua_tostring(L, lua_upvalueindex(1)),
                      luaL_checkstring(L, 2));
}

}  // namespace

void Binder::Install(lua_State* L) const {
    for (const ClassBinding* binding : classes_) {
        PushTable(L, binding->name);
        MakeClass(L, *binding);
        lua_pop(L, 1);
    }
    for (const EnumTable& table : enums_) {
        PushTable(L, table.name);
        for (const auto& [name, value] : table.members) {
            Convert<std::string>::Push(L, name);
            lua_pushnumber(L, static_cast<lua_Number>(value));
            lua_rawset(L, -3);
        }
        lua_newtable(L);
        Convert<std::string>::Push(L, table.name);
        lua_pushcclosure(L, FailEnum, 1);
        lua_setfield(L, -2, "__index");
        lua_setmetatable(L, -2);
        lua_pop(L, 1);
    }
    for (const Member& member : functions_) {
        // "Vector3.Distance" splits at 7 into the table Vector3 and the key Distance; "print" has
        // no dot and goes into the globals.
        const size_t dot = member.name.rfind('.');
        const bool isNested = dot != std::string::npos;
        PushTable(L, isNested ? std::string_view(member.name).substr(0, dot) : std::string_view());
        Convert<std::string>::Push(L, isNested ? member.name.substr(dot + 1) : member.name);
        PushFunction(L, CoreOf(L), member);
        lua_rawset(L, -3);
        lua_pop(L, 1);
    }
}

}  // namespace engine::script
