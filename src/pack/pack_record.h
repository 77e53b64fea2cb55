#pragma once
// What was packed last time, kept beside the result, so that only changes cost time.

#include "pack/conversion.h"
#include "resources/bundle_catalogue.h"

struct PackedAssetRecord {
    std::string path, kind, type;
    std::vector<std::string> bones;  // of skeletons, skins and clips
    static void Describe(engine::TypeBuilder<PackedAssetRecord>& type);
};

// What one slow conversion made, so that a change in one level leaves the others' light and ways alone.
struct PackedBakeRecord {
    std::string path;  // of the conversion
    std::string seen;
    std::vector<std::string> others;
    std::vector<PackedAssetRecord> assets;
    static void Describe(engine::TypeBuilder<PackedBakeRecord>& type);
};

constexpr std::string_view ownFolder = "Resources/";  // what the program needs before it knows any bundle

struct PackedBundleRecord {
    std::string name;  // of the program's own: that folder
    std::string hash;
    int64_t size = 0;
    std::string seen;                 // digest over the names, sizes and times of its sources
    std::vector<std::string> others;  // sources read besides its own
    std::vector<PackedAssetRecord> assets;
    std::vector<PackedReference> references;
    std::vector<PackedBakeRecord> bakes;

    bool IsOwn() const { return name == ownFolder; }
    std::string FileName() const;
    static void Describe(engine::TypeBuilder<PackedBundleRecord>& type);
};

struct PackRecord {
    std::string program;
    std::vector<PackedBundleRecord> bundles;
    std::vector<std::string> files;  // all that was written
    static void Describe(engine::TypeBuilder<PackRecord>& type);
};

struct ReferenceFault {
    const PackedReference* reference;
    std::string cause;
};
