/*
 * Keeps script values alive for C++ in slots of the interpreter's registry, and uses them for
 * calls, table access and conversion to plain C++ values. A Reference shares one counted slot with
 * its copies; when it is let go, its key waits in the core's list until the next ScriptCall sweeps
 * it. Work happens on the stack of the coroutine that runs, which each operation leaves at the
 * height it found. Code that may run a script goes through a protected call and then sets the
 * running stack back.
 */
#include "engine/script/handles.h"

#include "engine/base/console.h"
#include "engine/base/worker.h"

namespace engine::script {

// With message "bad" and trace "at x", what() is "bad\nat x" and the length is 3, so Trace starts
// at 4, behind the line break.
ScriptError::ScriptError(const std::string& message, const std::string& trace)
    : runtime_error(trace.empty() ? message : message + "\n" + trace), messageLength_(message.size()) {}

std::string_view ScriptError::Trace() const {
    const std::string_view all = what();
    return all.size() > messageLength_ ? all.substr(messageLength_ + 1) : std::string_view();
}

// References -------------------------------------------------------------------------------------------

struct Reference::Held {
    std::atomic<uint32_t> holders{1};
    int key = 0;  // in the registry; 0 once released
    const void* identity = nullptr;
    // Shared, so that the core can still be asked whether its state is open after that state has
    // closed.
    std::shared_ptr<Core> core;
    Held* next = nullptr;

    void Release() {
        // The slot is only queued here; Sweep gives it back. Setting the key to 0 keeps a second
        // Release from queueing it twice, which would free a slot that may have a new owner.
        if (key && core->main) core->dropped.push_back(key);
        key = 0;
        identity = nullptr;
    }
};

namespace {

// Ended ones are used again, so that passing functions about takes no memory. Main thread only.
std::vector<void*>& Spare() {
    static auto* spare = new std::vector<void*>;
    return *spare;
}

}  // namespace

Reference::Reference(lua_State* L, int index) {
    // Nil gets no slot: luaL_ref would give the same special key for each nil.
    if (lua_isnoneornil(L, index)) return;
    std::vector<void*>& spare = Spare();
    if (spare.empty()) {
        held_ = new Held;
    } else {
        held_ = static_cast<Held*>(spare.back());
        spare.pop_back();
        // The count fell to 0 when this one was put aside; key and identity were cleared then,
        // too.
        held_->holders = 1;
    }
    held_->core = CoreOf(L).shared_from_this();
    held_->identity = lua_topointer(L, index);
    // luaL_ref takes the value off the stack, so it gets a copy and the caller's stack stays as it
    // was.
    lua_pushvalue(L, index);
    held_->key = luaL_ref(L, LUA_REGISTRYINDEX);
}

Reference::operator bool() const {
    return GetCore() != nullptr;
}

Core* Reference::GetCore() const {
    return held_ && held_->key && held_->core->main ? held_->core.get() : nullptr;
}

const void* Reference::Identity() const {
    return GetCore() ? held_->identity : nullptr;
}

void Reference::Release() {
    if (held_) held_->Release();
}

void Reference::Hold() {
    // The copied reference already counts as a holder, so the count can't reach 0 meanwhile and
    // needs no stricter order.
    if (held_) held_->holders.fetch_add(1, std::memory_order_relaxed);
}

void Reference::Drop() {
    if (held_->holders.fetch_sub(1, std::memory_order_acq_rel) != 1) return;
    // Takes the held part and not `this`, since the Reference may be gone by the time the main
    // thread gets to it. Release comes before the reset because it still needs the core.
    auto end = [held = held_] {
        held->Release();
        held->core.reset();
        Spare().push_back(held);
    };
    // Neither the spare ones nor the core's list of dropped keys has a lock, so both change on the
    // main thread only.
    if (IsMainThread()) {
        end();
    } else {
        RunOnMainThread(end);
    }
}

void Reference::Push(lua_State* L) const {
    if (!GetCore()) {
        lua_pushnil(L);
        return;
    }
    // A key is just a slot number: slot 7 of another state would hold some other value.
    if (held_->core.get() != &CoreOf(L))
        throw ScriptError("a function or table belongs to another script state");
    lua_rawgeti(L, LUA_REGISTRYINDEX, held_->key);
}

// Calls ------------------------------------------------------------------------------------------------

void Core::Sweep(lua_State* L) {
    for (int key : dropped) luaL_unref(L, LUA_REGISTRYINDEX, key);
    dropped.clear();
}

void Core::CallEnded() {
    if (--calls > 0 || !toClose) return;
    // Holds the core until this function returns, since Close still works on its members. Emptying
    // toClose first means a call that ends during the closing doesn't close again.
    const std::shared_ptr<Core> last = std::move(self);
    Close(std::exchange(toClose, nullptr));
}

void Core::Close(lua_State* L) {
    lua_close(L);
    memory.reset();
}

// Long before the machine's stack ends.
constexpr int deepestCall = 200;

ScriptCall::ScriptCall(const Reference& function) {
    Core* core = function.GetCore();
    if (!core) return;
    // Thrown before the count goes up, as no destructor runs for a half-made call. With 200 calls
    // open, the next one fails.
    if (core->calls >= deepestCall) throw ScriptError("scripts and the client call each other without end");
    core_ = core;
    stack_ = core->running;
    base_ = lua_gettop(stack_);
    ++core->calls;
    // The function's own key can't be among these, because GetCore gives no core for a released
    // one.
    if (!core->dropped.empty()) core->Sweep(stack_);
    lua_rawgeti(stack_, LUA_REGISTRYINDEX, keyErrorHandler);
    lua_rawgeti(stack_, LUA_REGISTRYINDEX, function.held_->key);
}

ScriptCall::~ScriptCall() {
    if (!core_) return;
    // Clears handler, arguments and results however the call ended. CallEnded must come last,
    // since it may close the state this stack belongs to.
    lua_settop(stack_, base_);
    core_->CallEnded();
}

// The 20 places on top leave room for the handler's neighbours and for what a conversion pushes in
// passing.
void ScriptCall::Reserve(size_t places) {
    if (!lua_checkstack(stack_, static_cast<int>(places) + 20)) throw ScriptError("too many arguments");
}

void ScriptCall::Run(int results) {
    // From a height of 5, the handler stands at 6 and the function at 7. Three arguments bring the
    // top to 10, and 10 - 7 = 3. Two results then stand at 7 and 8, which ResultCount counts as 8
    // - 7 + 1 = 2.
    const int status = lua_pcall(stack_, lua_gettop(stack_) - First(), results, base_ + 1);
    // Set back before an error is thrown, so that later calls don't use the stack of a coroutine
    // that ran inside this one.
    core_->running = stack_;
    if (status != 0) Fail();
}

void ScriptCall::Fail() {
    size_t size = 0;
    // Null when the script threw something like a table, which has no text.
    const char* text = lua_tolstring(stack_, -1, &size);
    const std::string message(text ? std::string(text, size) : "error without a message");
    lua_pop(stack_, 1);  // the call may be made again
    std::string trace;
    // A trace noted for another message, such as that of an error a script caught itself, is
    // thrown away.
    if (core_->tracedMessage == message) trace.swap(core_->trace);
    core_->trace.clear();
    throw ScriptError(message, trace);
}

int ScriptCall::ResultCount() const {
    return lua_gettop(stack_) - First() + 1;
}

void ScriptCall::FailResult(const WrongKind& error) const {
    throw ScriptError("result of a script function: " + std::string(error.Message()));
}

void LogUncaught(const ScriptError& error) {
    LogError("{0}", error.what());
}

std::vector<Value> Function::CallWith(std::span<const Value> arguments) const {
    ScriptCall call(*this);
    if (!call) return {};
    call.Reserve(arguments.size());
    for (const Value& argument : arguments) argument.Push(call.Stack());
    call.Run(LUA_MULTRET);
    std::vector<Value> results;
    results.reserve(static_cast<size_t>(call.ResultCount()));
    // Each result is copied or gets its own slot before the call's destructor clears the stack.
    for (int i = 0; i < call.ResultCount(); ++i) results.push_back(Value::At(call.Stack(), call.First() + i));
    return results;
}

// Tables -----------------------------------------------------------------------------------------------

namespace {

// Runs inside lua_pcall, because an __index function or a value that can't be indexed may raise an
// error.
int GetTableEntry(lua_State* L) {
    lua_gettable(L, 1);
    return 1;
}

}  // namespace

// Expects a value and a key on top and leaves one result in their place. A table is first read
// raw; only a missing entry in a table with a metatable, or a value that is no table, takes the
// protected call. An error there gives nil.
void GetProtected(lua_State* L) {
    lua_pushvalue(L, -1);
    if (lua_istable(L, -3)) {
        lua_rawget(L, -3);
        if (!lua_isnil(L, -1) || !lua_getmetatable(L, -3)) {  // the usual case needs no call
            lua_replace(L, -3);
            lua_pop(L, 1);
            return;
        }
        lua_pop(L, 2);
    } else {
        lua_pop(L, 1);
    }
    lua_pushcfunction(L, GetTableEntry);
    lua_insert(L, -3);
    if (lua_pcall(L, 2, 1, 0) != 0) {
        lua_pop(L, 1);
        lua_pushnil(L);
    }
    CoreOf(L).running = L;  // a coroutine may have called C++ last
}

namespace detail {

TableField::TableField(const Table& table, std::string_view key) {
    Core* core = table.GetCore();
    if (!core) return;
    stack = core->running;
    // Noted before the first push, so that the destructor removes all that came after.
    top_ = lua_gettop(stack);
    table.Push(stack);
    lua_pushlstring(stack, key.data(), key.size());
    GetProtected(stack);
}

TableField::TableField(const Table& table, int index) {
    Core* core = table.GetCore();
    if (!core) return;
    stack = core->running;
    top_ = lua_gettop(stack);
    table.Push(stack);
    lua_pushnumber(stack, index);
    GetProtected(stack);
}

TableField::~TableField() {
    if (stack) lua_settop(stack, top_);
}

// Leaves the table on the stack. The caller pushes exactly one value, and EndSet removes both.
// After null nothing was pushed, and EndSet must not be called.
lua_State* BeginSet(const Table& table) {
    Core* core = table.GetCore();
    if (!core) return nullptr;
    table.Push(core->running);
    return core->running;
}

void EndSet(lua_State* L, std::string_view key) {
    lua_pushlstring(L, key.data(), key.size());
    // Table, value, key becomes table, key, value, as lua_rawset wants it. A raw write runs no
    // __newindex, so no script code can fail here outside a protected call.
    lua_insert(L, -2);
    lua_rawset(L, -3);
    lua_pop(L, 1);
}

void EndSet(lua_State* L, int index) {
    lua_rawseti(L, -2, index);
    lua_pop(L, 1);
}

}  // namespace detail

Table Table::AddTable(std::string_view key) const {
    lua_State* L = detail::BeginSet(*this);
    if (!L) return {};
    lua_newtable(L);
    // Taken while the new table is still on top, since EndSet removes it.
    Table added(L, -1);
    detail::EndSet(L, key);
    return added;
}

Table Table::AddTable(int index) const {
    lua_State* L = detail::BeginSet(*this);
    if (!L) return {};
    lua_newtable(L);
    Table added(L, -1);
    detail::EndSet(L, index);
    return added;
}

int Table::Length() const {
    lua_State* L = detail::BeginSet(*this);
    if (!L) return 0;
    // Ignores metatables. In a list with gaps, the length may be that before any gap.
    const size_t length = lua_objlen(L, -1);
    lua_pop(L, 1);
    return static_cast<int>(length);
}

std::vector<std::pair<Value, Value>> Table::Entries() const {
    std::vector<std::pair<Value, Value>> entries;
    lua_State* L = detail::BeginSet(*this);
    if (!L) return entries;
    // Only the value is popped each round; lua_next needs the key to go on from. At reads a number
    // key as a number, since making it a text in place would confuse lua_next.
    for (lua_pushnil(L); lua_next(L, -2); lua_pop(L, 1)) {
        entries.emplace_back(Value::At(L, lua_gettop(L) - 1), Value::At(L, lua_gettop(L)));
    }
    lua_pop(L, 1);
    return entries;
}

// Values -----------------------------------------------------------------------------------------------

Value Value::At(lua_State* L, int index) {
    Value value;
    switch (lua_type(L, index)) {
        case LUA_TNONE:
        case LUA_TNIL:
            break;
        case LUA_TBOOLEAN:
            value.held_ = lua_toboolean(L, index) != 0;
            break;
        case LUA_TNUMBER:
            value.held_ = static_cast<double>(lua_tonumber(L, index));
            break;
        case LUA_TSTRING:
            value.held_ = std::string(GetText(L, index));
            break;
        case wholeNumberType: {
            uint64_t bits;
            bool isUnsigned;
            // Stays nil when the number can't be read. The sign matters: 64 set bits are -1 when
            // signed and 18446744073709551615 when not.
            if (GetWholeNumber(L, index, bits, isUnsigned)) {
                if (isUnsigned) {
                    value.held_ = bits;
                } else {
                    value.held_ = static_cast<int64_t>(bits);
                }
            }
            break;
        }
        default:
            value.held_ = Reference(L, index);
    }
    return value;
}

void Value::Push(lua_State* L) const {
    std::visit(
        [L](const auto& held) {
            using T = std::decay_t<decltype(held)>;
            if constexpr (std::is_same_v<T, std::monostate>) {
                lua_pushnil(L);
            } else if constexpr (std::is_same_v<T, Reference> ||
                                 std::is_same_v<T, std::shared_ptr<const Packed>>) {
                if constexpr (std::is_same_v<T, Reference>) {
                    held.Push(L);
                } else {
                    held->Push(L);
                }
            } else {
                Convert<T>::Push(L, held);
            }
        },
        held_);
}

bool Value::IsText() const {
    return std::holds_alternative<std::string>(held_) || std::holds_alternative<double>(held_) ||
           std::holds_alternative<int64_t>(held_) || std::holds_alternative<uint64_t>(held_);
}

Value Value::Member(std::string_view key) const {
    auto* reference = std::get_if<Reference>(&held_);
    // Plain values have no members here, not even texts, whose methods a script could reach.
    Core* core = reference ? reference->GetCore() : nullptr;
    if (!core) return {};
    lua_State* L = core->running;
    const detail::StackKeeper keeper{L, lua_gettop(L)};
    reference->Push(L);
    Convert<std::string_view>::Push(L, key);
    GetProtected(L);
    return At(L, -1);
}

const void* Value::Identity() const {
    auto* reference = std::get_if<Reference>(&held_);
    return reference ? reference->Identity() : nullptr;
}

std::string Value::Text() const {
    return std::visit(
        [](const auto& held) -> std::string {
            using T = std::decay_t<decltype(held)>;
            if constexpr (std::is_same_v<T, std::monostate>) {
                return "nil";
            } else if constexpr (std::is_same_v<T, std::string>) {
                return held;
            } else if constexpr (std::is_same_v<T, bool>) {
                return held ? "true" : "false";
            } else if constexpr (std::is_same_v<T, double>) {
                char text[32];
                // Lua's own format, so 3.0 gives "3" and not "3.000000".
                std::snprintf(text, sizeof text, LUA_NUMBER_FMT, held);
                return text;
            } else if constexpr (std::is_arithmetic_v<T>) {
                return std::to_string(held);
            } else if constexpr (std::is_same_v<T, Reference>) {
                Core* core = held.GetCore();
                if (!core) return "nil";
                lua_State* L = core->running;
                lua_getglobal(L, "tostring");
                held.Push(L);
                // Calls whatever the scripts have as tostring, so __tostring counts. Success and
                // failure both leave one value, which the single pop below removes after the text
                // is copied.
                const bool isText = lua_pcall(L, 1, 1, 0) == 0 && lua_isstring(L, -1);
                core->running = L;  // a coroutine may have called C++ last
                std::string text(isText ? GetText(L, -1) : std::string_view("object"));
                lua_pop(L, 1);
                return text;
            } else {
                return "object";
            }
        },
        held_);
}

}  // namespace engine::script
