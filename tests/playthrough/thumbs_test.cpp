/*
 * Plays a level with up to two fingers, put in as touch events, and checks that steering, taps,
 * pinches, spells and windows don't get in each other's way. After each event the game plays on
 * for a moment before the next one comes. The outcome is read from the way the hero makes in a
 * second, from the number of the camera's view and, in a fight, from the casts noted in Lua. The
 * same Lua also reaches the server's world and sets the scene there.
 */
#include "camera/camera_manager.h"
#include "engine/platform/input.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "in_level.h"

namespace {

using engine::Vec2;
using Kind = engine::InputEvent::Kind;

// The player has two thumbs, on a screen of 1280 by 720 pixels.
class ThumbsTest : public InLevel {
  protected:
    // Nobody else is there: whoever strolled by where one taps would be meant.
    explicit ThumbsTest(int level = 1001) : InLevel(level) {
        WholeGame::Run(
            "for _, being in pairs(server.world.beings) do"
            " if being ~= server.hero then server.world.Leave(being) end end");
        Play(0.2);
    }

    static void Thumb(int number, Kind kind, const Vec2& place) {
        // The number tells the fingers apart, and the pause keeps a press and its release from
        // falling into one frame.
        engine::Input::Get().Inject({.kind = kind, .number = number, .position = place});
        Play(0.1);
    }
    static void Tap(int number, const Vec2& place) {
        Thumb(number, Kind::TouchBegan, place);
        Thumb(number, Kind::TouchEnded, place);
    }
    // From the middle, so far apart; then the view that it leads to.
    static int Pinch(float from, float to) {
        // Only the second finger moves, by way of the middle of its path. From 60 to 200 the gap
        // grows from 120 over 190 to 260 pixels; from 200 to 60 it shrinks from 400 over 330 to
        // 260.
        const Vec2 middle(640, 360);
        Thumb(1, Kind::TouchBegan, middle - Vec2(from, 0));
        Thumb(2, Kind::TouchBegan, middle + Vec2(from, 0));
        Thumb(2, Kind::TouchMoved, middle + Vec2((from + to) / 2, 0));
        Thumb(2, Kind::TouchMoved, middle + Vec2(to, 0));
        Thumb(2, Kind::TouchEnded, middle + Vec2(to, 0));
        Thumb(1, Kind::TouchEnded, middle - Vec2(from, 0));
        Play(3);
        return CameraManager::Instance()->CurrentViewStrategy;
    }
    // How far the hero gets in a second.
    static float Way() {
        const auto place = [] {
            return EntityManager::Instance()->MainRole()->Proxy()->GetTransform()->Position();
        };
        const engine::Vec3 from = place();
        Play(1);
        return engine::Length(place() - from);
    }
};

TEST_F(ThumbsTest, OneSteersWhateverTheOtherDoes) {
    const Vec2 joystick(177, 177);
    Thumb(1, Kind::TouchBegan, joystick);
    // No more events follow for this finger until the end, so he has to keep running while it
    // merely rests there.
    Thumb(1, Kind::TouchMoved, joystick - Vec2(0, 60));
    EXPECT_GT(Way(), 2);
    for (const Vec2& place : {Vec2(250, 120), Vec2(900, 300)}) {  // on the joystick, and beside it
        Tap(2, place);
        EXPECT_GT(Way(), 2);
        Thumb(2, Kind::TouchBegan, place);
        Thumb(2, Kind::TouchMoved, place + Vec2(0, 60));
        EXPECT_GT(Way(), 2);
        Thumb(2, Kind::TouchEnded, place);
    }
    Thumb(1, Kind::TouchEnded, joystick);
    EXPECT_LT(Way(), 0.5f);
}

TEST_F(ThumbsTest, DrawnApartTheyLeadToTheNearViewsAndTogetherBack) {
    // Each pinch leads one view on from where the last one ended, from 0 to 2 and back, so their
    // order matters.
    EXPECT_EQ(Pinch(60, 200), 1);
    EXPECT_EQ(Pinch(60, 200), 2);
    EXPECT_EQ(Pinch(200, 60), 1);
    EXPECT_EQ(Pinch(200, 60), 0);
    Tap(1, Vec2(560, 250));
    EXPECT_GT(Way(), 0.5f) << "the world takes taps again";
}

// Nobody could see it there, nor get past it.
TEST_F(ThumbsTest, WhatOpensInANearViewLeadsOutOfIt) {
    for (const char* opens : {"UIManager.Instance:Show 'BagWindow'", "GuideManager.Instance:StartGuide(5)"}) {
        SCOPED_TRACE(opens);
        EXPECT_EQ(Pinch(60, 200), 1);
        WholeGame::Run(opens);
        Play(3);
        EXPECT_EQ(CameraManager::Instance()->CurrentViewStrategy, 0);
        WholeGame::Run("UIManager.Instance:CloseCurrent()");
    }
}

TEST_F(ThumbsTest, OnlyATapBesideAllWindowsSendsTheHeroThere) {
    const Vec2 left(560, 250), right(800, 250);
    // Two come together, and one is lifted a little later.
    Thumb(1, Kind::TouchBegan, left);
    // Neither lift may count as a tap on the ground, though the first finger hasn't moved at all.
    Thumb(2, Kind::TouchBegan, right);
    Thumb(2, Kind::TouchMoved, right - Vec2(100, 0));
    Thumb(2, Kind::TouchEnded, right - Vec2(100, 0));
    Thumb(1, Kind::TouchEnded, left);
    EXPECT_LT(Way(), 0.1f);

    WholeGame::Run("UIManager.Instance:Show 'BagWindow'");
    PlayUntil("UIManager.Instance:IsOpen 'BagWindow'");
    Play(1);
    // Pressed while the window is open and lifted after it has closed: such a press must not reach
    // the ground.
    Thumb(1, Kind::TouchBegan, left);
    WholeGame::Run("UIManager.Instance:CloseCurrent 'BagWindow'");
    Play(1);
    Thumb(1, Kind::TouchEnded, left);
    EXPECT_LT(Way(), 0.1f);
    WholeGame::Run("UIManager.Instance:Show 'BagWindow'");
    Play(1);
    WholeGame::Run("UIManager.Instance:CloseCurrent 'BagWindow'");
    Tap(1, left);
    EXPECT_LT(Way(), 0.1f) << "a double tap on what closes a window";

    // Way() has taken a second since the last tap, so now the same place sends him off.
    Tap(1, left);
    EXPECT_GT(Way(), 0.5f);
}

TEST_F(ThumbsTest, WhoeverDoesntWaitForALostConnectionLeaves) {
    WholeGame::Run("TarnGame.NetworkManager.Instance:Disconnect()");
    Play(1);
    WholeGame::Run("require 'Network/Session'.End()");
    Play(5);
    EXPECT_TRUE(WholeGame::Ask<bool>("UIManager.Instance:IsOpen 'LoginWindowV2'"));
}

// Beside a wolf that can take a lot.
class ThumbsInFightTest : public ThumbsTest {
  protected:
    // Session.Cast is replaced in the table that require hands out again each time, so casts made
    // through it are noted, each as its number and a blank, before they go on to the former
    // function. casts is a global so that Ask can read it.
    ThumbsInFightTest() : ThumbsTest(1002) {
        WholeGame::Run(R"lua(
            local Session, place = require "Network/Session", server.hero.place
            Session.Walk(100, 0) -- not through the gate while he runs round it
            local wolf = server.Settle(3001, 1002, place.x + 25, place.y, 0)
            wolf.maxHp, wolf.hp, server.hero.defence = 99999, 99999, 999
            server.world.Show(wolf)
            casts = ""
            local cast = Session.Cast
            function Session.Cast(spell, target)
                casts = casts .. spell .. " "
                cast(spell, target)
            end)lua");
        Play(1);
    }
    static std::string Casts() {
        const auto casts = WholeGame::Ask<std::string>("casts");
        // Emptied at each look, so that a check sees only what came since the last.
        WholeGame::Run("casts = ''");
        return casts;
    }
    // From the middle of the wheel
    static Vec2 Place(float right, float up) { return Vec2(1160, 109) + Vec2(right, up) * (2 / 3.0f); }
    // An offset is scaled by two thirds and added to the middle: firstSpell is 128 left of 1160
    // and about 27 below 109, so near (1032, 82).
    static inline const Vec2 attack = Place(0, 0), firstSpell = Place(-192, -41),
                             secondSpell = Place(-154, 121);
};

TEST_F(ThumbsInFightTest, OneRunsRoundTheWolfThatTheOtherStrikes) {
    Tap(2, firstSpell);
    Play(1.5);
    EXPECT_EQ(Casts(), "10111 ") << "a tap is one cast";
    Tap(2, firstSpell);
    Thumb(2, Kind::TouchBegan, secondSpell);
    Play(1);
    Thumb(2, Kind::TouchEnded, secondSpell);
    Play(1);
    EXPECT_EQ(Casts(), "") << "one isn't ready, the other was only looked at";

    const Vec2 joystick(177, 177);
    Thumb(1, Kind::TouchBegan, joystick);
    for (int side = 0; side < 4; ++side) {
        // Goes through four corners: up left, up right, down left, down right. The second spell is
        // tapped at the second one, the plain blow at the others.
        Thumb(1, Kind::TouchMoved, joystick + Vec2(side % 2 ? 40 : -40, side < 2 ? 40 : -40));
        Tap(2, side == 1 ? secondSpell : attack);
        Play(0.6);
    }
    Thumb(1, Kind::TouchEnded, joystick);
    EXPECT_NE(Casts().find("10113"), std::string::npos);

    Thumb(2, Kind::TouchBegan, attack);
    Play(3);
    // A cast with a number of five digits takes six characters, so more than 18 are more than
    // three casts in three seconds.
    EXPECT_GT(Casts().size(), 3 * 6u) << "blow follows blow while it is held";
    WholeGame::Run("UIManager.Instance:CloseMain()");
    Play(1);
    Casts();
    Play(2);
    EXPECT_EQ(Casts(), "") << "nobody could hear that the thumb has gone";
    Thumb(2, Kind::TouchEnded, attack);
}

TEST_F(ThumbsInFightTest, OneFightsOnWhileTheLineIsMadeAgain) {
    // The cast is added to the beat before the line is cut, so it is also asked for while there is
    // none.
    WholeGame::Run(
        "UpdateBeat:Add(function() require 'Network/Session'.Cast(10101, 1) end)"
        "TarnGame.NetworkManager.Instance:Disconnect()");
    Play(4);
    EXPECT_TRUE(WholeGame::Ask<bool>("require 'Network/Session'.self ~= nil")) << "the server sends him away";
}

TEST_F(ThumbsInFightTest, TheWheelTurnsToWhatHealsHim) {
    // The path keeps about 280 from the middle, before scaling, while it goes from straight left
    // to halfway up, which turns the wheel by about 45 degrees.
    Thumb(2, Kind::TouchBegan, Place(-280, 0));
    for (const Vec2& place : {Place(-270, 70), Place(-240, 140), Place(-200, 200)})
        Thumb(2, Kind::TouchMoved, place);
    Thumb(2, Kind::TouchEnded, Place(-200, 200));
    Play(0.5);
    WholeGame::Run("server.hero.hp = 50 server.heroes.SendState(server.hero)");
    Play(0.2);
    // Where 10111 was cast before, the taps now use the item 1100001, so he is healed and no cast
    // is noted.
    Tap(2, firstSpell);
    Tap(2, firstSpell);
    Play(0.5);
    EXPECT_GT(WholeGame::Ask<int>("server.hero.hp"), 200);
    EXPECT_EQ(WholeGame::Ask<int>("require 'Game/Hero'.CountOf(1100001)"), 4);
    EXPECT_EQ(Casts(), "");
}

}  // namespace
