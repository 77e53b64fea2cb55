#pragma once
// A strip or wheel whose items snap to the middle, for picking one of a few entries; it can go round without an end. The
// window's script table fills the items ("UpdateCell") and hears what is in the middle ("UpdateSelectedIndex") and when
// it has come to rest ("OnListSnapFinished"). Scripts count entries from 1. Items can shrink, fade, tilt and sink along an
// arc the farther they are from the middle.

#include "engine/script/handles.h"
#include "engine/ui/loop_list_view.h"

class CSLoopListViewCell : public engine::Component {
    TARN_TYPE(CSLoopListViewCell, engine::Component, "CSLoopListViewCell")
  public:
    static void Describe(engine::TypeBuilder<CSLoopListViewCell>& type);
    engine::Ref<engine::SceneObject> mScalCurent;  // the part that the effects change; it has a canvas group
    bool isOpenTween = false;                      // it is growing

    int Index() const { return index; }  // in the list; may be below 0
    void SetValue(int value) { index = value; }
    void DoScaleTween();

  private:
    int32_t index = 0;
};

class CSLoopListViewController : public engine::Component {
    TARN_TYPE(CSLoopListViewController, engine::Component, "CSLoopListViewController")
  public:
    static void Describe(engine::TypeBuilder<CSLoopListViewController>& type);
    static constexpr bool lateUpdateLast = true;  // after everybody else has moved something

    engine::Ref<engine::LoopListView> m_ListView;
    engine::Ref<CSLoopListViewCell> listCell;  // the item's template
    bool IsLoop = false;
    bool NeedTweenScal = false;        // whether there are effects at all
    bool NeedTweenQuaternion = false;  // the wheel: tilt and arc
    float TweenScalNum = 0.4f;         // the smallest scale and alpha
    float CenterDistance = 700;        // where an item is that small

    void SetLuaController(const engine::script::Table& control) { luaController = control; }
    void SetMaxLoopCount(int count);  // the number of entries
    void InitListView();              // after those two
    void MoveListToTargetItem(int itemValue);
    void SmoothMoveToTarget(int itemValue);

    void LateUpdate() override;

    // Entries repeat in order in both directions.
    static int DataIndex(int index, int count);
    static engine::Vec3 GetPosi(float degrees);  // the point of the arc

  private:
    engine::LoopListItem* OnGetItemByIndex(engine::LoopListView& list, int index);
    void OnSnapNearestChanged(engine::LoopListView& list, engine::LoopListItem& item);
    void OnSnapFinished(engine::LoopListView& list, engine::LoopListItem& item);
    void OnItemRecycled(engine::LoopListView& list, engine::LoopListItem& item);
    bool ShowOnWheel(CSLoopListViewCell& cell, float share, float size);  // false: no further item this frame
    template <class... Args>
    void Tell(std::string_view function, const Args&... args);

    engine::script::Table luaController;
    int32_t maxLoopCount = 0;
    bool isOnSnapItemFinished = true;
};
