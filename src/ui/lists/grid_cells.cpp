/*
 * Converts between an item's number, its row and column, and its place in the content, and picks
 * the number an item takes next as the grid scrolls. Numbers run along a line first and then on to
 * the next line, where a line is a row or, if the grid is horizontal, a column. Nothing is stored
 * here: results follow from the fields and the arguments.
 */
#include "ui/lists/grid_cells.h"

#include <cmath>

#include "engine/scene/scene_object.h"

using engine::Vec2;

// Rounds up without count + across, which could overflow: 7 items, 3 across, give 2 full lines and
// 1 begun.
int GridCells::LinesFor(int count) const {
    const int across = std::max(constraints, 1);
    return std::max(count, 0) / across + (count > 0 && count % across != 0 ? 1 : 0);
}

int GridCells::LinesInView(float viewSize) const {
    constexpr float most = 1000;  // of a view that is far larger than its items
    return static_cast<int>(std::min(std::ceil(viewSize / std::max(Pitch(), 1.0f)), most)) + 1;
}

// With items of 50 and gaps of 2, the first middle is at (27, -27) and the next column's at x =
// 79.
Vec2 GridCells::PlaceOf(int row, int column) const {
    const Vec2 step = size + spacing, first = size / 2.0f + spacing;
    return {first.x + static_cast<float>(column - 1) * step.x,
            -first.y - static_cast<float>(row - 1) * step.y};
}

Vec2 GridCells::PlaceOf(int number) const {
    const int across = std::max(constraints, 1), line = (number - 1) / across + 1,
              at = (number - 1) % across + 1;
    return isHorizontal ? PlaceOf(at, line) : PlaceOf(line, at);
}

int GridCells::NumberAt(int row, int column) const {
    // In 64 bits, because a far place times the items a line may exceed an int before it is
    // clamped.
    const int64_t line = isHorizontal ? column : row, at = isHorizontal ? row : column;
    return static_cast<int>(std::clamp<int64_t>(at + constraints * (line - 1), INT32_MIN, INT32_MAX));
}

void GridCells::Put(engine::RectTransform& item, engine::SceneObject* content, int number) const {
    constexpr int uiLayer = 5;
    engine::SceneObject* object = item.Owner();
    object->SetParent(content, false);
    object->SetLayer(uiLayer);
    item.SetAnchors({0, 1}, {0, 1});
    item.SetPivot({0.5f, 0.5f});
    item.SetLocalScale(engine::one3);
    item.SetAnchoredPosition3D(engine::Vec3(PlaceOf(number), 0));
    object->SetActive(true);
}

void GridCells::Pin(engine::ScrollRect& scroll) const {
    if (!scroll.content) return;
    engine::RectTransform& content = *scroll.content;
    Vec2 least = content.AnchorMin(), greatest = content.AnchorMax();
    least[1 - Axis()] = 0;
    greatest[1 - Axis()] = 1;
    content.SetAnchors(least, greatest);
    scroll.StopMovement();
    scroll.PinContent(Axis());
}

int GridCells::NextNumber(int number, int lines, int count, const engine::ScrollRect& scroll) const {
    const int block = std::max(constraints * lines, 1), line = (number - 1) / std::max(constraints, 1);
    const auto first =
        static_cast<int>(std::max(0.0f, (scroll.ContentOffset(Axis()) + 0.01f) / std::max(Pitch(), 1.0f)));
    int next = number;
    if (line < first) {
        const int wanted = (first - line + lines - 1) / lines;
        next += block * std::min(wanted, (count - number) / block);
    } else if (line >= first + lines) {
        next -= block * std::min((line - first) / lines, (number - 1) / block);
    }
    return next >= 1 && next <= count ? next : number;
}
