/*
 * Checks how sound strategies split an event into bank and name, derive the names of ambient
 * sounds and count the users of a sound.
 */
#include "audio/sound_strategy.h"

#include <gtest/gtest.h>

#include "engine/scene/world.h"

TEST(SoundStrategy, ReadsBankAndEvent) {
    NormalSoundStrategy sound;
    EXPECT_TRUE(sound.ParseWwiseEvent(nullptr, "pub/Play_x"));
    EXPECT_EQ(sound.mBankName + " " + sound.mEventName, "pub Play_x");
    EXPECT_TRUE(sound.ParseWwiseEvent(nullptr, "Play_y"));
    EXPECT_EQ(sound.mBankName + " " + sound.mEventName, "pub Play_y") << "the bank stays";
    EXPECT_FALSE(LoopTillEndSoundStrategy().ParseWwiseEvent(nullptr, "pub/Play_x"));

    const auto name = &AmbSceneSoundStrategy::NameIn;
    // The scene's folder gives the middle part, with its hyphen turned into an underscore. A path
    // without that folder level leaves the name as it is.
    EXPECT_EQ(name("Assets/Scenes/forest-01/forest01", "wind"), "Play_amb_forest_01_wind");
    EXPECT_EQ(name("Scenes/forest", "wind"), "wind");
}

TEST(SoundStrategy, TheFirstUserStartsASoundAndTheLastOneStopsIt) {
    IndependCountSoundStrategy sound;
    engine::SceneObject* fire = engine::SceneObject::Create("fire");
    std::string posted;
    // The users go 1, 2, 1, 0, so only the first and fourth calls post. The fifth has nobody left
    // to remove and posts nothing.
    for (const bool isAdded : {true, true, false, false, false}) {
        sound.ParseWwiseEvent(fire, "amb/Play_fire", isAdded);
        posted += sound.playFlg ? sound.mEventName + " " : "- ";
    }
    EXPECT_EQ(posted, "Play_fire - - Play_fire_stop - ");
    engine::World::Get().Clear();
}
