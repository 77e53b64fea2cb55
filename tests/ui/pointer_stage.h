/*
 * Sets up a windowed stage that draws nothing and turns places on the screen into injected input.
 * Boxes are put on the canvas, then touched through mouse helpers built on Do, or through Thumb
 * where several fingers matter. Both inject one event and then step the game, so a test can check
 * the outcome as soon as a helper returns.
 */
#pragma once
// Windows that a finger touches: a screen of 1280 by 720 pixels with the game's canvas over it, one unit a pixel.

#include "engine/platform/input.h"
#include "engine/platform/window.h"
#include "engine/ui/event_system.h"
#include "engine/ui/image.h"
#include "window_stage.h"

class PointerStage : public WindowStage {
  protected:
    using Vec2 = engine::Vec2;
    using Kind = engine::InputEvent::Kind;

    explicit PointerStage(const std::vector<PackedContent::Source>& more = {}) : WindowStage(more) {
        engine::Window::Open({.width = 1280, .height = 720, .isHeadless = true, .draws = false});
        Step(2);
    }
    ~PointerStage() override { engine::Window::Close(); }

    // From the middle of the parent.
    static engine::SceneObject* Box(engine::SceneObject* parent, const std::string& name, const Vec2& place,
                                    const Vec2& size) {
        engine::SceneObject* object = engine::SceneObject::Create(name, parent);
        auto* rect = object->AddComponent<engine::RectTransform>();
        rect->SetLocalScale(engine::Vec3(1));
        rect->SetAnchoredPosition3D(engine::Vec3(place, 0));
        rect->SetSizeDelta(size);
        // The image gives the box a surface that a finger can hit.
        object->AddComponent<engine::Image>();
        return object;
    }
    engine::SceneObject* Box(const std::string& name, const Vec2& place = {0, 0},
                             const Vec2& size = {100, 100}) const {
        // Boxes made later lie over earlier ones, so tests stack them by the order of these calls.
        return Box(windows->CanvasRoot()->Owner(), name, place, size);
    }

    // Places count from the middle of the screen, too.
    static void Do(Kind kind, const Vec2& place) {
        // Input counts from a corner: the place (-640, -360) becomes (0, 0).
        engine::Input::Get().Inject({.kind = kind, .position = place + Vec2(640, 360)});
        Step();
    }
    static void Press(const Vec2& place) {
        // The pointer is brought to the place first, so the button goes down without a jump from
        // where the last gesture ended.
        Do(Kind::MouseMoved, place);
        Do(Kind::MouseDown, place);
    }
    static void MoveTo(const Vec2& place) { Do(Kind::MouseMoved, place); }
    static void Release(const Vec2& place) { Do(Kind::MouseUp, place); }
    static void Tap(const Vec2& place) {
        Press(place);
        Release(place);
    }
    static void Drag(const Vec2& from, const Vec2& to) {
        Press(from);
        // The halfway move can begin the drag, so that the last one already counts as dragging.
        MoveTo((from + to) * 0.5f);
        MoveTo(to);
        Release(to);
    }
    // A thumb among others.
    static void Thumb(int number, Kind kind, const Vec2& place) {
        engine::Input::Get().Inject({.kind = kind, .number = number, .position = place + Vec2(640, 360)});
        Step(2);
    }
    // Thirty steps make a second. Adding a half rounds to the nearest step: 0.7 seconds are 21
    // steps.
    static void Wait(float seconds) { Step(static_cast<int>(seconds * 30 + 0.5f)); }

    // As a global of the scripts.
    static void GiveScripts(const std::string& name, engine::Object* object) {
        // A second object given under the same name takes the place of the first.
        TarnGame::LuaManager::Instance()->GetState()->Globals().Set(name, object);
    }
};
