#pragma once
// Puts together what a canvas draws from the meshes of its graphics: places them in the space of the canvas,
// applies groups and masks, and joins everything that one draw call can cover without changing the order.

#include "engine/ui/canvas.h"

namespace engine {

class CanvasContentBuilder {
  public:
    explicit CanvasContentBuilder(Canvas& canvas);
    void Build();

  private:
    struct Clip {
        Rect rect;
        bool isSet = false;
    };

    struct Stacks {
        std::vector<Canvas*> canvases;
        std::vector<float> alphas;
        std::vector<Clip> clips;
    };
    static Stacks& EmptyStacks();

    void Draw(Graphic& graphic, UiBatch::Stencil stencil);
    void BeginClip(const Component& mask);
    bool IsInSight(const Graphic& graphic) const;  // as the canvas says, for many
    Matrix PlaceOf(const Graphic& graphic) const;
    void Append(const Graphic& graphic, const Matrix& toCanvas, float texture);
    UiBatch& BatchFor(const Graphic& graphic, const std::shared_ptr<Texture>& texture, bool clipped,
                      UiBatch::Stencil stencil, float& slot);

    Canvas& canvas_;
    Canvas::Content& content_;
    Matrix toCanvas_;
    Matrix toPixels_;  // of the screen, for canvases that lie on it
    bool isOnScreen_;
    float outOfSight_;                // pixels
    std::vector<Canvas*>& canvases_;  // from the drawn one to the innermost
    std::vector<float>& alphas_;
    std::vector<Clip>& clips_;
    uint8_t maskDepth_ = 0;
};

}  // namespace engine
