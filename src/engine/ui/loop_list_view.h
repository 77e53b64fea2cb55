#pragma once
// A list that takes its items from a provider as they come into view and gives them back when they leave. It
// has a number of items, or goes on for ever both ways (count -1), until the provider has none to give; such
// a list has items of one size. With `snaps`, the item nearest to the middle of the view comes to rest there.
//
// It stands on the object of a ScrollRect and runs downwards if that scrolls vertically, else to the right.

#include <limits>
#include <optional>
#include <string>
#include <vector>

#include "engine/ui/row_spans.h"
#include "engine/ui/scroll_rect.h"

namespace engine {

class LoopListItem : public Component {
    TARN_TYPE(LoopListItem, Component, "LoopListItem")
  public:
    using NeededTransform = RectTransform;
    int Index() const { return index_; }
    float SnapDistance() const { return snapDistance_; }  // from the middle of the view to that of the item
    const std::string& TemplateName() const { return templateName_; }

    bool isInitialized = false;  // these three are the provider's
    int userData1 = 0, userData2 = 0;

  private:
    friend class LoopListView;

    int index_ = 0;
    float snapDistance_ = 0;
    std::string templateName_;
};

class LoopListView : public Component {
    TARN_TYPE(LoopListView, Component, "LoopListView")
  public:
    static void Describe(TypeBuilder<LoopListView>& type);
    static constexpr bool lateUpdateLast = true;  // after the scroll view has moved its content

    using Provider = Callback<LoopListItem*(LoopListView&, int)>;

    struct ItemTemplate {
        static void Describe(TypeBuilder<ItemTemplate>& type);
        Ref<SceneObject> item;  // an inactive object; its name is the template's
        float padding = 0;      // room after each item
    };
    std::vector<ItemTemplate> templates;
    bool snaps = false;

    // Before the list is active for the first time, this, the count and the item to begin with are kept for then.
    void Init(int count, Provider provider);
    // While the provider is being asked, this and refreshing wait for the next frame.
    void SetItemCount(int count, bool resetPosition = true);
    int ItemCount() const { return count_; }
    LoopListItem* NewItem(std::string_view templateName);  // for the provider; null for an unknown name
    void RefreshAllShownItems();

    int ShownItemCount() const { return static_cast<int>(shown_.size()); }
    LoopListItem* ShownItem(int position) const;  // from the first in view
    LoopListItem* ShownItemOf(int index) const;

    void MoveToItem(int index, float offset = 0);  // to the begin of the view, or to the middle when it snaps
    void SetSnapTarget(int index) { target_ = index; }
    void FinishSnapAtOnce();
    void UpdateSnapData();
    Event<LoopListView&, LoopListItem&> onSnapNearestChanged, onSnapFinished, onItemRecycled;

    void Created() override;
    void LateUpdate() override;

  private:
    bool IsUsable() const { return scroll_ && scroll_->content; }  // not once a call-back has ended it
    float Offset() const { return scroll_->ContentOffset(axis_); }
    void SetOffset(float offset) { scroll_->SetContentOffset(axis_, offset); }
    float OffsetOf(int index) const;
    int LastInView() const { return ItemAt(Offset() + ViewSize() - 0.01f); }  // one that only touches isn't
    float ViewSize() const { return scroll_->View()->Size()[axis_]; }
    float BeginOf(int index) const;
    float SizeOf(int index) const;
    int ItemAt(float distance) const;
    void ShowItems();
    bool Add(int index);
    void Place(LoopListItem& item);
    void Recycle(LoopListItem* item);
    void RecycleAll();
    void Snap();
    void FinishSnap(int index);
    const ItemTemplate* TemplateOf(std::string_view name) const;

    Ref<ScrollRect> scroll_;
    Provider provider_;
    int axis_ = 1;
    int count_ = 0;
    RowSpans items_;   // of a list with an end
    float pitch_ = 0;  // of one without
    int lowEnd_ = std::numeric_limits<int>::min(), highEnd_ = std::numeric_limits<int>::max();
    std::vector<Ref<LoopListItem>> shown_, free_;
    std::optional<int> nearest_, target_;
    bool hasSnapped_ = false;
    bool isShowing_ = false;  // the provider or a listener is being called
    struct Later {
        int count;
        bool resetPosition;
    };
    std::optional<Later> later_;
    int beginItem_ = 0;
    float beginOffset_ = 0;
    std::string missing_;  // the template that was told of last; the provider goes on asking
};

// A tree whose items unfold into children, as lines of a list: item, its children if it is expanded, next
// item.
class TreeItemCounts {
  public:
    struct Line {
        int item;
        int child;  // -1: the item itself
        bool isExpanded;
    };

    void Clear();
    void Add(int childCount, bool expanded);
    void SetChildCount(int item, int childCount);
    void SetExpanded(int item, bool expanded);
    void Toggle(int item);
    void SetAllExpanded(bool expanded);
    int ItemCount() const { return static_cast<int>(items_.size()); }
    int LineCount() const { return static_cast<int>(std::min<int64_t>(lineCount_, INT32_MAX)); }
    std::optional<Line> FindLine(int line) const;

  private:
    struct Item {
        int childCount = 0;
        bool isExpanded = false;
        int64_t Lines() const { return 1 + int64_t{isExpanded ? childCount : 0}; }
    };
    void Set(int item, const Item& changed);
    Item Get(int item) const {
        return item >= 0 && item < ItemCount() ? items_[static_cast<size_t>(item)] : Item{};
    }
    std::vector<Item> items_;
    int64_t lineCount_ = 0;
    // The line after each item and its children, as far as somebody has asked.
    mutable std::vector<int64_t> ends_;
};

}  // namespace engine
