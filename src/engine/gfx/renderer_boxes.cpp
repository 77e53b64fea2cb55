/*
 * Keeps the boxes of all enabled renderers packed in groups of four, so that one step of Find
 * compares four of them with a plane. A renderer's place_ is its index into renderers_ and
 * layers_, and place / 4 and place % 4 give its group and lane; Add and Remove keep these in step.
 * Changes are only noted at first: Refresh works out the boxes anew, and has to run before Find
 * for it to see them.
 */
#include "engine/gfx/renderer_boxes.h"

#include <algorithm>

#include "engine/gfx/renderer.h"
#include "engine/scene/scene_object.h"

namespace engine {

RendererBoxes& RendererBoxes::Get() {
    static auto* boxes = new RendererBoxes;  // renderers may go after static objects do
    return *boxes;
}

void RendererBoxes::Add(Renderer* renderer) {
    renderer->place_ = static_cast<uint32_t>(renderers_.size());
    renderers_.push_back(renderer);
    // No layer yet, which matches no mask: Find passes it over until Refresh has stored its layer
    // and box.
    layers_.push_back(0);
    // One group serves 4 renderers, the fifth adds another. Remove leaves groups in place, so they
    // are used again.
    if (boxes_.size() * 4 < renderers_.size()) boxes_.emplace_back();
    changes_.Watch(renderer->watch_, *renderer->Owner(), *renderer);
}

void RendererBoxes::Remove(Renderer* renderer) {
    renderer->watch_.End();
    const size_t place = renderer->place_, last = renderers_.size() - 1;
    // The last one fills the gap, so places stay without holes but their order changes. Removing
    // place 1 of 6 moves place 5, from lane 1 of group 1 to lane 1 of group 0.
    if (place != last) {
        renderers_[place] = renderers_[last];
        renderers_[place]->place_ = static_cast<uint32_t>(place);
        layers_[place] = layers_[last];
        for (int i = 0; i < 6; ++i)
            boxes_[place / 4].corners[i][place % 4] = boxes_[last / 4].corners[i][last % 4];
    }
    renderers_.pop_back();
    layers_.pop_back();
}

void RendererBoxes::Changed(Renderer* renderer) {
    renderer->watch_.Note();
}

void RendererBoxes::Store(size_t place, const Bounds& box) {
    // Rows 0 to 2 hold the low corner and 3 to 5 the high one; BoxOf and Find count on this.
    Four& four = boxes_[place / 4];
    const Vec3 low = box.Low(), high = box.High();
    for (int axis = 0; axis < 3; ++axis) {
        four.corners[axis][place % 4] = low[axis];
        four.corners[axis + 3][place % 4] = high[axis];
    }
}

Bounds RendererBoxes::BoxOf(const Renderer& renderer) const {
    const Four& four = boxes_[renderer.place_ / 4];
    const auto corner = [&](int i) {
        const size_t lane = renderer.place_ % 4;
        return Vec3(four.corners[i][lane], four.corners[i + 1][lane], four.corners[i + 2][lane]);
    };
    return Bounds::FromCorners(corner(0), corner(3));
}

void RendererBoxes::Refresh() {
    // The number doesn't tell which mesh has changed, so every renderer is marked.
    if (meshChanges_ != Mesh::Changes()) {
        meshChanges_ = Mesh::Changes();
        for (Renderer* renderer : renderers_) Changed(renderer);
    }
    changes_.Take([this](Renderer& renderer) {
        // The place is read now, not when the change was noted, as Remove may have moved the
        // renderer since.
        layers_[renderer.place_] = 1u << renderer.Owner()->Layer();
        Store(renderer.place_, renderer.WorldBounds());
    });
}

void RendererBoxes::Find(const Planes& planes, uint32_t layers, std::vector<Renderer*>& found) const {
    // Of each box only the corner that lies farthest inside is compared with a plane.
    struct Side {
        Lanes normal[3], distance;
        int corner[3];
    } sides[std::tuple_size_v<Planes>];
    for (size_t i = 0; i < planes.size(); ++i) {
        for (int axis = 0; axis < 3; ++axis) {
            // Adding a number to an empty vector puts it into all four lanes.
            sides[i].normal[axis] = Lanes{} + planes[i][axis];
            // A normal of -1 along x picks the low x, row 0; one of +1 the high x, row 3. If even
            // that corner is outside, so is the whole box.
            sides[i].corner[axis] = planes[i][axis] > 0 ? axis + 3 : axis;
        }
        sides[i].distance = Lanes{} + planes[i].w;
    }
    const auto inside = [](const Side& side, const Four& four) {
        return side.normal[0] * four.corners[side.corner[0]] + side.normal[1] * four.corners[side.corner[1]] +
               (side.normal[2] * four.corners[side.corner[2]] + side.distance);
    };
    const auto less = [](Lanes a, Lanes b) { return a < b ? a : b; };

    found.clear();
    for (size_t begin = 0; begin < renderers_.size(); begin += 4) {
        const Four& four = boxes_[begin / 4];
        // The first two leave out most of what is behind and beside the camera.
        Lanes least = less(inside(sides[0], four), inside(sides[1], four));
        using Halves = int64_t __attribute__((vector_size(16)));
        // A comparison fills a lane with ones where it holds. Both halves together are -1 only
        // when all four boxes are out.
        const auto isOut = reinterpret_cast<Halves>(least < 0);
        if ((isOut[0] & isOut[1]) == -1) continue;
        for (size_t i = 2; i < planes.size(); ++i) least = less(least, inside(sides[i], four));
        // The last group may be partly filled; its spare lanes may hold old boxes and must not be
        // read as renderers.
        const size_t end = std::min(begin + 4, renderers_.size());
        for (size_t i = begin; i < end; ++i) {
            // The least distance over all planes: from 0 up, no plane shuts the box out.
            if (least[i - begin] >= 0 && (layers_[i] & layers) != 0) found.push_back(renderers_[i]);
        }
    }
}

}  // namespace engine
