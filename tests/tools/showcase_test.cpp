/*
 * Plays the showcase scene from sample content and follows it through the title it displays. Left
 * alone, the scene makes a tour of classes, npcs and pets; the panel's fields and buttons can take
 * over from it. The tests press and type as a user would, then collect the titles until an
 * expected one appears. Leaving the scene has to reset the global showcase state, which the
 * fixture checks after each test.
 */
#include "audio/wwise_manager.h"
#include "core/upper_rooms.h"
#include "data/table_fixture.h"
#include "engine/asset/resource_folder.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/input_field.h"
#include "packed_content.h"
#include "sample_content.h"
#include "tools/show_game_controller.h"
#include "world/game.h"

namespace {

class ShowcaseTest : public testing::Test {
  protected:
    ShowcaseTest() {
        // The content comes first, because the template is loaded from it and the canvas is part
        // of the template.
        UseSampleContent();
        engine::ResourceFolder::Load<engine::Template>("Showcase")->InstantiateScene();
        canvas_ = engine::World::Get().FindObject("canvas");
    }
    ~ShowcaseTest() override {
        engine::World::Get().Quit();
        EXPECT_FALSE(game::IsShowcase());
        EXPECT_FALSE(upper_rooms::isGamePlaying);
    }

    // Looks only below the panel; the title lies directly below the canvas and has its own
    // function.
    template <class T>
    T* On(const std::string& name) {
        return canvas_->Find("panel/" + name)->GetComponent<T>();
    }
    std::string Title() const { return canvas_->Find("title")->GetComponent<engine::Text>()->GetText(); }
    // All that the title says until then.
    std::vector<std::string> TitlesUntil(std::string_view last) {
        std::vector<std::string> titles;
        FramesUntil([&] {
            if (titles.empty() || titles.back() != Title()) titles.push_back(Title());
            return titles.back() == last;
        });
        return titles;
    }
    void Type(const std::string& name, const std::string& text) {
        On<engine::InputField>(name)->SetText(text);
    }
    void Press(const std::string& name) { On<engine::Button>(name)->RaiseClick(); }

  private:
    engine::SceneObject* canvas_;
};

TEST_F(ShowcaseTest, LeftAloneItShowsAllSpellsOfTheClassesThenEachLookOfNpcsAndPets) {
    const std::vector<std::string> expected = {"",
                                               "role : rcltMale",
                                               "role : rcltMale  Spell: 10101",
                                               "role : rcltMale  Spell: 10111",
                                               "role : rcltMale  Spell: 10113",
                                               "role : rcltMale  Spell: 10112",
                                               "role : rcltVampire",
                                               "role : rcltVampire  Spell: 10001",
                                               "role : rcltVampire  Spell: 10013",
                                               "role : rcltVampire  Spell: 10012",
                                               "role : rcltVampire  Spell: 10011",
                                               "npc : 100"};
    // Compared as a whole, so a title that is missing, repeated or out of order fails.
    EXPECT_EQ(TitlesUntil(expected.back()), expected);
    EXPECT_TRUE(TarnGame::WwiseManager::Instance()->IsBankLoaded("Battle"));
    const std::vector<std::string> others = TitlesUntil("pet : 300001");
    EXPECT_EQ(std::ranges::count(others, "npc : 2001"), 1);
    EXPECT_EQ(std::ranges::count(others, "npc : 3001"), 0);  // looks like the first one
    // Tells a finished tour from one that ran out of time, which the counts alone wouldn't.
    EXPECT_EQ(others.back(), "pet : 300001");
}

TEST_F(ShowcaseTest, ThePanelTakesOverOnceItHasSomethingToShow) {
    TitlesUntil("role : rcltMale  Spell: 10101");
    const LogLines log;
    Type("number", "wolf");
    Press("play");
    Type("spellNumber", "1");
    Press("cast");
    ASSERT_FALSE(log.lines.empty());
    // This being the first line also shows that "wolf", which is no number, was passed over
    // without a message.
    EXPECT_EQ(log.lines[0], "无法找到该技能 ID: 1");
    EXPECT_EQ(TitlesUntil("role : rcltMale  Spell: 10111").size(), 2u);  // the tour goes on

    // The spaces around the number are ignored.
    Type("number", " 3002 ");  // looks like the one before it, but can be had by its number
    Press("play");
    EXPECT_EQ(TitlesUntil("npc : 3002").size(), 2u);
    EXPECT_FALSE(On<engine::Button>("spawn")->Owner()->IsActive());

    On<engine::Dropdown>("subject")->SetValue(1);
    Type("number", "300001");
    Press("play");
    // The spawn button is there for a pet, but not for an npc or a class.
    EXPECT_TRUE(On<engine::Button>("spawn")->Owner()->IsActive());
    TitlesUntil("pet : 300001");

    On<engine::Dropdown>("subject")->SetValue(4);
    // This subject is chosen without a number, so the field for it is hidden.
    EXPECT_FALSE(On<engine::InputField>("number")->Owner()->IsActive());
    Press("play");
    EXPECT_FALSE(On<engine::Button>("spawn")->Owner()->IsActive());
    // Choices count from 0: of 10001, 10013, 10012 and 10011, number 2 is 10012.
    On<engine::Dropdown>("spell")->SetValue(2);
    TitlesUntil("role : rcltVampire");
    Press("cast");
    EXPECT_EQ(TitlesUntil("role : rcltVampire  Spell: 10012").size(), 2u);
}

}  // namespace
