#pragma once
// Sizes that follow from content. A LayoutElement source says how large its object wants to be; a
// LayoutController places its children by that. Whatever changes a wish marks its rectangle; once a frame,
// before meshes are built, each marked tree is measured from the leaves up and then placed from the top down,
// first widths, then heights. Objects that are inactive or waiting for destruction take no part.

#include "engine/scene/component.h"
#include "engine/text/text_anchor.h"
#include "engine/ui/rect_transform.h"

namespace engine {

class LayoutSource {
  public:
    virtual ~LayoutSource() = default;
    virtual void MeasureLayout(int axis) {}  // before the sizes below are read; children have been measured
    // Below 0: no opinion. The source with the highest priority counts, among equals the largest wish.
    virtual float MinSize(int axis) const { return -1; }
    virtual float PreferredSize(int axis) const { return -1; }
    virtual float FlexibleSize(int axis) const { return -1; }
    virtual int LayoutPriority() const { return 0; }
};

class LayoutController {
  public:
    virtual ~LayoutController() = default;
    virtual void PlaceLayout(int axis) = 0;
};

enum class LayoutWish : uint8_t { Min, Preferred, Flexible };
float LayoutSizeOf(const SceneObject& object, int axis, LayoutWish wish);  // 0 without an opinion

void MarkForLayout(RectTransform& rect);
void RebuildLayoutNow(RectTransform& rect);  // for code that reads sizes in the same frame
void RebuildLayouts();                       // everything marked; called by the UI system

// Sizes given by hand. Fields below 0 leave the matter to the other components.
class LayoutElement : public Component, public LayoutSource {
    TARN_TYPE(LayoutElement, Component, "LayoutElement")
  public:
    using NeededTransform = RectTransform;
    static void Describe(TypeBuilder<LayoutElement>& type);

    bool IgnoresLayout() const { return ignoreLayout_; }
    void SetIgnoreLayout(bool ignore);
    void SetMin(int axis, float size) { Set(min_[axis], size); }
    void SetPreferred(int axis, float size) { Set(preferred_[axis], size); }
    void SetFlexible(int axis, float size) { Set(flexible_[axis], size); }

    float MinSize(int axis) const override { return min_[axis]; }
    float PreferredSize(int axis) const override { return preferred_[axis]; }
    float FlexibleSize(int axis) const override { return flexible_[axis]; }
    int LayoutPriority() const override { return 1; }

    void Enabled() override { MarkForLayout(*RectOf(Owner())); }
    void Disabled() override { MarkForLayout(*RectOf(Owner())); }

  private:
    void Set(float& field, float size);

    Vec2 min_{-1, -1}, preferred_{-1, -1}, flexible_{-1, -1};
    bool ignoreLayout_ = false;
};

// Common to the groups below: padding, alignment, and which children take part.
class LayoutGroup : public Component, public LayoutSource, public LayoutController, public RectListener {
    TARN_TYPE(LayoutGroup, Component, "LayoutGroup")
  public:
    using NeededTransform = RectTransform;
    static void Describe(TypeBuilder<LayoutGroup>& type);

    const Vec4& Padding() const { return padding_; }  // left, right, top, bottom
    void SetPadding(const Vec4& padding);
    TextAnchor ChildAlignment() const { return childAlignment_; }
    void SetChildAlignment(TextAnchor alignment);

    float MinSize(int axis) const override { return min_[axis]; }
    float PreferredSize(int axis) const override { return preferred_[axis]; }
    float FlexibleSize(int axis) const override { return flexible_[axis]; }

    void Created() override { rect_ = RectOf(Owner()); }
    void Enabled() override;
    void Disabled() override;
    void RectChanged() override;

  protected:
    LayoutGroup() = default;
    const std::vector<RectTransform*>& FindChildren();
    void Changed();
    static void SizeChild(RectTransform& child, int axis, float inset, float size);
    float PaddingAlong(int axis) const {
        return axis == 0 ? padding_.x + padding_.y : padding_.z + padding_.w;
    }
    float PaddingBefore(int axis) const { return axis == 0 ? padding_.x : padding_.z; }

    RectTransform* rect_ = nullptr;
    std::vector<RectTransform*> placed_;
    Vec2 min_{0, 0}, preferred_{0, 0}, flexible_{0, 0};

  private:
    Vec4 padding_{0, 0, 0, 0};
    TextAnchor childAlignment_ = TextAnchor::UpperLeft;
    bool wasPlaced_ = false;
};

// One row or one column.
class LineLayoutGroup : public LayoutGroup {
    TARN_TYPE(LineLayoutGroup, LayoutGroup, "LineLayoutGroup")
  public:
    static void Describe(TypeBuilder<LineLayoutGroup>& type);

    float Spacing() const { return spacing_; }
    void SetSpacing(float spacing);
    // Whether children get their wished size, and whether room that is left is shared among them.
    bool controlChildWidth = true, controlChildHeight = true;
    bool forceExpandWidth = true, forceExpandHeight = true;

    void MeasureLayout(int axis) override;
    void PlaceLayout(int axis) override;

  protected:
    explicit LineLayoutGroup(int along) : along_(along) {}

  private:
    void PlaceAcross(int axis);
    void PlaceAlong(int axis);
    bool Controls(int axis) const { return axis == 0 ? controlChildWidth : controlChildHeight; }
    bool Expands(int axis) const { return axis == 0 ? forceExpandWidth : forceExpandHeight; }

    int along_;
    float spacing_ = 0;
};

class HorizontalLayoutGroup : public LineLayoutGroup {
    TARN_TYPE(HorizontalLayoutGroup, LineLayoutGroup, "HorizontalLayoutGroup")
  public:
    HorizontalLayoutGroup() : LineLayoutGroup(0) {}
};

class VerticalLayoutGroup : public LineLayoutGroup {
    TARN_TYPE(VerticalLayoutGroup, LineLayoutGroup, "VerticalLayoutGroup")
  public:
    VerticalLayoutGroup() : LineLayoutGroup(1) {}
};

// Rows of equal cells, filled from the upper left.
class GridLayoutGroup : public LayoutGroup {
    TARN_TYPE(GridLayoutGroup, LayoutGroup, "GridLayoutGroup")
  public:
    static void Describe(TypeBuilder<GridLayoutGroup>& type);

    void SetCellSize(const Vec2& size);
    void SetSpacing(const Vec2& spacing);
    void SetColumns(int columns);  // 0: as many as fit
    const Vec2& Spacing() const { return spacing_; }

    void MeasureLayout(int axis) override;
    void PlaceLayout(int axis) override;

  private:
    int ColumnsFor(float width) const;

    Vec2 cellSize_{100, 100}, spacing_{0, 0};
    int columns_ = 0;
};

// Gives its own object the size that its content wishes.
class ContentSizeFitter : public Component, public LayoutController, public RectListener {
    TARN_TYPE(ContentSizeFitter, Component, "ContentSizeFitter")
  public:
    using NeededTransform = RectTransform;
    static void Describe(TypeBuilder<ContentSizeFitter>& type);

    bool fitWidth = false, fitHeight = false;
    void PlaceLayout(int axis) override;
    void Enabled() override;
    void Disabled() override;
    void RectChanged() override;
};

}  // namespace engine
