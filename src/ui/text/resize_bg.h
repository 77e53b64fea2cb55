#pragma once
// A background that stays as much larger than its content, usually a text, as it was laid out. It follows by itself or,
// when `manual`, only on request.

#include "engine/ui/text.h"

class ResizeBg : public engine::Component {
    TARN_TYPE(ResizeBg, engine::Component, "ResizeBg")
  public:
    static void Describe(engine::TypeBuilder<ResizeBg>& type);

    engine::Ref<engine::RectTransform> bg, layout;
    bool manual = false;
    float overSizeHeight = 0, overSizeWidth = 0;            // what the background has more
    float defaultLayoutHeight = 0, defaultLayoutWidth = 0;  // the content's, as the template has it

    engine::Vec2 LayoutSize() const { return layout ? layout->Size() : engine::Vec2(0); }
    engine::Vec2 LastLayoutSize();  // the present one before the first resize
    void SetLastLayoutSize(const engine::Vec2& size) { lastLayoutSize = size; }
    float DefaultHeight() const { return defaultLayoutHeight + overSizeHeight; }
    float DefaultWidth() const { return defaultLayoutWidth + overSizeWidth; }

    void SetText(const std::string& str);
    void ManualResize(float height);

    void Update() override;

  private:
    engine::Vec2 lastLayoutSize{0, 0};
};
