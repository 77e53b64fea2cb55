#pragma once
// All enabled colliders in two search trees: one of those that have stood still since they came, and one of
// the others, whose boxes have room to move in. Whoever searches calls Refresh first.

#include <BulletCollision/BroadphaseCollision/btDbvt.h>
#include <limits>
#include <vector>

#include "engine/physics/bullet_values.h"
#include "engine/physics/collider.h"
#include "engine/scene/change_list.h"

namespace engine {

class ColliderSpace {
  public:
    static ColliderSpace& Get();

    void Add(Collider& collider);
    void Remove(Collider& collider);
    void Refresh() {
        if (!changes_.IsEmpty()) TakeChanges();
    }
    // Puts a few of the colliders at rest to a better place in their tree, as long as there are new ones.
    void Tidy();

    // Calls visit(Collider&, float& length) for those whose boxes the ray meets, roughly the nearest first. It
    // may shorten the length.
    template <class F>
    void AlongRay(const Ray& ray, float length, F&& visit) const;
    // Calls visit(Collider&) for those whose boxes may touch that one.
    template <class F>
    void Near(const Bounds& box, F&& visit) const;

  private:
    using Lanes = float __attribute__((vector_size(16)));
    struct Step {
        const btDbvtNode* node;
        float distance;
    };

    void TakeChanges();
    void Place(Collider& collider);
    void TakeOut(Collider& collider);

    ChangeList<Collider> changes_;
    btDbvt resting_, roaming_;
    int untidy_ = 0;
    mutable std::vector<Step> steps_;  // of a walk under way
};

template <class F>
void ColliderSpace::AlongRay(const Ray& ray, float length, F&& visit) const {
    Lanes origin{}, inverse{};
    for (int i = 0; i < 3; ++i) {
        const float way = ray.direction[i];
        origin[i] = ray.origin[i];
        inverse[i] = std::abs(way) > 1e-18f ? 1 / way : std::copysign(1e18f, way);
    }
    constexpr float miss = std::numeric_limits<float>::infinity();
    const auto distanceTo = [&](const btDbvtNode* node) {
        const Lanes low = *reinterpret_cast<const Lanes*>(&node->volume.Mins());
        const Lanes high = *reinterpret_cast<const Lanes*>(&node->volume.Maxs());
        const Lanes toLow = (low - origin) * inverse, toHigh = (high - origin) * inverse;
        const Lanes near = toLow < toHigh ? toLow : toHigh, far = toLow < toHigh ? toHigh : toLow;
        const float enter = std::max(std::max(near[0], near[1]), std::max(near[2], 0.0f));
        const float leave = std::min(std::min(far[0], far[1]), std::min(far[2], length));
        return enter <= leave ? enter : miss;
    };
    const size_t bottom = steps_.size();
    for (const btDbvt* tree : {&resting_, &roaming_}) {
        if (!tree->m_root) continue;
        Step step{tree->m_root, distanceTo(tree->m_root)};
        while (true) {
            if (step.distance > length) {
                // Too far by now, or missed.
            } else if (step.node->isleaf()) {
                visit(*static_cast<Collider*>(step.node->data), length);
            } else {
                Step near{step.node->childs[0], distanceTo(step.node->childs[0])};
                Step far{step.node->childs[1], distanceTo(step.node->childs[1])};
                if (far.distance < near.distance) std::swap(near, far);
                if (far.distance != miss) steps_.push_back(far);
                if (near.distance != miss) {
                    step = near;
                    continue;
                }
            }
            if (steps_.size() == bottom) break;
            step = steps_.back();
            steps_.pop_back();
        }
    }
}

template <class F>
void ColliderSpace::Near(const Bounds& box, F&& visit) const {
    const btDbvtVolume volume = btDbvtVolume::FromMM(ToBullet(box.Low()), ToBullet(box.High()));
    const size_t bottom = steps_.size();
    for (const btDbvt* tree : {&resting_, &roaming_}) {
        if (!tree->m_root) continue;
        steps_.push_back({tree->m_root, 0});
        while (steps_.size() > bottom) {
            const btDbvtNode* node = steps_.back().node;
            steps_.pop_back();
            if (!Intersect(node->volume, volume)) continue;
            if (node->isleaf()) {
                visit(*static_cast<Collider*>(node->data));
            } else {
                steps_.push_back({node->childs[0], 0});
                steps_.push_back({node->childs[1], 0});
            }
        }
    }
}

}  // namespace engine
