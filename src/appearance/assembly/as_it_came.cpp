/*
 * Records a pooled instance's local placement, the active flags of the objects below it and the
 * shared materials of its renderers, and writes them back on demand. The first call of Of makes
 * the record, so it has to come before anything changes the instance; later calls return the same
 * record. Strangers compares the present tree with that record.
 */
#include "appearance/assembly/as_it_came.h"

#include "engine/animation/animator.h"
#include "engine/gfx/renderer.h"
#include "engine/scene/scene_object.h"

AsItCame& AsItCame::Of(engine::SceneObject& instance) {
    if (auto* known = instance.GetComponent<AsItCame>()) return *known;
    auto* record = instance.AddComponent<AsItCame>();
    record->position_ = instance.GetTransform()->LocalPosition();
    record->rotation_ = instance.GetTransform()->LocalRotation();
    record->Note(instance);
    return *record;
}

// The root's renderers are noted, but not its active flag: parts_ starts with the children, and
// Restore leaves the root off.
void AsItCame::Note(engine::SceneObject& object) {
    for (engine::Component* component : object.Components()) {
        if (auto* renderer = engine::As<engine::Renderer>(component))
            renderers_.push_back({renderer, renderer->SharedMaterials()});
    }
    for (engine::SceneObject* child : object.Children()) {
        parts_.push_back({child, child->IsActive()});
        Note(*child);
    }
}

void AsItCame::RestoreMaterials() {
    for (const Drawn& drawn : renderers_) {
        if (drawn.renderer) drawn.renderer->SetSharedMaterials(drawn.materials);
    }
}

// The animator makes places for bones on demand; they stay.
void AsItCame::FindStrangers(const engine::SceneObject& object,
                             std::vector<engine::SceneObject*>& strangers) const {
    for (engine::SceneObject* child : object.Children()) {
        const bool isOwn =
            child->GetComponent<engine::BoneSocket>() ||
            std::any_of(parts_.begin(), parts_.end(), [&](const Part& part) { return part.object == child; });
        if (isOwn) {
            FindStrangers(*child, strangers);
        } else {
            // The search stops here, since whatever hangs on a stranger moves along with it.
            strangers.push_back(child);
        }
    }
}

std::vector<engine::SceneObject*> AsItCame::Strangers() const {
    std::vector<engine::SceneObject*> strangers;
    FindStrangers(*Owner(), strangers);
    return strangers;
}

// Whatever works on it, such as a fade, puts back what it has changed when it is switched off. Only then is it the
// record's turn.
void AsItCame::Restore() {
    Owner()->SetActive(false);
    RestoreMaterials();
    for (const Part& part : parts_) {
        // The object may have been destroyed since it was noted.
        if (part.object) part.object->SetActive(part.isActive);
    }
    GetTransform()->SetLocalPosition(position_);
    GetTransform()->SetLocalRotation(rotation_);
}
