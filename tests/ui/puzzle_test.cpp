/*
 * Plays a puzzle of three pieces, dragging them from a lower row to slots in an upper one. A piece
 * is tied to its slot by Index, which follows the order in which slots are added. The scripts'
 * callback logs the window's name, so the log shows when the puzzle counts as whole.
 */
#include "pointer_stage.h"
#include "ui/puzzle/puzzle_game_ctrl.h"

namespace {

class PuzzleTest : public PointerStage {
  protected:
    PuzzleTest() {
        for (int i = 0; i < 3; ++i) {
            // Slots and pieces stand in columns at -200, 0 and 200.
            const float x = 200.0f * static_cast<float>(i - 1);
            puzzle->slots.emplace_back(engine::RectOf(Box(board, "slot", {x, 100}, {150, 150})));
            pieces[i] = Box(board, "piece", {x, -200}, {100, 100});
            auto* piece = pieces[i]->AddComponent<PuzzleSegment>();
            piece->puzzleGameCtrl = puzzle;
            piece->Index = i;
        }
        GiveScripts("puzzle", puzzle);
        Run("puzzle:InitLua({name = 'whole '}, function(window) log = log .. window.name end)");
        Step();
    }
    Vec2 PlaceOf(int piece) const { return engine::RectOf(pieces[piece])->AnchoredPosition(); }

    // The board must be declared before the puzzle, which is added to it.
    engine::SceneObject* board = Box("board", {0, 0}, {1000, 600});
    PuzzleGameCtrl* puzzle = board->AddComponent<PuzzleGameCtrl>();
    engine::SceneObject* pieces[3];
};

TEST_F(PuzzleTest, APieceStaysOnlyInItsOwnPlaceAndTheWholeIsToldOnce) {
    Drag({-200, -200}, {30, 90});
    EXPECT_LT(engine::Length(PlaceOf(0) - Vec2(30, 90)), 0.01f) << "that is another one's place";
    // This is 40 off the slot's middle both ways, near enough for the piece to snap to it.
    Drag({30, 90}, {-240, 60});
    EXPECT_EQ(PlaceOf(0), Vec2(-200, 100));
    Drag({-200, 100}, {0, -100});
    EXPECT_EQ(PlaceOf(0), Vec2(-200, 100)) << "it lies there for good";
    Drag({0, -200}, {0, 100});
    EXPECT_EQ(Log(), "");
    Drag({200, -200}, {200, 100});
    EXPECT_EQ(Log(), "whole ");
    // Touching a piece that already lies in place must not report the whole again.
    Tap({200, 100});
    EXPECT_EQ(Log(), "");
}

TEST_F(PuzzleTest, APieceFollowsTheThumbThatHasIt) {
    Thumb(1, Kind::TouchBegan, {0, 250});  // rests beside
    Thumb(2, Kind::TouchBegan, {-200, -200});
    Thumb(2, Kind::TouchMoved, {-100, 0});
    EXPECT_LT(engine::Length(PlaceOf(0) - Vec2(-100, 0)), 0.01f);
    Thumb(3, Kind::TouchBegan, {0, -200});  // on another piece
    EXPECT_EQ(PlaceOf(1), Vec2(0, -200));
    Thumb(3, Kind::TouchEnded, {0, -200});
    Thumb(2, Kind::TouchMoved, {-200, 60});
    Thumb(2, Kind::TouchEnded, {-200, 60});
    EXPECT_EQ(PlaceOf(0), Vec2(-200, 100));
    Thumb(3, Kind::TouchBegan, {0, -200});
    // Once the second finger has let go, the third can move its piece; dropped 30 below the
    // middle, it snaps in.
    Thumb(3, Kind::TouchMoved, {0, 70});
    Thumb(3, Kind::TouchEnded, {0, 70});
    EXPECT_EQ(PlaceOf(1), Vec2(0, 100));
}

}  // namespace
