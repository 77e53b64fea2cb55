#pragma once
// The parts of a path, without a look at the disk. Paths use "/". What they give lies in the path that they are given.

#include <algorithm>
#include <string_view>

namespace engine {

// "icons/sword.png" is the file "sword.png" in the folder "icons". There it is called "sword", and it ends in ".png".

constexpr std::string_view FileOf(std::string_view path) {
    return path.substr(path.rfind('/') + 1);
}

constexpr std::string_view FolderOf(std::string_view path) {
    const size_t slash = path.rfind('/');
    return path.substr(0, slash == path.npos ? 0 : slash);
}

constexpr std::string_view EndingOf(std::string_view path) {
    const std::string_view file = FileOf(path);
    return file.substr(std::min(file.rfind('.'), file.size()));
}

constexpr std::string_view WithoutEnding(std::string_view path) {
    return path.substr(0, path.size() - EndingOf(path).size());
}

constexpr std::string_view StemOf(std::string_view path) {
    return WithoutEnding(FileOf(path));
}

}  // namespace engine
