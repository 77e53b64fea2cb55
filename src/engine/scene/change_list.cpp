#include "engine/scene/change_list.h"

#include "engine/scene/scene_object.h"

namespace engine {

void ChangeWatch::Begin(std::vector<ChangeWatch*>& changed, const SceneObject& object, void* item) {
    End();
    transform_ = object.GetTransform();
    next_ = std::exchange(transform_->watches_, this);
    changed_ = &changed;
    item_ = item;
    Note();
}

void ChangeWatch::End() {
    if (!transform_) return;
    ChangeWatch** at = &transform_->watches_;
    while (*at != this) at = &(*at)->next_;
    *at = next_;
    transform_ = nullptr;
    if (place_ == 0) return;
    // The last one takes its place: the list must not grow while nobody looks at it, as without drawing.
    ChangeWatch* const last = changed_->back();
    (*changed_)[place_ - 1] = last;
    last->place_ = place_;
    changed_->pop_back();
    place_ = 0;
}

void ChangeWatch::Note() {
    if (place_ != 0 || !transform_) return;
    changed_->push_back(this);
    place_ = static_cast<uint32_t>(changed_->size());
}

// A transform tells of its next move only once somebody has read its place since the last one.
void* ChangeWatch::Take() {
    place_ = 0;
    transform_->LocalToWorld();
    return item_;
}

}  // namespace engine
