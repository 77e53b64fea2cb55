#include "engine/platform/input.h"
#include "engine/script/binder.h"

namespace engine {

// For scripted players: a finger on the screen, at pixels from the lower left.
void BindInput(script::Binder& binder) {
    using Kind = InputEvent::Kind;
    const auto touch = [](Kind kind) {
        return [kind](float x, float y) { Input::Get().Inject({.kind = kind, .position = {x, y}}); };
    };
    binder.Class<Input>("Input")
        .StaticMethod("BeginTouch", touch(Kind::TouchBegan))
        .StaticMethod("MoveTouch", touch(Kind::TouchMoved))
        .StaticMethod("EndTouch", touch(Kind::TouchEnded));
}

}  // namespace engine
