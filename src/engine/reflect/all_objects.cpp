/*
 * Copies the object pointer out of each occupied slot of the shared table, in slot order, skipping
 * empty ones.
 */
#include "engine/reflect/all_objects.h"

#include "engine/base/ref.h"

namespace engine {

std::vector<Object*> AllObjects() {
    std::vector<Object*> all;
    all.reserve(detail::objectSlots.size());
    for (const detail::ObjectSlot& slot : detail::objectSlots) {
        if (slot.object) all.push_back(slot.object);
    }
    return all;
}

}  // namespace engine
