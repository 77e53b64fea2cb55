#pragma once
// A font face and the pictures of its glyphs. Glyphs are drawn at the exact pixel size at which they appear,
// when they are first shown, into one texture. While that can grow, it takes what it has along; at its full
// size it starts anew, but seldom, and what finds no room until then stays unseen. `onRebuilt` tells
// everybody whose mesh shows parts of it. Main thread only.

#include <memory>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/asset/asset_loader.h"
#include "engine/base/callback.h"
#include "engine/reflect/enum.h"

struct FT_FaceRec_;

namespace engine {

class Material;
class Texture;

TARN_ENUM(FontStyle, uint8_t, Normal, Bold, Italic, BoldAndItalic)

struct Glyph {
    float advance = 0;  // pixels to the next glyph
    Rect box;           // of the picture, from the pen on the baseline, y up; empty for blanks
    Rect uv;
    bool isInFont = false;
};

class Font : public Asset {
    TARN_TYPE(Font, Asset, "Font")
  public:
    // From the bytes of a font file, which are read in place. None, with a log line, when they are none.
    static std::shared_ptr<Asset> Load(const PackedAsset& packed, AssetSource& others);
    ~Font() override;

    virtual const Glyph& GetGlyph(char32_t character, int pixelSize, FontStyle style);
    // Pixels to the next glyph, without drawing this one.
    virtual float Advance(char32_t character, int pixelSize, FontStyle style);
    virtual float Ascent(int pixelSize) const;      // above the baseline
    virtual float LineHeight(int pixelSize) const;  // from baseline to baseline

    virtual const std::shared_ptr<Texture>& GetTexture();  // with all glyphs asked for until now
    const std::shared_ptr<Material>& GetMaterial();        // the same, for texts that stand in the world
    // Changes when the texture grows or starts anew: places of glyphs from before are void.
    uint32_t Generation() const { return generation_; }
    Event<> onRebuilt;

    // Asked, in order, for characters that this face lacks.
    std::vector<std::shared_ptr<Font>> fallbacks;

  protected:
    Font() = default;

  private:
    struct Entry {
        Glyph glyph;
        bool isDrawn = false;    // or known to be blank
        bool hasNoRoom = false;  // until the texture starts anew
    };
    struct Shelf {
        int y, height, end;  // filled up to `end`
    };

    Entry& EntryFor(char32_t character, int pixelSize, FontStyle style);
    Font* FaceFor(char32_t character, uint32_t& index);
    void SetSize(int pixelSize);
    void Draw(Entry& entry, char32_t character, int pixelSize, FontStyle style);
    bool FindRoom(int width, int height, int& x, int& y);
    void StartTexture(int size);
    void Grow();

    std::shared_ptr<const void> memory_;  // holds the file's bytes
    FT_FaceRec_* face_ = nullptr;
    std::unordered_map<uint64_t, Entry> glyphs_;
    std::shared_ptr<Texture> texture_;
    std::shared_ptr<Material> material_;
    std::vector<uint8_t> pixels_;  // one byte of coverage each, lowest row first
    int size_ = 0;
    std::vector<Shelf> shelves_;
    int changedFrom_ = 0, changedTo_ = 0;  // rows that the texture hasn't got yet
    uint32_t generation_ = 1;
    uint64_t startedInFrame_ = 0;
    int setSize_ = 0;
};

}  // namespace engine
