/*
 * Loads the input as an asset bundle twice, first as it came and then after Seal has repaired its
 * header and checksums. Whatever opens is used in full: names are looked up, all assets loaded,
 * and a manifest asked for its dependencies.
 */
#define XXH_INLINE_ALL
#include <cstring>
#include <xxhash.h>

#include "engine/asset/asset_bundle.h"
#include "engine/asset/asset_bundle_manifest.h"
#include "engine/base/console.h"
#include "engine/engine_types.h"

namespace {

// Makes the checksums right, so that what lies behind them is reached as well.
void Seal(std::vector<uint8_t>& bytes) {
    // The header has the magic at 0, the file size at 8, the index checksum at 16 and two counts
    // at 24, where the checked range begins.
    constexpr size_t header = 32, checkedFrom = 24;
    if (bytes.size() < header) return;
    const uint64_t size = bytes.size();
    std::memcpy(bytes.data(), "TarnBnd1", 8);
    std::memcpy(bytes.data() + 8, &size, 8);
    uint32_t counts[2];
    std::memcpy(counts, bytes.data() + checkedFrom, 8);
    const uint64_t index = header + uint64_t{counts[0]} * sizeof(engine::BundleEntry) + counts[1];
    if (index > size) return;
    for (size_t i = 0; i < counts[0]; ++i) {
        engine::BundleEntry entry;
        uint8_t* const at = bytes.data() + header + i * sizeof entry;
        std::memcpy(&entry, at, sizeof entry);
        // The offset is compared first, so that the subtraction can't wrap: with size 100 and
        // offset 90, a stored size of 20 exceeds the 10 left and the entry is skipped.
        if (entry.offset > size || entry.storedSize > size - entry.offset || entry.offset < index) continue;
        entry.checksum = XXH3_64bits(bytes.data() + entry.offset, entry.storedSize);
        std::memcpy(at, &entry, sizeof entry);
    }
    // Comes last, because the entry checksums written above lie inside the range it covers.
    const uint64_t checksum = XXH3_64bits(bytes.data() + checkedFrom, index - checkedFrom);
    std::memcpy(bytes.data() + 16, &checksum, 8);
}

}  // namespace

// A bundle file, as it is and with right checksums.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    engine::RegisterEngineTypes();
    engine::console::SetPrinted(engine::LogKind::Exception);
    std::vector<uint8_t> bytes(data, data + size);
    for (int round = 0; round < 2; ++round) {
        if (const auto bundle = engine::AssetBundle::FromMemory(bytes, "fuzz")) {
            for (const std::string& name : bundle->AssetNames()) bundle->Contains(name);
            bundle->LoadAll();
            if (const auto manifest = bundle->Load<engine::AssetBundleManifest>("AssetBundleManifest")) {
                for (const std::string& name : manifest->GetAllAssetBundles())
                    manifest->GetAllDependencies(name);
            }
            engine::AssetBundle::FindScene("level");
        }
        Seal(bytes);
    }
    return 0;
}
