/*
 * Unpacks a zip archive in stages, so that a failure before the last one leaves the files already
 * in the target folder as they were. Unpack opens the archive, and ReadEntries checks the names
 * and claimed sizes before a byte is unpacked. UnpackAll then writes the entries into a temporary
 * folder inside the target, and MoveAll renames the files to their places. The stages share the
 * list of entries, whose order must stay that of the archive, and hand errors on as text, where
 * empty means success.
 */
#include "engine/base/archive.h"

#include <cstring>
#include <filesystem>
#include <fstream>
#include <vector>
#include <zip.h>

#include "engine/base/file.h"
#include "engine/base/file_limits.h"
#include "engine/base/folder.h"
#include "engine/base/format.h"
#include "engine/base/path_text.h"

namespace engine {

namespace {

class Archive {
  public:
    explicit Archive(const std::string& path) {
        // Set beforehand, so that there is a reason to give when MayRead refuses and zip_open
        // isn't called at all.
        int code = ZIP_ER_OPEN;
        archive_ = MayRead(path) ? zip_open(path.c_str(), ZIP_RDONLY, &code) : nullptr;
        if (archive_) return;
        zip_error_t why;
        zip_error_init_with_code(&why, code);
        // Copied into a string here, because zip_error_fini frees the text.
        error_ = zip_error_strerror(&why);
        zip_error_fini(&why);
    }
    ~Archive() {
        // Discarding closes the archive without trying to write anything back.
        if (archive_) zip_discard(archive_);
    }
    Archive(const Archive&) = delete;

    zip_t* Get() const { return archive_; }
    std::string Error() const { return archive_ ? zip_strerror(archive_) : error_; }

  private:
    zip_t* archive_;
    std::string error_;
};

struct Entry {
    std::string name;  // folders end with "/"
    uint64_t size;
    bool IsFolder() const { return name.back() == '/'; }
};

// What the archive says of itself; none, with the reason, when it can't be meant well.
std::vector<Entry> ReadEntries(const Archive& archive, uint64_t archiveSize, std::string& error) {
    // Deflate makes a thousandth of nothing but zeros, and a twentieth of the emptiest real file.
    constexpr uint64_t mostGrowth = 200, alwaysFine = 16 << 20;
    // An archive of 1,000 bytes would get 200,000, so the fixed 16,777,216 apply; one of 1 MiB may
    // grow to 200 MiB. The limit is for the sum of all entries.
    const uint64_t mostBytes = std::max(archiveSize * mostGrowth, alwaysFine);
    std::vector<Entry> entries;
    uint64_t bytes = 0;
    const auto count = static_cast<zip_uint64_t>(zip_get_num_entries(archive.Get(), 0));
    for (zip_uint64_t i = 0; i < count; ++i) {
        zip_stat_t info;
        constexpr zip_uint64_t needed = ZIP_STAT_NAME | ZIP_STAT_SIZE;
        if (zip_stat_index(archive.Get(), i, 0, &info) != 0 || (info.valid & needed) != needed) {
            error = archive.Error();
            return {};
        }
        // The joined name is kept instead of the raw one, so later steps can put it behind a
        // folder without checking it again.
        const auto inside = JoinInside("", info.name);
        if (!inside) {
            error = Format("its entry \"{0}\" leads out of the folder", info.name);
            return {};
        }
        // Compared with what is left, since a sum with a huge claimed size could overflow and look
        // small. `bytes` never exceeds mostBytes, so the subtraction can't wrap.
        if (info.size > mostBytes - bytes) {
            error = Format("its {0} bytes would grow to more than {1}", archiveSize, mostBytes);
            return {};
        }
        bytes += info.size;
        // Each index adds exactly one entry or ends the reading, so a place in this list is also
        // the entry's number in the archive. UnpackAll relies on that.
        entries.push_back({*inside, info.size});
    }
    return entries;
}

// Makes the folders before the last slash: "a/b.txt" makes "a", while "a/b/" makes "a/b" itself.
// That is why folder entries need no code of their own. Folders that exist already are no error.
std::string MakeWayTo(const std::string& path) {
    if (!MayWrite(path)) return Format("{0} can't be written: {1}", path, std::strerror(errno));
    std::error_code error;
    std::filesystem::create_directories(path.substr(0, path.rfind('/')), error);
    return error ? Format("{0} can't be made: {1}", path, error.message()) : "";
}

// Writes one entry block by block, so memory use doesn't depend on its size, and a stop request is
// noticed after 64 KiB at the latest. What has been written stays behind on failure; Unpack
// deletes it with the temporary folder.
std::string UnpackFile(const Archive& archive, zip_uint64_t number, const Entry& entry,
                       const std::string& path, const std::stop_token& stop) {
    const std::unique_ptr<zip_file_t, decltype(&zip_fclose)> packed(zip_fopen_index(archive.Get(), number, 0),
                                                                    &zip_fclose);
    if (!packed) return Format("{0}: {1}", entry.name, archive.Error());
    std::error_code ignored;
    std::filesystem::remove(path, ignored);  // a name may come twice, and somebody may look at the first one
    std::ofstream file(path, std::ios::binary | std::ios::trunc);
    char block[65536];
    uint64_t length = 0;
    zip_int64_t count = 0;
    while (file && !stop.stop_requested() && (count = zip_fread(packed.get(), block, sizeof block)) > 0) {
        length += static_cast<uint64_t>(count);
        // ReadEntries added up claimed sizes only, so data beyond the claim must not reach the
        // disk. The break leaves `count` above 0, which makes the last line report damage.
        if (length > entry.size) break;
        file.write(block, count);
    }
    // Closed before the check, as the last buffered bytes are written only now and a full disk may
    // show here first.
    file.close();
    if (!file) return Format("{0} can't be written", path);
    if (stop.stop_requested()) return "it was ended";
    // A failed read leaves `count` at -1, and an entry that ends early has too small a length.
    return count == 0 && length == entry.size ? "" : Format("its entry \"{0}\" is damaged", entry.name);
}

std::string UnpackAll(const Archive& archive, const std::vector<Entry>& entries, const std::string& folder,
                      const Unpacking& unpacking) {
    for (size_t i = 0; i < entries.size(); ++i) {
        // Reported before the work on the entry, so the last number means that the last entry has
        // begun, not that it is done.
        if (unpacking.onStep) unpacking.onStep(i + 1, entries.size());
        const std::string path = folder + "/" + entries[i].name;
        std::string error = MakeWayTo(path);
        if (error.empty() && !entries[i].IsFolder()) {
            error = UnpackFile(archive, i, entries[i], path, unpacking.stop);
        }
        if (!error.empty()) return error;
    }
    return {};
}

// First the folders, so that nothing has been replaced when something stands in their way.
std::string MoveAll(const std::vector<Entry>& entries, const std::string& from, const std::string& to) {
    for (const Entry& entry : entries) {
        const std::string path = to + "/" + entry.name;
        std::string error = MakeWayTo(path);
        if (!error.empty()) return error;
        // Found out in this first pass, since the rename would fail on it after other files had
        // already been replaced.
        if (!entry.IsFolder() && FolderExists(path)) return Format("{0} is a folder", path);
    }
    for (const Entry& entry : entries) {
        const std::string path = from + "/" + entry.name, target = to + "/" + entry.name;
        // The first of two equal names has moved the file, which held the later contents, so
        // nothing is left for the second.
        if (entry.IsFolder() || !FileExists(path)) continue;  // a name may come twice
        std::error_code error;
        std::filesystem::rename(path, target, error);
        if (error) return Format("{0} can't be written: {1}", target, error.message());
    }
    return {};
}

}  // namespace

std::string Unpack(const Unpacking& unpacking) {
    const Archive archive(unpacking.archive);
    if (!archive.Get()) return archive.Error();
    std::string error;
    // With an unknown size the limit in ReadEntries falls back to its fixed minimum.
    const uint64_t size = FileSize(unpacking.archive).value_or(0);
    const std::vector<Entry> entries = ReadEntries(archive, size, error);
    if (!error.empty()) return error;
    if (unpacking.onStep) unpacking.onStep(0, entries.size());

    const std::string name = std::string(FileOf(unpacking.archive));
    // Inside the target folder, so that MoveAll can rename within one file system instead of
    // copying.
    const std::string fresh = unpacking.folder + "/" + name + ".unpacking";
    DeletePath(fresh);  // of a run that was killed
    // The slash at the end makes the temporary folder itself, and the target folder on the way,
    // even for an archive without entries.
    error = MakeWayTo(fresh + "/");
    if (error.empty()) error = UnpackAll(archive, entries, fresh, unpacking);
    if (error.empty()) {
        // Otherwise a crash could leave a file under its final name, in place of the old one,
        // whose contents had not reached the disk.
        FlushFolder(fresh);  // before anything gets its name
        error = MoveAll(entries, fresh, unpacking.folder);
    }
    // Needed after success too: MoveAll takes only the files and leaves the folders here.
    DeletePath(fresh);
    return error;
}

}  // namespace engine
