#pragma once
// Where the items of an endless grid stand in its content: in rows that grow downwards, or in columns that grow to the
// right. Rows, columns and the items' numbers count from 1; places are those of an item's middle from the content's upper
// left corner.

#include "engine/ui/scroll_rect.h"

struct GridCells {
    engine::Vec2 size{50, 50}, spacing{2, 2};
    int constraints = 1;  // items across the direction in which it scrolls
    bool isHorizontal = false;

    int Axis() const { return isHorizontal ? 0 : 1; }
    float Pitch() const { return size[Axis()] + spacing[Axis()]; }  // of a line
    int LinesFor(int count) const;
    int LinesInView(float viewSize) const;  // with one to spare

    engine::Vec2 PlaceOf(int row, int column) const;
    engine::Vec2 PlaceOf(int number) const;
    int NumberAt(int row, int column) const;

    // Puts the item into the content at its place.
    void Put(engine::RectTransform& item, engine::SceneObject* content, int number) const;
    // Pins the content to the begin of the view, stretched across it.
    void Pin(engine::ScrollRect& scroll) const;

    // For a block of `lines` lines whose items go round: the number that an item takes next, in steps of a whole block,
    // so that the block covers the view. Its own one when it may stay, or when there is no entry for it.
    int NextNumber(int number, int lines, int count, const engine::ScrollRect& scroll) const;
};
