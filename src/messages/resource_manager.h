#pragma once
// Data by name for the message framework: files of the persistent data folder, texts that came with the program, and
// what resources_update.h has brought in packs and bundles. Its bundles are named "and_X.bundle" and may have a footer
// behind the engine's own data, with the bundles that they need and the shaders of their materials.

#include <map>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "engine/reflect/object.h"

class DataBuffer;
class NiceTable;
class ResourcesPack;

namespace engine {
class AssetBundle;
class Material;
}  // namespace engine

namespace Core {

class Resource {
  public:
    static constexpr std::string_view file = "FILE";
    static constexpr std::string_view engine = "ENGINE";

    virtual ~Resource() = default;
    virtual std::string_view Type() const = 0;
    virtual void SetResourceName(std::string_view name) = 0;
    virtual std::shared_ptr<DataBuffer> ReadData() = 0;  // its cursor at the end; null when there is none
    // Replaces it. False when the data hold fewer bytes; throws where nothing can be written.
    virtual bool WriteData(std::span<const uint8_t> data, int nBeginPos, int writeCount) = 0;
};

class tResourceManager {
  public:
    virtual ~tResourceManager() = default;
    virtual bool LoadConfig(std::string_view configName) = 0;
    virtual ::engine::Object* NewCreate(std::string_view resName) = 0;
    virtual std::shared_ptr<Resource> GetResource(std::string_view resourceName, std::string_view type) = 0;
};

class ResourceManager : public tResourceManager {
  public:
    static ResourceManager* Self();

    bool LoadConfig(std::string_view) override { return true; }
    ::engine::Object* NewCreate(std::string_view) override { return nullptr; }
    // `type` is one of the kinds, in lower or upper case or capitalised; null for any other.
    std::shared_ptr<Resource> GetResource(std::string_view resourceName, std::string_view type) override;

    // What an update has brought. The lists of it are read once.
    static void Init();
    static bool HasUpdateResourcesFile(std::string_view res);
    static std::string GetResourcesMD5();  // of the whole list; that of an empty text without one

    static std::shared_ptr<DataBuffer> LoadResourceFromPack(std::string_view resName);
    static std::shared_ptr<ResourcesPack> LoadResourcesPack(const std::string& packName);  // stays open
    static bool DestoryPack(const std::string& packName);

    // Stays open, too. Either way reads the file in the persistent data folder.
    static std::shared_ptr<::engine::AssetBundle> LoadBundle(std::string_view resName, bool useWebRequest,
                                                             bool bLoadDependencies);
    static bool DestoryBundle(std::string_view bundleName);  // what was loaded from it stays
    // Any bundle file, with a footer or without one. None, after a log line, when it is damaged.
    static std::shared_ptr<::engine::AssetBundle> OpenBundle(const std::string& path);

    // By the file's name, or by its path below "Resources" and its ending.
    template <class T>
    static std::shared_ptr<T> LoadResFromBundle(const std::string& resName, const std::string& bundleName) {
        return std::static_pointer_cast<T>(LoadAsset(resName, {}, bundleName, ::engine::TypeOf<T>()));
    }
    template <class T>
    static std::shared_ptr<T> LoadResFromBundle(const std::string& resName, const std::string& extName,
                                                const std::string& bundleName) {
        return std::static_pointer_cast<T>(LoadAsset(resName, extName, bundleName, ::engine::TypeOf<T>()));
    }
    // From the bundle that the lists name, or else from what came with the program.
    template <class T>
    static std::shared_ptr<T> LoadResFromBundleOrLocal(const std::string& resName,
                                                       const std::string& extName) {
        return std::static_pointer_cast<T>(LoadAssetOrLocal(resName, extName, ::engine::TypeOf<T>()));
    }

    static inline std::shared_ptr<NiceTable> msUpdateList;
    std::shared_ptr<NiceTable> mResourcesIndex;

  private:
    struct LoadedBundle {
        std::shared_ptr<::engine::AssetBundle> bundle;
        std::vector<std::shared_ptr<::engine::Material>> materials;  // to which shaders were given
    };

    static void LoadFooter(const std::string& fileName, const std::string& path, LoadedBundle& loaded);
    static std::shared_ptr<::engine::Asset> LoadAsset(const std::string& resName, const std::string& extName,
                                                      const std::string& bundleName,
                                                      const ::engine::TypeInfo& type);
    static std::shared_ptr<::engine::Asset> LoadAssetOrLocal(const std::string& resName,
                                                             const std::string& extName,
                                                             const ::engine::TypeInfo& type);

    static inline std::map<std::string, LoadedBundle> msBundleList;  // by file name in lower case
    static inline std::map<std::string, std::shared_ptr<ResourcesPack>> msPackList;
};

}  // namespace Core
