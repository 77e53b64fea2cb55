#include "engine/script/memory.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <cstring>
#include <new>
#include <utility>

namespace engine::script {

// The native modules count bytes, also several for one of a text, in numbers that end at 2^31.
constexpr size_t largestBlock = size_t{256} << 20;

// A page whose blocks are all free.
constexpr Memory::Map Memory::WholeMap(size_t size) {
    Map map{};
    for (size_t at = (sizeof(Page) + step - 1) / step * step; at + size <= pageSize; at += size) {
        map[at / window] |= uint64_t{1} << (at / step % 64);
    }
    return map;
}
constexpr std::array<Memory::Map, Memory::most / Memory::step> Memory::wholeMaps = [] {
    std::array<Map, most / step> maps;
    for (size_t kind = 0; kind < maps.size(); ++kind) maps[kind] = WholeMap((kind + 1) * step);
    return maps;
}();

Memory::~Memory() {
    for (void* chunk : chunks_) std::free(chunk);
}

void* Memory::Change(void* memory, void* block, size_t before, size_t after) {
    Memory& self = *static_cast<Memory*>(memory);
    if (!block) return self.Take(after);
    if (after == 0) return self.Give(block, before);
    return self.Resize(block, before, after);
}

inline void* Memory::Take(size_t size) {
    // Cleared, since native modules leave gaps in their values, where a script could have put the mark of a box (box.h).
    if (size - 1 >= most) return size && size <= largestBlock ? std::calloc(1, size) : nullptr;
    const size_t kind = (size - 1) / step;
    Blocks& blocks = blocks_[kind];
    if (!blocks.free) return TakeElsewhere(kind);
    void* taken = blocks.begin + static_cast<size_t>(std::countr_zero(blocks.free)) * step;
    blocks.free &= blocks.free - 1;
    return taken;
}

inline void* Memory::Give(void* block, size_t size) {
    if (size > most) {
        std::free(block);
        return nullptr;
    }
    const auto address = reinterpret_cast<uintptr_t>(block);
    Page* page = reinterpret_cast<Page*>(address / pageSize * pageSize);
    const size_t place = address % pageSize / step;
    page->free[place / 64] |= uint64_t{1} << (place % 64);
    return page->isWaiting ? nullptr : Wait(blocks_[(size - 1) / step], page);
}

void* Memory::Resize(void* block, size_t before, size_t after) {
    if (before > most && after > most) return after <= largestBlock ? std::realloc(block, after) : nullptr;
    void* moved = Take(after);
    if (!moved) return nullptr;
    std::memcpy(moved, block, std::min(before, after));
    Give(block, before);
    return moved;
}

void* Memory::TakeElsewhere(size_t kind) {
    Blocks& blocks = blocks_[kind];
    while (!blocks.free) {
        if (!blocks.page || blocks.nextWindow == blocks.page->free.size()) TurnPage(kind);
        if (!blocks.page) return nullptr;
        blocks.begin = reinterpret_cast<std::byte*>(blocks.page) + blocks.nextWindow * window;
        blocks.free = std::exchange(blocks.page->free[blocks.nextWindow++], 0);
    }
    return Take((kind + 1) * step);
}

void Memory::TurnPage(size_t kind) {
    Blocks& blocks = blocks_[kind];
    if (Page* old = blocks.page) {
        // Blocks may have come back where it had been read already.
        const bool hasFree =
            std::any_of(old->free.begin(), old->free.end(), [](uint64_t word) { return word; });
        old->isWaiting = false;
        if (hasFree) Wait(blocks, old);
    }
    blocks.nextWindow = 0;
    blocks.page = TakeWaiting(blocks);
    if (blocks.page) return;
    blocks.page = FindUnused();
    if (!blocks.page) blocks.page = NewPage();
    if (blocks.page) *blocks.page = {.next = nullptr, .isWaiting = true, .free = wholeMaps[kind]};
}

// An empty page, perhaps of another size. Each size shows only the one that has waited longest.
Memory::Page* Memory::FindUnused() {
    for (size_t kind = 0; kind < blocks_.size(); ++kind) {
        Page* page = TakeWaiting(blocks_[kind]);
        if (!page) continue;
        if (page->free == wholeMaps[kind]) return page;
        Wait(blocks_[kind], page);
    }
    return nullptr;
}

Memory::Page* Memory::NewPage() {
    if (used_ == chunkSize) {
        void* chunk = std::aligned_alloc(pageSize, chunkSize);
        if (!chunk) return nullptr;
        try {
            chunks_.push_back(chunk);
        } catch (const std::bad_alloc&) {  // the interpreter can't be left by an exception here
            std::free(chunk);
            return nullptr;
        }
        used_ = 0;
    }
    used_ += pageSize;
    return reinterpret_cast<Page*>(static_cast<std::byte*>(chunks_.back()) + used_ - pageSize);
}

void* Memory::Wait(Blocks& blocks, Page* page) {
    page->isWaiting = true;
    page->next = nullptr;
    (blocks.first ? blocks.last->next : blocks.first) = page;
    blocks.last = page;
    return nullptr;
}

// The page still counts as waiting, so that blocks which come back don't put it in line again.
Memory::Page* Memory::TakeWaiting(Blocks& blocks) {
    Page* page = blocks.first;
    if (page) blocks.first = page->next;
    return page;
}

}  // namespace engine::script
