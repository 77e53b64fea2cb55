#pragma once
// Keeps a window clear of the notch: narrows its rectangle on both sides by the share of the screen that the
// device reports. Every window that the module opens has one.

#include "engine/ui/rect_transform.h"

class UIUtilSafeAreaAdapter : public engine::Component {
    TARN_TYPE(UIUtilSafeAreaAdapter, engine::Component, "UIUtilSafeAreaAdapter")
  public:
    using NeededTransform = engine::RectTransform;
    static void Describe(engine::TypeBuilder<UIUtilSafeAreaAdapter>& type);

    engine::Rect _lastSafeArea;
    bool NeedAdjust = true;
    bool NeedReset = false;  // when it wakes
    float StandardWidth = 1280, StandardHeight = 720;
    engine::Ref<engine::RectTransform> CurrentSreenTrans;

    void SetSafeArea();
    float GetSafeArea() const;
    void SetScreen(float offsetRate);
    void ForceReset();
    bool CheckNeedToForceSetScale(float offsetX) const;
    void ForceSetScale(float offsetX);

    void Created() override;

  private:
    engine::RectTransform* TakeRect();
};
