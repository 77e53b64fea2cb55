/*
 * Writes assets into one block of bytes and reads them back, without copying where alignment
 * allows. Open and FromMemory set up the view of the bytes and a weak pointer to the bundle
 * itself; Check then validates the header, the index checksum and the ranges of each entry before
 * a caller gets the bundle. Find and Read rely on these checks and don't repeat them, so an entry
 * given to Read must come from the same bundle. WriteBundle produces the layout that Check
 * expects, and both sides share Header and HashPath.
 */
#include "engine/asset/bundle_file.h"

#include <algorithm>
#include <cstring>
#include <lz4.h>
#include <lz4hc.h>
#include <xxhash.h>

#include "engine/base/ordered_map.h"
#include "engine/base/text.h"

namespace engine {

namespace {

struct Header {
    char signature[8];
    uint64_t fileSize;
    uint64_t checksum;  // of everything from here to the end of the names
    uint32_t entryCount;
    uint32_t namesSize;
};
// Both structs go to and from the file as they are, so another size or order of fields is another
// format. The header is 8 + 8 + 8 + 4 + 4 bytes, an entry 5 * 8 + 2 * 4 + 2 * 2 + 4.
static_assert(sizeof(Header) == 32 && sizeof(BundleEntry) == 56);

constexpr char signature[] = "TarnBnd1";
// This is 24. The signature and the file size before it are compared directly, and the checksum
// can't cover itself.
constexpr size_t checkedFrom = offsetof(Header, entryCount);

size_t Aligned(size_t offset) {
    // Rounds up to a multiple of 16: 0 stays 0, 1 gives 16, 33 gives 48.
    return (offset + 15) / 16 * 16;
}

bool IsAligned(const uint8_t* place) {
    return reinterpret_cast<uintptr_t>(place) % 16 == 0;
}

// The result stands in the files and orders their entries, so with another hash or another way of
// lowering letters, paths would no longer be found in existing bundles.
uint64_t HashPath(std::string_view path) {
    char lower[1024];
    if (path.size() > sizeof lower) {
        const std::string text = ToLower(path);
        return XXH3_64bits(text.data(), text.size());
    }
    std::transform(path.begin(), path.end(), lower, [](char c) { return c >= 'A' && c <= 'Z' ? c + 32 : c; });
    return XXH3_64bits(lower, path.size());
}

}  // namespace

std::shared_ptr<const BundleFile> BundleFile::Open(std::string_view path, std::string& error) {
    auto bundle = std::make_shared<BundleFile>();
    bundle->file_ = FileView::Open(path, error);
    if (!bundle->file_) return nullptr;
    bundle->bytes_ = bundle->file_->Bytes();
    // Weak, since a shared pointer from the bundle to itself would keep it alive forever. Read
    // turns it into an owner for its caller.
    bundle->self_ = bundle;
    return bundle->Check(error) ? bundle : nullptr;
}

std::shared_ptr<const BundleFile> BundleFile::FromMemory(std::vector<uint8_t> bytes, std::string& error) {
    auto bundle = std::make_shared<BundleFile>();
    bundle->own_ = std::move(bytes);
    bundle->bytes_ = bundle->own_;
    bundle->self_ = bundle;
    return bundle->Check(error) ? bundle : nullptr;
}

bool BundleFile::Check(std::string& error) {
    Header header;
    error = "it is no bundle";
    if (bytes_.size() < sizeof header) return false;
    std::memcpy(&header, bytes_.data(), sizeof header);
    if (std::memcmp(header.signature, signature, sizeof header.signature) != 0) return false;
    error = "it is damaged";
    const size_t entriesSize = header.entryCount * sizeof(BundleEntry);
    const size_t indexSize = sizeof header + entriesSize + header.namesSize;
    // Has to come before the checksum, which reads as far as indexSize.
    if (header.fileSize != bytes_.size() || indexSize > bytes_.size()) return false;
    if (XXH3_64bits(bytes_.data() + checkedFrom, indexSize - checkedFrom) != header.checksum) return false;

    const uint8_t* entries = bytes_.data() + sizeof header;
    if (IsAligned(entries)) {
        entries_ = {reinterpret_cast<const BundleEntry*>(entries), header.entryCount};
    } else {  // the file begins at an odd place of a package
        own_.assign(entries, entries + entriesSize);
        entries_ = {reinterpret_cast<const BundleEntry*>(own_.data()), header.entryCount};
    }
    names_ = {reinterpret_cast<const char*>(bytes_.data() + sizeof header + entriesSize), header.namesSize};
    uint64_t last = 0;
    for (const BundleEntry& entry : entries_) {
        // Equal hashes are allowed, as two paths may share one, but falling ones would break the
        // binary search in Find. Offsets are compared before the subtraction, which would
        // otherwise wrap round to a huge number. The limits on size keep a few bytes from asking
        // for a huge buffer, 4 stored ones may claim at most 1274, and they let Read cast both
        // sizes to int.
        if (entry.pathHash < last || entry.offset % 16 != 0 || entry.offset > bytes_.size() ||
            entry.storedSize > bytes_.size() - entry.offset || entry.path > names_.size() ||
            entry.pathSize > names_.size() - entry.path || entry.kind > names_.size() ||
            entry.kindSize > names_.size() - entry.kind ||
            // LZ4 makes at most 255 bytes out of one.
            entry.size < entry.storedSize || entry.size / 255 > entry.storedSize ||
            entry.size > LZ4_MAX_INPUT_SIZE) {
            return false;
        }
        last = entry.pathHash;
    }
    error.clear();
    return true;
}

const BundleEntry* BundleFile::Find(std::string_view path) const {
    const uint64_t hash = HashPath(path);
    auto at =
        std::lower_bound(entries_.begin(), entries_.end(), hash,
                         [](const BundleEntry& entry, uint64_t value) { return entry.pathHash < value; });
    // Several paths may share a hash, so the texts decide among neighbours with the same one.
    for (; at != entries_.end() && at->pathHash == hash; ++at) {
        if (EqualsIgnoringCase(PathOf(*at), path)) return &*at;
    }
    return nullptr;
}

bool BundleFile::Read(const BundleEntry& entry, std::span<const uint8_t>& bytes,
                      std::shared_ptr<const void>& memory) const {
    const std::span<const uint8_t> stored = bytes_.subspan(entry.offset, entry.storedSize);
    if (XXH3_64bits(stored.data(), stored.size()) != entry.checksum) return false;
    // Equal sizes mean that nothing was compressed, because Compress never returns as many bytes
    // as it was given.
    if (entry.size == entry.storedSize && IsAligned(stored.data())) {
        bytes = stored;
        // The caller now holds the whole bundle, and with it the file view or vector behind the
        // bytes.
        memory = self_.lock();
        return true;
    }
    // Compressed bytes need a target, and those at an unaligned address have to move.
    std::shared_ptr<uint8_t[]> unpacked(new uint8_t[entry.size]);
    if (entry.size == entry.storedSize) {
        std::copy(stored.begin(), stored.end(), unpacked.get());
        bytes = {unpacked.get(), entry.size};
        memory = std::move(unpacked);
        return true;
    }
    const int size = LZ4_decompress_safe(reinterpret_cast<const char*>(stored.data()),
                                         reinterpret_cast<char*>(unpacked.get()),
                                         static_cast<int>(stored.size()), static_cast<int>(entry.size));
    if (size < 0 || static_cast<uint64_t>(size) != entry.size) return false;
    bytes = {unpacked.get(), entry.size};
    memory = std::move(unpacked);
    return true;
}

namespace {

// Empty when the bytes don't get noticeably smaller.
std::vector<uint8_t> Compress(const std::vector<uint8_t>& bytes) {
    if (bytes.size() < 256 || bytes.size() > LZ4_MAX_INPUT_SIZE) return {};
    // At least an eighth must be saved: 800 bytes get a buffer of 700. LZ4_compress_HC returns 0
    // when the result doesn't fit, and the resize then leaves the vector empty.
    std::vector<uint8_t> packed(bytes.size() - bytes.size() / 8);
    const int size = LZ4_compress_HC(reinterpret_cast<const char*>(bytes.data()),
                                     reinterpret_cast<char*>(packed.data()), static_cast<int>(bytes.size()),
                                     static_cast<int>(packed.size()), LZ4HC_CLEVEL_DEFAULT);
    packed.resize(static_cast<size_t>(size));
    return packed;
}

// Stores each different text once and returns where it begins, so a kind shared by many assets
// takes space once. Adding "a.txt", "Text", "b.txt" and "Text" gives 0, 5, 9 and 5.
class NameList {
  public:
    uint32_t Add(const std::string& name) {
        const auto [found, isNew] = places_.emplace(name, static_cast<uint32_t>(text.size()));
        if (isNew) text += name;
        return found->second;
    }
    std::string text;

  private:
    HashMap<std::string, uint32_t> places_;
};

}  // namespace

std::vector<uint8_t> WriteBundle(std::vector<BundleContent> contents) {
    std::sort(contents.begin(), contents.end(), [](const BundleContent& a, const BundleContent& b) {
        const uint64_t hashA = HashPath(a.path), hashB = HashPath(b.path);
        // Find needs the order by hash. The path decides between equal hashes, so the order of the
        // input doesn't show in the output.
        return hashA != hashB ? hashA < hashB : a.path < b.path;
    });
    NameList names;
    std::vector<BundleEntry> entries;
    std::vector<uint8_t> data;
    for (BundleContent& content : contents) {
        // Zeroed, so that the field nobody sets has a fixed value and the same assets give the
        // same bytes.
        BundleEntry entry{};
        entry.pathHash = HashPath(content.path);
        // Taken before packed bytes may replace the content.
        entry.size = content.bytes.size();
        entry.path = names.Add(content.path);
        entry.pathSize = static_cast<uint16_t>(content.path.size());
        entry.kind = names.Add(content.kind);
        entry.kindSize = static_cast<uint16_t>(content.kind.size());
        if (std::vector<uint8_t> packed = Compress(content.bytes); !packed.empty())
            content.bytes = std::move(packed);
        entry.storedSize = content.bytes.size();
        entry.checksum = XXH3_64bits(content.bytes.data(), content.bytes.size());
        // Counted from the start of the asset data for now; where that begins is known only when
        // all names are collected.
        entry.offset = data.size();
        data.insert(data.end(), content.bytes.begin(), content.bytes.end());
        data.resize(Aligned(data.size()));
        entries.push_back(entry);
    }
    const size_t entriesSize = entries.size() * sizeof(BundleEntry);
    const size_t indexSize = sizeof(Header) + entriesSize + names.text.size();
    // With one entry and 13 bytes of names the index takes 32 + 56 + 13 = 101 bytes, so the assets
    // begin at 112.
    for (BundleEntry& entry : entries) entry.offset += Aligned(indexSize);

    Header header{};
    std::memcpy(header.signature, signature, sizeof header.signature);
    header.fileSize = Aligned(indexSize) + data.size();
    header.entryCount = static_cast<uint32_t>(entries.size());
    header.namesSize = static_cast<uint32_t>(names.text.size());
    std::vector<uint8_t> out(Aligned(indexSize));
    std::memcpy(out.data(), &header, sizeof header);
    if (!entries.empty()) std::memcpy(out.data() + sizeof header, entries.data(), entriesSize);
    std::memcpy(out.data() + sizeof header + entriesSize, names.text.data(), names.text.size());
    // Computed once the counts, entries and names stand in the output. Writing the checksum
    // afterwards changes nothing that it covers, as its field lies before the checked range.
    header.checksum = XXH3_64bits(out.data() + checkedFrom, indexSize - checkedFrom);
    std::memcpy(out.data() + offsetof(Header, checksum), &header.checksum, sizeof header.checksum);
    out.insert(out.end(), data.begin(), data.end());
    return out;
}

}  // namespace engine
