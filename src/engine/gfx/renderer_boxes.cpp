#include "engine/gfx/renderer_boxes.h"

#include <limits>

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
    layers_.push_back(0);
    if (boxes_.size() * 4 < renderers_.size()) boxes_.emplace_back();
    changes_.Watch(renderer->watch_, *renderer->Owner(), *renderer);
}

void RendererBoxes::Remove(Renderer* renderer) {
    renderer->watch_.End();
    const size_t place = renderer->place_, last = renderers_.size() - 1;
    if (place != last) {
        renderers_[place] = renderers_[last];
        renderers_[place]->place_ = static_cast<uint32_t>(place);
        layers_[place] = layers_[last];
        for (int axis = 0; axis < 3; ++axis) {
            boxes_[place / 4].center[axis][place % 4] = boxes_[last / 4].center[axis][last % 4];
            boxes_[place / 4].extents[axis][place % 4] = boxes_[last / 4].extents[axis][last % 4];
        }
    }
    renderers_.pop_back();
    layers_.pop_back();
}

void RendererBoxes::Changed(Renderer* renderer) {
    renderer->watch_.Note();
}

void RendererBoxes::Store(size_t place, const Bounds& box) {
    Four& four = boxes_[place / 4];
    for (int axis = 0; axis < 3; ++axis) {
        four.center[axis][place % 4] = box.center[axis];
        four.extents[axis][place % 4] = box.extents[axis];
    }
}

Bounds RendererBoxes::BoxOf(const Renderer& renderer) const {
    const Four& four = boxes_[renderer.place_ / 4];
    const size_t i = renderer.place_ % 4;
    return {{four.center[0][i], four.center[1][i], four.center[2][i]},
            {four.extents[0][i], four.extents[1][i], four.extents[2][i]}};
}

void RendererBoxes::Refresh() {
    if (meshChanges_ != Mesh::Changes()) {
        meshChanges_ = Mesh::Changes();
        for (Renderer* renderer : renderers_) Changed(renderer);
    }
    changes_.Take([this](Renderer& renderer) {
        layers_[renderer.place_] = 1u << renderer.Owner()->Layer();
        Store(renderer.place_, renderer.WorldBounds());
    });
}

void RendererBoxes::Find(std::span<const Vec4> planes, uint32_t layers, std::vector<Renderer*>& found) const {
    found.clear();
    for (size_t begin = 0; begin < renderers_.size(); begin += 4) {
        const Four& four = boxes_[begin / 4];
        Lanes least = four.extents[0] * 0 + std::numeric_limits<float>::max();
        for (size_t i = 0; i < planes.size(); ++i) {
            const Vec4& plane = planes[i];
            const Vec3 reach = glm::abs(Vec3(plane));
            const Lanes inside = four.center[0] * plane.x + four.center[1] * plane.y +
                                 four.center[2] * plane.z + four.extents[0] * reach.x +
                                 four.extents[1] * reach.y + four.extents[2] * reach.z + plane.w;
            least = inside < least ? inside : least;
            // The first two leave out most of what is behind and beside the camera.
            const auto isOut = least < 0;
            if (i == 1 && (isOut[0] & isOut[1] & isOut[2] & isOut[3])) break;
        }
        const size_t end = std::min(begin + 4, renderers_.size());
        for (size_t i = begin; i < end; ++i) {
            if (least[i - begin] >= 0 && (layers_[i] & layers) != 0) found.push_back(renderers_[i]);
        }
    }
}

}  // namespace engine
