/*
 * Draws letters on demand with FreeType into one square texture that all sizes, styles and
 * fallback faces of a font share. GetGlyph finds or measures an entry, and Draw renders it, places
 * it by FindRoom and copies it into pixels_, doubling the texture while there is no room. The
 * pixels in memory are the master copy; GetTexture uploads the rows that changed, so it has to be
 * called after the glyphs were fetched. Growing or starting anew makes all earlier texture
 * coordinates stale, which generation_ and onRebuilt announce.
 */
#include "engine/text/font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_ADVANCES_H
#include FT_OUTLINE_H

#include <algorithm>
#include <cstring>
#include <set>

#include "engine/base/console.h"
#include "engine/base/text.h"
#include "engine/base/time.h"
#include "engine/gfx/material.h"

namespace engine {

namespace {

constexpr int firstTextureSize = 1024, largestTextureSize = 4096;
constexpr int margin = 1;  // keeps neighbours out of filtered edges
constexpr int largestGlyph = 512;
// Outlines only, because Draw thickens and slants them, which can't be done to a bitmap from the
// font file. Measuring and drawing use the same flags, so that the advance belongs to the glyph
// that is seen.
constexpr int loadFlags = FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT;
// All texts in sight are drawn anew when the texture starts anew. If they don't fit, it would do so for ever.
constexpr uint64_t framesBetweenStarts = 300;

FT_Library Library() {
    static FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

bool IsBold(FontStyle style) {
    return style == FontStyle::Bold || style == FontStyle::BoldAndItalic;
}

// Once for each font; the text shows a box.
void WarnOfMissingLetter(const std::string& font, char32_t character) {
    static std::set<std::string> told;
    if (!told.insert(font).second) return;
    std::string letter;
    AppendCharacter(letter, character);
    LogWarning("{0} has no letter {1}", font, letter);
}

// What a phone's keyboard sends besides letters: pictures, and what joins and colours them.
bool IsEmoji(char32_t character) {
    constexpr std::pair<char32_t, char32_t> ranges[] = {
        {0x200D, 0x200D}, {0x20E3, 0x20E3}, {0x2300, 0x23FF}, {0x25A0, 0x27BF},   {0x2934, 0x2935},
        {0x2B00, 0x2BFF}, {0x3297, 0x3299}, {0xFE00, 0xFE0F}, {0x1F000, 0x1FFFF}, {0xE0020, 0xE007F}};
    return std::any_of(std::begin(ranges), std::end(ranges), [character](const auto& range) {
        return range.first <= character && character <= range.second;
    });
}

// How much wider a bold glyph is, in 64ths of a pixel.
FT_Pos BoldStrength(int pixelSize) {
    // A 24th of the size: at 48 pixels this is 128, or 2 pixels.
    return pixelSize * 64 / 24;
}

}  // namespace

std::shared_ptr<Asset> Font::Load(const PackedAsset& packed, AssetSource&) {
    FT_Face face = nullptr;
    const FT_Error error = FT_New_Memory_Face(Library(), packed.bytes.data(),
                                              static_cast<FT_Long>(packed.bytes.size()), 0, &face);
    // A file that opens but holds only bitmaps is refused, too. Its face exists by then and has to
    // be released.
    if (error != 0 || !FT_IS_SCALABLE(face)) {
        LogError("{0} is not a font that can be used", packed.path);
        if (face) FT_Done_Face(face);
        return nullptr;
    }
    const std::shared_ptr<Font> font(new Font);
    font->name = packed.path;
    // FreeType reads from these bytes as long as the face lives and makes no copy, so the font
    // must hold on to them. The destructor closes the face before its members go.
    font->memory_ = packed.memory;
    font->face_ = face;
    font->StartTexture(firstTextureSize);
    return font;
}

Font::~Font() {
    if (face_) FT_Done_Face(face_);
}

float Font::Ascent(int pixelSize) const {
    // Scales from the font's own units: with an ascender of 1900 and 2000 units to the em, 20
    // pixels give 19.
    return static_cast<float>(face_->ascender) * static_cast<float>(pixelSize) /
           static_cast<float>(face_->units_per_EM);
}

float Font::LineHeight(int pixelSize) const {
    return static_cast<float>(face_->height) * static_cast<float>(pixelSize) /
           static_cast<float>(face_->units_per_EM);
}

// Index 0 is FreeType's sign for a missing letter. The fallbacks are asked in their order, but not
// their own fallbacks, so fonts may name each other without an endless search. If none has the
// letter, this font is returned with index 0, its box.
Font* Font::FaceFor(char32_t character, uint32_t& index) {
    index = FT_Get_Char_Index(face_, character);
    if (index != 0) return this;
    for (const std::shared_ptr<Font>& other : fallbacks) {
        index = FT_Get_Char_Index(other->face_, character);
        if (index != 0) return other.get();
    }
    return this;
}

// A face has one size at a time, which every use of another size changes. So this must be called
// on the font that FaceFor returned, before each measuring or loading.
void Font::SetSize(int pixelSize) {
    if (setSize_ != pixelSize) FT_Set_Pixel_Sizes(face_, 0, static_cast<FT_UInt>(pixelSize));
    setSize_ = pixelSize;
}

Font::Entry& Font::EntryFor(char32_t character, int pixelSize, FontStyle style) {
    // The size sits above the two bits of the style and below the character. Callers limit it to
    // 512, which shifted is 2048 and stays clear of bit 16. Size 20 with style 0 gives 80 in the
    // low bits.
    const uint64_t key = static_cast<uint64_t>(character) << 16 | static_cast<uint64_t>(pixelSize) << 2 |
                         static_cast<uint64_t>(style);
    const auto [at, isNew] = glyphs_.try_emplace(key);
    if (!isNew) return at->second;
    Glyph& glyph = at->second.glyph;
    uint32_t index = 0;
    Font* font = FaceFor(character, index);
    glyph.isInFont = index != 0;
    at->second.isDrawn = index == 0 && IsEmoji(character);  // nothing rather than a row of boxes
    if (at->second.isDrawn) return at->second;
    font->SetSize(pixelSize);
    FT_Fixed advance = 0;  // in 65,536ths
    if (FT_Get_Advance(font->face_, index, loadFlags, &advance) != 0) return at->second;
    // From 64ths to 65,536ths of a pixel, hence 1024: at 48 pixels, 128 * 1024 is 2 pixels more.
    if (IsBold(style)) advance += BoldStrength(pixelSize) * 1024;
    glyph.advance = std::round(static_cast<float>(advance) / 65536);
    return at->second;
}

// Measures without drawing, so laying out a text takes no room in the texture.
float Font::Advance(char32_t character, int pixelSize, FontStyle style) {
    return EntryFor(character, std::clamp(pixelSize, 1, largestGlyph), style).glyph.advance;
}

// The reference is lost as soon as the texture starts anew, since that clears the entries.
const Glyph& Font::GetGlyph(char32_t character, int pixelSize, FontStyle style) {
    pixelSize = std::clamp(pixelSize, 1, largestGlyph);
    Entry* entry = &EntryFor(character, pixelSize, style);
    if (!entry->isDrawn && !entry->hasNoRoom) Draw(*entry, character, pixelSize, style);
    // A glyph without room stays blank until the last start is 300 frames old. If that was in
    // frame 1000, calls in frame 1299 still return it blank and one in frame 1300 empties the
    // texture and tries again.
    if (entry->hasNoRoom && Time::Frame() - startedInFrame_ >= framesBetweenStarts) {
        StartTexture(size_);
        // StartTexture has cleared the entries, so the old pointer leads nowhere and the glyph has
        // to be measured again.
        entry = &EntryFor(character, pixelSize, style);
        Draw(*entry, character, pixelSize, style);
    }
    return entry->glyph;
}

// Characters that this face lacks are drawn by another one, but into this texture, so that a text needs one.
void Font::Draw(Entry& entry, char32_t character, int pixelSize, FontStyle style) {
    // Set before anything can fail, so that a glyph that can't be loaded or has no picture, such
    // as a space, isn't tried again on each call. Only a lack of room takes it back.
    entry.isDrawn = true;
    uint32_t index = 0;
    Font* font = FaceFor(character, index);
    if (index == 0 && character > U' ') WarnOfMissingLetter(name, character);
    font->SetSize(pixelSize);
    if (FT_Load_Glyph(font->face_, index, loadFlags) != 0) return;
    FT_GlyphSlot slot = font->face_->glyph;
    if (IsBold(style)) FT_Outline_Embolden(&slot->outline, BoldStrength(pixelSize));
    if (style == FontStyle::Italic || style == FontStyle::BoldAndItalic) {
        // Moves each point to the right by 0x3400 / 0x10000, about 0.2, of its height: 20 pixels
        // above the baseline that is some 4 pixels.
        const FT_Matrix slant{0x10000, 0x3400, 0, 0x10000};
        FT_Outline_Transform(&slot->outline, &slant);
    }
    if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) != 0) return;
    const FT_Bitmap& picture = slot->bitmap;
    const int width = static_cast<int>(picture.width), height = static_cast<int>(picture.rows);
    if (width == 0 || height == 0) return;
    int x = 0, y = 0;
    // Ends at the latest when the side has gone from 1024 by way of 2048 to 4096.
    while (!FindRoom(width, height, x, y)) {
        if (size_ == largestTextureSize) {
            entry.isDrawn = false;
            entry.hasNoRoom = true;
            return;
        }
        Grow();
    }
    for (int row = 0; row < height; ++row) {  // the bitmap's first row is its top
        // The texture's rows count from the bottom, so the picture is turned over: with a height
        // of 10, row 0 goes to y + 9. The source advances by its pitch, as its rows may be longer
        // than the picture is wide.
        std::memcpy(&pixels_[static_cast<size_t>((y + height - 1 - row) * size_ + x)],
                    picture.buffer + row * picture.pitch, static_cast<size_t>(width));
    }
    changedFrom_ = std::min(changedFrom_, y);
    changedTo_ = std::max(changedTo_, y + height);
    // Read only now, because Grow may have changed the size in the loop above.
    const auto side = static_cast<float>(size_);
    // The box is measured from the baseline: a top of 15 and a height of 20 put its lower edge at
    // -5.
    entry.glyph.box = {static_cast<float>(slot->bitmap_left), static_cast<float>(slot->bitmap_top - height),
                       static_cast<float>(width), static_cast<float>(height)};
    entry.glyph.uv = {static_cast<float>(x) / side, static_cast<float>(y) / side,
                      static_cast<float>(width) / side, static_cast<float>(height) / side};
}

// Glyphs of about the same height stand side by side on shelves.
bool Font::FindRoom(int width, int height, int& x, int& y) {
    Shelf* best = nullptr;
    for (Shelf& shelf : shelves_) {
        // A shelf may be half as high again as the glyph, and 4 more: a height of 20 takes shelves
        // from 20 to 34. Higher ones would waste too much room.
        if (shelf.height < height || shelf.height > height * 3 / 2 + 4) continue;
        if (shelf.end + width + margin > size_) continue;
        if (!best || shelf.height < best->height) best = &shelf;
    }
    if (!best) {
        const int bottom = shelves_.empty() ? margin : shelves_.back().y + shelves_.back().height + margin;
        // A little higher, for the neighbours to come.
        const int room = size_ - margin - bottom, wanted = std::min(height + height / 8, room);
        // Nothing has changed when this fails, so the caller can grow the texture and ask again.
        // The shelves stay good then and are merely longer.
        if (height > room || width + 2 * margin > size_) return false;
        best = &shelves_.emplace_back(Shelf{bottom, wanted, margin});
    }
    x = best->end;
    y = best->y;
    best->end += width + margin;
    return true;
}

void Font::StartTexture(int size) {
    size_ = size;
    pixels_.assign(static_cast<size_t>(size) * static_cast<size_t>(size), 0);
    shelves_.clear();
    glyphs_.clear();
    texture_ = nullptr;
    changedFrom_ = 0;
    changedTo_ = size;
    startedInFrame_ = Time::Frame();
    ++generation_;
    // Comes last, so that whoever listens finds the font in its new state.
    onRebuilt();
}

void Font::Grow() {
    const int before = size_;
    size_ *= 2;
    std::vector<uint8_t> pixels(static_cast<size_t>(size_) * static_cast<size_t>(size_));
    // The rows are twice as long now, so each must be copied by itself.
    for (int row = 0; row < before; ++row) {
        std::memcpy(&pixels[static_cast<size_t>(row * size_)], &pixels_[static_cast<size_t>(row * before)],
                    static_cast<size_t>(before));
    }
    pixels_ = std::move(pixels);
    for (auto& [key, entry] : glyphs_) {
        Rect& uv = entry.glyph.uv;
        // The pixels keep their places while the side doubles: 256 of 1024 was 0.25, and 256 of
        // 2048 is 0.125.
        uv = {uv.x / 2, uv.y / 2, uv.width / 2, uv.height / 2};
    }
    texture_ = nullptr;
    changedFrom_ = 0;
    changedTo_ = size_;
    ++generation_;
    onRebuilt();
}

const std::shared_ptr<Texture>& Font::GetTexture() {
    if (!texture_) {
        texture_ = Texture::Create(size_, size_, Texture::Format::Alpha8);
        texture_->refill = [font = Ref<Font>(this)](Texture& texture) {
            // A texture from before the font grew or started anew may still be in use. It has
            // another size or other contents, so only the current one is filled.
            if (font && font->texture_.get() == &texture)
                texture.Update(0, 0, font->size_, font->size_, font->pixels_.data());
        };
    }
    if (changedFrom_ < changedTo_) {
        // Whole rows lie in memory without gaps, so one pointer to the first changed row is
        // enough.
        texture_->Update(0, changedFrom_, size_, changedTo_ - changedFrom_,
                         &pixels_[static_cast<size_t>(changedFrom_ * size_)]);
        // An empty range, turned round so that the next glyph's minimum and maximum set both ends.
        changedFrom_ = size_;
        changedTo_ = 0;
    }
    return texture_;
}

const std::shared_ptr<Material>& Font::GetMaterial() {
    static const PropertyId mainTexture = "_MainTex";
    if (!material_) material_ = std::make_shared<Material>(Shader::Find("Unlit"));
    // Set on every call, because the font may have replaced its texture since the last one. It
    // also uploads the new glyphs.
    material_->SetTexture(mainTexture, GetTexture());
    return material_;
}

}  // namespace engine
