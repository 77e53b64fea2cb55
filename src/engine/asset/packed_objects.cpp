/*
 * Finds objects in ownership rings, and those below them, by removing whatever has no holder left
 * until nothing more can go.
 */
#include "engine/asset/packed_objects.h"

namespace engine {

std::vector<size_t> FindRings(size_t count, const std::vector<std::pair<size_t, size_t>>& holderAndHeld) {
    std::vector<std::vector<size_t>> held(count);
    std::vector<size_t> holders(count);
    for (const auto& [holder, object] : holderAndHeld) {
        held[holder].push_back(object);
        // Both numbers of a pair must be below count. A pair given twice counts twice here and in
        // `held`, so the count still reaches 0.
        ++holders[object];
    }
    // Takes away object after object that nobody holds any more.
    std::vector<size_t> free, rings;
    for (size_t i = 0; i < count; ++i) {
        if (holders[i] == 0) free.push_back(i);
    }
    while (!free.empty()) {
        const size_t holder = free.back();
        free.pop_back();
        for (const size_t object : held[holder]) {
            // With 0 holding 1, and 1 and 2 holding each other, removing 0 lowers the count of 1
            // from 2 to 1, so 1 and 2 remain.
            if (--holders[object] == 0) free.push_back(object);
        }
    }
    for (size_t i = 0; i < count; ++i) {
        if (holders[i] > 0) rings.push_back(i);
    }
    return rings;
}

}  // namespace engine
