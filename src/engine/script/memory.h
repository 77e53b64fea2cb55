#pragma once
// The memory of one interpreter. Scripts leave thousands of small tables and texts behind in every frame, and the
// garbage collector visits them in the order in which they were made. So blocks of one size share pages, which
// hand them out in the order of their addresses, however long the scripts run. Pages stay here until the
// interpreter has ended; those left empty serve any size. For the script layer's own files.

#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace engine::script {

class Memory {
  public:
    Memory() = default;
    Memory(const Memory&) = delete;
    Memory& operator=(const Memory&) = delete;
    ~Memory();

    // For lua_newstate, with this as `memory`.
    static void* Change(void* memory, void* block, size_t before, size_t after);

  private:
    static constexpr size_t step = 16;   // sizes are multiples of it
    static constexpr size_t most = 256;  // larger blocks are the system's matter
    static constexpr size_t pageSize = 32768, chunkSize = 1 << 20;
    static constexpr size_t window = 64 * step;  // what a word of a page's map covers

    using Map = std::array<uint64_t, pageSize / window>;  // a bit where a free block begins
    struct Page {
        Page* next;
        bool isWaiting;
        Map free;
    };
    // Blocks of one size.
    struct Blocks {
        uint64_t free = 0;           // the next ones to hand out: a word of the page's map
        std::byte* begin = nullptr;  // of its window
        Page* page = nullptr;
        size_t nextWindow = 0;
        Page* first = nullptr;  // the pages with free blocks that wait for their turn
        Page* last = nullptr;
    };

    static constexpr Map WholeMap(size_t size);
    static const std::array<Map, most / step> wholeMaps;

    void* Take(size_t size);
    void* TakeElsewhere(size_t kind);
    void* Give(void* block, size_t size);
    void* Resize(void* block, size_t before, size_t after);
    void TurnPage(size_t kind);
    Page* FindUnused();
    Page* NewPage();
    static void* Wait(Blocks& blocks, Page* page);
    static Page* TakeWaiting(Blocks& blocks);

    std::array<Blocks, most / step> blocks_;
    std::vector<void*> chunks_;
    size_t used_ = chunkSize;  // of the last chunk
};

}  // namespace engine::script
