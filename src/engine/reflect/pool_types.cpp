/*
 * Hands out memory from 64 KiB blocks by moving a pointer forward; nothing is given back singly.
 * Texts are copied into these blocks, while asset slots live in a map that keeps one per path.
 */
#include "engine/reflect/pool_types.h"

#include <cstring>

namespace engine {

void* PoolMemory::Allocate(size_t bytes, size_t alignment) {
    constexpr size_t blockSize = 64 * 1024;
    // The distance to the next multiple of `alignment`, a power of two: an address ending in 5
    // skips 3 bytes for alignment 8.
    size_t skip = -reinterpret_cast<uintptr_t>(free_) & (alignment - 1);
    if (skip + bytes > left_) {
        if (bytes >= blockSize / 4) {  // a block of its own, so that the present one's rest stays in use
            blocks_.push_back(std::make_unique_for_overwrite<std::byte[]>(bytes));
            bytes_ += bytes;
            return blocks_.back().get();
        }
        blocks_.push_back(std::make_unique_for_overwrite<std::byte[]>(blockSize));
        bytes_ += blockSize;
        free_ = blocks_.back().get();
        left_ = blockSize;
        skip = 0;
    }
    std::byte* place = free_ + skip;
    free_ = place + bytes;
    left_ -= skip + bytes;
    return place;
}

PoolText PoolMemory::AddText(std::string_view text) {
    text = text.substr(0, text.find('\0'));
    if (text.empty()) return {};
    char* copy = static_cast<char*>(Allocate(text.size() + 1, 1));
    std::memcpy(copy, text.data(), text.size());
    copy[text.size()] = 0;
    return PoolText(copy);
}

// Slots sit behind unique_ptr, so their addresses hold while the map grows. The slot keeps only
// the pointer of `path`, whose text must live as long.
AssetSlot* PoolMemory::AddAsset(PoolText path) {
    if (path.empty()) return nullptr;
    if (auto* present = assets_.Find(path.View())) return present->get();
    auto slot = std::make_unique<AssetSlot>();
    slot->path = path;
    AssetSlot* made = slot.get();
    assets_.Add(path.Str(), std::move(slot));
    return made;
}

}  // namespace engine
