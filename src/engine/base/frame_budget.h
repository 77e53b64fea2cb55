#pragma once
// For work that can go on in the next frame once this one has taken long enough.

namespace engine {

// Seconds that the frame has used so far. None in frames of a fixed length: what they load and show is the same on
// every machine.
double SecondsInFrame();

}  // namespace engine
