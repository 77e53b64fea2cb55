#include <gtest/gtest.h>

#include "engine/scene/world.h"
#include "engine/script/binder.h"
#include "engine/script/file_loader.h"

namespace {

using namespace engine;
using script::Function;
using script::ScriptError;
using script::Table;
using script::Value;

enum class Mood { Calm, Angry = 3 };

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
    static void Describe(TypeBuilder<Fighter>& type) {
        type.Field("speed", &Fighter::speed)
            .Field("uid", &Fighter::uid)
            .Field("stats", &Fighter::stats)
            .Field("party", &Fighter::party)
            .Field("target", &Fighter::target);
    }

    float Turn(float by) { return speed += by; }
    std::string Hit(int damage) { return "damage " + std::to_string(damage); }
    std::string Hit(Fighter* other) { return "hit " + (other ? other->stats.name : "nobody"); }
    std::string Hit(int damage, const std::string& how) { return how + " " + std::to_string(damage); }
    bool Find(int id, int& found, Vec3& place) {
        found = id * 2;
        place = {1, 2, 3};
        return id > 0;
    }
    Mood GetMood() const { return mood; }
    void SetMood(Mood value) { mood = value; }
    std::vector<Fighter*> Others() { return {this, nullptr}; }
    Stats& GetStats() { return stats; }
    void Fail() { throw std::runtime_error("no ammunition"); }
    static Fighter* Instance() { return World::Get().FindComponent<Fighter>(); }

    float speed = 1;
    uint64_t uid = 0;
    Stats stats;
    std::vector<Stats> party;
    Ref<SceneObject> target;
    Mood mood = Mood::Calm;
    Event<int, const std::string&> onHit;
    Callback<int(int)> onAsk;
    OrderedMap<std::string, int> scores;
};

void BindTest(script::Binder& binder) {
    binder.Class<Stats>().Constructor<>();
    binder.Class<Fighter>()
        .StaticProperty("Instance", &Fighter::Instance)
        .Method("Turn", &Fighter::Turn)
        .Method("Hit", script::Overload<int>(&Fighter::Hit))
        .Method("Hit", script::Overload<Fighter*>(&Fighter::Hit))
        .Method("Hit", script::Overload<int, const std::string&>(&Fighter::Hit))
        .Method("Find", &Fighter::Find)
        .Method("Others", &Fighter::Others)
        .Method("GetStats", &Fighter::GetStats)
        .Method("Fail", &Fighter::Fail)
        .Property("Mood", &Fighter::GetMood, &Fighter::SetMood)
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
    }
    ~ScriptTest() override { World::Get().Clear(); }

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

void ExpectAll(const std::function<std::string(const std::string&)>& run, std::initializer_list<Case> cases) {
    for (const Case& one : cases) EXPECT_EQ(run(one.script), one.result) << one.script;
}
#define EXPECT_CASES(...) ExpectAll([this](const std::string& text) { return Run(text); }, __VA_ARGS__)

TEST_F(ScriptTest, ScriptsUseFieldsMethodsAndProperties) {
    EXPECT_CASES({
        {"hero:Turn(2) return hero.speed", "3"},
        {"hero.speed = 0.5 return hero.speed", "0.5"},
        {"return Test.Fighter.Instance == hero", "true"},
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
        {"local last = hero.party[1] hero.party:Clear() return last.hp",
         "test:1: Test.Stats.hp used on a destroyed Test.Stats"},
        {"hero.scores.win = 3 hero.scores['lost'] = 1 local text = hero.scores.Count .. hero.scores.win "
         "for name, score in hero.scores:Each() do text = text .. name .. score end return text",
         "23win3lost1"},
    });
    EXPECT_EQ(fighter->stats.hp, 9);
}

TEST_F(ScriptTest, MistakesNameTheMemberAndWhatWasExpected) {
    EXPECT_CASES({
        {"return hero.sped", "test:1: Test.Fighter has no member 'sped'"},
        {"hero.speed = 'fast'", "test:1: Test.Fighter.speed: number expected, got string"},
        {"hero:Turn()", "test:1: Test.Fighter:Turn: argument 1: number expected, got nothing"},
        {"hero:Turn({})", "test:1: Test.Fighter:Turn: argument 1: number expected, got table"},
        {"hero.Turn(2)",
         "test:1: Test.Fighter:Turn must be called with ':' on its object: Test.Fighter expected, got "
         "number"},
        {"hero:Find(3e9)", "test:1: Test.Fighter:Find: argument 1: number 3000000000 is out of range"},
        {"hero:Hit({})",
         "test:1: Test.Fighter:Hit: no form takes (table), only (number) or (Test.Fighter) or (number, "
         "string)"},
        {"hero:Fail()", "test:1: Test.Fighter:Fail: no ammunition"},
        {"return Test.Fighter.Mood.Happy", "test:1: Test.Fighter.Mood has no member 'Happy'"},
        {"hero.stats.levels = {1, 'x'}", "test:1: Test.Stats.levels: entry 2: number expected, got string"},
    });
}

}  // namespace
