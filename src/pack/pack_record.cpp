/*
 * Lists the members of the pack records for reflection and derives the file name of a bundle. The
 * records nest: PackRecord holds the bundles, and these hold their assets, references and bakes,
 * so each level needs a description of its own. A new member has to be added to its list here
 * before reflection knows it.
 */
#include "pack/pack_record.h"

#include "engine/asset/resource_folder.h"
#include "resources/bundle_names.h"

void PackedReference::Describe(engine::TypeBuilder<PackedReference>& type) {
    using T = PackedReference;
    type.Name("PackedReference").Fields<&T::source, &T::place, &T::path, &T::type, &T::isPath>();
}

void PackedAssetRecord::Describe(engine::TypeBuilder<PackedAssetRecord>& type) {
    using T = PackedAssetRecord;
    type.Name("PackedAssetRecord").Fields<&T::path, &T::kind, &T::type, &T::bones>();
}

void PackedBakeRecord::Describe(engine::TypeBuilder<PackedBakeRecord>& type) {
    using T = PackedBakeRecord;
    type.Name("PackedBakeRecord").Fields<&T::path, &T::seen, &T::others, &T::assets>();
}

void PackedBundleRecord::Describe(engine::TypeBuilder<PackedBundleRecord>& type) {
    using T = PackedBundleRecord;
    type.Name("PackedBundleRecord")
        .Fields<&T::name, &T::hash, &T::size, &T::seen, &T::others, &T::assets, &T::references, &T::bakes>();
}

std::string PackedBundleRecord::FileName() const {
    // The program's own bundle has a fixed name, which can be found without knowing a hash.
    return IsOwn() ? std::string(engine::ResourceFolder::fileName) : BundleNames::MakeFileName(name, hash);
}

void PackRecord::Describe(engine::TypeBuilder<PackRecord>& type) {
    using T = PackRecord;
    type.Name("PackRecord").Fields<&T::program, &T::bundles, &T::files>();
}
