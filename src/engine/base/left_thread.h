#pragma once

#include "engine/base/worker.h"

namespace engine {

// For a thread that may still wait for a network when its owner goes: it is asked to stop, and nobody waits for
// it before the end of the program. `work` belongs to it alone from now on, so that its end shows. Main thread
// only.
void LeaveThread(Thread thread, std::weak_ptr<const void> work);

}  // namespace engine
