/*
 * Finds the sources on the disk and holds what becomes of them. Sources walks its folder once and
 * is only read afterwards; a Conversion looks other assets up in it and gathers assets, references
 * and mistakes while its converter runs. A source read besides the conversion's own files has to
 * be noted in `others`, because the bundle maker's fingerprints are made from that list.
 */
#include "pack/conversion.h"

#include <algorithm>
#include <filesystem>

#include "engine/base/format.h"
#include "engine/base/text.h"
#include "engine/gfx/builtin_shaders.h"

namespace fs = std::filesystem;

std::shared_ptr<const engine::FileView> Conversion::Read(const SourceFile& file) {
    std::string error;
    std::shared_ptr<const engine::FileView> view = engine::FileView::Open(file.disk, error);
    if (!view) Fail(file, error);
    return view;
}

std::optional<std::string> Conversion::ReadTemplate(std::string_view asset) {
    const SourceFile* file = sources_.FindByAsset(asset);
    if (!file) return std::nullopt;
    // Noted before it is read, so that the fingerprint covers it even when reading fails.
    others.push_back(file->path);
    // The converter can't be null, for byAsset_ holds only sources that have one.
    if (FindConverter(file->path)->convert != ConvertModel) return engine::ReadFile(file->disk);
    Conversion model{std::string(asset), {*file}, sources_};
    std::optional<std::string> source = ModelAsTemplate(model);
    // What the model has read counts for this conversion too, or a change there would go
    // unnoticed.
    others.insert(others.end(), model.others.begin(), model.others.end());
    return source;
}

const SourceFile* Conversion::FindSource(std::string_view asset) const {
    return sources_.FindByAsset(asset);
}

void Conversion::Add(std::string_view assetPath, std::string_view kind, std::vector<uint8_t> bytes,
                     std::string type, std::vector<std::string> bones) {
    assets.push_back(
        {{std::string(assetPath), std::string(kind), std::move(bytes)}, std::move(type), std::move(bones)});
}

void Conversion::AddReferences(const SourceFile& file, const std::vector<engine::AssetReference>& found) {
    for (const engine::AssetReference& reference : found) {
        // Materials also name shaders that the client brings along.
        if (reference.place.ends_with("shaderName") && engine::BuiltinShaderSource(reference.path)) continue;
        references.push_back({file.path, reference.place, reference.path,
                              reference.type ? reference.type->name : "", reference.isPath});
    }
}

void Conversion::Fail(const SourceFile& file, std::string_view mistake) {
    mistakes.push_back(engine::Format("{0}: {1}", file.disk, mistake));
}

Sources::Sources(std::string_view folder) : folder_(folder) {
    for (auto at = fs::recursive_directory_iterator(folder_); at != fs::recursive_directory_iterator();
         ++at) {
        const std::string name = at->path().filename().string();
        // Left by editors, version control and file managers.
        if (name.starts_with('.') || name == "Thumbs.db" || name == "desktop.ini") {
            // Skipping the entry alone would still walk into a folder such as ".git".
            if (at->is_directory()) at.disable_recursion_pending();
        } else if (at->is_regular_file()) {
            files_.push_back(
                {fs::path(at->path()).lexically_relative(folder_).string(), at->path().string()});
        }
    }
    // A directory is walked in no set order; sorted, the same files come out alike in each run.
    // This must come before the index, which keeps positions in files_.
    std::sort(files_.begin(), files_.end(),
              [](const SourceFile& a, const SourceFile& b) { return a.path < b.path; });
    for (size_t i = 0; i < files_.size(); ++i) {
        const Converter* converter = FindConverter(files_[i].path);
        // Sources without a converter stay in files_, but no asset leads to them.
        if (converter) byAsset_.emplace(engine::ToLower(converter->assetOf(files_[i].path)), i);
    }
}

const SourceFile* Sources::FindByAsset(std::string_view asset) const {
    const auto found = byAsset_.find(engine::ToLower(asset));
    return found == byAsset_.end() ? nullptr : &files_[found->second];
}
