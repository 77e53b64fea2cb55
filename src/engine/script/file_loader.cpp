/*
 * Finds a script's text in a list of folders and keeps the list of living loaders, whose last
 * entry Current gives out. ReadFile passes the name through ReadFromFolders to FindFilePath, where
 * the first folder that has the file wins. Bundles are only stored here.
 */
#include "engine/script/file_loader.h"

#include "engine/asset/asset_bundle.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"

namespace engine::script {

namespace {

// Those that live, the newest last.
std::vector<FileLoader*>& Loaders() {
    // Not freed at exit, so that a static loader can still take itself off the list.
    static auto* loaders = new std::vector<FileLoader*>;
    return *loaders;
}

}  // namespace

FileLoader::FileLoader() {
    Loaders().push_back(this);
}

FileLoader::~FileLoader() {
    // Found by its address, so loaders may end in any order.
    std::erase(Loaders(), this);
}

FileLoader& FileLoader::Current() {
    if (Loaders().empty()) new FileLoader;  // stays for good
    return *Loaders().back();
}

std::optional<std::string> FileLoader::ReadFile(std::string_view name) {
    return ReadFromFolders(name);
}

std::optional<std::string> FileLoader::ReadFromFolders(std::string_view name) const {
    const std::optional<std::string> path = FindFilePath(name);
    return path ? engine::ReadFile(*path) : std::nullopt;
}

std::optional<std::string> FileLoader::FindFilePath(std::string_view name) const {
    std::string file(name);
    // Both "fight" and "fight.lua" look for "fight.lua".
    if (!file.ends_with(".lua")) file += ".lua";
    for (const std::string& folder : searchFolders_) {
        std::optional<std::string> path = JoinInside(folder, file);
        if (path && FileExists(*path)) return path;
    }
    return std::nullopt;
}

void FileLoader::AddSearchFolder(std::string_view folder) {
    searchFolders_.emplace_back(folder);
}

void FileLoader::AddSearchBundle(std::string_view key, std::shared_ptr<AssetBundle> bundle) {
    zipMap_.Set(std::string(key), std::move(bundle));
}

}  // namespace engine::script
