/*
 * Builds the meshes of sprites and plain textures. The setters compare, store and mark; FillMesh
 * then picks a builder by kind, falling back to a single quad. Positions come from the rectangle
 * and texture coordinates from the sprite, both cut by the same shares, so that a partial fill
 * uncovers the picture instead of squeezing it. UnitsPerPixel links sprite pixels to canvas units,
 * and DrawnRect serves both drawing and the hit test.
 */
#include "engine/ui/image.h"

#include <algorithm>
#include <cmath>

#include "engine/gfx/texture.h"
#include "engine/ui/canvas.h"
#include "engine/ui/screen_points.h"

namespace engine {

namespace {

constexpr float referencePixelsPerUnit = 100;
constexpr float mostTiles = 4096;

// The share counts in parts of the whole: {0.25, 0, 0.75, 1} of {10, 0, 200, 50} is {60, 0, 150,
// 50}.
Rect PartOf(const Rect& whole, const Rect& share) {
    return {whole.x + whole.width * share.x, whole.y + whole.height * share.y, whole.width * share.width,
            whole.height * share.height};
}

struct Wedge {
    Vec2 center;
    float start;  // degrees, counter-clockwise from the right
    float span;   // of a full fill
};

// Where a radial fill turns and begins, in the unit square. The tables list the origins in order.
Wedge WedgeFor(Image::FillMethod method, int origin, bool clockwise) {
    // An origin out of range takes the nearest entry, so 7 counts as 3.
    const auto at = static_cast<size_t>(std::clamp(origin, 0, 3));
    if (method == Image::FillMethod::Radial90) {
        constexpr Vec2 corners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
        constexpr float low[] = {0, 270, 180, 90};
        // The table holds the low end of the quarter that lies inside the square. A clockwise fill
        // starts at the high end: from the bottom left it runs from 90 down to 0 degrees.
        return {corners[at], low[at] + (clockwise ? 90.0f : 0.0f), 90};
    }
    if (method == Image::FillMethod::Radial180) {
        constexpr Vec2 edges[] = {{0.5f, 0}, {0, 0.5f}, {0.5f, 1}, {1, 0.5f}};
        constexpr float low[] = {0, 270, 180, 90};
        return {edges[at], low[at] + (clockwise ? 180.0f : 0.0f), 180};
    }
    // A full turn begins at the same place in both directions; 270 points to the bottom.
    constexpr float starts[] = {270, 0, 90, 180};
    return {{0.5f, 0.5f}, starts[at], 360};
}

// From a point of the unit square along a direction to its edge.
Vec2 EdgeOfSquare(const Vec2& from, const Vec2& direction) {
    // More than the square's diagonal of about 1.41, so an edge decides the result. From the
    // middle towards {1, 0} the way is 0.5, which ends at {1, 0.5}.
    float distance = 2;
    for (int axis = 0; axis < 2; ++axis) {
        // A direction along this axis's edges doesn't meet them, and dividing by nearly nothing
        // would give a useless distance.
        if (std::fabs(direction[axis]) < 1e-6f) continue;
        const float to = ((direction[axis] > 0 ? 1.0f : 0.0f) - from[axis]) / direction[axis];
        distance = std::min(distance, std::max(to, 0.0f));
    }
    return from + direction * distance;
}

// Makes a fan of triangles around the wedge's centre. A clockwise Radial360 from the bottom at
// 0.25 sweeps 90 degrees from 270; the bottom left corner lies 45 degrees on, so the rim is bottom
// middle, corner, left middle, and two triangles result.
void AddWedge(UiMesh& mesh, const Rect& rect, const Rect& uv, Color32 color, const Wedge& wedge, float amount,
              bool clockwise) {
    const float swept = wedge.span * amount, sign = clockwise ? -1.0f : 1.0f;
    // The rim: both ends of the sweep and the corners in between, by their angle from the start.
    float angles[6];
    // Two ends and at most four corners fill the six places.
    int count = 0;
    angles[count++] = 0;
    for (const Vec2 corner : {Vec2(0, 0), Vec2(0, 1), Vec2(1, 1), Vec2(1, 0)}) {
        const Vec2 offset = corner - wedge.center;
        // A quarter fill turns about a corner, which has no direction from itself.
        if (offset == Vec2(0)) continue;
        const float angle = Repeat((std::atan2(offset.y, offset.x) * 180 / pi - wedge.start) * sign, 360);
        // A corner at either end of the sweep would repeat that end and add a triangle without
        // area.
        if (angle > 0.001f && angle < swept - 0.001f) angles[count++] = angle;
    }
    angles[count++] = swept;
    // The corners were met in the order of the list; the fan needs them in the order of the sweep.
    std::sort(angles, angles + count);
    const auto vertexAt = [&](const Vec2& share) {
        return UiVertex{{rect.x + rect.width * share.x, rect.y + rect.height * share.y, 0},
                        color,
                        {uv.x + uv.width * share.x, uv.y + uv.height * share.y}};
    };
    const int first = mesh.VertexCount();
    mesh.AddVertex(vertexAt(wedge.center));
    for (int i = 0; i < count; ++i) {
        const float angle = (wedge.start + angles[i] * sign) * pi / 180;
        mesh.AddVertex(vertexAt(EdgeOfSquare(wedge.center, {std::cos(angle), std::sin(angle)})));
        // Rim point i is vertex first + 1 + i, so this joins the centre, the previous rim point
        // and the present one.
        if (i > 0) mesh.AddTriangle(first, first + i, first + i + 1);
    }
}

}  // namespace

void Image::Describe(TypeBuilder<Image>& type) {
    type.Fields<&Image::sprite_>(fieldReadOnly)
        .Field("type", &Image::kind_, fieldReadOnly)
        .Fields<&Image::fillMethod_, &Image::fillOrigin_, &Image::fillAmount_, &Image::fillClockwise_,
                &Image::preserveAspect_, &Image::fillCenter_>(fieldReadOnly)
        .Fields<&Image::alphaHitThreshold>();
}

// For fields that change the mesh alone; an equal value costs no rebuild.
template <class T>
void Image::Set(T& field, const T& value) {
    if (field == value) return;
    field = value;
    MarkVerticesDirty();
}

void Image::SetSprite(std::shared_ptr<Sprite> sprite) {
    if (sprite_ == sprite) return;
    sprite_ = std::move(sprite);
    // The layout too, because the preferred size follows the sprite.
    MarkAllDirty();
}

// Null brings the ordinary sprite back.
void Image::SetOverrideSprite(std::shared_ptr<Sprite> sprite) {
    if (overrideSprite_ == sprite) return;
    overrideSprite_ = std::move(sprite);
    MarkAllDirty();
}

void Image::SetKind(Kind kind) {
    Set(kind_, kind);
}
void Image::SetPreserveAspect(bool preserve) {
    Set(preserveAspect_, preserve);
}
void Image::SetFillCenter(bool fill) {
    Set(fillCenter_, fill);
}
void Image::SetFillMethod(FillMethod method) {
    Set(fillMethod_, method);
}
void Image::SetFillOrigin(int origin) {
    Set(fillOrigin_, origin);
}
void Image::SetFillClockwise(bool clockwise) {
    Set(fillClockwise_, clockwise);
}
void Image::SetFillAmount(float amount) {
    Set(fillAmount_, Clamp01(amount));
}

// A sprite of 200 pixels per unit gives 0.5, so 64 of its pixels cover 32 units. Without a sprite
// or a usable density it is 1.
float Image::UnitsPerPixel() const {
    return Shown() && Shown()->pixelsPerUnit > 0 ? referencePixelsPerUnit / Shown()->pixelsPerUnit : 1;
}

void Image::SetNativeSize() {
    if (!Shown()) return;
    // With both anchors at one point the parent's size plays no part, and the size delta is the
    // size itself.
    Rectangle()->SetAnchors(Rectangle()->AnchorMin(), Rectangle()->AnchorMin());
    Rectangle()->SetSizeDelta(Shown()->Size() * UnitsPerPixel());
}

float Image::PreferredSize(int axis) const {
    if (!Shown()) return 0;
    // The middle can stretch or repeat, so only the borders ask for room. Elements axis and axis +
    // 2 are the two opposite sides: 10 on the left and 14 on the right make 24 at 100 pixels per
    // unit.
    if (kind_ == Kind::Sliced || kind_ == Kind::Tiled) {
        return (Shown()->border[axis] + Shown()->border[axis + 2]) * UnitsPerPixel();
    }
    return Shown()->Size()[axis] * UnitsPerPixel();
}

// The rectangle, narrowed where the sprite's proportions are kept.
Rect Image::DrawnRect() const {
    Rect rect = Rectangle()->LocalRect();
    const Vec2 size = Shown() ? Shown()->Size() : Vec2(0);
    // Empty sizes leave here, before they could become divisors.
    if (!preserveAspect_ || size.x <= 0 || size.y <= 0 || rect.width <= 0 || rect.height <= 0) return rect;
    const Vec2 pivot = Rectangle()->Pivot();
    // The longer side in proportion fills the rectangle and the pivot shares out the rest. A
    // sprite of 200 by 100 in a square of 100 becomes 50 high, and a pivot of 0.5 moves it up by
    // 25.
    if (size.x / size.y > rect.width / rect.height) {
        const float height = rect.width * size.y / size.x;
        rect.y += (rect.height - height) * pivot.y;
        rect.height = height;
    } else {
        const float width = rect.height * size.x / size.y;
        rect.x += (rect.width - width) * pivot.x;
        rect.width = width;
    }
    return rect;
}

void Image::FillMesh(UiMesh& mesh) {
    const Rect uv = Shown() ? Shown()->Uv() : Rect{0, 0, 1, 1};
    switch (kind_) {
        case Kind::Sliced:
            // Without borders there is nothing to slice, and the plain quad below does.
            if (Shown() && Shown()->border != Vec4(0)) return FillSliced(mesh);
            break;
        case Kind::Tiled:
            if (Shown()) return FillTiled(mesh);
            break;
        case Kind::Filled:
            // A full picture needs no cutting, whatever the method.
            if (fillAmount_ < 1) return FillFilled(mesh);
            break;
        case Kind::Simple:
            break;
    }
    mesh.AddQuad(DrawnRect(), uv, GetColor());
}

void Image::FillSliced(UiMesh& mesh) const {
    const Rect rect = Rectangle()->LocalRect(), uv = Shown()->Uv();
    // Scaled to units for the positions; the texture cuts below use the border in sprite pixels.
    Vec4 border = Shown()->border * UnitsPerPixel();
    const Vec2 size = Shown()->Size();
    float xs[4], ys[4], us[4], vs[4];
    // Too small for its borders, the frame shrinks them evenly instead of crossing them.
    const auto along = [](float start, float length, float before, float after, float* out) {
        // Borders of 30 and 30 on a length of 40 shrink by two thirds to 20 each, so the inner
        // cuts meet.
        const float shrink =
            before + after > length && before + after > 0 ? std::max(length, 0.0f) / (before + after) : 1;
        out[0] = start;
        out[1] = start + before * shrink;
        out[2] = start + length - after * shrink;
        out[3] = start + length;
    };
    along(rect.x, rect.width, border.x, border.z, xs);
    along(rect.y, rect.height, border.y, border.w, ys);
    // A border is a share of the sprite's own size: 16 of 64 pixels take a quarter of its texture
    // range.
    along(uv.x, uv.width, Shown()->border.x / size.x * uv.width, Shown()->border.z / size.x * uv.width, us);
    along(uv.y, uv.height, Shown()->border.y / size.y * uv.height, Shown()->border.w / size.y * uv.height,
          vs);
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            if (row == 1 && column == 1 && !fillCenter_) continue;
            const Rect part{xs[column], ys[row], xs[column + 1] - xs[column], ys[row + 1] - ys[row]};
            // A missing border, or a middle shrunk away, leaves a strip without area.
            if (part.width <= 0 || part.height <= 0) continue;
            mesh.AddQuad(part, {us[column], vs[row], us[column + 1] - us[column], vs[row + 1] - vs[row]},
                         GetColor());
        }
    }
}

void Image::FillTiled(UiMesh& mesh) const {
    const Rect rect = Rectangle()->LocalRect(), uv = Shown()->Uv();
    Vec2 tile = Shown()->Size() * UnitsPerPixel();
    // A step of zero would keep the loops below from ending.
    if (tile.x <= 0 || tile.y <= 0 || rect.width <= 0 || rect.height <= 0) return;
    const float tiles = std::ceil(rect.width / tile.x) * std::ceil(rect.height / tile.y);
    // The root spreads the growth over both axes: 16384 tiles are four times too many, so each
    // side doubles and about 4096 remain.
    if (tiles > mostTiles) tile *= std::sqrt(tiles / mostTiles);  // coarser rather than endless
    for (float y = 0; y < rect.height; y += tile.y) {
        for (float x = 0; x < rect.width; x += tile.x) {
            // The last column and row are cut, in the texture as well: tiles of 100 on a width of
            // 250 end with one of share 0.5.
            const Vec2 share{std::min(1.0f, (rect.width - x) / tile.x),
                             std::min(1.0f, (rect.height - y) / tile.y)};
            mesh.AddQuad({rect.x + x, rect.y + y, tile.x * share.x, tile.y * share.y},
                         {uv.x, uv.y, uv.width * share.x, uv.height * share.y}, GetColor());
        }
    }
}

void Image::FillFilled(UiMesh& mesh) const {
    if (fillAmount_ <= 0) return;
    const Rect rect = DrawnRect(), uv = Shown() ? Shown()->Uv() : Rect{0, 0, 1, 1};
    if (fillMethod_ == FillMethod::Horizontal || fillMethod_ == FillMethod::Vertical) {
        Rect share{0, 0, 1, 1};
        // Origin 1 fills from the far end: an amount of 0.3 starts at 0.7. Other origins start at
        // 0.
        const float start = fillOrigin_ == 1 ? 1 - fillAmount_ : 0;
        if (fillMethod_ == FillMethod::Horizontal) {
            share.x = start, share.width = fillAmount_;
        } else {
            share.y = start, share.height = fillAmount_;
        }
        mesh.AddQuad(PartOf(rect, share), PartOf(uv, share), GetColor());
        return;
    }
    AddWedge(mesh, rect, uv, GetColor(), WedgeFor(fillMethod_, fillOrigin_, fillClockwise_), fillAmount_,
             fillClockwise_);
}

bool Image::IsHitAt(const Vec2& screenPoint, const Camera* camera) const {
    // Without a threshold or a texture to look into, the rectangle alone decides.
    if (alphaHitThreshold <= 0 || !Shown() || !Shown()->texture) return true;
    const std::optional<Vec2> local = ScreenToLocalPoint(*Rectangle(), screenPoint, camera);
    if (!local) return false;
    const Rect rect = DrawnRect(), uv = Shown()->Uv();
    if (rect.width <= 0 || rect.height <= 0) return false;
    // From a place in the rectangle to a share of it: x 25 in a rectangle from -50, 200 wide, is
    // 0.375.
    const Vec2 share{(local->x - rect.x) / rect.width, (local->y - rect.y) / rect.height};
    return Shown()->texture->AlphaAt(uv.x + uv.width * share.x, uv.y + uv.height * share.y) >=
           alphaHitThreshold;
}

void RawImage::Describe(TypeBuilder<RawImage>& type) {
    type.Fields<&RawImage::texture_, &RawImage::uvRect_>(fieldReadOnly);
}

void RawImage::SetTexture(std::shared_ptr<Texture> texture) {
    if (texture_ == texture) return;
    texture_ = std::move(texture);
    MarkVerticesDirty();
}

// Nothing is seen until the picture is there.
void RawImage::FillMesh(UiMesh& mesh) {
    if (texture_) mesh.AddQuad(Rectangle()->LocalRect(), uvRect_, GetColor());
}

// In shares of the texture: {0.5, 0, 0.5, 1} shows its right half.
void RawImage::SetUvRect(const Rect& rect) {
    if (uvRect_ == rect) return;
    uvRect_ = rect;
    MarkVerticesDirty();
}

// One pixel of the texture becomes one unit; a bare texture has no density of its own to reckon
// with.
void RawImage::SetNativeSize() {
    if (!texture_) return;
    Rectangle()->SetAnchors(Rectangle()->AnchorMin(), Rectangle()->AnchorMin());
    Rectangle()->SetSizeDelta(
        {static_cast<float>(texture_->Width()), static_cast<float>(texture_->Height())});
}

}  // namespace engine
