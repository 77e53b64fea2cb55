/*
 * Tests the memory that serves the script interpreter. `Memory::Change` does all the work: from
 * size 0 it allocates, to size 0 it frees, and otherwise it resizes.
 */
#include <cstring>
#include <gtest/gtest.h>
#include <random>
#include <set>

#include "engine/script/memory.h"

namespace {

using engine::script::Memory;

struct Block {
    std::byte* at = nullptr;
    size_t size = 0;
    int mark = 0;
};

TEST(ScriptMemory, BlocksKeepTheirContentWhileOthersComeGoAndChange) {
    Memory memory;
    std::mt19937 random(7);
    std::vector<Block> blocks(3000);
    auto expectWhole = [](const Block& block, size_t size) {
        for (size_t i = 0; i < size; ++i) ASSERT_EQ(block.at[i], static_cast<std::byte>(block.mark));
    };
    for (int round = 0; round < 300000; ++round) {
        Block& block = blocks[random() % blocks.size()];
        // About a third of the rounds free the block. The others ask for 1 to 300 bytes, or now
        // and then up to 2000.
        const size_t size = random() % 3 == 0 ? 0 : 1 + random() % (random() % 20 == 0 ? 2000 : 300);
        ASSERT_NO_FATAL_FAILURE(expectWhole(block, block.size));
        block.at = static_cast<std::byte*>(Memory::Change(&memory, block.at, block.size, size));
        ASSERT_EQ(block.at != nullptr, size > 0);
        ASSERT_EQ(reinterpret_cast<uintptr_t>(block.at) % 16, 0);
        // Checked against the old mark: growing or shrinking must keep the bytes that both sizes
        // share.
        ASSERT_NO_FATAL_FAILURE(expectWhole(block, std::min(block.size, size)));
        block.size = size;
        block.mark = round & 0xff;
        if (size > 0) std::memset(block.at, block.mark, size);
    }
    for (const Block& block : blocks) Memory::Change(&memory, block.at, block.size, 0);
}

TEST(ScriptMemory, WhatOneSizeHasLeftServesAnother) {
    Memory memory;
    constexpr size_t total = 8 << 20;
    std::set<uintptr_t> known;
    for (const size_t size : {64, 96, 16, 256}) {
        std::vector<void*> blocks;
        size_t unknown = 0;
        for (size_t i = 0; i < total / size; ++i) {
            blocks.push_back(Memory::Change(&memory, nullptr, 0, size));
            // Counts pieces of 64 KiB that no earlier block lay in. The first size finds all of
            // them new, so the check begins with the second, which must mostly reuse what the
            // first gave back.
            unknown += known.insert(reinterpret_cast<uintptr_t>(blocks.back()) >> 16).second;
        }
        if (size != 64) {
            EXPECT_LT(unknown, known.size() / 10) << size;
        }
        for (void* block : blocks) Memory::Change(&memory, block, size, 0);
    }
}

}  // namespace
