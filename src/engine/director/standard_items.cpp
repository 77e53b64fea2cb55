/*
 * Changes scene objects at the times a sequence gives: hangs an actor on another object, switches
 * it on or off, selects its camera, or moves and turns it. Trigger notes where the actor stands,
 * and moving and turning work out the pose from that and the time instead of adding up steps.
 * Events of one class find each other through ForEachOf, so a new one can undo what an earlier one
 * did.
 */
#include "engine/director/standard_items.h"

#include <algorithm>

#include "engine/animation/animator.h"
#include "engine/base/console.h"
#include "engine/director/sequence.h"
#include "engine/gfx/camera.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/spawn_pool.h"

namespace engine {

namespace {

constexpr float turnSeconds = 0.3f;  // that a character takes to face its way

// Starts and ends with speed 0: a share of 0.25 gives about 0.16, 0.5 gives 0.5. Expects 0 to 1.
float Soft(float share) {
    return share * share * (3 - 2 * share);
}

// All items of that class in the sequence that `item` belongs to.
template <class T, class F>
void ForEachOf(const SequenceItem& item, F&& call) {
    const Sequence* sequence = item.Owner()->GetComponentInParent<Sequence>(true);
    if (sequence) sequence->Owner()->ForEachComponent<T>(call, true);
}

bool IsCharacters(const SequenceItem& item) {
    return As<CharacterTrackGroup>(item.Owner()->GetComponentInParent<ActorTrackGroup>(true)) != nullptr;
}

// Gets off before its carrier waits in a pool for somebody else.
class Passenger : public Component, public SpawnListener {
    TARN_TYPE(Passenger, Component, "SetParentEventPassenger")
  public:
    Ref<SetParentEvent> event;
    void Despawned() override {
        // Takes the actor back to its old parent, which also destroys this passenger.
        if (event) event->ChangeParent(nullptr);
    }
};

}  // namespace

// --- SetParentEvent

void SetParentEvent::Describe(TypeBuilder<SetParentEvent>& type) {
    type.Fields<&SetParentEvent::parent>();
}

void SetParentEvent::Trigger(SceneObject* actor) {
    // Only the last event that moved it knows the way back.
    ForEachOf<SetParentEvent>(*this, [actor](SetParentEvent* event) {
        // Has to come before the parent and place are read below, or the carrier of an earlier
        // event would be noted as the way back. This event puts its own actor back too when it
        // fires again.
        if (event->moved_ == actor) event->PutBack();
    });
    const Transform& transform = *actor->GetTransform();
    // Noted even without a parent, so that ChangeParent can hang the actor later.
    moved_ = actor;
    root_ = actor->Parent();
    position_ = transform.LocalPosition();
    rotation_ = transform.LocalRotation();
    if (parent) {
        Hang();
    } else {
        LogWarning("{0} has nothing to hang {1} on", DisplayText(), actor->name);
    }
}

void SetParentEvent::ChangeParent(SceneObject* other) {
    if (parent == other) return;
    // Lets go of the old carrier first, because Hang overwrites `carrier_`.
    Unhang();
    parent = other;
    if (parent && moved_) Hang();
}

void SetParentEvent::Hang() {
    carrier_ = parent->GetComponentInParent<Animator>(true);
    if (carrier_) carrier_->KeepBonesMoving(true);
    moved_->SetParent(parent.Get());
    moved_->GetTransform()->SetLocalPosition({0, 0, 0});
    moved_->GetTransform()->SetLocalRotation(noRotation);
    moved_->AddComponent<Passenger>()->event = this;
}

void SetParentEvent::Unhang() {
    if (carrier_) carrier_->KeepBonesMoving(false);
    carrier_ = nullptr;
    if (!moved_) return;
    if (auto* passenger = moved_->GetComponent<Passenger>()) passenger->DestroyNow();
    moved_->SetParent(root_.Get());
}

void SetParentEvent::PutBack() {
    Unhang();
    // Taken only after Unhang, which still needs `moved_`. A second call finds it null and moves
    // nothing.
    SceneObject* moved = std::exchange(moved_, nullptr).Get();
    if (!moved) return;
    // Position and rotation are relative to the old parent, so the actor must hang there again
    // first.
    moved->GetTransform()->SetLocalPosition(position_);
    moved->GetTransform()->SetLocalRotation(rotation_);
}

// --- SwitchObjectEvent

void SwitchObjectEvent::Describe(TypeBuilder<SwitchObjectEvent>& type) {
    type.Fields<&SwitchObjectEvent::on>();
}

void SwitchObjectEvent::Trigger(SceneObject* actor) {
    actor->SetActive(on);
}

void SwitchObjectEvent::Reverse(SceneObject* actor) {
    // The opposite of `on` stands for the state before, so none is stored.
    actor->SetActive(!on);
}

// --- SelectCameraEvent

void SelectCameraEvent::Trigger(SceneObject* actor) {
    Camera* camera = actor->GetComponentInChildren<Camera>(true);
    if (!camera) {
        LogWarning("{0}: {1} has no camera", DisplayText(), actor->name);
        return;
    }
    // Has to be found out before Select, which clears `switchedOn_` in the other events. Stays
    // null when none of them has switched a camera on.
    before_ = nullptr;
    ForEachOf<SelectCameraEvent>(*this, [this](SelectCameraEvent* event) {
        if (event->switchedOn_) before_ = event->switchedOn_;
    });
    Select(camera);
}

// Switches off only cameras that these events have noted as switched on by them. One found already
// on isn't noted. Null leaves none of theirs on.
void SelectCameraEvent::Select(Camera* camera) {
    ForEachOf<SelectCameraEvent>(*this, [camera](SelectCameraEvent* event) {
        if (event->switchedOn_ && event->switchedOn_ != camera) {
            std::exchange(event->switchedOn_, nullptr)->SetEnabled(false);
        }
    });
    if (!camera || camera->IsEnabled()) return;
    switchedOn_ = camera;
    camera->SetEnabled(true);
}

// --- MoveActor

void MoveActor::Describe(TypeBuilder<MoveActor>& type) {
    type.Fields<&MoveActor::path, &MoveActor::isSoft>();
}

void MoveActor::AddMark(const Vec3& place) {
    // A place within a thousandth of the last one is dropped, since PlaceAt divides by the way
    // between marks.
    const float way = marks_.empty() ? 0 : Distance(marks_.back().place, place);
    if (marks_.empty()) {
        marks_.push_back({place, 0});
    } else if (way > 1e-3f) {
        marks_.push_back({place, marks_.back().way + way});
    }
}

void MoveActor::Initialize() {
    marks_.clear();
    marks_.reserve(path.size() + 1);
}

void MoveActor::Trigger(SceneObject* actor) {
    marks_.clear();
    from_ = actor->GetTransform()->Rotation();
    AddMark(actor->GetTransform()->Position());
    for (const Ref<Transform>& mark : path) {
        if (mark) AddMark(mark->Position());
    }
}

void MoveActor::SetTime(SceneObject* actor, float time, float) {
    // An action that is jumped over gets no Trigger, so the marks may still be missing.
    if (marks_.empty()) Trigger(actor);
    Place(*actor, time);
}

// A curve through all marks. Since it counts the way and not the marks, the speed stays the same between near and
// far ones.
Vec3 MoveActor::PlaceAt(float way) const {
    // Needs at least two marks. With marks at 0, 5 and 20, a way of 7 gives `to` = 2 and t = 2/15.
    // The search stops at the last mark, so `to` stays in range even at the very end.
    const auto behind = std::find_if(marks_.begin() + 1, marks_.end() - 1,
                                     [way](const Mark& mark) { return way < mark.way; });
    const size_t to = static_cast<size_t>(behind - marks_.begin());
    const auto direction = [this](size_t i) {
        // The direction at a mark runs from its neighbour before to the one after, so adjoining
        // pieces of the curve meet without a kink. At the ends the mark itself replaces the
        // missing neighbour.
        const Mark &before = marks_[i > 0 ? i - 1 : 0], &after = marks_[std::min(i + 1, marks_.size() - 1)];
        return (after.place - before.place) / (after.way - before.way);
    };
    const Mark &a = marks_[to - 1], &b = marks_[to];
    const float length = b.way - a.way, t = (way - a.way) / length, back = t - 1;
    return a.place * ((1 + 2 * t) * back * back) + b.place * (t * t * (3 - 2 * t)) +
           direction(to - 1) * (length * t * back * back) + direction(to) * (length * t * t * back);
}

void MoveActor::Place(SceneObject& actor, float time) {
    if (marks_.size() < 2) return;
    const float share = duration > 0 ? Clamp01(time / duration) : 1;
    const float whole = marks_.back().way, way = whole * (isSoft ? Soft(share) : share);
    Transform& transform = *actor.GetTransform();
    transform.SetPosition(PlaceAt(way));
    if (!IsCharacters(*this)) return;
    constexpr float step = 0.01f;
    // Looks a hundredth back and ahead, held within the path, so there is a heading at both ends
    // too.
    Vec3 direction = PlaceAt(std::min(way + step, whole)) - PlaceAt(std::max(way - step, 0.f));
    // Keeps the character upright. If nothing is left, as on a vertical climb, its rotation stays
    // as it is.
    direction.y = 0;
    if (Length(direction) > 0)
        transform.SetRotation(Slerp(from_, LookRotation(direction), Clamp01(time / turnSeconds)));
}

// --- TurnActor

void TurnActor::Describe(TypeBuilder<TurnActor>& type) {
    type.Fields<&TurnActor::lookAt, &TurnActor::turnTime>();
}

void TurnActor::Trigger(SceneObject* actor) {
    from_ = actor->GetTransform()->Rotation();
}

void TurnActor::Turn(SceneObject& actor, float time) {
    if (!lookAt) return;
    Transform& transform = *actor.GetTransform();
    // Worked out anew at each call, so the turn follows a target that moves meanwhile.
    Vec3 direction = lookAt->Position() - transform.Position();
    if (IsCharacters(*this)) direction.y = 0;
    if (Length(direction) == 0) return;
    // A turn time of 2 s in an action of 1 s is cut to 1 s, so the turn is complete when the
    // action ends.
    const float within = std::min(turnTime, duration);
    const float share = within > 0 ? Clamp01(time / within) : 1;
    transform.SetRotation(Slerp(from_, LookRotation(direction), Soft(share)));
}

}  // namespace engine
