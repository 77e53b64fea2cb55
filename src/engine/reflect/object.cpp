#include "engine/reflect/object.h"

#include <cassert>

#include "engine/base/guard.h"
#include "engine/base/worker.h"

namespace engine {

namespace detail {

// Slot 0 belongs to nobody. Made before all other static objects and so ended after them: some of those own
// engine objects.
[[gnu::init_priority(101)]] std::vector<ObjectSlot> objectSlots(1);

ObjectHandle HandleOf(const Object* object) {
    return object ? object->handle_ : ObjectHandle();
}

}  // namespace detail

namespace {

std::vector<uint32_t>& FreeSlots() {
    static auto* slots =
        new std::vector<uint32_t>;  // objects in static storage may outlive every other static
    return *slots;
}

int lastId = 0;

}  // namespace

Object::Object() : id_(++lastId) {
    assert(IsMainThread());
    std::vector<uint32_t>& free = FreeSlots();
    if (free.empty()) {
        handle_.slot = static_cast<uint32_t>(detail::objectSlots.size());
        detail::objectSlots.emplace_back();
    } else {
        handle_.slot = free.back();
        free.pop_back();
    }
    detail::ObjectSlot& slot = detail::objectSlots[handle_.slot];
    slot.object = this;
    handle_.generation = slot.generation;
}

Object::~Object() {
    Retire();
}

void Object::FinishLoad() {
    CallGuarded(Type().name, [this] { FieldsLoaded(); });
}

void Object::Retire() {
    assert(IsMainThread());
    if (!handle_.IsAlive()) return;
    detail::ObjectSlot& slot = detail::objectSlots[handle_.slot];
    slot.object = nullptr;
    slot.copy = nullptr;
    if (++slot.generation == 0) return;  // used up: a fresh handle could meet a very old one
    FreeSlots().push_back(handle_.slot);
}

}  // namespace engine
