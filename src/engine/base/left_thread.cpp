/*
 * Keeps threads that were asked to stop in a static list; each call first drops those whose work
 * has expired.
 */
#include "engine/base/left_thread.h"

#include <vector>

namespace engine {

void LeaveThread(Thread thread, std::weak_ptr<const void> work) {
    static std::vector<std::pair<Thread, std::weak_ptr<const void>>> leaving;
    std::erase_if(leaving, [](const auto& left) { return left.second.expired(); });
    thread.RequestStop();
    leaving.emplace_back(std::move(thread), std::move(work));
}

}  // namespace engine
