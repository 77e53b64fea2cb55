#include "pack/pack_record.h"

void PackedReference::Describe(engine::TypeBuilder<PackedReference>& type) {
    using T = PackedReference;
    type.Name("PackedReference").Field("source", &T::source).Field("place", &T::place);
    type.Field("path", &T::path).Field("type", &T::type);
}

void PackedAssetRecord::Describe(engine::TypeBuilder<PackedAssetRecord>& type) {
    using T = PackedAssetRecord;
    type.Name("PackedAssetRecord").Field("path", &T::path).Field("kind", &T::kind).Field("type", &T::type);
}

void PackedBundleRecord::Describe(engine::TypeBuilder<PackedBundleRecord>& type) {
    using T = PackedBundleRecord;
    type.Name("PackedBundleRecord").Field("name", &T::name).Field("hash", &T::hash).Field("size", &T::size);
    type.Field("seen", &T::seen).Field("others", &T::others).Field("assets", &T::assets);
    type.Field("references", &T::references);
}

void PackRecord::Describe(engine::TypeBuilder<PackRecord>& type) {
    using T = PackRecord;
    type.Name("PackRecord")
        .Field("program", &T::program)
        .Field("bundles", &T::bundles)
        .Field("files", &T::files);
}
