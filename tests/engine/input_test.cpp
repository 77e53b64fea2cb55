/*
 * Feeds events into the one Input object and checks what a frame sees of touches, mouse and keys.
 * Frame injects events and begins a frame, while FixedStepDone tells that game logic has had its
 * fixed step. Together they decide how long a touch stays in its first phase. The last test goes
 * through SDL events instead, where keys, positions and directions have to be converted.
 */
#include "engine/platform/input.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include "engine/base/time.h"
#include "engine/platform/sdl_input.h"
#include "engine/platform/window.h"

namespace {

using namespace engine;
using Kind = InputEvent::Kind;

class InputTest : public testing::Test {
  protected:
    // Input is shared by all tests, so losing the focus and passing one more frame clears away
    // touches and keys still held.
    ~InputTest() override {
        input.Take({.kind = Kind::LostFocus});
        input.BeginFrame();
    }
    void Frame(std::initializer_list<InputEvent> events = {}, double seconds = 0.01) {
        for (const InputEvent& event : events) input.Inject(event);
        Time::BeginFrame(seconds);
        input.BeginFrame();
    }
    // Writes each touch as its finger number and one letter, so "0B" is finger 0 that has just
    // begun. The letter is picked by the enum's value and depends on the order of the phases.
    std::string Phases() const {
        std::string text;
        for (const Touch& touch : input.Touches()) {
            text += std::to_string(touch.finger) + "BMSEC"[static_cast<int>(touch.phase)];
        }
        return text;
    }
    Input& input = Input::Get();
};

TEST_F(InputTest, AFixedStepSeesThatATouchBeganHoweverShortItWas) {
    // Begin and end arrive in one frame. The end is held back until a fixed step has run, then
    // shown for one frame, after which the touch is gone.
    Frame({{.kind = Kind::TouchBegan, .number = 7}, {.kind = Kind::TouchEnded, .number = 7}});
    EXPECT_EQ(Phases(), "0B");
    EXPECT_TRUE(input.Touches()[0].isNew);
    Frame();
    EXPECT_EQ(Phases(), "0B") << "no fixed step has run yet";
    // Unlike the phase, which waits for a fixed step, isNew holds for a single frame.
    EXPECT_FALSE(input.Touches()[0].isNew);
    input.FixedStepDone();
    Frame();
    EXPECT_EQ(Phases(), "0E");
    Frame();
    EXPECT_EQ(Phases(), "");

    Frame({{.kind = Kind::TouchBegan, .number = 7}});
    // Twenty frames of 0.01 seconds without a fixed step: the wait has a limit, or a touch would
    // stay new throughout a pause.
    for (int i = 0; i < 20; ++i) Frame();
    EXPECT_EQ(Phases(), "0S") << "while the game's time stands still no fixed step comes";
}

TEST_F(InputTest, WhereATouchBeganIsSeenInALongFrame) {
    for (const bool isMouse : {false, true}) {
        const Kind down = isMouse ? Kind::MouseDown : Kind::TouchBegan;
        const Kind move = isMouse ? Kind::MouseMoved : Kind::TouchMoved;
        // The first frame must show where the touch began, at 5, and the next one the last place,
        // at 90.
        Frame({{.kind = down, .position = {5, 5}},
               {.kind = move, .position = {30, 5}},
               {.kind = move, .position = {90, 5}}});
        ASSERT_EQ(input.Touches().size(), 1u);
        EXPECT_EQ(input.Touches()[0].position, Vec2(5, 5));
        Frame();
        EXPECT_EQ(input.Touches()[0].position, Vec2(90, 5));
        EXPECT_EQ(input.MousePosition(), Vec2(90, 5));
        Frame({{.kind = Kind::LostFocus}});
        // A cancelled touch is still listed for one frame, so another has to pass before the next
        // round.
        Frame();
    }
}

TEST_F(InputTest, FingersHaveTheLowestFreeNumbers) {
    Frame({{.kind = Kind::TouchBegan, .number = 40, .position = {5, 5}},
           {.kind = Kind::TouchBegan, .number = 41}});
    // Without this the touches would keep showing as begun in the next frame.
    input.FixedStepDone();
    // Finger 1 is still listed as cancelled when number 42 arrives, so that one becomes 2. Number
    // 43 later gets the free 1 but stands last, as the list follows the order of arrival.
    Frame({{.kind = Kind::TouchMoved, .number = 40, .position = {8, 9}},
           {.kind = Kind::TouchCancelled, .number = 41},
           {.kind = Kind::TouchBegan, .number = 42}});
    EXPECT_EQ(Phases(), "0M1C2B");
    EXPECT_EQ(input.Touches()[0].delta, Vec2(3, 4));
    input.FixedStepDone();
    Frame({{.kind = Kind::TouchBegan, .number = 43}});
    EXPECT_EQ(Phases(), "0S2S1B");
    Frame({{.kind = Kind::LostFocus}});
    EXPECT_EQ(Phases(), "0C2C1C");
}

TEST_F(InputTest, MouseAndFirstFingerStandInForEachOther) {
    Frame({{.kind = Kind::MouseDown, .position = {10, 20}}});
    EXPECT_EQ(Phases(), "0B");
    EXPECT_TRUE(input.Touches()[0].isMouse);
    input.FixedStepDone();
    Frame({{.kind = Kind::MouseUp, .position = {10, 20}}});
    EXPECT_EQ(Phases(), "0E");
    Frame({{.kind = Kind::TouchBegan, .number = 3, .position = {30, 40}},
           {.kind = Kind::TouchBegan, .number = 4, .position = {50, 60}}});
    // The first finger also acts as the left button and moves the pointer.
    EXPECT_TRUE(input.IsMousePressed(0) && input.IsMouseDown(0));
    EXPECT_EQ(input.MousePosition(), Vec2(30, 40));
    // The pointer jumps from (10, 20) to the new finger, which must not look like a movement.
    EXPECT_EQ(input.MouseDelta(), Vec2(0, 0));
    // The second finger is still down but doesn't take over the button.
    Frame({{.kind = Kind::TouchEnded, .number = 3, .position = {31, 40}}});
    EXPECT_TRUE(input.IsMouseReleased(0));
    EXPECT_FALSE(input.IsMouseDown(0));
}

TEST_F(InputTest, WhatSdlTellsArrives) {
    const auto key = [](uint32_t kind, SDL_Scancode code, SDL_Keycode symbol) {
        SDL_Event event{};
        event.key = {.type = kind, .keysym = {.scancode = code, .sym = symbol}};
        return event;
    };
    // On a French keyboard the key beside "tab" writes an "a"; the Russian one has no Latin letters.
    TakeInput(key(SDL_KEYDOWN, SDL_SCANCODE_Q, SDLK_a), {100, 50}, 1);
    // This symbol is no Latin letter, so the place of the key decides and gives C.
    TakeInput(key(SDL_KEYDOWN, SDL_SCANCODE_C, 0x441), {100, 50}, 1);
    TakeInput(key(SDL_KEYDOWN, SDL_SCANCODE_KP_0, SDLK_KP_0), {100, 50}, 1);
    EXPECT_TRUE(input.IsKeyPressed(Key::A) && input.IsKeyPressed(Key::C) && input.IsKeyPressed(Key::Keypad0));
    EXPECT_FALSE(input.IsKeyPressed(Key::Q));

    SDL_Event move{};
    move.motion = {.type = SDL_MOUSEMOTION, .x = 10, .y = 0};
    TakeInput(move, {200, 100}, 2);
    // SDL counts from the top in window units. With scale 2, x is 10 * 2 = 20, and y is counted
    // from the bottom: 100 - 1 - 0 = 99.
    EXPECT_EQ(input.MousePosition(), Vec2(20, 99));
    SDL_Event finger{};
    finger.tfinger = {.type = SDL_FINGERDOWN, .fingerId = -5, .x = 0.25f, .y = 0.75f};
    TakeInput(finger, {200, 100}, 2);
    ASSERT_EQ(input.Touches().size(), 1u);
    // Fingers come as fractions of the window: 0.25 * 200 = 50 and (1 - 0.75) * 100 = 25. The
    // scale plays no part, and a negative id is valid.
    EXPECT_EQ(input.Touches()[0].position, Vec2(50, 25));
    // A quarter turn in the plane of the screen: x becomes -y, y becomes x, and z stays.
    EXPECT_EQ(TurnToScreen({1, 2, 3}, SDL_ORIENTATION_LANDSCAPE), Vec3(-2, 1, 3));
}

}  // namespace
