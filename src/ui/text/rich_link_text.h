#pragma once
// A text with emoji, coloured spans and links to tap, as chat lines have. It takes a line as the game server sends it
// (chat_markup.h); read back, its text has tags in place of the markers. What is laid out differs from both: there a
// link is a coloured span. The emoji are images, children of the text, which are kept for the next line.

#include "engine/ui/event_system.h"
#include "engine/ui/image.h"
#include "engine/ui/stored_listener.h"
#include "engine/ui/text.h"
#include "ui/text/sprite_asset.h"

class RichLinkText : public engine::Text, public engine::UiEventHandler {
    TARN_TYPE(RichLinkText, engine::Text, "RichLinkText")
  public:
    static void Describe(engine::TypeBuilder<RichLinkText>& type);
    RichLinkText();

    // Which marker means what; scripts may change them.
    static inline int32_t Emoji = 0, Href = 1, Color = 2;

    struct HrefInfo {
        int32_t startIndex = 0, endIndex = 0;  // vertices, the last one included
        std::string name;                      // the whole payload, which a tap reports
        std::vector<engine::Rect> boxes;       // one for each line that it spans, once it is drawn
        engine::Color color;
    };

    std::string GetDisplayClientString() const;
    static std::string GetSendServerString(const std::string& msg);  // for what a player has typed
    std::string GetOutputText();
    std::shared_ptr<SpriteAsset> GetSpriteAsset() const;
    void ClearImages();
    const std::vector<HrefInfo>& Hrefs() const { return m_HrefInfos; }

    engine::Event<const std::string&> onHrefClick;
    void OnPointerClick(const engine::UiEvent& eventData);

    float Height() const { return height; }  // of a link's underline
    void SetHeight(float value) { SetAndRedraw(height, value); }
    float Interpolation() const { return interpolation; }
    void SetInterpolation(float value) { SetAndRedraw(interpolation, value); }
    float BottomyOffset() const { return bottomyOffset; }  // of the underline, above the line's lowest place
    void SetBottomyOffset(float value) { SetAndRedraw(bottomyOffset, value); }

    void MarkVerticesDirty() override;
    void FillMesh(engine::UiMesh& toFill) override;
    void HandleEvent(engine::UiEventKind kind, engine::UiEvent& event) override;

  protected:
    std::u16string_view ShownUnits() const override {
        return isConverted_ ? outputUnits_ : Super::ShownUnits();
    }

  private:
    void SetAndRedraw(float& field, float value);
    void Convert();
    std::string TakeLinks(const std::string& text);  // as tags; what is tapped stands in m_HrefInfos
    void UpdateQuadImage();
    engine::Image* ImageFor(size_t index);
    void AlignLineStarts(engine::UiMesh& mesh) const;
    void PlaceImages(engine::UiMesh& mesh);
    void PlaceLink(HrefInfo& link, engine::UiMesh& mesh, int vertexCount) const;

    float height = 4, interpolation = 0.2f, bottomyOffset = 2;
    std::vector<engine::Ref<engine::Image>> m_ImagesPool;  // the first ones show the emoji, in order
    std::vector<int32_t> m_ImagesVertexIndex;              // the last vertex of each emoji's place
    std::string m_OutputText;
    std::vector<HrefInfo> m_HrefInfos;
    std::string convertedText_;  // the text that the output belongs to
    std::u16string outputUnits_;
    bool isConverted_ = false, isConverting_ = false;
    std::vector<engine::StoredListener> storedListeners_;  // "m_OnHrefClick" of the content
};
