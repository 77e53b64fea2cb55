#include "engine/text/font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <algorithm>
#include <cstring>

#include "engine/base/console.h"
#include "engine/gfx/material.h"

namespace engine {

namespace {

constexpr int firstTextureSize = 1024, largestTextureSize = 4096;
constexpr int margin = 1;  // keeps neighbours out of filtered edges
constexpr int largestGlyph = 512;

FT_Library Library() {
    static FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

float FromFixed(FT_Pos value) {
    return static_cast<float>(value) / 64;
}

}  // namespace

const EnumInfo& DescribeEnum(FontStyle) {
    static const EnumInfo info{"FontStyle",
                               {{"Normal", 0}, {"Bold", 1}, {"Italic", 2}, {"BoldAndItalic", 3}}};
    return info;
}

std::shared_ptr<Asset> Font::Load(const PackedAsset& packed, AssetSource&) {
    FT_Face face = nullptr;
    const FT_Error error = FT_New_Memory_Face(Library(), packed.bytes.data(),
                                              static_cast<FT_Long>(packed.bytes.size()), 0, &face);
    if (error != 0 || !FT_IS_SCALABLE(face)) {
        LogError("{0} is not a font that can be used", packed.path);
        if (face) FT_Done_Face(face);
        return nullptr;
    }
    const std::shared_ptr<Font> font(new Font);
    font->name = packed.path;
    font->memory_ = packed.memory;
    font->face_ = face;
    font->StartTexture(firstTextureSize);
    return font;
}

Font::~Font() {
    if (face_) FT_Done_Face(face_);
}

float Font::Ascent(int pixelSize) const {
    return static_cast<float>(face_->ascender) * static_cast<float>(pixelSize) /
           static_cast<float>(face_->units_per_EM);
}

float Font::LineHeight(int pixelSize) const {
    return static_cast<float>(face_->height) * static_cast<float>(pixelSize) /
           static_cast<float>(face_->units_per_EM);
}

const Glyph& Font::GetGlyph(char32_t character, int pixelSize, FontStyle style) {
    pixelSize = std::clamp(pixelSize, 1, largestGlyph);
    const uint64_t key = static_cast<uint64_t>(character) << 16 | static_cast<uint64_t>(pixelSize) << 2 |
                         static_cast<uint64_t>(style);
    if (const auto known = glyphs_.find(key); known != glyphs_.end()) return known->second;
    Glyph glyph;
    const FT_UInt index = FT_Get_Char_Index(face_, character);
    glyph.isInFont = index != 0;
    if (index == 0) {
        for (const std::shared_ptr<Font>& other : fallbacks) {
            if (FT_Get_Char_Index(other->face_, character) == 0) continue;
            // Drawn by the other face, but into this texture, so that a text needs one.
            std::swap(face_, other->face_);
            Draw(glyph, character, FT_Get_Char_Index(face_, character), pixelSize, style);
            std::swap(face_, other->face_);
            setSize_ = other->setSize_ = 0;
            glyph.isInFont = true;
            return glyphs_[key] = glyph;
        }
    }
    Draw(glyph, character, index, pixelSize, style);
    return glyphs_[key] = glyph;
}

void Font::Draw(Glyph& glyph, char32_t character, uint32_t index, int pixelSize, FontStyle style) {
    if (setSize_ != pixelSize) FT_Set_Pixel_Sizes(face_, 0, static_cast<FT_UInt>(pixelSize));
    setSize_ = pixelSize;
    if (FT_Load_Glyph(face_, index, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT) != 0) return;
    FT_GlyphSlot slot = face_->glyph;
    if (style == FontStyle::Bold || style == FontStyle::BoldAndItalic) {
        const FT_Pos strength = pixelSize * 64 / 24;
        FT_Outline_Embolden(&slot->outline, strength);
        slot->advance.x += strength;
    }
    if (style == FontStyle::Italic || style == FontStyle::BoldAndItalic) {
        const FT_Matrix slant{0x10000, 0x3400, 0, 0x10000};
        FT_Outline_Transform(&slot->outline, &slant);
    }
    glyph.advance = std::round(FromFixed(slot->advance.x));
    if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) != 0) return;
    const FT_Bitmap& picture = slot->bitmap;
    const int width = static_cast<int>(picture.width), height = static_cast<int>(picture.rows);
    int x = 0, y = 0;
    if (width == 0 || height == 0 || !FindRoom(width, height, x, y)) return;
    for (int row = 0; row < height; ++row) {  // the bitmap's first row is its top
        std::memcpy(&pixels_[static_cast<size_t>((y + height - 1 - row) * size_ + x)],
                    picture.buffer + row * picture.pitch, static_cast<size_t>(width));
    }
    changedFrom_ = std::min(changedFrom_, y);
    changedTo_ = std::max(changedTo_, y + height);
    const auto side = static_cast<float>(size_);
    glyph.box = {static_cast<float>(slot->bitmap_left), static_cast<float>(slot->bitmap_top - height),
                 static_cast<float>(width), static_cast<float>(height)};
    glyph.uv = {static_cast<float>(x) / side, static_cast<float>(y) / side, static_cast<float>(width) / side,
                static_cast<float>(height) / side};
}

bool Font::FindRoom(int width, int height, int& x, int& y) {
    if (shelfX_ + width + margin > size_) {
        shelfY_ += shelfHeight_ + margin;
        shelfX_ = margin;
        shelfHeight_ = 0;
    }
    if (shelfY_ + height + margin > size_) {
        StartTexture(std::min(size_ * 2, largestTextureSize));
        ++generation_;
        glyphs_.clear();
        onRebuilt();
        if (width + 2 * margin > size_ || height + 2 * margin > size_) return false;
    }
    x = shelfX_;
    y = shelfY_;
    shelfX_ += width + margin;
    shelfHeight_ = std::max(shelfHeight_, height);
    return true;
}

void Font::StartTexture(int size) {
    size_ = size;
    pixels_.assign(static_cast<size_t>(size) * static_cast<size_t>(size), 0);
    shelfX_ = shelfY_ = margin;
    shelfHeight_ = 0;
    texture_ = nullptr;
    changedFrom_ = 0;
    changedTo_ = size;
}

const std::shared_ptr<Texture>& Font::GetTexture() {
    if (!texture_) {
        texture_ = Texture::Create(size_, size_, Texture::Format::Alpha8);
        texture_->refill = [font = Ref<Font>(this)](Texture& texture) {
            if (font && font->texture_.get() == &texture)
                texture.Update(0, 0, font->size_, font->size_, font->pixels_.data());
        };
    }
    if (changedFrom_ < changedTo_) {
        texture_->Update(0, changedFrom_, size_, changedTo_ - changedFrom_,
                         &pixels_[static_cast<size_t>(changedFrom_ * size_)]);
        changedFrom_ = size_;
        changedTo_ = 0;
    }
    return texture_;
}

const std::shared_ptr<Material>& Font::GetMaterial() {
    static const PropertyId mainTexture = "_MainTex";
    if (!material_) material_ = std::make_shared<Material>(Shader::Find("Unlit"));
    material_->SetTexture(mainTexture, GetTexture());
    return material_;
}

}  // namespace engine
