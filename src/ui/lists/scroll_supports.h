#pragma once
// Small helpers beside a scroll view: arrows, buttons and bars that follow where it stands, and one that lines an item up.

#include "engine/ui/image.h"
#include "engine/ui/scroll_rect.h"

// Lets a view scroll only while its content is larger, and shows arrows, buttons and bars for the ways that are left. It
// stands on the content.
class ScrollContentSupport : public engine::Component, public engine::RectListener {
    TARN_TYPE(ScrollContentSupport, engine::Component, "ScrollContentSupport")
  public:
    static void Describe(engine::TypeBuilder<ScrollContentSupport>& type);
    TARN_CLASS_ENUM(ScrollType, int32_t, Vertical, Horizontal, Both)

    engine::Ref<engine::ScrollRect> myScroll;
    engine::Ref<engine::Image> DownArrow, UpArrow, LeftArrow, RightArrow;
    engine::Ref<engine::Button> DownBtn, UpBtn, LeftBtn, RightBtn;
    engine::Ref<engine::RectTransform> VerticalScrollBar, HorizontalScrollBar;
    ScrollType type = ScrollType::Vertical;

    void CheckCanScroll();

    void Started() override;
    void Enabled() override { CheckCanScroll(); }
    void RectChanged() override;

  private:
    struct Side {
        engine::Ref<engine::Image> arrow;
        engine::Ref<engine::Button> button;
        bool isOpen;
    };
    std::array<Side, 2> SidesOf(int axis, float position) const;
    void CheckAxis(int axis);
    void PositionChanged(const engine::Vec2& position);
    engine::Routine EnableLater(engine::Ref<engine::SceneObject> object, bool open);
    engine::Routine EnableButtonLater(engine::Ref<engine::Button> button, bool open);

    engine::Ref<engine::RectTransform> content;
};

// Dims the arrows at the ends of a scroll bar's way.
class ScrollRectSupport : public engine::Component {
    TARN_TYPE(ScrollRectSupport, engine::Component, "ScrollRectSupport")
  public:
    static void Describe(engine::TypeBuilder<ScrollRectSupport>& type);
    engine::Ref<engine::Scrollbar> bar;
    engine::Ref<engine::Image> leftImg, rightImg;
    float offset = 0.1f;  // share of the way that counts as its end
    float disableAlpha = 0.39215687f;

    void ResetImg(float value);
    bool CheckSize() const;  // whether the content is larger than the view

    void Started() override;
    void Update() override;

  private:
    engine::Ref<engine::ScrollRect> scrollRect;
    engine::Ref<engine::RectTransform> rectTrans;
    float lastSize = 0;
    bool isHorizontal_ = false;
};

// A button that can be pressed while the view still scrolls towards its side.
class ScrollRectChangeValueForBtn : public engine::Component {
    TARN_TYPE(ScrollRectChangeValueForBtn, engine::Component, "ScrollRectChangeValueForBtn")
  public:
    static void Describe(engine::TypeBuilder<ScrollRectChangeValueForBtn>& type);
    TARN_CLASS_ENUM(Direction, int32_t, left, right)

    Direction direction = Direction::left;
    engine::Ref<engine::ScrollRect> scrollRect;
    float fixedOffset = 0.05f;

    bool ShowNormal() const { return showNormal; }
    void SetShowNormal(bool show);

    void Started() override;
    void Update() override;

  private:
    void PositionChanged(const engine::Vec2& position);

    float lastRoom_ = 0;  // by which the content is longer than the view
    engine::Ref<engine::Button> btn;
    engine::Ref<engine::RectTransform> viewportRectTransform, contentRectTransform;
    bool showNormal = false;
};

// Moves the content so that an item lines up with the view.
class ScrollRectRollSupport : public engine::Component {
    TARN_TYPE(ScrollRectRollSupport, engine::Component, "ScrollRectRollSupport")
  public:
    static void Describe(engine::TypeBuilder<ScrollRectRollSupport>& type);
    TARN_CLASS_ENUM(ScrollType, int32_t, Horizontal, Vectial)

    engine::Ref<engine::ScrollRect> scrollRect;
    ScrollType scrollType = ScrollType::Vectial;  // which moves it sideways, and Horizontal up or down

    void CenterOnItem(engine::RectTransform* item);
    void Started() override;
};
