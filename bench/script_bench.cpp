// The script binding against the bare interpreter.

#include "compare.h"
#include "engine/engine_types.h"
#include "engine/scene/world.h"
#include "engine/script/binder.h"

namespace {

using namespace engine;

// Speed and place can each be reached in two ways, as a described field and through a pair of
// accessors, so that scripts can use both ways on the same data.
class Runner : public Component {
    TARN_TYPE(Runner, Component, "Bench.Runner")
  public:
    static void Describe(TypeBuilder<Runner>& type) { type.Fields<&Runner::speed, &Runner::place>(); }
    void Turn(float by) { speed += by; }
    float Pace() const { return speed; }
    void SetPace(float value) { speed = value; }
    const Vec3& Aim() const { return place; }
    void SetAim(const Vec3& value) { place = value; }
    float speed = 1;
    Vec3 place{1, 2, 3};
};

void BindRunner(script::Binder& binder) {
    binder.Class<Runner>()
        .Methods<&Runner::Turn>()
        .Property<&Runner::Pace, &Runner::SetPace>()
        .Property<&Runner::Aim, &Runner::SetAim>();
}

// What somebody would write by hand for this one class: a checked handle in a userdata.
constexpr const char* bareName = "BareRunner";

// Both checks leave through a Lua error, which doesn't return here, so the last line is reached
// with a living runner only.
Runner& BareRunner(lua_State* L) {
    Runner* runner = static_cast<Ref<Runner>*>(luaL_checkudata(L, 1, bareName))->Get();
    if (!runner) luaL_error(L, "the runner has been destroyed");
    return *runner;
}

int BareSpeed(lua_State* L) {
    lua_pushnumber(L, static_cast<lua_Number>(BareRunner(L).speed));
    return 1;
}

int BareTurn(lua_State* L) {
    // A script's o:Turn(1) passes the object as argument 1, so the number is argument 2.
    BareRunner(L).Turn(static_cast<float>(luaL_checknumber(L, 2)));
    return 0;
}

// An interpreter without the binding.
struct BareScripts {
    // Looks for a Runner that is already in the world, so a Scripts has to be made before it, as
    // the benchmarks below do.
    BareScripts() {
        luaL_openlibs(L);
        // Lua hands out raw memory, so the Ref is constructed in place.
        new (lua_newuserdata(L, sizeof(Ref<Runner>))) Ref<Runner>(World::Get().FindComponent<Runner>());
        luaL_newmetatable(L, bareName);
        // The stack now holds the userdata, its metatable and this table of methods. Each call
        // below that sets a field or metatable takes its value off again, until the userdata alone
        // is left to become the global.
        lua_newtable(L);
        lua_pushcfunction(L, BareTurn);
        lua_setfield(L, -2, "Turn");
        lua_setfield(L, -2, "__index");
        lua_setmetatable(L, -2);
        lua_setglobal(L, "runner");
        lua_pushcfunction(L, BareSpeed);
        lua_setglobal(L, "Speed");
    }
    ~BareScripts() { lua_close(L); }
    // The registry's key of the text as a function.
    int Load(const char* text) {
        (void)luaL_loadstring(L, text);
        // Takes the function off the stack and keeps it in the registry, where the number returned
        // finds it again.
        return luaL_ref(L, LUA_REGISTRYINDEX);
    }
    lua_State* L = luaL_newstate();
};

struct Scripts {
    // The class is bound before its object is handed over as a global.
    Scripts() {
        state.Bind(BindRunner);
        Runner* runner = SceneObject::Create("runner")->AddComponent<Runner>();
        state.Globals().Set("runner", runner);
    }
    script::State state;
};

constexpr int calls = 100000;

void CallScriptWithThreeNumbers(benchmark::State& state) {
    Scripts scripts;
    BareScripts bare;
    // The script merely takes its arguments, so the cost of the call itself outweighs that of its
    // body.
    const char* text = "local a, b, c = ...";
    const auto function = scripts.state.LoadText(text, "=bench");
    const int key = bare.Load(text);
    Compare(
        state,
        [&] {
            for (int i = 0; i < calls; ++i) function.Call(i, 2.5, 3);
        },
        [&] {
            for (int i = 0; i < calls; ++i) {
                // lua_pcall uses up the function and its arguments, so both are pushed anew each
                // time; with no results asked for, a finished call leaves the stack as it was.
                lua_rawgeti(bare.L, LUA_REGISTRYINDEX, key);
                lua_pushnumber(bare.L, i);
                lua_pushnumber(bare.L, 2.5);
                lua_pushnumber(bare.L, 3);
                lua_pcall(bare.L, 3, 0, 0);
            }
        });
}
BENCHMARK(CallScriptWithThreeNumbers)->Iterations(51);

// The loop runs inside Lua: one call passes the count, which the text reads as `...`, so entering
// the script hardly weighs against 100,000 rounds.
void CompareLoops(benchmark::State& state, const char* oursText, const char* bareText) {
    Scripts scripts;
    BareScripts bare;
    const auto ours = scripts.state.LoadText(oursText, "=bench");
    const int key = bare.Load(bareText);
    Compare(
        state, [&] { ours.Call(calls); },
        [&] {
            lua_rawgeti(bare.L, LUA_REGISTRYINDEX, key);
            lua_pushnumber(bare.L, calls);
            lua_pcall(bare.L, 1, 0, 0);
        });
}

void ReadField(benchmark::State& state) {
    // The bare side has no fields and calls the function Speed instead. Both texts copy the
    // globals into locals first, so no round pays for looking them up.
    CompareLoops(state, "local o, x = runner for i = 1, ... do x = o.speed end",
                 "local o, Speed, x = runner, Speed for i = 1, ... do x = Speed(o) end");
}
BENCHMARK(ReadField)->Iterations(51);

void CallMethod(benchmark::State& state) {
    // The same text serves both sides: one finds Turn through the binding, the other in its
    // __index table.
    const char* text = "local o = runner for i = 1, ... do o:Turn(1) end";
    CompareLoops(state, text, text);
}
BENCHMARK(CallMethod)->Iterations(51);

// Vectors against numbers, each as a described field and as a property.
void CompareMembers(benchmark::State& state, const char* vectorText, const char* numberText) {
    Scripts scripts;
    const auto vectors = scripts.state.LoadText(vectorText, "=bench");
    const auto numbers = scripts.state.LoadText(numberText, "=bench");
    Compare(
        state, [&] { vectors.Call(calls); }, [&] { numbers.Call(calls); });
}

void ReadVector(benchmark::State& state) {
    // Each round reads the same vector twice, once as the field and once through the getter.
    CompareMembers(state, "local o, x = runner for i = 1, ... do x = o.place x = o.Aim end",
                   "local o, x = runner for i = 1, ... do x = o.speed x = o.Pace end");
}
BENCHMARK(ReadVector)->Iterations(51);

void WriteVector(benchmark::State& state) {
    // The vector is made once before the loop, so the time is that of writing it and not of
    // building it.
    CompareMembers(state, "local o, v = runner, Vector3(1, 2, 3) for i = 1, ... do o.place = v o.Aim = v end",
                   "local o, v = runner, 1 for i = 1, ... do o.speed = v o.Pace = v end");
}
BENCHMARK(WriteVector)->Iterations(51);

void MoveTenThousandObjects(benchmark::State& state) {
    Scripts scripts;
    scripts.state.Bind(script::BindFound<EngineClasses>);
    // The text runs once, makes the objects and returns the inner function, which is what gets
    // timed. Since `time` grows with each call, an object never gets the position it already has.
    const auto move = scripts.state.RunText<script::Function>(R"(
        local objects, time = {}, 0
        for i = 1, 10000 do objects[i] = SceneObject.Create("mover").transform end
        return function()
            time = time + 1
            for i = 1, 10000 do objects[i].localPosition = Vector3(i, time, 0) end
        end)",
                                                              "=bench");
    for (auto _ : state) move.Call();
}
BENCHMARK(MoveTenThousandObjects)->Unit(benchmark::kMillisecond);

}  // namespace
