/*
 * Looks after the folder that holds the game's updated content: fills it from the package,
 * compares it with a file list, takes in fetched files and looks for damage. The file "files.tmp"
 * marks an update as under way: Begin writes it, End deletes it, and while it exists Check deletes
 * no bundles. Fetched files wait under temporary names until Install moves them into place.
 * Whether the package was copied whole is kept in isWhole_, which decides if WriteConfig may
 * write.
 */
#include "launcher/update_folder.h"

#include <set>

#include "core/game_const.h"
#include "engine/asset/bundle_file.h"
#include "engine/base/console.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"
#include "engine/reflect/json.h"
#include "launcher/util.h"
#include "resources/bundle_catalogue.h"
#include "resources/bundle_names.h"

namespace TarnGame::Launcher {

namespace {

constexpr std::string_view unfinishedName = "files.tmp";
constexpr std::string_view bundleEnd = ".resource", temporaryEnd = ".tarn";

std::string PackagedPath(std::string_view name) {
    return Velder::Util::AppContentPath() + std::string(name);
}

// What isn't a bundle is copied, so that updates can replace it. False when the disk doesn't take it.
bool CopyPackagedFiles(const std::string& folder) {
    // Starts from nothing, so no file of earlier content outlives the copy.
    engine::DeletePath(folder);
    engine::MakeFolder(folder);
    std::string error;
    const auto text = engine::ReadFile(PackagedPath(GameConst::fileListFileName));
    const auto files = ReadFileList(text.value_or(""), error);
    if (!files) engine::LogError("{0} of the content: {1}", GameConst::fileListFileName, error);
    bool isWhole = true;
    for (const ListedFile& file : files.value_or(std::vector<ListedFile>())) {
        // The configuration is left out as well; WriteConfig adds it, and only after a whole copy.
        if (file.path.ends_with(bundleEnd) || file.path == UpdateFolder::configName) continue;
        const auto source = engine::FileView::Open(PackagedPath(file.path), error);
        if (!source) {
            // A source that can't be read is logged and passed over; only a failed write makes the
            // result false.
            engine::LogError("{0} of the content can't be read: {1}", file.path, error);
        } else if (!engine::ReplaceFile(folder + file.path, source->Bytes())) {
            isWhole = false;
        }
    }
    return isWhole;
}

// What other updates have left on its way. Add-ons that the game was fetching go on later.
void DeleteAbandoned(const std::string& folder, const std::vector<ListedFile>& list,
                     const std::vector<DownFileData>& changed) {
    // Holds views into `list` and `changed`, so neither may change while it is in use.
    std::set<std::string_view> wanted;
    for (const DownFileData& file : changed) wanted.insert(file.url);
    for (const ListedFile& file : list) {
        // An add-on that isn't there yet may be half fetched, so its temporary file stays.
        if (file.isAddon && !engine::FileExists(folder + file.path)) wanted.insert(file.path);
    }
    for (const std::string& path : engine::ListFiles(folder)) {
        if (!path.ends_with(temporaryEnd)) continue;
        // Cuts off the folder and the ending: with the folder "/d/", "/d/a/b.lua.tarn" becomes
        // "a/b.lua", the form that the lists use.
        const std::string_view name =
            std::string_view(path).substr(folder.size(), path.size() - folder.size() - temporaryEnd.size());
        if (!wanted.contains(name)) engine::DeletePath(path);
    }
}

// More than a look: it also deletes leftover temporary files, which can only be judged once the
// changes are known.
std::vector<DownFileData> CompareFiles(const std::string& folder, const std::vector<ListedFile>& list,
                                       const InstalledFiles& installed) {
    std::vector<DownFileData> changed = FindChangedFiles(list, installed);
    DeleteAbandoned(folder, list, changed);
    return changed;
}

// Looks for them in the folder, as an update that was cut short may have left some.
void DeleteReplacedBundles(const std::string& folder, const BundleFileGroup& catalogue) {
    for (const std::string& path : engine::ListFiles(folder)) {
        const std::string_view name = std::string_view(path).substr(folder.size());
        if (!name.ends_with(bundleEnd)) continue;
        const BundleFileInfo* present = catalogue.FindFile(BundleNames::SplitFileName(name).name);
        // A bundle goes only when the catalogue knows it and now gives it another file name. One
        // that the catalogue doesn't know stays.
        if (present && present->MakeFileNameWithMD5() != name) engine::DeletePath(path);
    }
}

// Every byte of it, as it's only asked of small ones.
bool IsSound(const std::string& path, std::string& error) {
    const auto bundle = engine::BundleFile::Open(path, error);
    if (!bundle) return false;
    std::span<const uint8_t> bytes;
    std::shared_ptr<const void> memory;
    for (const engine::BundleEntry& entry : bundle->Entries()) {
        // Reading an entry is the test; the bytes themselves aren't used. The first entry that
        // fails ends it.
        if (bundle->Read(entry, bytes, memory)) continue;
        error = engine::Format("{0} is altered", bundle->PathOf(entry));
        return false;
    }
    return true;
}

// Without these nothing would start that could tell of the damage: the manifest and the scripts.
bool CheckFolder(const std::string& folder, bool mayDelete) {
    const auto text = engine::ReadFile(folder + std::string(GameConst::bundleFileGroupName));
    const auto catalogue = text ? BundleFileGroup::FromString(*text) : nullptr;
    if (!catalogue) return false;
    std::vector<std::string> needed = catalogue->GetLuaBundleNamesWithMD5();
    needed.push_back("StreamingAssets");
    for (const std::string& name : needed) {
        std::string error;
        const std::string path = folder + name;
        // A needed file that isn't in the folder is no damage; only one that is there and can't be
        // read through is.
        if (engine::FileExists(path) && !IsSound(path, error)) {
            engine::LogError("{0} is damaged: {1}", path, error);
            return false;
        }
    }
    // Comes last, so nothing is deleted on the word of a folder that has just failed the check.
    if (mayDelete) DeleteReplacedBundles(folder, *catalogue);
    return true;
}

}  // namespace

void UpdateFolder::Prepare() const {
    // "/d/up/" becomes "/d/up", the name under which a plain file could stand where the folder
    // belongs.
    const std::string inTheWay = path_.substr(0, path_.find_last_not_of('/') + 1);
    if (engine::FileExists(inTheWay)) engine::DeletePath(inTheWay);  // a script's
    engine::MakeFolder(path_);
    for (const std::string& path : engine::ListFiles(path_)) {
        // "files.tmp" has the ending of the remains but must stay, or an update that was cut short
        // would be forgotten.
        const bool isRemains =
            path.ends_with(".download") || (path.ends_with(".tmp") && path != PathOf(unfinishedName));
        if (isRemains) engine::DeletePath(path);
    }
}

engine::Routine UpdateFolder::Build() {
    // Keeps the outcome for WriteConfig, so the copy has to be finished before that is called.
    isWhole_ = co_await engine::InBackground(CopyPackagedFiles, path_);
}

void UpdateFolder::CopyMissing() const {
    for (const std::string name :
         {"files.txt", "sceneClassification", "mustAddon.txt", "priorityAddon.txt"}) {
        // A file that is there stays as it is, since it may be newer than the package's.
        if (engine::FileExists(path_ + name)) continue;
        const auto text = engine::ReadFile(PackagedPath(name));
        // An empty text isn't written, so the file still counts as missing at the next call.
        if (text && !text->empty()) engine::ReplaceFile(path_ + name, *text);
    }
}

std::optional<GameConfig> UpdateFolder::ReadConfig() const {
    const auto text = engine::ReadFile(PathOf(UpdateFolder::configName));
    GameConfig config;
    std::string error;
    // A missing file, broken JSON and a configuration without a version all count as no
    // configuration.
    if (!text || !engine::FromJson(*text, config, error) || !config.GetVersion()) return std::nullopt;
    return config;
}

void UpdateFolder::WriteConfig(const GameConfig& config) const {
    // Build has emptied the folder, so after a copy that failed ReadConfig finds nothing, instead
    // of a version whose files aren't all there.
    if (isWhole_) engine::ReplaceFile(PathOf(UpdateFolder::configName), engine::ToJson(config));
}

void UpdateFolder::Begin(std::string_view list) const {
    engine::ReplaceFile(PathOf(unfinishedName), list);
}

void UpdateFolder::End() {
    engine::DeletePath(PathOf(unfinishedName));
    // From here on WriteConfig may write, even if the copy from the package had failed.
    isWhole_ = true;
}

bool UpdateFolder::IsUnfinished() const {
    // Only the presence of the file counts, not its text.
    return engine::FileExists(PathOf(unfinishedName));
}

void UpdateFolder::NoteDamage(std::string_view path) const {
    // Every path starts with an empty one, hence the first test. If the mark is there already, its
    // text, perhaps the list of a running update, isn't overwritten.
    if (path_.empty() || !path.starts_with(path_) || IsUnfinished()) return;
    engine::LogError("{0} is damaged; the next start repairs it", path);
    // Sets the mark of an unfinished update, with the damaged path in place of a list.
    Begin(path);
}

engine::RoutineOf<std::vector<DownFileData>> UpdateFolder::Compare(std::vector<ListedFile> list,
                                                                   InstalledFiles installed) const {
    co_return co_await engine::InBackground(CompareFiles, path_, list, installed);
}

engine::RoutineOf<bool> UpdateFolder::Check(bool isGameRunning) const {
    // In the middle of an update, the new bundles are there before the catalogue that names them.
    const bool mayDelete = !isGameRunning && !IsUnfinished();
    co_return co_await engine::InBackground(CheckFolder, path_, mayDelete);
}

void UpdateFolder::MakeWayFor(const std::string& name) const {
    // For "a/b/c.lua" it looks at "a" and then "a/b": a plain file under either name would keep
    // the folder from being made.
    for (size_t slash = name.find('/'); slash != name.npos; slash = name.find('/', slash + 1)) {
        const std::string folder = path_ + name.substr(0, slash);
        if (engine::FileExists(folder)) engine::DeletePath(folder);
    }
    const std::string temporary = TemporaryPath(path_ + name);
    if (engine::FolderExists(temporary)) engine::DeletePath(temporary);  // a script's
}

bool UpdateFolder::Install(const std::vector<DownFileData>& files, const GameConfig& current) const {
    for (const DownFileData& file : files) {
        const std::string path = path_ + file.url, temporary = TemporaryPath(path);
        // No temporary file means there is nothing to move, as after an earlier call that got this
        // far. So a repeated call takes up where the last one stopped.
        if (!engine::FileExists(temporary)) continue;
        GameConfig fetched;
        std::string error;
        const auto text = file.url == UpdateFolder::configName ? engine::ReadFile(temporary) : std::nullopt;
        // A miniState other than 0 outlasts a fetched 0, together with its pack: 2 here and 0
        // fetched give 2. A fetched value other than 0 is taken as it is.
        if (current.miniState != 0 && text && engine::FromJson(*text, fetched, error) &&
            fetched.miniState == 0) {
            fetched.miniState = current.miniState;
            fetched.pack = current.pack;
            // Changed before the move, so the configuration arrives at its place with the right
            // values already in it.
            engine::ReplaceFile(temporary, engine::ToJson(fetched));
        }
        if (engine::FolderExists(path)) engine::DeletePath(path);  // in an older version it was one
        // The first failure ends it. Files already moved stay, and the others keep their temporary
        // files for another call.
        if (!engine::MoveFileTo(temporary, path)) return false;
    }
    return true;
}

}  // namespace TarnGame::Launcher
