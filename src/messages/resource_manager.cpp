/*
 * Finds data by name in three places: single files of the game's folder, texts that came with the
 * program, and packs or bundles in the persistent data folder. Two lists, read by Init at first
 * need, guide the last: the update list tells which files have arrived, and the resources index
 * gives the pack or bundle that holds a name. Opened packs and bundles stay in static maps until
 * they are destroyed by name, so later requests find them there. Resource names are looked up in
 * the lists in lower case, and a name that leads out of the persistent data folder counts as not
 * found.
 */
#include "messages/resource_manager.h"

#include "core/common_param.h"
#include "core/log.h"
#include "engine/application.h"
#include "engine/asset/asset_bundle.h"
#include "engine/asset/resource_folder.h"
#include "engine/base/crypto.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"
#include "engine/base/path_text.h"
#include "engine/base/text.h"
#include "engine/gfx/material.h"
#include "messages/data_buffer.h"
#include "messages/game_common.h"
#include "messages/records/nice_table.h"
#include "messages/resources_pack.h"

namespace Core {

namespace {

// Copies the bytes and leaves the cursor behind them, so that tell() gives their count, which is
// what GeneratePack takes as the size of a resource. To read from the start, seek(0) first.
std::shared_ptr<DataBuffer> MakeBuffer(std::string_view bytes) {
    auto buffer = std::make_shared<DataBuffer>(1);
    buffer->_setData({bytes.begin(), bytes.end()});
    buffer->seek(buffer->size());
    return buffer;
}

class FileResource : public Resource {
  public:
    std::string_view Type() const override { return file; }
    void SetResourceName(std::string_view name) override { mPathFileName = name; }
    std::shared_ptr<DataBuffer> ReadData() override {
        const auto text = ::engine::ReadFile(GameCommon::MakeGamePathFileName(mPathFileName));
        return text ? MakeBuffer(*text) : nullptr;
    }
    bool WriteData(std::span<const uint8_t> data, int nBeginPos, int writeCount) override {
        const auto begin = static_cast<size_t>(nBeginPos), count = static_cast<size_t>(writeCount);
        // `begin` is checked before it is subtracted, so the difference can't wrap. Of 10 bytes,
        // begin 4 with count 6 passes and count 7 fails; begin 10 with count 0 passes and writes
        // an empty file.
        if (nBeginPos < 0 || writeCount < 0 || begin > data.size() || count > data.size() - begin) {
            return false;
        }
        return ::engine::ReplaceFile(GameCommon::MakeGamePathFileName(mPathFileName),
                                     data.subspan(begin, count));
    }

  private:
    std::string mPathFileName;
};

class EngineResource : public Resource {
  public:
    std::string_view Type() const override { return engine; }
    // Without its ending, and without the folder "Resources" before it.
    void SetResourceName(std::string_view name) override {
        // "Resources/Config/a.txt" becomes "Config/a". The rest keeps its case, because ReadData
        // tries the name as given before it tries lower case.
        constexpr std::string_view folder = "resources/";
        if (::engine::EqualsIgnoringCase(name.substr(0, folder.size()), folder))
            name.remove_prefix(folder.size());
        mName = ::engine::WithoutEnding(name);
    }
    std::shared_ptr<DataBuffer> ReadData() override {
        auto text = ::engine::Application::TextResource(mName);
        // Some callers don't keep to the case of names, and those files have theirs in lower case.
        if (!text) text = ::engine::Application::TextResource(::engine::ToLower(mName));
        return text ? MakeBuffer(*text) : nullptr;
    }
    bool WriteData(std::span<const uint8_t>, int, int) override {
        throw std::logic_error("What came with the program can't be written: " + mName);
    }

  private:
    std::string mName;
};

// Names may come from lists, packs and footers: none where one leads out of the folder.
std::optional<std::string> PathOf(std::string_view name) {
    return ::engine::JoinInside(::engine::Application::PersistentDataPath(), name);
}

// Lists and footers name a bundle with or without what stands around it in its file's name.
std::string BundleFileName(std::string_view name) {
    constexpr std::string_view begin = "and_", end = ".bundle";
    // The beginning is dropped only together with the ending: "ui" and "and_ui.bundle" both give
    // "and_ui.bundle", but "and_ui" gives "and_and_ui.bundle". A name that has been through here
    // once comes out unchanged, so callers may pass either form.
    if (name.ends_with(end)) {
        name.remove_suffix(end.size());
        if (name.starts_with(begin)) name.remove_prefix(begin.size());
    }
    return ::engine::Format("{0}{1}{2}", begin, name, end);
}

// Other names may have a row's number.
std::shared_ptr<DataRecord> FindRow(const std::shared_ptr<NiceTable>& table, const std::string& name) {
    // A null table, such as the index after a failed read, has no rows.
    const std::shared_ptr<DataRecord> row = table ? table->GetRecord(name) : nullptr;
    return row && row->get(0).ToString() == name ? row : nullptr;
}

// Where the footer of a bundle begins, and the bundle ends; none without one. Its place stands in the last bytes.
std::optional<size_t> FindFooter(std::string_view bytes) {
    if (bytes.size() < sizeof(uint64_t)) return std::nullopt;
    const size_t end = bytes.size() - sizeof(uint64_t);
    const auto place = ::engine::GetLittle<uint64_t>(::engine::AsBytes(bytes).data() + end);
    // Compared in 64 bits before it is narrowed. In a file of 108 bytes the place stands at 100:
    // 80 means a footer from 80 on, and 101 means there is none.
    return place <= end ? std::optional(static_cast<size_t>(place)) : std::nullopt;
}

// A bundle without a footer ends with any bytes, so it is looked at first.
bool IsPlainBundle(const std::string& path) {
    // Opened only as a test and let go again. Failure is the usual sign of a footer, so the error
    // text is dropped.
    std::string error;
    return ::engine::BundleFile::Open(path, error) != nullptr;
}

}  // namespace

ResourceManager* ResourceManager::Self() {
    // Never deleted, so the object and its index outlast the statics that are destroyed at the
    // program's end.
    static auto* self = new ResourceManager;
    return self;
}

std::shared_ptr<Resource> ResourceManager::GetResource(std::string_view resourceName, std::string_view type) {
    const auto is = [&](std::string_view kind) {
        const std::string lower = ::engine::ToLower(kind);
        // For "FILE" these are "file", "FILE" and "File"; "fILE" matches nothing and ends in a
        // null resource.
        return type == lower || type == kind || type == std::string(kind.substr(0, 1)) + lower.substr(1);
    };
    std::shared_ptr<Resource> resource;
    if (is(Resource::file)) resource = std::make_shared<FileResource>();
    if (is(Resource::engine)) resource = std::make_shared<EngineResource>();
    if (resource) resource->SetResourceName(resourceName);
    return resource;
}

// --- The lists of an update

void ResourceManager::Init() {
    // A direct call reads both lists again, but packs and bundles that are already open stay in
    // their maps.
    msUpdateList = std::make_shared<NiceTable>();
    const std::string list = GameCommon::MakeGamePathFileName("_result.list");
    if (!msUpdateList->LoadBinary(list)) {
        LOG::logWarn("Load update resources list fail >" + list);
        // An empty table rather than null: the other methods call Init while this pointer is null,
        // so a missing list would otherwise be read and logged again at every request. It is a new
        // one because the failed read may have left something in the old.
        msUpdateList = std::make_shared<NiceTable>();
        msUpdateList->SetField("INDEX", FIELD_STRING, 0);
        msUpdateList->mTableIndex.clear();
    }
    const std::string index = GameCommon::MakeGamePathFileName("_resourceindex.list");
    const auto read = std::make_shared<NiceTable>();
    Self()->mResourcesIndex = read->LoadBinary(index) ? read : nullptr;
    if (!Self()->mResourcesIndex) LOG::logError("Load resources index fail >" + index);
}

bool ResourceManager::HasUpdateResourcesFile(std::string_view res) {
    if (!msUpdateList) Init();
    const std::string name = ::engine::ToLower(res);
    const auto path = PathOf(name);
    // Being listed isn't enough: the file must also be on the disk, and under its lower-case name.
    return path && FindRow(msUpdateList, name) && ::engine::FileExists(*path);
}

std::string ResourceManager::GetResourcesMD5() {
    // Reads the file anew instead of using msUpdateList, so the result fits the list on the disk
    // even when Init ran before an update replaced it.
    const auto list = std::make_shared<NiceTable>();
    const bool isThere = list->LoadBinary(GameCommon::MakeGamePathFileName("_result.list"));
    return isThere ? list->mTableIndex : ::engine::Md5Hex("");
}

// --- Packs

std::shared_ptr<DataBuffer> ResourceManager::LoadResourceFromPack(std::string_view resName) {
    if (!msUpdateList) Init();
    const std::string name = ::engine::ToLower(resName);
    // Two steps: the index row names the pack in its column BUNDLE, then the pack's own index
    // finds the bytes. Both want the name in lower case, as AppendResourceData stores it.
    const std::shared_ptr<DataRecord> row = FindRow(Self()->mResourcesIndex, name);
    const auto pack = row ? LoadResourcesPack(row->get("BUNDLE").ToString()) : nullptr;
    return pack ? pack->loadResource(name) : nullptr;
}

std::shared_ptr<ResourcesPack> ResourceManager::LoadResourcesPack(const std::string& packName) {
    // Known by the name exactly as given, with its case. A pack that fails to load isn't
    // remembered, so the next request tries again.
    if (const auto known = msPackList.find(packName); known != msPackList.end()) return known->second;
    const auto path = PathOf(packName);
    const auto pack = std::make_shared<ResourcesPack>();
    if (!path || !pack->load(*path)) return nullptr;
    return msPackList[packName] = pack;
}

bool ResourceManager::DestoryPack(const std::string& packName) {
    const auto known = msPackList.extract(packName);
    // Others may still hold the pack; once closed it finds no resource for them. Buffers that it
    // gave out before are copies and stay valid.
    if (!known.empty()) known.mapped()->close();
    return !known.empty();
}

// --- Bundles

std::shared_ptr<::engine::AssetBundle> ResourceManager::OpenBundle(const std::string& path) {
    if (IsPlainBundle(path)) return ::engine::AssetBundle::Open(path);
    const std::string bytes = ::engine::ReadFile(path).value_or("");
    // Without a footer the whole content is handed over, and with one only the part before it,
    // since the engine's reader doesn't accept the bytes behind.
    const auto end = static_cast<std::ptrdiff_t>(FindFooter(bytes).value_or(bytes.size()));
    return ::engine::AssetBundle::FromMemory({bytes.begin(), bytes.begin() + end}, path);
}

std::shared_ptr<::engine::AssetBundle> ResourceManager::LoadBundle(std::string_view resName,
                                                                   bool useWebRequest,
                                                                   bool bLoadDependencies) {
    const std::string fileName = BundleFileName(resName), key = ::engine::ToLower(fileName);
    if (const auto known = msBundleList.find(key); known != msBundleList.end()) return known->second.bundle;
    // With updates in use, a bundle on the disk counts only when the update list names it.
    if (CommonParam::UseUpdate && !HasUpdateResourcesFile(fileName)) return nullptr;
    const auto path = PathOf(fileName);
    if (!path || !::engine::FileExists(*path)) {
        LOG::logError("Table file no exist>" + path.value_or(fileName));
        return nullptr;
    }
    const std::shared_ptr<::engine::AssetBundle> bundle = OpenBundle(*path);
    if (!bundle) return nullptr;
    // The reference stays valid while LoadFooter adds further bundles, because a std::map doesn't
    // move its entries. If A needs B and B needs A, the inner request for A finds this entry and
    // the recursion ends.
    LoadedBundle& loaded = msBundleList[key];  // known before those that it needs, which may need it
    loaded.bundle = bundle;
    if (bLoadDependencies && !IsPlainBundle(*path)) LoadFooter(fileName, *path, loaded);
    return bundle;
}

void ResourceManager::LoadFooter(const std::string& fileName, const std::string& path, LoadedBundle& loaded) {
    const std::string bytes = ::engine::ReadFile(path).value_or("");
    DataBuffer footer(1);
    // The footer holds a count, that many bundle names, then the table of materials and shaders.
    // The eight bytes of its place come last and are left unread.
    footer._setData(
        {bytes.begin() + static_cast<std::ptrdiff_t>(FindFooter(bytes).value_or(bytes.size())), bytes.end()});
    int count = 0;
    footer.read(count);
    std::string name;
    std::vector<std::string> needed;
    // `count` falls only after a name was read. With a count of 3 and two readable names it stops
    // at 1, and the footer is taken as damaged.
    for (; count > 0 && footer.readString(name); --count) needed.push_back(name);
    const auto shaders = std::make_shared<NiceTable>();
    const bool isWhole = count <= 0 && shaders->restore(footer);
    if (!isWhole) {
        LOG::logError("The footer of a bundle is damaged >" + fileName);
        return;
    }
    // Begins only when the whole footer has been read. A needed bundle that can't be loaded is
    // logged, and the bundle itself stays in use.
    for (const std::string& bundle : needed) {
        if (!LoadBundle(bundle, false, true)) {
            LOG::logError(fileName + " Load Dependencie Bundle fail >" + bundle);
        }
    }
    for (const auto& [number, row] : shaders->GetAllRecord()) {
        const std::string material = row->get(0).ToString(), shader = row->get(1).ToString();
        if (material.empty() || shader.empty() || !loaded.bundle->Contains(material)) continue;
        const auto asset = loaded.bundle->Load<::engine::Material>(material);
        if (!asset) continue;
        const auto& own = asset->GetShader();
        // The name of the material's own shader goes first; the one from the table counts only for
        // a material without any. When no shader of that name is found, the material keeps what it
        // has.
        if (auto found = ::engine::Shader::Find(own ? own->name : shader)) asset->SetShader(std::move(found));
        // Holds the changed material for as long as the bundle is in the map, even if nobody else
        // does.
        loaded.materials.push_back(asset);
    }
}

bool ResourceManager::DestoryBundle(std::string_view bundleName) {
    // The key is made as in LoadBundle, so either form of the name finds it. The bundles that it
    // needed stay open.
    const auto known = msBundleList.extract(::engine::ToLower(BundleFileName(bundleName)));
    if (!known.empty()) known.mapped().bundle->Unload(false);
    return !known.empty();
}

// --- Assets

std::shared_ptr<::engine::Asset> ResourceManager::LoadAsset(const std::string& resName,
                                                            const std::string& extName,
                                                            const std::string& bundleName,
                                                            const ::engine::TypeInfo& type) {
    const std::string path = "Assets/Resources/" + resName;
    const std::shared_ptr<::engine::AssetBundle> bundle = LoadBundle(bundleName, true, true);
    if (!bundle) {
        LOG::logError(::engine::Format("Load {0} from bundle {1} fail", path, bundleName));
        return nullptr;
    }
    // "UI/Main" with "prefab" is looked up as "Assets/Resources/UI/Main.prefab", and without an
    // ending by its file name alone. The templates in the header cast the result unchecked and
    // rely on `type` being passed on here.
    if (!extName.empty()) return bundle->Load(path + "." + extName, type);
    return bundle->Load(::engine::StemOf(resName), type);
}

std::shared_ptr<::engine::Asset> ResourceManager::LoadAssetOrLocal(const std::string& resName,
                                                                   const std::string& extName,
                                                                   const ::engine::TypeInfo& type) {
    if (!msUpdateList) Init();
    // A name without a row, a row of another type and a failed load all end at the last line, so
    // what came with the program stands in for what the update lacks.
    if (const auto row = FindRow(Self()->mResourcesIndex, ::engine::ToLower(resName))) {
        const std::string bundle = row->get("BUNDLE").ToString();
        if (row->get("TYPE").ToString() != "BUNDLE") {
            LOG::logError(::engine::Format("不支持直接加载 {0} from updata res {1} ", resName, bundle));
        } else if (const auto asset = LoadAsset(resName, extName, bundle, type)) {
            return asset;
        }
    }
    return ::engine::ResourceFolder::Load(resName, type);
}

}  // namespace Core
