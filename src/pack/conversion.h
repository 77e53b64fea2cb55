#pragma once
// How sources become packed assets. A source's ending picks its converter; most make one asset of one file,
// and all files that map to the same asset are converted together. Converters run on several threads at once,
// so they touch no engine object.

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/asset/bundle_file.h"
#include "engine/asset/object_compiler.h"
#include "engine/base/ordered_map.h"

struct SourceFile {
    std::string path;  // below the folder of the sources: "Assets/UI/Login.prefab.json"
    std::string disk;
};

// That one asset needs another.
struct PackedReference {
    std::string source, place;  // where it stands
    std::string path, type;     // the other asset, and the class it must have: empty when it may have any
    bool isPath = false;        // it is loaded later, by its path, so its bundle isn't needed before
    static void Describe(engine::TypeBuilder<PackedReference>& type);
};

class Sources;

// One packed asset in the making, with everything that is wrong with it.
class Conversion {
  public:
    struct Asset {
        engine::BundleContent content;
        std::string type;                // the class of a data asset; of other kinds it is known
        std::vector<std::string> bones;  // of skeletons, skins and clips
    };

    Conversion(std::string path, std::vector<SourceFile> files, const Sources& sources)
        : path(std::move(path)), files(std::move(files)), sources_(sources) {}

    const std::string path;  // "Assets/UI/Login.prefab"
    const std::vector<SourceFile> files;

    // None, after the mistake is noted, when the file can't be read.
    std::shared_ptr<const engine::FileView> Read(const SourceFile& file);
    // Another template as people write it, by the path of its asset. Its changes count as changes of this
    // one.
    std::optional<std::string> ReadTemplate(std::string_view asset);

    const SourceFile* FindSource(std::string_view asset) const;  // case is ignored
    const Sources& AllSources() const { return sources_; }

    void Add(std::string_view assetPath, std::string_view kind, std::vector<uint8_t> bytes,
             std::string type = {}, std::vector<std::string> bones = {});
    void AddReferences(const SourceFile& file, const std::vector<engine::AssetReference>& found);
    // The same, with what a check of its content finds noted.
    template <class Check>
    std::shared_ptr<const engine::FileView> ReadChecked(const SourceFile& file, const Check& check) {
        std::shared_ptr<const engine::FileView> view = Read(file);
        const std::string fault = view ? check(*view) : std::string();
        if (fault.empty()) return view;
        Fail(file, fault);
        return nullptr;
    }
    // "row 3, column price: ..."
    void Fail(const SourceFile& file, std::string_view mistake);

    std::vector<Asset> assets;
    std::vector<PackedReference> references;
    std::vector<std::string> others;  // sources read besides `files`
    std::vector<std::string> mistakes;

  private:
    const Sources& sources_;
};

struct Converter {
    std::string_view ending;                          // of the source's name
    std::string (*assetOf)(std::string_view source);  // the path of the asset that the source goes into
    void (*convert)(Conversion& conversion);
    bool makesObjects = false;  // then it runs on the main thread
    bool isSlow = false;        // then its result is remembered by itself, not only with its bundle
};

void ConvertTables(Conversion& conversion);  // convert_tables.cpp
void ConvertModel(Conversion& conversion);   // convert_model.cpp
std::optional<std::string> ModelAsTemplate(Conversion& conversion);
void ConvertNavigation(Conversion& conversion);  // convert_navigation.cpp
void ConvertLight(Conversion& conversion);       // convert_light.cpp
void ConvertMap(Conversion& conversion);         // convert_map.cpp

// convert_sounds.cpp
void ConvertSoundBank(Conversion& conversion);  // also makes the list of all banks
bool IsInSoundBank(std::string_view source);
bool IsSoundBankList(std::string_view source);
std::string SoundBankOf(std::string_view source);

// None for a source that nothing is known to be made of.
const Converter* FindConverter(std::string_view source);

// All sources, and which asset each belongs to.
class Sources {
  public:
    explicit Sources(std::string_view folder);

    const std::string& Folder() const { return folder_; }
    const std::vector<SourceFile>& Files() const { return files_; }  // by path
    const SourceFile* FindByAsset(std::string_view asset) const;     // case is ignored

  private:
    std::string folder_;
    std::vector<SourceFile> files_;
    engine::HashMap<std::string, size_t> byAsset_;
};
