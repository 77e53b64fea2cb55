#pragma once

namespace engine {

// One frame, from input to destruction, in the order that everything above relies on. With a fixed step it
// lasts exactly that many seconds, whatever the machine takes.
void RunFrame(double fixedFrameSeconds = 0);

}  // namespace engine
