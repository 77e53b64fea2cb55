/*
 * Holds the catalogue of bundles: their names, hashes and marks. It is filled either from JSON,
 * which is read into infoArray and moved into bundleMD5 by BuildMap, or from the manifest inside a
 * bundle, which goes through AddFromManifest. infoArray serves only reading and writing; the
 * lookups use bundleMD5, keyed by the name without hash, and the sets of full file names. Marks
 * can be set only on bundles that are already entered.
 */
#include "resources/bundle_catalogue.h"

#include <algorithm>

#include "core/game_const.h"
#include "core/log.h"
#include "engine/asset/asset_bundle.h"
#include "engine/base/bytes.h"
#include "engine/base/file.h"
#include "engine/base/text.h"
#include "engine/reflect/json.h"
#include "resources/bundle_names.h"

namespace {

constexpr int bundlesPerFrame = 800;

// Catalogues also come from servers, and the names in them become paths.
bool IsFileName(std::string_view name) {
    if (engine::JoinInside(".", name)) return true;
    LogMgr::ErrorParam(LogMgr::Resource, "The bundle catalogue can't be used: \"{0}\" is no name for a file",
                       name);
    return false;
}

// One bad name rejects the whole manifest, so no part of it is entered.
bool NamesFiles(const engine::AssetBundleManifest& manifest) {
    return std::all_of(manifest.bundles.begin(), manifest.bundles.end(),
                       [](const auto& bundle) { return IsFileName(bundle.name); });
}

}  // namespace

std::string BundleFileInfo::MakeFileNameWithMD5() const {
    return BundleNames::MakeFileName(name, md5);
}

std::string BundleFileInfo::MakeFileNameWithMD5NoExt() const {
    // Name "ui" and hash "ab12" give "ui_ab12".
    return engine::Format("{0}_{1}", name, md5);
}

void BundleFileInfo::Describe(engine::TypeBuilder<BundleFileInfo>& type) {
    using T = BundleFileInfo;
    type.Name("BundleFileInfo")
        .Fields<&T::name, &T::md5, &T::isLua, &T::isShader, &T::isInAddonPackage, &T::originalName,
                &T::fileSize>();
}

void BundleFileGroup::Describe(engine::TypeBuilder<BundleFileGroup>& type) {
    // Only the array is described, so the maps aren't saved and must be built again after reading.
    type.Name("BundleFileGroup").Fields<&BundleFileGroup::infoArray>();
}

bool BundleFileGroup::AddMD5(std::string_view file, std::string_view md5) {
    BundleFileInfo info;
    info.name = file;
    info.md5 = md5;
    const std::string fullName = info.MakeFileNameWithMD5();
    // The first entry of a name wins: a second one changes nothing and returns false.
    if (!bundleMD5.Add(info.name, info)) return false;
    if (!fullNameInfo) fullNameInfo.emplace();
    fullNameInfo->insert_or_assign(fullName, info.name);
    return true;
}

BundleFileInfo* BundleFileGroup::Marked(std::string_view file) {
    // The name asked for is lowered but the stored ones aren't, so only bundles entered in lower
    // case can be marked. FindFile, in contrast, compares the name as given.
    return bundleMD5.Find(engine::ToLower(file));
}

bool BundleFileGroup::MarkLuaBundle(std::string_view file) {
    BundleFileInfo* info = Marked(file);
    // The assignment is intended: it sets the mark and makes the result true. An unknown name
    // gives false.
    return info && (info->isLua = true);
}

bool BundleFileGroup::MarkShaderBundle(std::string_view file) {
    BundleFileInfo* info = Marked(file);
    return info && (info->isShader = true);
}

bool BundleFileGroup::MarkSize(std::string_view file, int64_t size) {
    BundleFileInfo* info = Marked(file);
    if (info) info->fileSize = size;
    return info;
}

bool BundleFileGroup::MarkOriginalName(std::string_view file, std::string_view originalName) {
    BundleFileInfo* info = Marked(file);
    if (info) info->originalName = originalName;
    return info;
}

bool BundleFileGroup::MarkInAddonPackage(std::string_view file) {
    BundleFileInfo* info = Marked(file);
    return info && (info->isInAddonPackage = true);
}

std::unique_ptr<BundleFileGroup> BundleFileGroup::FromString(std::string_view content) {
    auto group = std::make_unique<BundleFileGroup>();
    std::string error;
    if (!engine::FromJson(content, *group, error)) {
        LogMgr::ErrorParam(LogMgr::Resource, "The bundle catalogue can't be read: {0}", error);
        return nullptr;
    }
    // A group that BuildMap left half filled is thrown away here, so callers get a complete
    // catalogue or none.
    return group->BuildMap() ? std::move(group) : nullptr;
}

std::unique_ptr<BundleFileGroup> BundleFileGroup::FromFile(std::string_view fileName) {
    if (const std::optional<std::string> content = engine::ReadFile(fileName)) return FromString(*content);
    LogMgr::ErrorParam(LogMgr::Resource, "cannot open file:{0}", fileName);
    return nullptr;
}

bool BundleFileGroup::BuildMap() {
    bundleMD5.Clear();
    fullNames.clear();
    for (BundleFileInfo& info : infoArray) {
        // Both are taken before the record is moved into the map, since the error message still
        // needs the name.
        const std::string name = info.name, fileName = info.MakeFileNameWithMD5();
        if (!IsFileName(fileName)) return false;
        fullNames.insert(fileName);
        if (bundleMD5.Add(name, std::move(info))) continue;
        LogMgr::ErrorParam(LogMgr::Resource, "The bundle catalogue can't be read: it names {0} twice", name);
        return false;
    }
    // The records have been moved from, so nothing in them is of use any more.
    infoArray.clear();
    return true;
}

std::vector<BundleFileInfo>& BundleFileGroup::RetrieveArray() {
    infoArray.clear();
    for (const auto& [name, info] : bundleMD5) infoArray.push_back(info);
    return infoArray;
}

void BundleFileGroup::ToFile(std::string_view fileName) {
    RetrieveArray();
    ToFileByArray(fileName);
}

// Writes infoArray as it stands, so a caller can change the array from RetrieveArray first. It is
// emptied afterwards, even when writing failed; a second call without filling it again would write
// an empty list.
void BundleFileGroup::ToFileByArray(std::string_view fileName) {
    const std::string text = engine::ToJson(*this);
    std::string error;
    if (!engine::ReplaceFile(fileName, engine::AsBytes(text), error))
        LogMgr::ErrorParam(LogMgr::Resource, "cannot create file:{0}", fileName);
    infoArray.clear();
}

bool BundleFileGroup::LoadManifest(std::string_view path, std::string_view maniName) {
    const std::shared_ptr<engine::AssetBundle> bundle = engine::AssetBundle::Open(path);
    if (!bundle) return false;
    const auto loaded = bundle->Load<engine::AssetBundleManifest>(maniName);
    // With false, the objects loaded from the bundle survive, and the manifest is still needed
    // below.
    bundle->Unload(false);
    // A manifest that is missing or has a bad name also drops the one held before, whereas a
    // bundle that can't be opened leaves the group untouched.
    manifest = loaded && NamesFiles(*loaded) ? loaded : nullptr;
    if (!manifest) return false;
    MakeInfoByManifest();
    return true;
}

// The strings are taken by value because the routine outlives the call. The group must live until
// it ends, as members are written after the waits.
engine::RoutineOf<bool> BundleFileGroup::AsnycLoadManifest(std::string path, std::string maniName) {
    const std::shared_ptr<engine::AssetBundle> bundle = engine::AssetBundle::Open(path);
    if (!bundle) co_return false;
    const engine::AssetRequestPtr request =
        co_await bundle->LoadAsync(maniName, engine::TypeOf<engine::AssetBundleManifest>());
    const auto loaded = request->Result<engine::AssetBundleManifest>();
    bundle->Unload(false);
    manifest = loaded && NamesFiles(*loaded) ? loaded : nullptr;
    if (!manifest) co_return false;
    co_await AsyncMakeInfoByManifest();
    co_return true;
}

void BundleFileGroup::MakeInfoByManifest() {
    bundleMD5.Clear();
    if (!manifest) return;
    fullNames.clear();
    for (const engine::AssetBundleManifest::Bundle& bundle : manifest->bundles) AddFromManifest(bundle);
    MarkKinds();
}

engine::Routine BundleFileGroup::AsyncMakeInfoByManifest() {
    bundleMD5.Clear();
    // A reference of its own keeps the list alive if another load replaces the manifest during a
    // wait.
    const std::shared_ptr<engine::AssetBundleManifest> source = manifest;
    if (!source) co_return;
    fullNames.clear();
    int count = 0;
    for (const engine::AssetBundleManifest::Bundle& bundle : source->bundles) {
        AddFromManifest(bundle);
        // Spreads the work over frames: 2000 bundles wait twice, after 800 and after 1600. Until
        // the end, lookups see only a part of the catalogue and no marks for scripts or shaders.
        if (++count % bundlesPerFrame == 0) co_await engine::NextFrame();
    }
    MarkKinds();
}

void BundleFileGroup::AddFromManifest(const engine::AssetBundleManifest::Bundle& bundle) {
    // The file name in the manifest is split to get the plain name as key, while the hash comes
    // from its own field. The full name is kept below just as the manifest has it.
    AddMD5(BundleNames::SplitFileName(bundle.name).name, bundle.hash.Text());
    fullNames.insert(bundle.name);
}

// Has to run after all bundles are entered; if one of the two isn't among them, nothing is marked
// for it.
void BundleFileGroup::MarkKinds() {
    MarkLuaBundle(GameConst::luaUniBundleName);
    MarkShaderBundle(GameConst::shaderUniBundleName);
}

const BundleFileInfo* BundleFileGroup::FindFile(std::string_view fileName) const {
    return bundleMD5.Find(fileName);
}

bool BundleFileGroup::IsInAddonPackage(std::string_view fullBundleName) const {
    const BundleFileInfo* info = FindFile(fullBundleName);
    return info && info->isInAddonPackage;
}

std::string BundleFileGroup::MakeFileNameWithMD5(std::string_view bundleName) const {
    const BundleFileInfo* info = FindFile(bundleName);
    // An unknown name comes back unchanged, so the result alone doesn't tell whether the bundle is
    // in the catalogue.
    return info ? info->MakeFileNameWithMD5() : std::string(bundleName);
}

bool BundleFileGroup::ContainsBundleWithMD5(std::string_view fullBundleName) const {
    return fullNames.contains(fullBundleName);
}

bool BundleFileGroup::IsShaderBundle(std::string_view fullBundleName) const {
    if (!fullNameInfo) return false;
    // Two steps: the full name leads to the plain one, and that to the record with the mark.
    const auto found = fullNameInfo->find(fullBundleName);
    const BundleFileInfo* info = found == fullNameInfo->end() ? nullptr : FindFile(found->second);
    return info && info->isShader;
}

std::vector<std::string> BundleFileGroup::GetLuaBundleNamesWithMD5() const {
    std::vector<std::string> names;
    for (const auto& [name, info] : bundleMD5) {
        if (info.isLua) names.push_back(info.MakeFileNameWithMD5());
    }
    return names;
}

std::vector<std::string> BundleFileGroup::GetShaderBundleNameWithMD5() const {
    std::vector<std::string> names;
    for (const auto& [name, info] : bundleMD5) {
        if (info.isShader) names.push_back(info.MakeFileNameWithMD5());
    }
    return names;
}

std::vector<std::string> BundleFileGroup::ReportAllFullNames() const {
    return {fullNames.begin(), fullNames.end()};
}

std::optional<std::vector<std::string>> BundleFileGroup::GetDirectDependencies(
    std::string_view bundleName) const {
    // None means that no manifest is held, as after reading from JSON; it doesn't mean that the
    // bundle has no dependencies.
    if (!manifest) return std::nullopt;
    return manifest->GetDirectDependencies(bundleName);
}

std::optional<std::vector<std::string>> BundleFileGroup::GetAllDependencies(
    std::string_view bundleName) const {
    if (!manifest) return std::nullopt;
    return manifest->GetAllDependencies(bundleName);
}
