/*
 * Picks one level of detail for each enabled group by how much of the main camera's picture height
 * it fills, and hides the renderers of the other levels through their isLeftOut flag. ChooseAll
 * measures each group, NextLevel turns the share into a level with some resistance to flicker, and
 * Show touches the renderers only when the level changes.
 */
#include "engine/gfx/lod_group.h"

#include <cmath>

#include "engine/gfx/camera.h"
#include "engine/scene/scene_object.h"

namespace engine {

namespace {

std::vector<LodGroup*>& LiveGroups() {
    static auto* live = new std::vector<LodGroup*>;
    return *live;
}

}  // namespace

void LodLevel::Describe(TypeBuilder<LodLevel>& type) {
    type.Name("LodLevel").Fields<&LodLevel::screenHeight, &LodLevel::renderers>();
}

void LodGroup::Describe(TypeBuilder<LodGroup>& type) {
    type.Fields<&LodGroup::levels, &LodGroup::size>();
}

void LodGroup::Enabled() {
    place_ = LiveGroups().size();
    LiveGroups().push_back(this);
    // Disabled made every renderer visible, so the next Show must run whatever level it is given.
    shown_ = nothingYet;
}

void LodGroup::Disabled() {
    // The last group fills the gap and learns its new place before the end is dropped: with three
    // groups, removing number 0 moves number 2 there. For the last group itself this changes
    // nothing.
    LiveGroups()[place_] = LiveGroups().back();
    LiveGroups()[place_]->place_ = place_;
    LiveGroups().pop_back();
    for (const LodLevel& level : levels) {
        for (const Ref<Renderer>& renderer : level.renderers) {
            if (renderer) renderer->isLeftOut = false;
        }
    }
}

int LodGroup::LevelFor(float share) const {
    for (size_t i = 0; i < levels.size(); ++i) {
        // The first match wins, so heights must fall from level to level: with 0.5 and 0.2, a
        // share of 0.3 gives level 1 and 0.1 gives -1.
        if (share >= levels[i].screenHeight) return static_cast<int>(i);
    }
    return -1;
}

// Finer again only a little beyond the border, so that a camera that sways there changes nothing.
int LodGroup::NextLevel(float share) const {
    constexpr float beyond = 1.05f;
    // As unsigned, -1 becomes the largest number, so being hidden counts as coarser than any
    // level.
    const auto isFiner = [](int a, int b) { return static_cast<unsigned>(a) < static_cast<unsigned>(b); };
    const int level = LevelFor(share);
    if (shown_ == nothingYet || !isFiner(level, shown_)) return level;
    // With a border at 0.5, level 1 gives way to level 0 only from 0.525 on, while the way back
    // happens just below 0.5.
    const int sure = LevelFor(share / beyond);
    return isFiner(sure, shown_) ? sure : shown_;
}

void LodGroup::Show(int level) {
    if (shown_ == level) return;
    shown_ = level;
    for (const LodLevel& other : levels) {
        for (const Ref<Renderer>& renderer : other.renderers) {
            if (renderer) renderer->isLeftOut = true;
        }
    }
    if (level < 0) return;
    for (const Ref<Renderer>& renderer : levels[static_cast<size_t>(level)].renderers) {
        if (renderer) renderer->isLeftOut = false;  // it may serve several levels
    }
}

void LodGroup::ChooseAll() {
    const Camera* camera = LiveGroups().empty() ? nullptr : Camera::Main();
    if (!camera) return;
    const Vec3 eye = camera->GetTransform()->Position();
    for (LodGroup* group : LiveGroups()) {
        const Matrix& toWorld = group->GetTransform()->LocalToWorld();
        // Column 1 is the object's upward axis in the world, and its length the vertical scale:
        // size 2 at scale 3 is 6 high. If the camera sees 24 at that distance, the share is 0.25.
        const float height = group->size * Length(Vec3(toWorld[1]));
        const float seen = camera->HeightAt(std::max(Distance(eye, Vec3(toWorld[3])), 0.01f));
        group->Show(group->NextLevel(height / std::max(seen, 0.0001f)));
    }
}

}  // namespace engine
