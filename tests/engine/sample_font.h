/*
 * Loads a font from the sample's content with an asset source that finds nothing.
 */
#pragma once

#include "../paths.h"
#include "engine/base/file.h"
#include "engine/text/font.h"

// The sample game's font; it has Latin and Chinese characters.
inline std::shared_ptr<engine::Font> LoadSampleFont() {
    class NoOthers : public engine::AssetSource {
        std::shared_ptr<engine::Asset> LoadAsset(std::string_view) override { return nullptr; }
    } others;
    std::string error;
    const auto file = engine::FileView::Open(SourcePath("sample/content/Resources/Fonts/Default.ttf"), error);
    // `others` ends with this function, so it can serve the font during `Load` alone.
    return std::static_pointer_cast<engine::Font>(engine::Font::Load({"font", file->Bytes(), file}, others));
}
