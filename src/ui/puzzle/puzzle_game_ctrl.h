#pragma once
// A picture in three pieces: the player drags each onto its place, where it stays. The window's script hears when the
// picture is whole.

#include <array>

#include "engine/script/handles.h"
#include "engine/ui/event_system.h"
#include "engine/ui/rect_transform.h"

class PuzzleSegment;

class PuzzleGameCtrl : public engine::Component {
    TARN_TYPE(PuzzleGameCtrl, engine::Component, "PuzzleGameCtrl")
  public:
    static void Describe(engine::TypeBuilder<PuzzleGameCtrl>& type);
    std::vector<engine::Ref<engine::RectTransform>> slots;  // by the index of the piece that belongs there

    void InitLua(engine::script::Table table, engine::script::Function function);
    bool IsPickedSegment() const { return isPickedSegment; }  // a piece is being dragged
    void SetIsPickedSegment(bool value) { isPickedSegment = value; }
    PuzzleSegment* PickedSegment() const { return pickedSegment.Get(); }
    void SetPickedSegment(PuzzleSegment* segment) { pickedSegment = segment; }
    void Pick(PuzzleSegment& segment, int pointer);  // it follows that finger
    bool IsHeldByAnother(int pointer) const;         // another finger drags a piece
    void JudgeSegmetPos(engine::Vec2 screenPosition);
    bool PuzzleComplete() const;
    void Update() override;

  private:
    std::optional<engine::Vec2> LocalPoint(engine::Vec2 screenPosition) const;

    std::array<int, 3> semgetstack{-1, -1, -1};  // the piece in each place
    bool isPickedSegment = false;
    engine::Ref<PuzzleSegment> pickedSegment;
    int pointer_ = 0;  // as events number it
    engine::script::Table luactrl;
    engine::script::Function luafunc;
};

class PuzzleSegment : public engine::Component, public engine::UiEventHandler {
    TARN_TYPE(PuzzleSegment, engine::Component, "PuzzleSegment")
  public:
    PuzzleSegment() : UiEventHandler({engine::UiEventKind::PointerDown, engine::UiEventKind::PointerUp}) {}
    static void Describe(engine::TypeBuilder<PuzzleSegment>& type);
    engine::Ref<PuzzleGameCtrl> puzzleGameCtrl;
    int Index = 0;

    void SetSegnebt(int index) { Index = index; }
    void SetLocalPosition(float x, float y);
    void DisEndable();  // it lies in its place
    void playAni();     // the pulse of a piece that is picked up
    void HandleEvent(engine::UiEventKind kind, engine::UiEvent& event) override;

  private:
    bool enablePick = true;
};
