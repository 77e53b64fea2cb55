// Design tables of production size: getting them ready for look-ups, against only reading and decompressing
// the same bytes, and a look-up by id, against a plain hash map. The counters tell the size in MB.

#include <benchmark/benchmark.h>
#include <cstring>
#include <filesystem>
#include <lz4.h>
#include <malloc.h>
#include <random>

#include "compare.h"
#include "data/prefix_trie_table.h"
#include "data/static_data_asset.h"
#include "data/static_data_center.h"
#include "data/table_codec.h"
#include "data/tables/item.h"
#include "engine/asset/asset_bundle.h"
#include "engine/asset/bundle_file.h"
#include "engine/base/file.h"
#include "engine/base/text.h"
#include "engine/frame.h"
#include "production_tables.h"

// Packs the tables into a temporary file once and times several ways of using it: bare reading and
// LZ4, complete loading, and loading by a worker while frames run. `LoadedTables` shows the order
// that loading needs: decode the bytes, hand the tables to the center, then init them. The look-up
// benchmarks start from such loaded tables and ask for the same shuffled ids. The last benchmark
// needs no file and runs a word filter on made-up text.
void RegisterDataKinds();

namespace {

// The file is written at the first call and only its path is kept. Benchmarks call this before
// their loop so that packing isn't timed.
const std::string& PackedFile() {
    static const std::string path = [] {
        std::string file = (std::filesystem::temp_directory_path() / "tarn_bench_tables").string();
        const std::string bytes = PackProductionTables();
        std::FILE* out = std::fopen(file.c_str(), "wb");
        std::fwrite(bytes.data(), 1, bytes.size(), out);
        std::fclose(out);
        return file;
    }();
    return path;
}

std::string ReadPacked() {
    std::FILE* in = std::fopen(PackedFile().c_str(), "rb");
    std::string bytes(std::filesystem::file_size(PackedFile()), 0);
    // Cuts the buffer to what was really read, so a short read leaves no zeros at the end.
    bytes.resize(std::fread(bytes.data(), 1, bytes.size(), in));
    std::fclose(in);
    return bytes;
}

// Calls `unpacked` for each block of the file.
template <class Use>
void UnpackBlocks(std::string_view bytes, Use use) {
    // The view was passed by value, so moving its start forward doesn't touch the caller's.
    // Numbers can lie at odd addresses, hence memcpy rather than a cast.
    const auto number = [&bytes] {
        uint32_t value;
        std::memcpy(&value, bytes.data(), sizeof value);
        bytes.remove_prefix(sizeof value);
        return value;
    };
    const auto block = [&] {
        // The two numbers are read in this order: unpacked size, then packed size. A block with 60
        // packed bytes takes 68 in the file.
        const uint32_t size = number(), packed = number();
        use(bytes.substr(0, packed), size);
        bytes.remove_prefix(packed);
    };
    bytes.remove_prefix(4);
    block();
    for (uint32_t count = number(); count > 0; --count) {
        // Skips a piece that begins with its own length: `number` first steps over the four bytes
        // of the length, then that many bytes go.
        bytes.remove_prefix(number());
        block();
    }
}

void ReadAndDecompress(benchmark::State& state) {
    PackedFile();
    size_t total = 0;
    for (auto _ : state) {
        const std::string bytes = ReadPacked();
        total = 0;
        UnpackBlocks(bytes, [&](std::string_view packed, size_t size) {
            // Memory from `make_unique_for_overwrite` isn't zeroed, which would add work that
            // decompressing doesn't need.
            std::unique_ptr<char[]> content = std::make_unique_for_overwrite<char[]>(size);
            LZ4_decompress_safe(packed.data(), content.get(), static_cast<int>(packed.size()),
                                static_cast<int>(size));
            benchmark::DoNotOptimize(content.get());
            total += size;
        });
        state.counters["packed"] = static_cast<double>(bytes.size()) / 1e6;
    }
    state.counters["unpacked"] = static_cast<double>(total) / 1e6;
}
BENCHMARK(ReadAndDecompress)->Unit(benchmark::kMillisecond);

struct LoadedTables {
    LoadedTables() {
        DecodeStaticData(ReadPacked(), data);
        center.TakeTables(data);
        center.InitAllTables();
    }
    // Members are destroyed in reverse order, so `center` goes before the data it was given.
    StaticDataAsset data;
    VoskStaticDataCenter center;
};

void LoadTables(benchmark::State& state) {
    PackedFile();
    double used = 0;
    for (auto _ : state) {
        const struct mallinfo2 before = mallinfo2();
        const LoadedTables tables;
        // Read while `tables` is still alive, so the difference is what the loaded tables hold.
        // Large blocks that malloc maps directly are counted in `hblkhd`, not in `uordblks`, so
        // both are added.
        const struct mallinfo2 after = mallinfo2();
        used = static_cast<double>(after.uordblks + after.hblkhd - before.uordblks - before.hblkhd);
    }
    state.counters["memory"] = used / 1e6;
}
BENCHMARK(LoadTables)->Unit(benchmark::kMillisecond);

// What the main thread spends on the same tables while a worker reads them, in the longest of its frames, and in
// the one that makes them ready for look-ups. The counters are milliseconds.
void LongestFrameOfTables(benchmark::State& state) {
    if (!engine::FindAssetKind(StaticDataAsset::kind)) RegisterDataKinds();
    const std::string packed = ReadPacked();
    const std::vector<uint8_t> bundle = engine::WriteBundle(
        {{"Tables.tables", std::string(StaticDataAsset::kind), {packed.begin(), packed.end()}}});
    double longest = 0, init = 0;
    for (auto _ : state) {
        const auto opened = engine::AssetBundle::FromMemory(bundle, "tables");
        const engine::AssetRequestPtr request = opened->LoadSlowAsync();
        while (!request->isDone) {
            // `CpuSeconds` reads the clock of this thread only, so the worker's effort and time
            // spent waiting don't count.
            longest = std::max(longest, CpuSeconds([] { engine::RunFrame(0.01); }));
        }
        VoskStaticDataCenter center;
        // Handing the tables over also happens on the main thread, so it competes for the longest
        // frame. `longest` is the maximum over all rounds, while `init` keeps the last round's
        // value.
        longest = std::max(longest, CpuSeconds([&] {
                               center.TakeTables(static_cast<StaticDataAsset&>(*request->results[0]));
                           }));
        init = CpuSeconds([&] { center.InitAllTables(); });
    }
    state.counters["longest"] = longest * 1000;
    state.counters["init"] = init * 1000;
}
BENCHMARK(LongestFrameOfTables)->Unit(benchmark::kMillisecond)->Iterations(5);

std::vector<int32_t> RandomIds(VoskStaticDataEquips& table) {
    std::vector<int32_t> ids = table.GetAllKeys();
    // Shuffled so that look-ups don't walk through memory in order. The fixed seed gives both
    // look-up benchmarks the same sequence.
    std::shuffle(ids.begin(), ids.end(), std::mt19937(5));
    return ids;
}

void FindInPlainHashMap(benchmark::State& state) {
    LoadedTables tables;
    std::unordered_map<int32_t, const VoskStaticDataEquip*> map;
    for (const VoskStaticDataEquip& row : tables.center.equipTable->datalist) map.emplace(row.Id, &row);
    const std::vector<int32_t> ids = RandomIds(*tables.center.equipTable);
    for (auto _ : state) {
        // One round looks up every id of the table, so the reported time is for the whole set. The
        // result of `find` is used unchecked because the ids come from the same table as the map.
        for (int32_t id : ids) benchmark::DoNotOptimize(map.find(id)->second);
    }
}
BENCHMARK(FindInPlainHashMap);

void FindItemWithId(benchmark::State& state) {
    LoadedTables tables;
    const std::vector<int32_t> ids = RandomIds(*tables.center.equipTable);
    for (auto _ : state) {
        for (int32_t id : ids) benchmark::DoNotOptimize(tables.center.equipTable->findItemWithId(id));
    }
}
BENCHMARK(FindItemWithId);

// A chat line of 200 characters against 10,000 blocked words, none of which it holds, though it begins many.
void ChatLine(benchmark::State& state) {
    TarnGame::PrefixTrie trie;
    std::mt19937 random(1);
    // Words and line draw from the same 500 characters, so with 10,000 words about 20 start with
    // any given one. Words have two to six of these and end in "!", which the line never contains,
    // so a search goes down the trie but finds no complete word.
    const auto character = [&] { return static_cast<char16_t>(0x4E00 + random() % 500); };
    for (int i = 0; i < 10000; ++i) {
        std::u16string word;
        for (size_t length = 2 + random() % 5; length > 0; --length) word += character();
        trie.InsertNode(engine::ToUtf8(word + u"!"));
    }
    std::u16string units;
    for (int i = 0; i < 200; ++i) units += character();
    const std::string line = engine::ToUtf8(units);
    const bool masks = state.range(0) != 0;
    for (auto _ : state) {
        if (masks) {
            benchmark::DoNotOptimize(trie.Filter(line, u'*'));
        } else {
            benchmark::DoNotOptimize(trie.Is(line));
        }
    }
}
BENCHMARK(ChatLine)->ArgName("masks")->Arg(0)->Arg(1);

}  // namespace
