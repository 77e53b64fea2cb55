#include "engine/script/file_loader.h"

#include "engine/asset/asset_bundle.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"

namespace engine::script {

namespace {

FileLoader* current = nullptr;

}  // namespace

FileLoader::FileLoader() {
    current = this;
}

FileLoader::~FileLoader() {
    if (current == this) current = nullptr;
}

FileLoader& FileLoader::Current() {
    if (!current) {
        static std::unique_ptr<FileLoader> own;
        own = std::make_unique<FileLoader>();
    }
    return *current;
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
