#include "engine/platform/input.h"
#include "engine/script/binder.h"

namespace engine {

// For scripted players: fingers on the screen, at pixels from the lower left.
void BindInput(script::Binder& binder) {
    using Kind = InputEvent::Kind;
    const auto touch = [](Kind kind) {
        return [kind](float x, float y, int finger) {
            Input::Get().Inject({.kind = kind, .number = finger, .position = {x, y}});
        };
    };
    binder.Class<Input>("Input")
        .StaticMethod("BeginTouch", touch(Kind::TouchBegan), 0)
        .StaticMethod("MoveTouch", touch(Kind::TouchMoved), 0)
        .StaticMethod("EndTouch", touch(Kind::TouchEnded), 0);
}

}  // namespace engine
