/*
 * Turns the path of an asset into the name of its bundle, and bundle names into file names and
 * back. Both mapping methods choose a source path by the asset's ending and folder and pass it to
 * MakeBunldeFileName, which flattens it or gives its MD5. The old mapping has its own chain of
 * rules and doesn't split the folders in BigFilePath.
 */
#include "resources/bundle_names.h"

#include "core/game_const.h"
#include "engine/base/crypto.h"
#include "engine/base/format.h"
#include "engine/base/path_text.h"
#include "engine/base/text.h"

namespace {

constexpr std::string_view bankEnd = ".bnk.bytes";
constexpr std::string_view guideFolder = "Assets/BundleResources/Guide";
constexpr std::string_view timeline = "Timeline";

std::string Without(std::string text, std::string_view part) {
    // Takes out every occurrence, not just one at the end: "a.bnk.bytes/b.bnk.bytes" becomes
    // "a/b". The part must not be empty, or the loop wouldn't end.
    for (size_t at = text.find(part); at != std::string::npos; at = text.find(part, at))
        text.erase(at, part.size());
    return text;
}

// Up to and with the last "Timeline"; the whole path when there is none.
std::string_view UpToTimeline(std::string_view path) {
    const size_t at = path.rfind(timeline);
    return at == std::string_view::npos ? path : path.substr(0, at + timeline.size());
}

std::string FolderBundle(std::string_view path) {
    std::string folder(engine::FolderOf(path));
    // Everything below a "Timeline" shares one bundle: "A/Timeline/B/x.prefab" gives "A/Timeline".
    // This goes before the guide rule, so it also wins inside the guide folder.
    if (path.find(timeline) != std::string_view::npos) {
        folder = UpToTimeline(path);
    } else if (path.starts_with(guideFolder)) {
        folder = guideFolder;
    }
    // The folder is compared after the rules above have shortened it. A listed folder "A/Big" is
    // split by file, so "A/Big/x.png" gives "A/Big/x".
    if (GameConst::BigFilePath.contains(folder)) {
        folder.append(1, '/').append(engine::StemOf(path));
    }
    return folder;
}

}  // namespace

std::string BundleNames::MakeBunldeFileName(std::string_view bundleName, bool toMD5) {
    std::string name = engine::ToLower(bundleName);
    // "Assets/UI\Main" becomes "assets_ui_main", so paths that differ in case or kind of slash
    // share a bundle, but so do "a/b" and "a_b".
    for (char& c : name) c = c == '/' || c == '\\' ? '_' : c;
    if (!toMD5) return name;
    // Looking up a new name adds an empty text, which stands for "not yet worked out" and is
    // filled through the reference.
    std::string& md5 = MD5LookupTable[name];
    if (md5.empty()) md5 = engine::Md5Hex(name);
    return md5;
}

std::string BundleNames::MakeFileName(std::string_view name, std::string_view hash) {
    return engine::Format("{0}_{1}{2}", name, hash, fileEnd);
}

BundleNames::FileName BundleNames::SplitFileName(std::string_view file) {
    // The last underscore divides, as names may hold others: "ui_main_ab12.resource" gives
    // "ui_main" and "ab12".
    const size_t end = file.rfind('_');
    if (!file.ends_with(fileEnd) || end == std::string_view::npos) return {std::string(file), ""};
    const std::string_view hash = file.substr(end + 1);
    return {std::string(file.substr(0, end)), std::string(hash.substr(0, hash.size() - fileEnd.size()))};
}

std::string BundleNames::MappingAssetToBundle(bool forceMD5, std::string_view assetName, bool& isShader) {
    const std::string extension = engine::ToLower(engine::EndingOf(assetName));
    // Shader variants go to the same bundle but leave isShader false. That bundle keeps its plain
    // name even with forceMD5.
    isShader = extension == ".shader";
    if (isShader || extension == ".shadervariants") {
        return MakeBunldeFileName(GameConst::shaderUniBundleName, false);
    }
    if (extension == ".bytes") {
        std::string path(assetName);
        // A ".bytes" file gets a bundle of its own, named with its ending; banks lose theirs, so
        // "s/x.bnk.bytes" gives "s_x".
        if (path.ends_with(bankEnd)) path = Without(path, bankEnd);
        return MakeBunldeFileName(path, forceMD5);
    }
    return MakeBunldeFileName(FolderBundle(assetName), forceMD5);
}

std::string BundleNames::MappingAssetToBundleOld(bool forceMD5, std::string_view assetName, bool& isShader) {
    const std::string path(assetName);
    const std::string_view folder = engine::FolderOf(assetName);
    // Endings are compared with their case here, unlike in the newer mapping. In the chain below
    // the first match wins, so the order matters.
    isShader = path.ends_with(".shader");
    if (isShader || path.ends_with(".shadervariants")) {
        return MakeBunldeFileName(GameConst::shaderUniBundleName, false);
    }
    std::string source(folder);
    if (path.ends_with(".spawn.bytes")) {
        source = Without(path, ".spawn.bytes");
    } else if (path.ends_with("NavMesh.bytes")) {
        source = Without(path, "NavMesh.bytes");
    } else if (folder.ends_with(".fbm")) {
        // Files in an ".fbm" folder join the folder above: "A/m.fbm/t.png" gives "A". A folder
        // without a parent keeps its own name.
        if (folder.find('/') != std::string_view::npos) source = engine::FolderOf(folder);
    } else if (path.ends_with("export.scene")) {
        // Changes nothing in source but keeps the later rules off: a scene under a "Timeline"
        // stays with its own folder.
        source = folder;
    } else if (path.ends_with(bankEnd)) {
        source = Without(path, bankEnd);
    } else if (path.find(timeline) != std::string::npos) {
        source = UpToTimeline(path);
    } else if (path.starts_with(guideFolder)) {
        source = guideFolder;
    }
    return MakeBunldeFileName(source, forceMD5);
}

std::string BundleNames::GetPlatformResourcePath(engine::Platform pf) {
    switch (pf) {
        case engine::Platform::Android:
        // The Windows editor shares Android's name, not that of Windows.
        case engine::Platform::WindowsEditor:
            return "Android";
        case engine::Platform::IPhone:
            return "IOS";
        case engine::Platform::Windows:
            return "Win32";
        default:
            return "Unknown";
    }
}
