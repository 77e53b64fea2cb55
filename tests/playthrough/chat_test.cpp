/*
 * Sends the client words as if the hero had said them and reads the bubble over his head: which
 * markup the bracket codes become, when the bubble goes, and that invented codes yield none.
 */
#include <gtest/gtest.h>

#include "in_level.h"

namespace {

class SpeechTest : public InLevel {
  protected:
    SpeechTest() : InLevel(1001) {
        WholeGame::Run("board = require 'Game/World'.boards[require 'Network/Session'.self.uid]");
    }
    // The text lands in a Lua string in single quotes, so it can't hold a quote. A hidden bubble
    // gives an empty answer.
    static std::string Say(const std::string& text) {
        WholeGame::Run(
            "require 'clients'.Send(server.hero.client, 'Said', {channel = 1, uid = server.hero.uid, text = "
            "'" +
            text + "'})");
        Play(0.2);
        return WholeGame::Ask<std::string>(
            "board.bubble.sceneObject.active and board.bubble.text.text or ''");
    }
};

TEST_F(SpeechTest, WordsStandOverTheHeadOfWhoeverSpeaks) {
    const std::string spoken = Say("你好[0#smile][1#item;x;red;102]");
    EXPECT_TRUE(spoken.starts_with("你好<quad name=smile")) << spoken;
    EXPECT_NE(spoken.find("【潮汐长剑】"), std::string::npos) << spoken;
    Play(4);
    EXPECT_FALSE(WholeGame::Ask<bool>("board.bubble.sceneObject.active"));
    // Whatever others make up is no markup.
    for (const char* text :
         {"[1#item;x;red;1]", "[1#item;x;red;4294967999]", "[0#nobody]", "[5#a][2#red;b]", "<size=99>"}) {
        // 4294967999 doesn't fit in 32 bits and would wrap round to 703.
        EXPECT_EQ(Say(text).find('<'), std::string::npos) << text;
    }
}

}  // namespace
