/*
 * Turns the flattened items of a canvas into vertices, indices and batches. Build() walks them
 * once: begin and end items push and pop the current canvas, alpha and clip and count the mask
 * depth, so each graphic finds its surroundings on top of the stacks. Draw() drops what can't
 * show, BatchFor() chooses batch and texture slot, and Append() writes the tinted vertices in the
 * space of the canvas. A graphic may join only the last batch, which keeps the order from back to
 * front. All builders share one set of stacks, so one has to finish before the next is made.
 */
#include "engine/ui/canvas_content.h"

#include <algorithm>
#include <limits>

#include "engine/gfx/texture.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/graphic.h"
#include "engine/ui/mask.h"
#include "engine/ui/ui_system.h"

namespace engine {

namespace {

// Rounds to the nearest value: 255 at a share of 0.5 gives 128. The share has to lie between 0 and
// 1, or the result may not fit the byte.
uint8_t Multiplied(uint8_t value, float share) {
    return static_cast<uint8_t>(static_cast<float>(value) * share + 0.5f);
}

// Boxes that merely touch don't overlap, while Inside() below accepts a shared edge.
bool Overlap(const Rect& a, const Vec2& least, const Vec2& greatest) {
    return least.x < a.Right() && greatest.x > a.x && least.y < a.Top() && greatest.y > a.y;
}

bool Inside(const Rect& a, const Vec2& least, const Vec2& greatest) {
    return least.x >= a.x && greatest.x <= a.Right() && least.y >= a.y && greatest.y <= a.Top();
}

// Needs the final alpha, so it runs after the tint. A red of 200 with an alpha of 128 becomes 100.
void Premultiply(std::span<UiDrawVertex> vertices) {
    for (UiDrawVertex& vertex : vertices) {
        Color32& color = vertex.color;
        const float alpha = static_cast<float>(color.a) / 255;
        color = {Multiplied(color.r, alpha), Multiplied(color.g, alpha), Multiplied(color.b, alpha), color.a};
    }
}

// Rectangles that lie apart give a size of 0, never a negative one: 0 to 10 and 20 to 30 meet in a
// width of 0 at 20.
Rect Intersection(const Rect& a, const Rect& b) {
    const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::max(0.0f, std::min(a.Right(), b.Right()) - x),
            std::max(0.0f, std::min(a.Top(), b.Top()) - y)};
}

}  // namespace

// The constructor calls this three times, which does no harm as nothing has been pushed yet. A
// second builder made during Build() would empty the stacks under the first.
CanvasContentBuilder::Stacks& CanvasContentBuilder::EmptyStacks() {
    static auto* stacks = new Stacks;  // they keep their room, so that moving windows allocate nothing
    stacks->canvases.clear();
    stacks->alphas.clear();
    stacks->clips.clear();
    return *stacks;
}

CanvasContentBuilder::CanvasContentBuilder(Canvas& canvas)
    : canvas_(canvas),
      content_(canvas.content_),
      toCanvas_(canvas.GetTransform()->WorldToLocal()),
      canvases_(EmptyStacks().canvases),
      alphas_(EmptyStacks().alphas),
      clips_(EmptyStacks().clips) {
    const Canvas& root = *canvas.GetRoot();
    isOnScreen_ = root.GetMode() != Canvas::Mode::World;
    // toPixels_ scales depth along with the other axes, so the limit has to be scaled too: with a
    // factor of 2 it is -2000.
    outOfSight_ = Canvas::outOfSight * root.ScaleFactor();
    const Vec3 middle(UiSystem::Get().ScreenSize() * 0.5f, 0);
    // Maps the root's own space to pixels, with its origin in the middle of the screen. Going
    // through the root and not through the camera lets overlays and camera canvases share the
    // calculation.
    toPixels_ =
        TransformMatrix(middle, noRotation, Vec3(root.ScaleFactor())) * root.GetTransform()->WorldToLocal();
}

void CanvasContentBuilder::Build() {
    content_.vertices.clear();
    content_.indices.clear();
    content_.batches.clear();
    // A canvas with an order of its own still fades with the groups above it.
    const SceneObject* above = canvas_.Owner()->Parent();
    // This alpha and the unset clip after it lie at the bottom of their stacks, so back() is valid
    // even outside any group or clip.
    alphas_.push_back(above ? GroupStateOf(above).alpha : 1);
    clips_.emplace_back();
    for (const Canvas::Item& item : canvas_.items_) {
        switch (item.kind) {
            case Canvas::Item::Kind::Graphic:
                Draw(static_cast<Graphic&>(*item.component), UiBatch::Stencil::None);
                break;
            case Canvas::Item::Kind::BeginCanvas:
                canvases_.push_back(static_cast<Canvas*>(item.component));
                break;
            case Canvas::Item::Kind::EndCanvas:
                canvases_.pop_back();
                break;
            case Canvas::Item::Kind::BeginGroup: {
                const auto& group = static_cast<const CanvasGroup&>(*item.component);
                // The product is stored, not the group's own alpha, so the top is the whole
                // answer: 0.5 within 0.5 pushes 0.25. A group that ignores its parents starts
                // afresh with its own.
                alphas_.push_back(group.Alpha() * (group.ignoreParentGroups ? 1 : alphas_.back()));
                break;
            }
            case Canvas::Item::Kind::EndGroup:
                alphas_.pop_back();
                break;
            case Canvas::Item::Kind::BeginClip:
                BeginClip(*item.component);
                break;
            case Canvas::Item::Kind::EndClip:
                clips_.pop_back();
                break;
            case Canvas::Item::Kind::BeginMask:
                // Push and Pop are drawn at the depth outside the mask, its content one deeper.
                // For an outermost mask that is 0, 1 and 0 again, so the counter has to change
                // after the first and before the second.
                Draw(static_cast<Graphic&>(*item.component), UiBatch::Stencil::Push);
                ++maskDepth_;
                break;
            case Canvas::Item::Kind::EndMask:
                --maskDepth_;
                Draw(static_cast<Graphic&>(*item.component), UiBatch::Stencil::Pop);
                break;
        }
    }
}

// Clips are upright rectangles in the space of the canvas. A mask that is turned clips to the box
// around its four corners, not to its slanted edges.
void CanvasContentBuilder::BeginClip(const Component& mask) {
    const Matrix toCanvas = toCanvas_ * mask.GetTransform()->LocalToWorld();
    Vec2 least(std::numeric_limits<float>::max()), greatest(-std::numeric_limits<float>::max());
    for (const Vec3& corner : RectOf(mask.Owner())->LocalCorners()) {
        const Vec2 place(toCanvas * Vec4(corner, 1));
        least = glm::min(least, place);
        greatest = glm::max(greatest, place);
    }
    const Rect rect{least.x, least.y, greatest.x - least.x, greatest.y - least.y};
    // An inner clip can only narrow the outer one; without an outer one there is nothing to
    // intersect with.
    clips_.push_back({clips_.back().isSet ? Intersection(clips_.back().rect, rect) : rect, true});
}

bool CanvasContentBuilder::IsInSight(const Graphic& graphic) const {
    return !isOnScreen_ || (toPixels_ * graphic.GetTransform()->LocalToWorld()[3]).z > outOfSight_;
}

Matrix CanvasContentBuilder::PlaceOf(const Graphic& graphic) const {
    const Matrix& world = graphic.GetTransform()->LocalToWorld();
    Matrix place = toCanvas_ * world;
    if (isOnScreen_ && graphic.KeepsToPixels()) {
        const Vec2 pixel(toPixels_ * world[3]);
        // Shifts the graphic so that its origin falls on a whole pixel. At pixel 10.3 and 2 pixels
        // per unit it moves by -0.3 / 2 = -0.15 units.
        place[3] += Vec4((glm::round(pixel) - pixel) / graphic.PixelsPerUnit(), 0, 0);
    }
    return place;
}

// The graphic's vertices in the space of the canvas, at the end of the content.
void CanvasContentBuilder::Append(const Graphic& graphic, const Matrix& toCanvas, float texture) {
    const Color& tint = graphic.Tint();
    const float alpha = tint.a * alphas_.back();
    // Plain white at full alpha changes nothing, so most of the work on colours can be skipped.
    const bool isTinted = tint.r != 1 || tint.g != 1 || tint.b != 1 || alpha != 1;
    const Vec3 right(toCanvas[0]), up(toCanvas[1]), forward(toCanvas[2]), origin(toCanvas[3]);
    const std::span<const UiVertex> vertices = graphic.Mesh().Vertices();
    const size_t first = content_.vertices.size();
    content_.vertices.resize(first + vertices.size());
    // Taking the address of the first new vertex needs at least one; Draw() has already turned
    // away meshes without indices.
    UiDrawVertex* drawn = &content_.vertices[first];
    for (const UiVertex& vertex : vertices) {
        const Vec3& at = vertex.position;
        *drawn++ = {origin + right * at.x + up * at.y + forward * at.z, vertex.color, vertex.uv, texture};
    }
    if (!isTinted) return;
    for (size_t i = first; i < content_.vertices.size(); ++i) {
        Color32& color = content_.vertices[i].color;
        color = {Multiplied(color.r, tint.r), Multiplied(color.g, tint.g), Multiplied(color.b, tint.b),
                 Multiplied(color.a, alpha)};
    }
}

void CanvasContentBuilder::Draw(Graphic& graphic, UiBatch::Stencil stencil) {
    const UiMesh& mesh = graphic.Mesh();
    const bool shapesMask = stencil != UiBatch::Stencil::None;
    if (mesh.IndexCount() == 0 || !IsInSight(graphic)) return;
    // A graphic that shapes a mask skips the tests for alpha and clip: even an invisible one still
    // bounds its children, and a Push without its Pop would leave the depth wrong.
    if (!shapesMask) {
        if (alphas_.back() * graphic.Tint().a <= 0) return;
        if (const auto* mask = graphic.GetComponent<Mask>();
            mask && mask->IsEnabled() && !mask->ShowsGraphic())
            return;
        if (maskDepth_ > 0) stencil = UiBatch::Stencil::Test;
    }
    const Matrix toCanvas = PlaceOf(graphic);
    const Vec3 middle((mesh.Least() + mesh.Greatest()) * 0.5f), half(mesh.Greatest() - middle);
    const Vec2 place(toCanvas * Vec4(middle, 1));
    // Half the size of the box around the mesh once it is turned and scaled; the depth of the mesh
    // counts too, as a tilt brings it into view.
    const Vec2 reach = glm::abs(Vec2(toCanvas[0])) * half.x + glm::abs(Vec2(toCanvas[1])) * half.y +
                       glm::abs(Vec2(toCanvas[2])) * half.z;
    const Vec2 least = place - reach, greatest = place + reach;
    const Clip& clip = clips_.back();
    if (clip.isSet && !shapesMask && !Overlap(clip.rect, least, greatest)) return;  // scrolled out of sight
    const std::shared_ptr<Texture> texture = graphic.MainTexture();
    float slot = -1;
    // The batch has to be found first: it records where its indices begin, and the vertices need
    // the slot it assigns. The reference stays valid because nothing below adds a batch.
    UiBatch& batch =
        BatchFor(graphic, texture, clip.isSet && !Inside(clip.rect, least, greatest), stencil, slot);
    const auto first = static_cast<uint32_t>(content_.vertices.size());
    Append(graphic, toCanvas, slot);
    if (batch.isPremultiplied) Premultiply(std::span(content_.vertices).subspan(first));
    const size_t begin = content_.indices.size();
    content_.indices.resize(begin + mesh.Indices().size());
    // Indices of a mesh start at 0, those of the content run through all graphics: index 2 of a
    // mesh whose vertices begin at 100 becomes 102.
    std::transform(mesh.Indices().begin(), mesh.Indices().end(), content_.indices.begin() + begin,
                   [first](uint32_t index) { return first + index; });
    batch.indexCount += static_cast<uint32_t>(mesh.IndexCount());
}

UiBatch& CanvasContentBuilder::BatchFor(const Graphic& graphic, const std::shared_ptr<Texture>& texture,
                                        bool clipped, UiBatch::Stencil stencil, float& slot) {
    // Without a texture the slot stays at -1 and any batch will do. A texture already present
    // shares its slot; a new one takes the next, or is refused when the batch is full, which leads
    // to a new batch.
    const auto findSlot = [&](UiBatch& batch) {
        if (!texture) return true;
        for (int i = 0; i < batch.textureCount; ++i) {
            if (batch.textures[static_cast<size_t>(i)] != texture) continue;
            slot = static_cast<float>(i);
            return true;
        }
        // A material of its own knows one texture only.
        if (batch.textureCount == (batch.material ? 1 : UiBatch::mostTextures)) return false;
        slot = static_cast<float>(batch.textureCount);
        batch.textures[static_cast<size_t>(batch.textureCount++)] = texture;
        return true;
    };
    // Premultiplied and ordinary colours can't be mixed in one batch, so a render texture
    // separates its graphic from neighbours with ordinary textures.
    const bool isPremultiplied = As<RenderTexture>(texture.get()) != nullptr;
    if (!content_.batches.empty()) {
        UiBatch& last = content_.batches.back();
        const Clip& clip = clips_.back();
        // What lies inside the clip looks the same with and without it.
        const bool clipFits = last.isClipped ? clip.isSet && last.clip == clip.rect : !clipped;
        // Earlier batches aren't considered even if they would fit, since joining them would draw
        // the graphic beneath what came in between.
        if (last.canvas == canvases_.back() && last.material == graphic.GetMaterial() &&
            last.isPremultiplied == isPremultiplied && last.stencil == stencil &&
            last.stencilDepth == maskDepth_ && clipFits && findSlot(last)) {
            return last;
        }
    }
    UiBatch& batch = content_.batches.emplace_back();
    batch.canvas = canvases_.back();
    batch.material = graphic.GetMaterial();
    batch.isPremultiplied = isPremultiplied;
    batch.isClipped = clipped;
    batch.clip = clips_.back().rect;
    batch.stencil = stencil;
    batch.stencilDepth = maskDepth_;
    batch.firstIndex = static_cast<uint32_t>(content_.indices.size());
    // Can't fail on a fresh batch, which has no textures yet.
    findSlot(batch);
    return batch;
}

}  // namespace engine
