/*
 * Binds a few C++ types into a script state, runs short scripts on them and compares the answers
 * as text. `ScriptTest` provides the state and a `Fighter` under the global name `hero`; its `Run`
 * returns either the result or the error's message. Scripts of one list run in order on the same
 * state, so later ones often build on what earlier ones left. `LooperTest` adds the component that
 * drives beats and routines and keeps what reaches the console. The other tests take the way from
 * C++: they hold tables and functions, let callbacks cross between the languages, and end states
 * while handles are still around.
 */
#include <gtest/gtest.h>

#include "../allocations.h"
#include "engine/base/console.h"
#include "engine/frame.h"
#include "engine/scene/world.h"
#include "engine/script/binder.h"
#include "engine/script/file_loader.h"
#include "engine/script/looper.h"

namespace {

using namespace engine;
using script::Function;
using script::ScriptError;
using script::Table;
using script::Value;

// The gap between 0 and 3 shows that scripts see the value itself, not the position in the list.
enum class Mood { Calm, Angry = 3 };

// A plain record without a base class. It names itself in `Describe`, and it lives by value inside
// a fighter or in a list.
struct Stats {
    static void Describe(TypeBuilder<Stats>& type) {
        type.Name("Test.Stats")
            .Field("hp", &Stats::hp)
            .Field("name", &Stats::name)
            .Field("levels", &Stats::levels);
    }
    int hp = 5;
    std::string name = "none";
    std::vector<int> levels{1, 2, 3};
};

class Fighter : public Component {
    TARN_TYPE(Fighter, Component, "Test.Fighter")
  public:
    // Scripts see these fields without any line in `BindTest`. Those given just as member pointers
    // are known by the member's own name, as in `hero.target`.
    static void Describe(TypeBuilder<Fighter>& type) {
        type.Field("speed", &Fighter::speed)
            .Field("uid", &Fighter::uid)
            .Field("layers", &Fighter::layers)
            .Field("stats", &Fighter::stats)
            .Field("party", &Fighter::party)
            .Fields<&Fighter::target, &Fighter::place, &Fighter::tint>();
    }

    float Turn(float by) { return speed += by; }
    // Three forms under one name, told apart by the number and kind of the arguments. A null
    // fighter is allowed here, but a script's nil fits none of the forms.
    std::string Hit(int damage) { return "damage " + std::to_string(damage); }
    std::string Hit(Fighter* other) { return "hit " + (other ? other->stats.name : "nobody"); }
    std::string Hit(int damage, const std::string& how) { return how + " " + std::to_string(damage); }
    // The reference parameters that a script doesn't pass come back as further results:
    // `hero:Find(21)` gives true, 42 and (1, 2, 3).
    bool Find(int id, int& found, Vec3& place) {
        found = id * 2;
        place = {1, 2, 3};
        return id > 0;
    }
    Mood GetMood() const { return mood; }
    void SetMood(Mood value) { mood = value; }
    // The null entry reaches the script as nil, yet still counts in the list's size of 2.
    std::vector<Fighter*> Others() { return {this, nullptr}; }
    // Returns a reference, so a script reads and writes the fighter's own record.
    Stats& GetStats() { return stats; }
    int Ask(int question) { return onAsk(question); }
    void Fail() { throw std::runtime_error("no ammunition"); }
    static Fighter* Instance() { return World::Get().FindComponent<Fighter>(); }

    float speed = 1;
    uint64_t uid = 0;
    uint32_t layers = 0;
    Stats stats;
    std::vector<Stats> party;
    Ref<SceneObject> target;
    Mood mood = Mood::Calm;
    Vec3 place, aim;
    Color tint;
    // Getter and setter work through const references, so the property shows that the binder
    // handles these as it does plain values.
    const Vec3& Aim() const { return aim; }
    void SetAim(const Vec3& value) { aim = value; }
    Event<int, const std::string&> onHit;
    // Holds one function, from either language, while `onHit` calls a list of listeners.
    Callback<int(int)> onAsk;
    OrderedMap<std::string, int> scores;
};

// Pooled things: no engine objects, handed out by pointers to their base.
struct Thing {
    virtual ~Thing() = default;
    virtual std::string Sound() const { return "..."; }
    int number = 0;
};
struct Named {
    virtual ~Named() = default;
    virtual std::string Title() const = 0;
};
// `Named` comes first among the bases, so the `Thing` inside a bell usually has another address
// than the bell. Pointers must be converted, not just reinterpreted.
struct Bell : Named, Thing {
    std::string Sound() const override { return "ding"; }
    std::string Title() const override { return "bell"; }
    void Ring() { ++number; }
};
// Never bound itself. A script that gets one through a `Thing` pointer sees the nearest bound
// class, `Bell`, with `Ring` and `Title`.
struct HiddenBell : Bell {};

struct Things {
    // Kind 0 gives a plain thing, 1 a bell in disguise, and others null. Both objects are static,
    // so no shared pointer owns them and `Keep` can't take them.
    static Thing* Get(int kind) {
        static Thing thing;
        static HiddenBell bell;
        return kind == 0 ? &thing : kind == 1 ? static_cast<Thing*>(&bell) : nullptr;
    }
    static std::shared_ptr<Thing> Make() { return std::make_shared<Bell>(); }
    // Weak, so it tells whether a script's value still keeps the object alive without keeping it
    // itself.
    static std::weak_ptr<Thing> kept;
    static void Keep(std::shared_ptr<Thing> thing) { kept = thing; }
    static std::string TitleOf(const Named& named) { return named.Title(); }
    static std::string Greet(const Thing* thing, const std::function<std::string()>& name) {
        return (thing ? thing->Sound() : "nobody") + (name ? name() : "");
    }
    // Each entry of the map counts once per letter of its name: {1, 2, 3} with {ab = 10} gives 6 +
    // 20 = 26.
    static int Sum(const std::vector<int>& numbers, const std::map<std::string, int>& more) {
        int sum = 0;
        for (int number : numbers) sum += number;
        for (const auto& [name, number] : more) sum += number * static_cast<int>(name.size());
        return sum;
    }
    // Passes on the number of the remaining arguments, where a nil between others counts too.
    static int Apply(const std::function<int(int)>& call, const script::Arguments& rest) {
        return call(static_cast<int>(rest.size()));
    }
    static std::span<const uint8_t> Bytes(std::vector<uint8_t> bytes) {
        // Static because the returned span must outlast the call; the parameter's bytes are gone
        // on return. The next call overwrites them.
        static std::vector<uint8_t> reversed;
        reversed.assign(bytes.rbegin(), bytes.rend());
        return reversed;
    }
};
std::weak_ptr<Thing> Things::kept;

void BindThings(script::Binder& binder) {
    binder.Class<Named>("Named").Property("Title", &Named::Title);
    binder.Class<Thing>("Thing").Property("Sound", &Thing::Sound).Field("number", &Thing::number);
    // `Thing` is the base whose members a bell inherits. `Named` is added as an interface, which
    // makes `Title` and functions that take a `Named` work.
    binder.Class<Bell>("Bell").Base<Thing>().Interface<Named>().Method("Ring", &Bell::Ring);
    // `TakesNil` belongs to `Greet` alone, the method before it, which is why `Keep` still refuses
    // nil. The empty `Arguments` behind "Count" is its default, so it can be called with nothing.
    binder.Class<Things>("Things")
        .StaticMethod("Greet", &Things::Greet)
        .TakesNil()
        .StaticMethod("Get", &Things::Get)
        .StaticMethod("Make", &Things::Make)
        .StaticMethod("Keep", &Things::Keep)
        .StaticMethod("TitleOf", &Things::TitleOf)
        .StaticMethod("Sum", &Things::Sum)
        .StaticMethod("Apply", &Things::Apply)
        .StaticMethod(
            "Count", [](const script::Arguments& rest) { return rest.size(); }, script::Arguments())
        .StaticMethod("Bytes", &Things::Bytes);
}

void BindTest(script::Binder& binder) {
    binder.Class<Stats>().Constructor<>();
    // Binding "Hit" three times adds forms instead of replacing the one before; the call then
    // picks by its arguments.
    binder.Class<Fighter>()
        .StaticProperty("Instance", &Fighter::Instance)
        .StaticMethod("Twice", [](int number) { return 2 * number; })
        .Method("Turn", &Fighter::Turn)
        .Method("Hit", script::Overload<int>(&Fighter::Hit))
        .Method("Hit", script::Overload<Fighter*>(&Fighter::Hit))
        .Method("Hit", script::Overload<int, const std::string&>(&Fighter::Hit))
        .Method("Find", &Fighter::Find)
        .Method("Others", &Fighter::Others)
        .Method("GetStats", &Fighter::GetStats)
        .Method("Ask", &Fighter::Ask)
        .Method("Fail", &Fighter::Fail)
        .Property("Mood", &Fighter::GetMood, &Fighter::SetMood)
        .Property("Aim", &Fighter::Aim, &Fighter::SetAim)
        .Field("onHit", &Fighter::onHit)
        .Field("onAsk", &Fighter::onAsk)
        .Field("scores", &Fighter::scores)
        .Enum<Mood>("Mood", {{"Calm", Mood::Calm}, {"Angry", Mood::Angry}});
}

class ScriptTest : public testing::Test {
  protected:
    ScriptTest() {
        state.Bind(BindTest);
        fighter = SceneObject::Create("hero")->AddComponent<Fighter>();
        state.Globals().Set("hero", fighter);
        state.CollectGarbage();  // what is still needed must have a holder
    }
    // This body runs before the members are destroyed, so the fighter, with any script functions
    // in its callbacks, goes while the state still exists.
    ~ScriptTest() override { World::Get().Clear(); }

    // Gives the result as `tostring` would. An error gives its message without the trace, and a
    // script that returns nothing gives "nil".
    std::string Run(const std::string& text) {
        try {
            return state.RunText<Value>(text, "=test").Text();
        } catch (const ScriptError& error) {
            return std::string(error.Message());
        }
    }

    script::State state;
    Fighter* fighter;
};

struct Case {
    const char* script;
    const char* result;  // of tostring, or of the error
};

// Adds the script to a failed comparison, since the line number would be the same for the whole
// list.
void ExpectAll(const std::function<std::string(const std::string&)>& run, std::initializer_list<Case> cases) {
    for (const Case& one : cases) EXPECT_EQ(run(one.script), one.result) << one.script;
}
// Takes any number of arguments because the commas inside the braces would otherwise split the
// list.
#define EXPECT_CASES(...) ExpectAll([this](const std::string& text) { return Run(text); }, __VA_ARGS__)

TEST_F(ScriptTest, ScriptsUseFieldsMethodsAndProperties) {
    // "468" is 4, 6 and 8 in a row: the static method works through its class with a dot and
    // through an object with a colon. The list from `Others` starts at index 0.
    EXPECT_CASES({
        {"hero:Turn(2) return hero.speed", "3"},
        {"hero.speed = 0.5 return hero.speed", "0.5"},
        {"return Test.Fighter.Instance == hero", "true"},
        {"return Test.Fighter.Twice(2) .. hero:Twice(3) .. hero:Twice(4)", "468"},
        {"hero.Mood = Test.Fighter.Mood.Angry return hero.Mood", "3"},
        {"return hero:Hit(4)", "damage 4"},
        {"return hero:Hit(hero)", "hit none"},
        {"return hero:Hit(4, 'fire')", "fire 4"},
        {"local isFound, id, place = hero:Find(21) return tostring(isFound) .. id .. tostring(place)",
         "true42(1, 2, 3)"},
        {"local others = hero:Others() return others.Count .. tostring(others[0] == hero) .. "
         "tostring(others[1])",
         "2truenil"},
    });
}

TEST_F(ScriptTest, RecordsAndListsStayPartOfTheirObject) {
    // Writes must reach the fighter, not a copy. The levels 1, 2, 3 become 5, 2, 3, 7 through the
    // three calls, printed as index and value. `Add` copies a record: after the second entry is
    // changed the sum is 77 + 78 + 4 = 159. A table with a wrong entry changes nothing, so two
    // levels stay, and an entry of a cleared list counts as destroyed.
    EXPECT_CASES({
        {"hero.stats.hp = 9 return hero:GetStats().hp", "9"},
        {"hero.stats.levels:Add(7) hero.stats.levels:RemoveAt(0) hero.stats.levels:Insert(0, 5) "
         "local text = '' for i, level in hero.stats.levels:Each() do text = text .. i .. level .. ' ' end "
         "return text",
         "05 12 23 37 "},
        {"hero.stats.levels = {4, 5} return hero.stats.levels[1] .. tostring(hero.stats.levels[2])", "5nil"},
        {"local new = Test.Stats() new.hp = 77 hero.party:Add(new) hero.party:Add(new) "
         "hero.party[1].hp = 78 hero.party[1].levels:Add(1) "
         "return hero.party[0].hp + hero.party[1].hp + hero.party[1].levels.Count",
         "159"},
        {"hero.party = {hero.party[1], hero.party[0]} return hero.party[0].hp .. hero.party[1].hp", "7877"},
        {"pcall(function() hero.stats.levels = {1, 2, 'x'} end) return hero.stats.levels.Count", "2"},
        {"local last = hero.party[1] hero.party:Clear() return last.hp",
         "test:1: Test.Stats.hp used on a destroyed Test.Stats"},
        {"hero.scores.win = 3 hero.scores['lost'] = 1 local text = hero.scores.Count .. hero.scores.win "
         "for name, score in hero.scores:Each() do text = text .. name .. score end return text",
         "23win3lost1"},
    });
    // Read from C++ to show that the script's assignment has reached the real object.
    EXPECT_EQ(fighter->stats.hp, 9);
}

TEST_F(ScriptTest, PointersShowWhatTheyReferTo) {
    state.Bind(BindThings);
    // A pointer shows the members of the real object, not just of the declared type. The same
    // object also compares equal each time it is handed out, and `number` stays with it: one ring
    // and 5 more make 6.
    EXPECT_CASES({
        {"return Things.Get(0).Sound .. Things.Get(1).Sound .. tostring(Things.Get(2))", "...dingnil"},
        {"local bell = Things.Get(1) bell:Ring() bell.number = bell.number + 5 "
         "return tostring(bell == Things.Get(1)) .. bell.number .. bell.Title .. Things.TitleOf(bell)",
         "true6bellbell"},
        {"Things.Get(0):Ring()", "test:1: Thing has no member 'Ring'"},
        {"Things.TitleOf(Things.Get(0))", "test:1: Things.TitleOf: argument 1: Named expected, got Thing"},
        {"Things.Keep(nil)", "test:1: Things.Keep: argument 1: Thing expected, got nil"},
        {"Things.Apply(missing)", "test:1: Things.Apply: argument 1: function expected, got nil"},
        {"return Things.Greet(nil, nil) .. Things.Greet(Things.Get(1), function() return '!' end)",
         "nobodyding!"},
        {"made = Things.Make() made:Ring() Things.Keep(made) return made.number", "1"},
        {"Things.Keep(Things.Get(0))",
         "test:1: Things.Keep: argument 1: this object belongs to somebody else and can't be shared"},
    });
    // The global `made` is the last owner, since `kept` is weak. Once it is set to nil and the
    // garbage collected, the object must go.
    EXPECT_FALSE(Things::kept.expired());
    state.Globals().Set("made", Value());
    state.CollectGarbage();
    EXPECT_TRUE(Things::kept.expired());
}

TEST_F(ScriptTest, ListsTablesFunctionsAndBytesPassAsArguments) {
    state.Bind(BindThings);
    // The first sum is 26 from the tables plus 6 from the fighter's own levels. `Apply` counts
    // 'a', nil and 'b' as 3 and doubles that. A single nil for `Count` stands for the left-out
    // default and gives 0, while nil before 'a' counts. Bytes pass with their zero, so the length
    // is 3.
    EXPECT_CASES({
        {"return Things.Sum({1, 2, 3}, {ab = 10}) + Things.Sum(hero.stats.levels, {})", "32"},
        {"Things.Sum({1}, {ab = 'x'})",
         "test:1: Things.Sum: argument 2: entry ab: number expected, got string"},
        {"return Things.Apply(function(count) return count * 2 end, 'a', nil, 'b')", "6"},
        {"return Things.Count(nil, 'a') .. Things.Count(nil) .. Things.Count()", "200"},
        {"return #Things.Bytes('a\\0b') .. Things.Bytes('xyz')", "3zyx"},
    });
}

TEST_F(ScriptTest, MistakesNameTheMemberAndWhatWasExpected) {
    // A message begins with the chunk and its line, then names class, member and argument. A colon
    // in the member's name marks a method that needs its object, a dot a static one. With several
    // forms no single kind is expected, so all of them are listed.
    EXPECT_CASES({
        {"return hero.sped", "test:1: Test.Fighter has no member 'sped'"},
        {"hero.speed = 'fast'", "test:1: Test.Fighter.speed: number expected, got string"},
        {"hero:Turn()", "test:1: Test.Fighter:Turn: argument 1: number expected, got nothing"},
        {"hero:Turn({})", "test:1: Test.Fighter:Turn: argument 1: number expected, got table"},
        {"hero.Turn(2)",
         "test:1: Test.Fighter:Turn must be called with ':' on its object: Test.Fighter expected, got "
         "number"},
        {"hero.Twice()", "test:1: Test.Fighter.Twice: on an object it must be called with ':'"},
        {"hero.Twice(2)", "test:1: Test.Fighter.Twice: on an object it must be called with ':'"},
        {"hero:Find(3e9)", "test:1: Test.Fighter:Find: argument 1: number 3000000000 is out of range"},
        {"hero:Hit({})",
         "test:1: Test.Fighter:Hit: no form takes (table), only (number) or (Test.Fighter) or (number, "
         "string)"},
        {"hero:Fail()", "test:1: Test.Fighter:Fail: no ammunition"},
        {"return Test.Fighter.Mood.Happy", "test:1: Test.Fighter.Mood has no member 'Happy'"},
        {"hero.stats.levels = {1, 'x'}", "test:1: Test.Stats.levels: entry 2: number expected, got string"},
        {"hero.Hit(4, 'fire')",
         "test:1: Test.Fighter:Hit must be called with ':' on its object: Test.Fighter expected, got number"},
        {"hero:Hit(nil)",
         "test:1: Test.Fighter:Hit: no form takes (nil), only (number) or (Test.Fighter) or (number, "
         "string)"},
        {"hero.onHit:Add(hero.Blink)", "test:1: Test.Fighter has no member 'Blink'"},
        {"hero.onHit:Add(missing)", "test:1: event:Add: argument 1: function expected, got nil"},
        {"hero.place = 5", "test:1: Test.Fighter.place: Vector3 expected, got number"},
        {"hero.place = {x = 1}", "test:1: Test.Fighter.place: Vector3 expected, but y is no number"},
        {"hero.place = Vector3(1, 2, 3) hero.Aim = hero.place * 2 return hero.Aim", "(2, 4, 6)"},
        {"hero.tint = {r = 0, g = 0.5, b = 1} return hero.tint", "(0, 0.5, 1, 1)"},
    });
}

TEST_F(ScriptTest, WholeNumbersKeepAllBits) {
    // The interpreter's numbers are doubles, exact for whole numbers up to 2^53 =
    // 9007199254740992. This value lies far above, so it would lose its last digits on that way.
    fighter->uid = 0xfedcba9876543210;
    // Large values stay whole in arithmetic, comparison, as table keys and as text, and a small
    // result becomes a plain number again: 9007199254740993 - 1000 is one. `Int64` takes text from
    // the smallest signed to the largest unsigned value and gives nil beyond. `bit.bor` answers
    // with a negative number here, which the unsigned field takes by its bits as 2147483649.
    EXPECT_CASES({
        {"return hero.uid", "18364758544493064720"},
        {"local seen = {[hero.uid] = 'me'} return seen[hero.uid]", "me"},
        {"hero.uid = hero.uid - 1 return hero.uid", "18364758544493064719"},
        {"hero.uid = Int64 '9007199254740993' return 'id ' .. hero.uid", "id 9007199254740993"},
        {"return tostring(hero.uid > 5) .. tostring(hero.uid == 5) .. tostring(-hero.uid < 0)",
         "truefalsetrue"},
        {"return tostring(hero.uid == nil) .. tostring(hero.uid == Int64 '9007199254740993')", "falsetrue"},
        {"return type(hero.uid - 1000) .. hero.uid % 10 .. hero.uid / hero.uid", "number31"},
        {"hero.uid = 12345678901234567LL return hero.uid + 1", "12345678901234568"},
        {"return Int64 '-9223372036854775808'", "-9223372036854775808"},
        {"return Int64 'x'", "nil"},
        {"return Int64 '18446744073709551615'", "18446744073709551615"},
        {"return Int64 '18446744073709551616'", "nil"},
        {"return Int64 '-9223372036854775809'", "nil"},
        {"hero.layers = bit.bor(0x80000000, 1) return hero.layers", "2147483649"},
        {"hero.uid = 1e30", "test:1: Test.Fighter.uid: number 1e+30 is out of range"},
    });
    // The value from the `LL` literal is still there, so the refused 1e30 has changed nothing.
    EXPECT_EQ(fighter->uid, 12345678901234567u);
    const auto echo = state.RunText<Function>("return function(a, b) return b, a end", "=echo");
    using Pair = std::tuple<int64_t, uint64_t>;
    // The function swaps its arguments, so both extremes travel into the script and back, each as
    // the kind it was.
    EXPECT_EQ(echo.Call<Pair>(UINT64_MAX, INT64_MIN), Pair(INT64_MIN, UINT64_MAX));
    EXPECT_EQ(echo.CallWith(std::vector<Value>{INT64_MAX, 2})[1].As<int64_t>(), INT64_MAX);
}

TEST_F(ScriptTest, PlainValuesCalculate) {
    // `Vector3(1)` leaves y and z at 0, so the first line is (2, 4, 6) + (0, 0, 0.5) - (1, 0, 0).
    // Vectors compare with a tolerance. The quaternion is a half turn around y, which flips x and
    // z, and a color without alpha gets 1, halved here to 0.5.
    EXPECT_CASES({
        {"return 2 * Vector3(1, 2, 3) + Vector3(0, 0, 1) / 2 - Vector3(1)", "(1, 4, 6.5)"},
        {"return tostring(Vector3(1, 2, 3) == Vector3(1, 2, 3.000001)) .. tostring(Vector2(1) == Vector2(2))",
         "truefalse"},
        {"return Quaternion(0, 1, 0, 0) * Vector3(1, 2, 3)", "(-1, 2, -3)"},
        {"return Quaternion(0, 1, 0, 0) * Quaternion(0, 1, 0, 0)", "(0, 0, 0, -1)"},
        {"return Color(1, 0.5, 0) * 0.5", "(0.5, 0.25, 0, 0.5)"},
    });
}

TEST_F(ScriptTest, EventsAndCallbacksTakeScriptFunctions) {
    state.RunText("log = '' function Note(damage, how) log = log .. damage .. how end hero.onHit:Add(Note)",
                  "=test");
    fighter->onHit(3, "fire");
    EXPECT_EQ(Run("return log"), "3fire");
    // `Remove` must recognize the function that `Add` was given, although each call passes it to
    // C++ anew.
    state.RunText("hero.onHit:Remove(Note) hero.onAsk = function(x) return x + 1 end", "=test");
    EXPECT_TRUE(fighter->onHit.IsEmpty());
    state.RunText("function Fail() error 'no' end hero.onHit:Add(Fail) hero.onHit:Add(Note)", "=test");
    fighter->onHit(4, "ice");
    EXPECT_EQ(Run("return log"), "3fire4ice") << "one listener's error holds nobody else";
    state.RunText("hero.onHit:Remove(Fail) hero.onHit:Remove(Note)", "=test");
    EXPECT_TRUE(fighter->onHit.IsEmpty());
    EXPECT_EQ(fighter->onAsk(4), 5);
    // The script calls a C++ function through the same member that held a script function before,
    // and wrong arguments are refused just as in a method.
    fighter->onAsk = [](int x) { return x * 2; };
    EXPECT_EQ(Run("return hero.onAsk(4)"), "8");
    EXPECT_EQ(Run("hero.onAsk('a')"), "test:1: function: argument 1: number expected, got string");
}

TEST_F(ScriptTest, ErrorsPassBetweenTheLanguagesWithTheirTrace) {
    // The path is `Outer` in the script, then this lambda, then `Inner` in the script. The error
    // has to cross C++ once on its way back.
    fighter->onAsk = [this](int x) { return state.FindFunction("Inner").Call<int>(x); };
    state.RunText(
        "function Inner(x) error('inner trouble') end\nfunction Outer() local answer = hero.onAsk(1) end",
        "=test");
    try {
        state.FindFunction("Outer").Call();
        FAIL();
    } catch (const ScriptError& error) {
        EXPECT_EQ(error.Message(), "test:1: inner trouble");
        // The trace names a function on each of the two lines, so the part beyond the C++ call
        // isn't lost, while the message stays that of `Inner`.
        EXPECT_NE(error.Trace().find("test:1: in function"), std::string::npos) << error.Trace();
        EXPECT_NE(error.Trace().find("test:2: in function"), std::string::npos) << error.Trace();
    }
    // A `pcall` in the script catches the same error after it has passed through C++.
    EXPECT_EQ(Run("local isFine, message = pcall(Outer) return message"), "test:1: inner trouble");
    EXPECT_EQ(Run("error({code = 5})"), "error of the kind table");
    EXPECT_EQ(Run("local function deep() return 1 + deep() end return deep()"), "test:1: stack overflow");
    EXPECT_EQ(Run("return 1 +"), "test:1: unexpected symbol near '<eof>'");
    // A result of the wrong kind is an error here, while a table's getters fall back to a default.
    EXPECT_THROW(state.RunText<bool>("return 5", "=test"), ScriptError);
}

TEST_F(ScriptTest, TablesGiveOnlyWhatIsOfTheKind) {
    // Each entry is a different obstacle: too big for an int, beyond a double's exact range, a
    // list of mixed kinds and a negative number. Missing names go through `__index`, which runs
    // and ends a coroutine during the read.
    const Table table = state.RunText<Table>(
        "return setmetatable({big = 3e9, id = Int64 '9007199254740993', list = {1, 'x'}, bits = -1}, "
        "{__index = function() return coroutine.wrap(function() return hero.speed end)() end})",
        "=test");
    // Comes from `hero.speed` through `__index`.
    EXPECT_EQ(table.Get<float>("other"), 1);
    EXPECT_EQ(Run("return coroutine.running()"), "nil") << "not in the coroutine that has ended";
    script::State other;
    for (int i = 0; i < 3000; ++i) {  // more than the interpreter's stack would hold
        ASSERT_EQ(table.Get<int>("big", 7), 7);
        ASSERT_EQ(table.Get<Value>("id").As<int>(7), 7);
        // The script's bit operations give signed numbers, so -1 has to be accepted as all 32 bits
        // set.
        ASSERT_EQ(table.Get<Value>("bits").As<uint32_t>(), UINT32_MAX);
        // One wrong entry makes the whole list empty; the valid 1 isn't handed out alone.
        ASSERT_TRUE(table.Get<std::vector<int>>("list").empty());
        ASSERT_TRUE(table.Get<Value>("list").As<std::vector<int>>().empty());
        // A table belongs to the state it came from, so another state's value is refused with an
        // error instead of being stored.
        ASSERT_THROW(table.Set("other", other.Globals()), ScriptError);
    }
}

// What C++ holds may outlast the state, and a script may end the state that runs it.
TEST_F(ScriptTest, HandlesDoNothingOnceReleasedOrWithoutTheirState) {
    Function released = state.FindFunction("tostring");
    const Function copy = released;
    // Copies share one handle, so releasing one ends them all. A call then does nothing and
    // returns the empty value of its kind.
    released.Release();
    EXPECT_EQ(copy.Call<std::string>(5), "");
    auto own = std::make_unique<script::State>();
    const Table table = own->RunText<Table>("return {a = 1}", "=test");
    const Function add = own->RunText<Function>("return function(a) return a + 1 end", "=test");
    // Destroys the state from within a script that it is still running.
    own->Globals().Set("Close", std::function<void()>([&] { own.reset(); }));
    const Function close = own->RunText<Function>("return function() Close() return 5 end", "=test");
    // The script goes on after `Close` and returns its 5, so the interpreter has to outlive the
    // call in progress.
    EXPECT_EQ(close.Call<int>(), 5);
    // From here on the state is gone: calls give 0, and even a table added to the dead one can be
    // used and stays empty.
    EXPECT_EQ(add.Call<int>(1), 0);
    EXPECT_EQ(table.Get<int>("a"), 0);
    EXPECT_TRUE(table.AddTable("b").Entries().empty());
}

TEST_F(ScriptTest, DestroyedObjectsTestAsNull) {
    state.Globals().Set("node", fighter->Owner());
    // Nil and destroyed objects count as null; other values, such as 5, don't.
    EXPECT_EQ(Run("return tostring(IsNull(hero)) .. tostring(IsNull(nil)) .. tostring(IsNull(5))"),
              "falsetruefalse");
    fighter->Owner()->DestroyNow();
    EXPECT_EQ(Run("return IsNull(hero)"), "true");
    // The script still holds its value for the fighter after the destruction. Each use has to
    // notice that and name the member instead of reaching for the old object.
    EXPECT_EQ(Run("hero:Turn(1)"), "test:1: Test.Fighter:Turn used on a destroyed Test.Fighter");
    EXPECT_EQ(Run("return hero.speed"), "test:1: Test.Fighter.speed used on a destroyed Test.Fighter");
}

// Values of other native modules, and our own in the wrong place, are mistakes like any other.
TEST_F(ScriptTest, ForeignValuesAreRefused) {
    // Values of other modules have no class here and are reported as userdata, and our own objects
    // are refused by those modules in turn. `getmetatable` answers with the class's name, so
    // scripts don't get the table itself. Compiled functions aren't loaded, while `load` with
    // text, pieces of text or an environment works as usual.
    EXPECT_CASES({
        {"hero.target = require('lpeg').P('a')",
         "test:1: Test.Fighter.target: Object expected, got userdata"},
        {"hero:Hit(require('cjson').null)",
         "test:1: Test.Fighter:Hit: no form takes (userdata), only (number) or (Test.Fighter) or (number, "
         "string)"},
        {"hero.target = hero", "test:1: Test.Fighter.target: another class expected, got Test.Fighter"},
        {"hero.scores.Get(1, 1)",
         "test:1: map:Get must be called with ':' on its object: map expected, got number"},
        {"return require('lpeg').match(hero, 'a')",
         "bad argument #1 to '?' (lpeg-pattern expected, got userdata)"},
        {"return getmetatable(hero)", "Test.Fighter"},
        {"return #require('cjson').decode '[1, 2]' .. require('bit').bor(1, 2)", "23"},
        {"return loadstring(string.dump(function() end))", "nil"},
        // debug.getinfo finds no function behind `load` that might take compiled code.
        {"local found = {} "
         "local function Look() found[#found + 1] = debug.getinfo(2, 'f').func end "
         "load(Look) xpcall(function() load({}) end, Look) return #found",
         "0"},
        {"local function Own() return debug.getinfo(1, 'f').func end return Own() == Own", "true"},
        {"local texts = {'return ', '5'} "
         "return load(function() return table.remove(texts, 1) end)() .. tostring(load('return x', 'x', 't', "
         "{x = 6})())",
         "56"},
    });
}

TEST_F(ScriptTest, FilesRunAnewAndAreReadOnce) {
    // The state isn't told about this object: a loader takes effect by being constructed, and the
    // newest one is asked.
    struct Files : script::FileLoader {
        std::optional<std::string> ReadFile(std::string_view name) override {
            ++reads;
            if (name == "Game/Count") return "count = (count or 0) + 1 return {count = count}";
            if (name == "Game/Broken") return "return +";
            return std::nullopt;
        }
        int reads = 0;
    } files;
    EXPECT_EQ(state.RunFile<Table>("Game/Count").Get<int>("count"), 1);
    // The script runs again, so `count` rises to 2, but its text comes from memory and `reads`
    // stays at 1.
    EXPECT_EQ(state.RunFile<Table>("Game/Count").Get<int>("count"), 2);
    EXPECT_EQ(files.reads, 1);
    // `require` runs the file once more and then keeps the result, so both calls give the same
    // table: 3 + 3.
    EXPECT_EQ(Run("return require('Game.Count').count + require('Game.Count').count"), "6");
    // Forgetting drops the text and the result of `require`, so the next one reads the file again
    // and counts to 4. The global `count` itself survives.
    state.ForgetFile("Game/Count");
    EXPECT_EQ(Run("return require('Game.Count').count"), "4");
    EXPECT_EQ(files.reads, 2);
    { const script::FileLoader other; }  // gives way to the one before it again
    EXPECT_EQ(Run("return dofile('Game/None')"), "dofile: there is no script 'Game/None'");
    EXPECT_EQ(files.reads, 3);
    EXPECT_EQ(Run("return require('Game.Broken')"), "Game/Broken.lua:1: unexpected symbol near '+'");
}

// The interpreter gives up compiling loops with others inside after a while, and once got them wrong from then on.
TEST_F(ScriptTest, LoopsReachEveryEntryHoweverOftenTheyRun) {
    // Three ways to write the same nested walk, each tested alone.
    for (const std::string loops : {
             "for _, each in pairs(outer) do for _ in pairs(each) do entries = entries + 1 end end",
             "for _, each in next, outer do for _ in next, each do entries = entries + 1 end end",
             "table.foreach(outer, function(_, each) for _ in pairs(each) do entries = entries + 1 end end)",
         }) {
        // Three outer entries with three inner ones make 9 in each pass. A wrong count returns at
        // once with the pass and the number; when all 200000 are right the script returns nothing,
        // which reads "nil".
        EXPECT_EQ(Run(R"lua(
            local inner = {1, 2, 3}
            local outer = {a = inner, b = inner, c = inner}
            local function Work(...) for _ = 1, 100 do end end
            for time = 1, 200000 do
                Work()
                local entries = 0
                )lua" +
                      loops + R"lua(
                if entries ~= 9 then return time .. ": " .. entries end
            end)lua"),
                  "nil")
            << loops;
    }
}

// None of these may bring the process down; what they answer matters less.
TEST_F(ScriptTest, AbuseEndsInErrors) {
    // Gives the scripts records to take away, overwrite and insert while they are in use.
    fighter->party.resize(3);
    for (const char* text : {
             "hero.onAsk = function(x) return hero:Ask(x) + 1 end return hero:Ask(1)",
             "for i in hero.party:Each() do hero.party:Clear() end return hero.party.Count",
             "hero.party:Add(hero.party[0]) hero.party[0] = hero.party[1] hero.party = hero.party",
             "local part = hero.party[0].levels hero.party:RemoveAt(0) hero.party:Clear() part:Add(1)",
             "hero.party:Insert(-1, Test.Stats()) hero.party:Insert(0/0, Test.Stats())",
             "hero.stats.levels[1e300] = 1",
             "return ('x'):rep(1e15)",
             "getmetatable(Test.Fighter).__index(5, 'Instance')",
             "rawset(hero, 1, 2)",
             "hero.onHit.Add(hero, print)",
             "hero.onHit:Add(coroutine.wrap(function() end))",
             "local f = hero.Turn f(nil, 1) f(hero.stats, 1)",
             "StartRoutine(function() hero.onAsk = function() Wait(1) end hero.onAsk(1) end)",
             "hero.stats = hero",
             "setfenv(hero.Turn, {}) hero:Turn(1)",
             "error(setmetatable({}, {__tostring = function() error 'again' end}))",
             "return coroutine.wrap(function() error(hero) end)()",
             "for i = 1, 1e4 do local copy = Test.Stats() copy.levels:Add(i) end collectgarbage()",
         }) {
        // The result is dropped on purpose. The scripts share one fighter, so each also meets what
        // those before it have left behind.
        Run(text);
    }
    // After all that the object and the state must still answer normally.
    EXPECT_EQ(Run("return hero:Hit(4)"), "damage 4");
}

TEST_F(ScriptTest, FunctionsThatCallEachOtherWithoutEndAreToldSo) {
    // The first function calls itself through `gsub` and the second through ever new coroutines,
    // so native calls pile up along with the script's own. Both must end in an error that `pcall`
    // catches. The last two show that ordinary yields and errors still pass through a coroutine.
    EXPECT_CASES({
        {"local function f() return ('a'):gsub('a', f) end return (select(2, pcall(f)):match('stack "
         "overflow'))",
         "stack overflow"},
        {"local function f() return coroutine.wrap(f)() end return select(2, pcall(f))",
         "coroutines run each other without end"},
        {"return coroutine.wrap(function(a) return coroutine.yield(a), 2 end)(1)", "1"},
        {"return select(2, pcall(coroutine.wrap(error), 'trouble'))", "trouble"},
    });
}

TEST_F(ScriptTest, NothingLeadsToForeignMemory) {
    // Each line has to raise an error. Modules that work on raw memory aren't offered, objects of
    // the native modules don't let their class tables be changed, and sizes or nesting beyond a
    // module's counters are refused beforehand.
    for (const char* attempt : {
             "require 'ffi'",
             "require 'string.buffer'",
             "require 'jit.util'",
             "require 'jit.opt'",
             "jit.attach(print, 'texit')",
             "debug.getlocal(1, 1)",
             // A file that counts as a connection
             "io.stdout.__index['tcp{any}'] = true",
             "getmetatable(io.stdout)['tcp{any}'] = true",
             "getmetatable(require 'socket.core'.tcp())['tcp{any}'] = true",
             "require 'socket.core'.tcp():setfd(1)",
             "require 'socket.core'.select({{getfd = function() return 2 ^ 31 end, dirty = type}}, nil, 0)",
             // Functions that trust the interpreter to call them
             "local f xpcall(function() Test.Fighter(1, 2, 3) end, function() f = debug.getinfo(2, 'f').func "
             "end) "
             "assert(f)",
             // Sizes beyond what the modules count
             "require 'lpeg'.P(-2 ^ 31)",
             "require 'lpeg'.P {-2 ^ 31}",
             "return require 'lpeg'.P(1) + -2 ^ 31",
             "return require 'lpeg'.P('ab') ^ (2 ^ 30 - 1)",
             "return (require 'lpeg'.P('ab') ^ 1e5) ^ 1e5",
             "return require 'lpeg'.P 'a' ^ -60000",
             "local p = require 'lpeg'.P 'a' for i = 1, 1e5 do p = #p end return p",
             "local p = lpeg.V(1) * lpeg.V(1) for i = 1, 9000 do p = lpeg.C('x' * p) end lpeg.P {p}",
             "require 'lpeg'.setmaxstack(1e6)",
             "require 'lpeg'.B(#require 'lpeg'.V 'x')",
             "lpeg.P {(lpeg.V(1) - {lpeg.P 'a'}) + 1}",
             "lpeg.P {-lpeg.V(2) * lpeg.V(1), {lpeg.P 'a'}}",
             "lpeg.P {lpeg.C {lpeg.P 'a'} ^ 0 * lpeg.V(1)}",
             "lpeg.P {(#lpeg.P 'x' + lpeg.P {lpeg.P 'a'}) * lpeg.V(1)}",
             "require 'socket.core'.skip(-6)",
             "require 'cjson'.encode(('a'):rep(2 ^ 29))",
             "local text = ('a'):rep(2 ^ 27) require 'cjson'.encode {text, text, text}",
             "local json = require 'cjson'.new() json.encode_sparse_array(true, 0) json.encode {[2 ^ 30] = "
             "1}",
         }) {
        // "false" means that the line was understood and refused as it ran. One that doesn't parse
        // would give its message here and fail the comparison.
        EXPECT_EQ(Run("return (pcall(function() " + std::string(attempt) + " end))"), "false") << attempt;
    }
    // The counterpart to the refused sockets: a real one sends itself a datagram and `select`
    // reports it as readable within five seconds.
    EXPECT_EQ(
        Run("local socket = require 'socket.core' local udp = socket.udp() udp:setsockname('127.0.0.1', 0) "
            "udp:sendto('a', udp:getsockname()) return socket.select({udp}, {}, 5)[1] == udp"),
        "true");
    // A grammar of many branches is no matter, unless LPeg measures it.
    EXPECT_EQ(Run("local rules = {} for i = 1, 40 do rules[i] = 'a' * lpeg.V(i % 40 + 1) + "
                  "'b' * lpeg.V((i + 4) % 40 + 1) + -1 end return lpeg.match(rules, 'abab')"),
              "5");
    // The client's own steps run nothing that a script has put into a global's place.
    EXPECT_EQ(Run("local id, old = Int64 '1234567890123456789', type type = error "
                  "local isFine = pcall(function() return id + 1 end) type = old return isFine"),
              "true");
    // The message calls the key a table, and `hasRun` stays false: making the error's text must
    // not call the script's `__tostring`.
    EXPECT_EQ(
        Run("local pb, hasRun = require 'pb', false pb.parse('message Odd {}', 'odd.proto') "
            "local key = setmetatable({}, {__tostring = function() hasRun = true return 'key' end}) "
            "local isFine, text = pcall(pb.encode, 'Odd', {[key] = 1}) return tostring(hasRun) .. text"),
        "falsepb.encode: argument 2: Odd has no field 'table'");
    // A table laid ready for a module's functions gets none of them.
    EXPECT_EQ(Run("package.loaded.lpeg = setmetatable({}, {__newindex = error}) "
                  "return package.preload.lpeg() == lpeg"),
              "true");
    // The predicate made with `#` consumes nothing, so the match answers with position 1, although
    // the script has replaced the pattern's `__len`.
    EXPECT_EQ(Run("getmetatable(lpeg.P(1)).__len = error return (#lpeg.Cmt(1, function(text, at) return at, "
                  "text end)):match 'a'"),
              "1");
    // After everything above, the file methods and a newly required LPeg must still work.
    EXPECT_EQ(Run("io.stdout:flush() package.loaded.lpeg = nil local lpeg = require 'lpeg' "
                  "return (lpeg.C(lpeg.R 'az' ^ 1) * -1):match 'word'"),
              "word");
}

class LooperTest : public ScriptTest {
  protected:
    LooperTest() {
        looper = SceneObject::Create("host")->AddComponent<script::Looper>();
        looper->SetState(state);
        // Collects each console message with a bar behind it. Errors in beats and routines are
        // reported there, so this is where the tests look for them.
        subscription =
            console::Subscribe([this](const LogMessage& message) { log += std::string(message.text) + "|"; });
        // Lets the looper start, so the frames of a test are all ordinary ones.
        RunFrame(0.1);
    }
    // Must come before the members go, because the subscribed function writes into `log`.
    ~LooperTest() override { console::Unsubscribe(subscription); }
    script::Looper* looper;
    int subscription;
    std::string log;
};

TEST_F(LooperTest, WarmCallsAndIdleFramesTakeNoMemory) {
    // Covers a field read, a field write, a method call and access to a nested record, with whole
    // and fractional arguments.
    const auto use = state.RunText<Function>(
        "return function(a, b, c) hero.speed = hero.speed + a hero:Turn(b) return hero.stats.hp + c end",
        "=test");
    const auto run = [&] {
        use.Call<int>(1, 2.5f, 3);
        RunFrame(0.02);
    };
    // The first rounds may allocate while names are looked up and lists grow. After them 100
    // rounds, frames included, must not allocate once.
    for (int i = 0; i < 5; ++i) run();
    const size_t before = Allocations();
    for (int i = 0; i < 100; ++i) run();
    EXPECT_EQ(Allocations(), before);
}

TEST_F(LooperTest, ListenersMayComeAndGoWhileTheyRun) {
    // `First` removes a listener that is still to come, removes itself, adds one to a later beat
    // and then fails. In the script, `log` is a global of its own, apart from the fixture's
    // member.
    state.RunText(R"(
        log = ''
        local object = {name = 'o'}
        local function Late() log = log .. 'late ' end
        local function Last(self, seconds) log = log .. self.name .. (seconds > 0 and ' ' or '') end
        local function First(seconds)
            log = log .. 'first '
            UpdateBeat:Remove(Last, object)
            UpdateBeat:Remove(First)
            LateUpdateBeat:Add(Late)
            error 'trouble'
        end
        UpdateBeat:Add(First)
        UpdateBeat:Add(function() log = log .. 'second ' end)
        UpdateBeat:Add(Last, object)
        FixedUpdateBeat:Add(Last, {name = 'f'}))",
                  "=test");
    RunFrame(0.02);
    RunFrame(0.02);
    // `Last` never prints "o", because it was removed before its turn. `Late` runs in the very
    // frame in which it was added. In the second frame `First` is gone and the others go on.
    EXPECT_EQ(Run("return log"), "f first second late f second late ");
    EXPECT_NE(log.find("test:11: trouble\nstack traceback:"), std::string::npos) << log;
}

TEST_F(LooperTest, RoutinesGoOnWhateverOneOfThemHasReplaced) {
    // The middle routine puts `error` in the place of `debug.traceback` and then fails, so
    // reporting its error meets another one. The routines before and after it must not miss a
    // frame.
    state.RunText(R"(
        first, second = 0, 0
        StartRoutine(function() while true do WaitFrames(1) first = first + 1 end end)
        StartRoutine(function()
            WaitFrames(1)
            trace, debug.traceback = debug.traceback, error
            error 'trouble'
        end)
        StartRoutine(function() while true do WaitFrames(1) second = second + 1 end end))",
                  "=test");
    for (int frame = 0; frame < 5; ++frame) RunFrame(0.1);
    // Puts the real function back first. Equal counts show that neither neighbor was held up.
    EXPECT_EQ(Run("debug.traceback = trace return first > 3 and first == second"), "true") << log;
    EXPECT_NE(log.find("trouble"), std::string::npos) << log;
}

TEST_F(LooperTest, RoutinesWaitForSecondsAndFrames) {
    // The first routine fails with a value whose own conversion to text fails too. It comes before
    // the others, so they would all stand still if it weren't contained.
    state.RunText(R"(
        log = ''
        StartRoutine(function() Wait(0) error(setmetatable({}, {__tostring = error})) end) -- holds nobody
        StartRoutine(function(name)
            log = log .. name
            Wait(0.25)
            log = log .. ' waited'
            WaitFrames(2)
            log = log .. ' end'
            error 'trouble'
        end, 'begin')
        stopped = StartRoutine(function() while true do Wait(0) log = log .. '.' end end))",
                  "=test");
    // The text "begin" is there before any frame, since a routine runs at once to its first wait.
    // The 0.25 seconds are over in the third frame, at 0.3, and two frames later comes the end.
    // `Wait(0)` adds one dot per frame.
    const char* expected[] = {"begin.", "begin..", "begin.. waited", "begin.. waited", "begin.. waited end"};
    for (const char* text : expected) {
        RunFrame(0.1);
        EXPECT_EQ(Run("return log"), text);
        // Stops the endless routine after its second dot, so the later texts gain no more.
        if (std::string_view(text) == "begin..") state.RunText("StopRoutine(stopped)", "=test");
    }
    EXPECT_NE(log.find("test:10: trouble"), std::string::npos) << log;
    EXPECT_EQ(Run("Wait(1)"), "test:1: Wait works only in a function that StartRoutine runs");
    EXPECT_EQ(Run("StopRoutine(nil)"), "test:1: StopRoutine: the result of StartRoutine expected, got nil");
    // The routine has run up to its end before `StartRoutine` returns, so `e` is already set.
    EXPECT_EQ(Run("local e StartRoutine(function() e = select(2, pcall(Wait, 'a')) end) return e"),
              "Wait: a number of seconds expected");
    log.clear();
    // `gsub` calls the function from native code, which can't be paused halfway. The refusal ends
    // the routine and is found in the console, not in the result of `Run`.
    Run("StartRoutine(function() string.gsub('a', 'a', function() Wait(1) end) end)");
    EXPECT_NE(log.find("Wait can't wait in a function that the client calls"), std::string::npos) << log;
    log.clear();
    // Twice, so that the second run also shows that the count of nested starts was set back after
    // the first.
    for (int time = 0; time < 2; ++time) Run("function Begin() StartRoutine(Begin) end Begin()");
    EXPECT_NE(log.find("routines start each other without end"), std::string::npos) << log;
    // A plain routine must still start and finish after the endless ones were cut off.
    EXPECT_EQ(Run("local isOver StartRoutine(function() isOver = true end) return tostring(isOver)"), "true");
}

}  // namespace
