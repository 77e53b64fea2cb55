#pragma once
// Small parts of window layouts.

#include "engine/ui/layout.h"

// One sheet of a book whose pages turn.
class Paper : public engine::Component {
    TARN_TYPE(Paper, engine::Component, "Paper")
  public:
    static void Describe(engine::TypeBuilder<Paper>& type);
    engine::Ref<engine::SceneObject> Front, Back;
};

// Makes the rectangle of a list as long as its cells.
class ResizeSupport : public engine::Component {
    TARN_TYPE(ResizeSupport, engine::Component, "ResizeSupport")
  public:
    static void Describe(engine::TypeBuilder<ResizeSupport>& type);
    TARN_CLASS_ENUM(LayoutType, int32_t, vert, hori)

    LayoutType layoutType = LayoutType::vert;
    engine::Ref<engine::LayoutGroup> layoutGroup;
    engine::Ref<engine::RectTransform> tableView, cell;
    void SetResize(int32_t count);
};

struct LayoutHelper {
    static void SetSize(const engine::Transform& ui, float value);  // the least width of its layout element
};
