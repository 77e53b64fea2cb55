/*
 * Sets up a headless UI scene for tests and feeds it mouse input. The constructor opens the window
 * first, then makes the event system and a canvas with its raycaster; tests lay out images with
 * Box and act on them through Press, MoveTo and Release. These inject events and run a frame after
 * each one, so its effects can be checked as soon as the call returns. The world is cleared while
 * the window is still open.
 */
#pragma once
// A screen of 1000 by 500 pixels with one canvas over it, and a hand that points, presses and drags.

#include <gtest/gtest.h>

#include "engine/frame.h"
#include "engine/platform/input.h"
#include "engine/platform/window.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"
#include "engine/ui/event_system.h"
#include "engine/ui/image.h"

class UiStage : public testing::Test {
  protected:
    UiStage() {
        engine::Window::Open({.width = 1000, .height = 500, .isHeadless = true, .draws = false});
        engine::SceneObject::Create("EventSystem")->AddComponent<engine::EventSystem>();
        canvas = engine::SceneObject::Create("canvas");
        canvas->AddComponent<engine::Canvas>();
        canvas->AddComponent<engine::GraphicRaycaster>();
    }
    ~UiStage() override {
        engine::World::Get().Clear();
        engine::Window::Close();
    }

    // Placed from the parent's lower left.
    static engine::SceneObject* Box(engine::SceneObject* parent, std::string_view name,
                                    const engine::Rect& place) {
        engine::SceneObject* object = engine::SceneObject::Create(name, parent);
        auto* rect = object->AddComponent<engine::RectTransform>();
        // With both anchors on one point the size delta is the full size, and with the pivot at
        // zero the position is that of the box's own lower left corner.
        rect->SetAnchors({0, 0}, {0, 0});
        rect->SetPivot({0, 0});
        rect->SetAnchoredPosition({place.x, place.y});
        rect->SetSizeDelta({place.width, place.height});
        object->AddComponent<engine::Image>();
        return object;
    }

    static void Step(int frames = 1) {
        for (int i = 0; i < frames; ++i) engine::RunFrame(0.02);
    }
    static void Do(engine::InputEvent::Kind kind, const engine::Vec2& position) {
        engine::Input::Get().Inject({.kind = kind, .position = position});
        Step();
    }
    // Moves in a frame of its own, so the pointer is already there when the button goes down. That
    // makes two frames, or 0.04 seconds.
    static void Press(const engine::Vec2& at) {
        Do(engine::InputEvent::Kind::MouseMoved, at);
        Do(engine::InputEvent::Kind::MouseDown, at);
    }
    static void MoveTo(const engine::Vec2& at) { Do(engine::InputEvent::Kind::MouseMoved, at); }
    static void Release(const engine::Vec2& at) { Do(engine::InputEvent::Kind::MouseUp, at); }

    engine::SceneObject* canvas;
};
