#pragma once
// Pictures in other shapes: a background for screens of any size, and a disc.

#include "engine/ui/image.h"

// Shows its texture in the design's size in the middle and stretches the outermost pixels over the room around.
class RawAdaptiveBgImage : public engine::RawImage {
    TARN_TYPE(RawAdaptiveBgImage, engine::RawImage, "RawAdaptiveBgImage")
  public:
    static void Describe(engine::TypeBuilder<RawAdaptiveBgImage>& type);
    float thickness = 1;  // pixels that are stretched
    float fixWidth = 1280, fixHeight = 720;
    void FillMesh(engine::UiMesh& mesh) override;
};

// Draws the image on its object as a disc, or as a part of one, anticlockwise from the right.
class CircleImageEffect : public engine::Component, public engine::MeshModifier {
    TARN_TYPE(CircleImageEffect, engine::Component, "CircleImageEffect")
  public:
    static void Describe(engine::TypeBuilder<CircleImageEffect>& type);
    float fillperent = 0;  // 0 to 1
    bool fill = true;
    float thickness = 0;    // kept for stored windows
    int32_t segements = 0;  // of a whole circle
    engine::Ref<engine::Image> image;
    void ModifyMesh(engine::UiMesh& mesh) override;
};
