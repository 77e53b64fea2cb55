/*
 * Sweeps the boxes of the placed colliders along x, tests the forms of those that overlap, and
 * tells listeners which pairs have come or gone. Place and Remove only edit the entries and mark a
 * change; the work waits for Step, which sorts, finds the pairs, compares them with the set before
 * and sends the notices. A pair names its colliders by place and serial, not by pointer, so a
 * notice can outlive them.
 */
#include "engine/physics/trigger_pairs.h"

#include <algorithm>
#include <array>
#include <memory_resource>

#include "engine/physics/collider.h"
#include "engine/physics/trigger_listener.h"
#include "engine/scene/scene_object.h"

namespace engine {

namespace {

// A ragdoll counts once, not limb by limb.
bool IsNoticed(const Collider& collider, const RigidBody* body) {
    return collider.IsTrigger() || (body && !body->joinedTo);
}

// The answer is stored in the box when the collider is placed, so a listener that is added later
// counts only after another Place.
bool HasListener(const Collider& collider) {
    const auto& components = collider.Owner()->Components();
    return std::any_of(components.begin(), components.end(),
                       [](Component* component) { return As<TriggerListener>(component) != nullptr; });
}

void TellListeners(Collider& collider, Collider& other, bool isEnter) {
    // A listener may change the list, or end any of these.
    std::array<std::byte, 256> room;
    std::pmr::monotonic_buffer_resource memory(room.data(), room.size());
    std::pmr::vector<Ref<Component>> listeners(&memory);
    for (Component* component : collider.Owner()->Components()) {
        if (component->IsCreated() && As<TriggerListener>(component)) listeners.emplace_back(component);
    }
    const Ref<Collider> self = &collider, who = &other;
    for (const Ref<Component>& component : listeners) {
        if (!self || !who) return;
        if (!component || !component->IsActiveAndEnabled()) continue;
        component->CallGuarded([&] {
            auto* listener = As<TriggerListener>(component.Get());
            isEnter ? listener->TriggerEntered(other) : listener->TriggerLeft(other);
        });
    }
}

}  // namespace

TriggerPairs& TriggerPairs::Get() {
    static auto* pairs = new TriggerPairs;
    return *pairs;
}

void TriggerPairs::Place(Collider& collider) {
    const RigidBody* body = collider.Body();
    if (!IsNoticed(collider, body)) return Remove(collider);
    isChanged_ = true;
    if (collider.pairPlace_ == Collider::none) {
        if (freePlaces_.empty()) {
            collider.pairPlace_ = static_cast<uint32_t>(entries_.size());
            entries_.emplace_back();
        } else {
            collider.pairPlace_ = freePlaces_.back();
            freePlaces_.pop_back();
        }
        Entry& entry = entries_[collider.pairPlace_];
        entry.collider = &collider;
        // A reused place gets a new serial, so pairs that still name its former holder no longer
        // match in Find.
        entry.serial = ++lastSerial_;
        order_.push_back(collider.pairPlace_);
    }
    // Taken only now, because emplace_back above may have moved the entries.
    Box& box = entries_[collider.pairPlace_].box;
    const Vec3 low = collider.form_.bounds.Low(), high = collider.form_.bounds.High();
    for (int i = 0; i < 3; ++i) {
        box.low[i] = low[i];
        box.high[i] = high[i];
    }
    box.place = collider.pairPlace_;
    box.isTrigger = collider.IsTrigger();
    box.kind = static_cast<uint8_t>((body ? isBody : 0) | (HasListener(collider) ? listens : 0));
}

void TriggerPairs::Remove(Collider& collider) {
    if (collider.pairPlace_ == Collider::none) return;
    entries_[collider.pairPlace_].collider = nullptr;
    // The place isn't free yet, as order_ holds it until the next Sort. Given out now, it would
    // stand in the order twice, and its new collider could meet itself.
    leftPlaces_.push_back(collider.pairPlace_);
    collider.pairPlace_ = Collider::none;
    isChanged_ = true;
}

Collider* TriggerPairs::Find(uint32_t place, uint32_t serial) const {
    const Entry& entry = entries_[place];
    return entry.serial == serial ? entry.collider : nullptr;
}

void TriggerPairs::Step() {
    if (!isChanged_) return;
    // Cleared before the listeners run, so that what they place or remove asks for another step.
    isChanged_ = false;
    Sort();
    FindPairs();
    Compare();
    // Listeners may do anything, also run this step again through a nested frame.
    std::vector<Notice> notices = std::exchange(notices_, {});
    for (const Notice& notice : notices) Tell(notice);
    notices.clear();
    if (notices_.empty()) notices_ = std::move(notices);  // the next step uses its room
}

// Little changes from step to step, so the order is mended, not made anew.
void TriggerPairs::Sort() {
    if (!leftPlaces_.empty()) {
        std::erase_if(order_, [this](uint32_t place) { return !entries_[place].collider; });
        freePlaces_.insert(freePlaces_.end(), leftPlaces_.begin(), leftPlaces_.end());
        leftPlaces_.clear();
    }
    const auto isBefore = [this](uint32_t a, uint32_t b) {
        return entries_[a].box.low[0] < entries_[b].box.low[0];
    };
    size_t moves = 0;
    for (size_t i = 1; i < order_.size(); ++i) {
        const uint32_t place = order_[i];
        size_t at = i;
        for (; at > 0 && isBefore(place, order_[at - 1]); --at) order_[at] = order_[at - 1];
        order_[at] = place;
        moves += i - at;
        // With 100 places, more than 1600 shifts end the insertion sort. Each place still stands
        // in the order once, so std::sort can take over from here.
        if (moves > 16 * order_.size()) {  // much has changed at once
            std::sort(order_.begin(), order_.end(), isBefore);
            break;
        }
    }
    for (std::vector<Box>& boxes : sorted_) boxes.clear();
    // The boxes are copied out in this order, so each list is sorted by its low x too, which the
    // sweep relies on.
    for (const uint32_t place : order_) {
        const Box& box = entries_[place].box;
        sorted_[box.kind].push_back(box);
    }
}

void TriggerPairs::FindPairs() {
    std::swap(touching_, touched_);
    touching_.clear();
    for (uint8_t one = 0; one < kinds; ++one) {
        for (uint8_t other = one; other < kinds; ++other) {
            // Together the two must bring a body and a listener: kinds 0 and 3, 1 and 2, 1 and 3,
            // 2 and 3, or 3 with itself. Only 3 is swept against its own list.
            if ((one | other) == (isBody | listens)) FindPairs(sorted_[one], sorted_[other]);
        }
    }
    // Compare walks the old and the new list side by side and needs both sorted by key.
    std::sort(touching_.begin(), touching_.end());
}

// Each pair is found from the box that begins first.
void TriggerPairs::FindPairs(const std::vector<Box>& ones, const std::vector<Box>& others) {
    const bool areSame = &ones == &others;
    // With ones that begin at 0 and 5 and another at 3, the box at 0 looks from 3 on, then the box
    // at 3 looks from 5 on. Whatever began earlier has already looked for the current box, so
    // looking forward is enough.
    for (size_t i = 0, j = 0; i < ones.size() && j < others.size();) {
        if (areSame) {
            Meet(ones[i++], others, ++j);
        } else if (ones[i].low[0] <= others[j].low[0]) {
            Meet(ones[i++], others, j);
        } else {
            Meet(others[j++], ones, i);
        }
    }
}

void TriggerPairs::Meet(const Box& a, const std::vector<Box>& others, size_t begin) {
    // The first box that begins past the end of a closes the search: with a from 2 to 5 and others
    // at 3, 4 and 6, it stops at 6.
    for (size_t i = begin; i < others.size() && others[i].low[0] <= a.high[0]; ++i) {
        const Box& b = others[i];
        if ((b.low[2] > a.high[2]) | (b.high[2] < a.low[2]) | (b.low[1] > a.high[1]) | (b.high[1] < a.low[1]))
            continue;
        if (!a.isTrigger && !b.isTrigger) continue;
        const Entry &first = entries_[a.place], &second = entries_[b.place];
        // Sort has just dropped the entries without a collider, so both pointers are set here.
        if (!AreTouching(first.collider->form_, second.collider->form_)) continue;
        // The smaller serial first gives a pair the same key whichever box began first.
        if (first.serial < second.serial) {
            touching_.push_back({{first.serial, second.serial}, a.place, b.place});
        } else {
            touching_.push_back({{second.serial, first.serial}, b.place, a.place});
        }
    }
}

void TriggerPairs::Compare() {
    size_t before = 0, now = 0;
    while (before < touched_.size() || now < touching_.size()) {
        // With (1,2), (1,4) before and (1,2), (2,3) now, the common key is passed over, (1,4) has
        // left and (2,3) has entered.
        if (now == touching_.size() || (before < touched_.size() && touched_[before] < touching_[now])) {
            notices_.push_back({touched_[before++], false});
        } else if (before == touched_.size() || touching_[now] < touched_[before]) {
            notices_.push_back({touching_[now++], true});
        } else {
            ++before;
            ++now;
        }
    }
}

void TriggerPairs::Tell(const Notice& notice) {
    const auto& [pair, isEnter] = notice;
    // Both are looked up again for the second side, since the listeners of the first may have
    // removed either.
    for (const bool isFirst : {true, false}) {
        // One that was switched off in the meantime has neither entered nor left.
        Collider* first = Find(pair.first, pair.key.first);
        Collider* second = Find(pair.second, pair.key.second);
        if (!first || !second) return;
        const RigidBody* body = first->Body();
        if (body && body == second->Body()) return;  // parts of one thing
        isFirst ? TellListeners(*first, *second, isEnter) : TellListeners(*second, *first, isEnter);
    }
}

}  // namespace engine
