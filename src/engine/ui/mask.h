#pragma once
// Masks cut off what is below their object. RectMask cuts at its rectangle, which costs nothing but a
// comparison; Mask cuts at the shape of the graphic on its object.

#include "engine/scene/component.h"
#include "engine/ui/rect_transform.h"

namespace engine {

class RectMask : public Component {
    TARN_TYPE(RectMask, Component, "RectMask")
  public:
    using NeededTransform = RectTransform;
    void Enabled() override;
    void Disabled() override;
};

class Mask : public Component {
    TARN_TYPE(Mask, Component, "Mask")
  public:
    using NeededTransform = RectTransform;
    static void Describe(TypeBuilder<Mask>& type);

    bool ShowsGraphic() const { return showMaskGraphic_; }

    void Enabled() override;
    void Disabled() override;

  private:
    bool showMaskGraphic_ = true;
};

}  // namespace engine
