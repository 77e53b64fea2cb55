#pragma once
// For scripts: a rectangle's left edge, and the device's clipboard.

#include <string>

#include "engine/ui/rect_transform.h"

class UIRectTransform : public engine::Component {
    TARN_TYPE(UIRectTransform, engine::Component, "UIRectTransform")
  public:
    static void Describe(engine::TypeBuilder<UIRectTransform>& type);
    engine::Ref<engine::RectTransform> rect;
    int GetRectX() const { return rect ? static_cast<int>(rect->LocalRect().x) : 0; }  // from its pivot
};

struct UIUtilClipboard {
    static void To(const std::string& text);
};
