#include "launcher/file_list.h"

#include <algorithm>

#include "core/game_const.h"
#include "engine/base/console.h"
#include "engine/base/crypto.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"
#include "engine/base/format.h"
#include "engine/base/text.h"
#include "resources/bundle_catalogue.h"
#include "resources/bundle_names.h"

namespace TarnGame::Launcher {

namespace {

bool IsBundle(std::string_view path) {
    return path.ends_with(".resource");
}

bool Holds(const std::shared_ptr<const BundleFileGroup>& group, const BundleNames::FileName& bundle) {
    const BundleFileInfo* info = group ? group->FindFile(bundle.name) : nullptr;
    return info && info->md5 == bundle.hash;
}

bool IsInstalled(const ListedFile& file, const InstalledFiles& installed) {
    const BundleNames::FileName bundle = BundleNames::SplitFileName(file.path);
    if (IsBundle(file.path) && !Holds(installed.updated, bundle)) return false;
    const std::string path = installed.folder + file.path;
    // Whoever altered it may have given it any size, more than could ever be read.
    if (engine::FileSize(path).value_or(0) > static_cast<uint64_t>(file.size)) return false;
    if (const auto md5 = engine::Md5HexOfFile(path)) return *md5 == file.md5;
    return installed.countsPackage && IsBundle(file.path) && Holds(installed.packaged, bundle);
}

}  // namespace

std::optional<std::vector<ListedFile>> ReadFileList(std::string_view text, std::string& error) {
    constexpr size_t digestLength = 32;
    std::vector<ListedFile> files;
    for (std::string_view line : engine::Split(text, '\n')) {
        line = engine::Trim(line);
        if (line.empty()) continue;
        const std::vector<std::string_view> fields = engine::Split(line, '|');
        const auto size = fields.size() > 2 ? engine::ParseNumber<int32_t>(fields[2]) : std::nullopt;
        if (!size || *size < 0 || fields[1].size() != digestLength) {
            error = engine::Format("The list of files holds \"{0}\"", line);
            return std::nullopt;
        }
        if (!engine::JoinInside(".", fields[0])) {
            engine::LogError("{0} is no file of an update", fields[0]);
            continue;
        }
        const bool isAddon = fields.size() > 3 && engine::ParseNumber<int32_t>(fields[3]) == 1;
        files.push_back({std::string(fields[0]), std::string(fields[1]), *size, isAddon});
    }
    if (!files.empty()) return files;
    error = "The list of files is empty";
    return std::nullopt;
}

void SortForInstallation(std::vector<DownFileData>& files) {
    const auto rank = [](std::string_view path) {
        return path == "config.json" ? 2 : path == GameConst::bundleFileGroupName ? 1 : 0;
    };
    std::stable_sort(files.begin(), files.end(),
                     [&](const auto& a, const auto& b) { return rank(a.url) < rank(b.url); });
}

std::vector<DownFileData> FindChangedFiles(const std::vector<ListedFile>& list,
                                           const InstalledFiles& installed) {
    std::vector<DownFileData> changed;
    for (const ListedFile& file : list) {
        if (file.path.substr(0, file.path.find_first_of("_.")) == "sceneClassification") continue;
        if (!IsInstalled(file, installed)) changed.push_back({file.path, file.size, file.md5});
    }
    SortForInstallation(changed);
    return changed;
}

}  // namespace TarnGame::Launcher
