#pragma once

#include "engine/ui/image.h"
#include "engine/ui/text.h"

// A bar of two layers, with a marker that turns backwards as it fills, once round from empty to full.
class ProGressBar : public engine::Component {
    TARN_TYPE(ProGressBar, engine::Component, "ProGressBar")
  public:
    static void Describe(engine::TypeBuilder<ProGressBar>& type);

    engine::Ref<engine::Image> bar1, bar2;  // layer 0, and all others
    engine::Ref<engine::RectTransform> header;
    engine::Ref<engine::Text> text;

    void ProgressMoto(float value, float dt, int layer);  // a share, within that many seconds
    void ProgressSetTo(float value, int layer);
    void SetProgressText(const std::string& str);
    void Update() override;

  private:
    engine::Image* Bar(int layer) const { return (layer == 0 ? bar1 : bar2).Get(); }

    float rotateHeaderStartTime = 0, rotateHeaderDt = 0;
    float rotateHeaderDz = 0;  // degrees a second
};
