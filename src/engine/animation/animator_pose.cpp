// From the states of an animator to the places of bones, of the objects that stand for them, and of the
// scenery that an animator without a skeleton moves.

#include <algorithm>
#include <cmath>
#include <cstring>
#include <set>

#include "engine/animation/animator.h"
#include "engine/animation/look_at_ik.h"
#include "engine/base/console.h"
#include "engine/base/time.h"
#include "engine/gfx/draw_list.h"
#include "engine/scene/scene_object.h"

namespace engine {

namespace {

// Slow at both ends, so that a cross-fade neither begins nor ends with a jerk.
float Eased(float share) {
    // A share outside 0 to 1 counts as the nearer end. 0.25 becomes 0.0625 * 2.5, about 0.16,
    // while 0.5 stays 0.5.
    const float t = Clamp01(share);
    return t * t * (3 - 2 * t);
}

// Such a mesh is mostly drawn out over the whole place. Once for each skin.
void WarnOfMissingBone(const Skin& skin, const std::string& bone) {
    // The names are kept until the program ends, and two skins of the same name share one warning.
    static std::set<std::string> told;
    if (told.insert(skin.name).second)
        LogWarning("{0} hangs on a skeleton without its bone {1}", skin.name, bone);
}

// Sampled into and used up at once.
Pose& Scratch(size_t number, size_t bones) {
    // The two poses only grow, so one may have more groups than the rig asks for, and it holds
    // what its last user left. Number 0 takes a whole layer, number 1 the clip that fades in or
    // the motion of the root; using a number again overwrites it.
    static Pose poses[2];
    Pose& pose = poses[number];
    if (pose.Groups().size() < (bones + 3) / 4) pose.Resize(bones);
    return pose;
}

float RoundPart(double time, const AnimationClip& clip) {
    return static_cast<float>(clip.Loops() ? time - std::floor(time) : std::min(time, 1.0)) * clip.Length();
}

}  // namespace

// --- Poses

void Animator::PoseChanged() {
    // The work waits until Bones is asked, so several changes in a row cost one pose.
    isPoseStale_ = true;
}

// Only where something is drawn at all: without a picture nobody is out of sight.
bool Animator::IsOutOfSight() const {
    // A seenInFrame_ of 0 means not drawn yet. One frame of grace is left: seen in frame 10, the
    // animator still counts as in sight in 11 and is out of sight from 12 on.
    return bonesAreWatched_ <= 0 && seenInFrame_ != 0 && BonePalettes::Frame() > seenInFrame_ + 1;
}

const std::vector<BoneMatrix>& Animator::Bones() const {
    // A nested call during the work gets the bones as far as they are; without isWorking_ it would
    // start following or posing again from within.
    if (isPoseStale_ && !isWorking_) WorkOutPose();
    // With the animator off, others may move the objects that stand for bones, and the bones then
    // go after them.
    if (!IsActiveAndEnabled() && !sockets_.empty() && !isWorking_) FollowSockets();
    return bones_;
}

void Animator::WorkOutPose() const {
    // Cleared even without a rig, so that the attempt isn't repeated until the flag is set again.
    isPoseStale_ = false;
    const std::shared_ptr<Skeleton>& rig = Rig();
    if (!rig) return;
    isWorking_ = true;  // looking at something may ask for the place of an own bone
    // A rig of another size starts at rest. SampleLayer may write nothing at all, and the pose
    // must hold usable places even then.
    if (pose_.BoneCount() != rig->BoneCount()) {
        pose_ = rig->RestPose();
        bones_.resize(rig->BoneCount());
    }
    for (size_t l = 0; l < layers_.size(); ++l) {
        const Layer& layer = layers_[l];
        // A first layer without shares for single bones fills the pose directly, whatever its
        // weight. Other layers go through a scratch pose: one of weight 0.5 that answers 0.5 is
        // blended in by 0.25.
        if (l == 0 && layer.shares.empty()) {
            SampleLayer(l, pose_);
        } else if (layer.weight > 0) {
            Pose& own = Scratch(0, rig->BoneCount());
            const float share = SampleLayer(l, own) * layer.weight;
            // At a share of 0 the scratch pose may hold leftovers, since SampleLayer can answer 0
            // without writing to it.
            if (share > 0) pose_.BlendTo(own, share, layer.shares.empty() ? nullptr : layer.shares.data());
        }
    }
    // MoveByRoot gives the way along x and z to the object. The root bone goes back to its rest in
    // these two, or the model would move twice; its height stays in the pose.
    if (applyRootMotion && rig->BoneCount() > 0) {
        const Vec3 place = pose_.Position(0), rest = rig->RestPose().Position(0);
        pose_.Set(0, {rest.x, place.y, rest.z}, pose_.Rotation(0), pose_.Scale(0));
    }
    // Parents are applied only now, after all blending. Looking comes last because it turns places
    // in the model; pose_ itself doesn't learn of it.
    PlaceBones(pose_, rig->Parents(), bones_.data());
    if (lookAt_) lookAt_->Apply(*this, bones_);
    isWorking_ = false;
}

// Answers how much the layer has to say: a state without a clip leaves the pose as it is.
float Animator::SampleLayer(size_t l, Pose& pose) const {
    const Layer& layer = layers_[l];
    Playing now = layer.now;
    if (now.state < 0) now = {layer.wish.state, layer.wish.time};  // seen before its first step
    const auto clipOf = [&](const Playing& playing) {
        const AnimationClip* clip = ClipOf(l, playing).get();
        return clip ? clip->For(Rig()) : nullptr;
    };
    const AnimationClip* from = clipOf(now);
    const AnimationClip* to = layer.next.state >= 0 ? clipOf(layer.next) : nullptr;
    const float faded = layer.next.state < 0 ? 0 : Eased(layer.faded / layer.fadeSeconds);
    if (layer.isFrozen) {
        // The target may be the frozen pose itself, which then holds the right places already.
        if (&pose != &layer.frozen) std::ranges::copy(layer.frozen.Groups(), pose.Groups().begin());
    } else if (from) {
        from->Sample(RoundPart(now.time, *from), pose);
    } else if (l > 0 && to) {
        // An upper layer that comes from a state without a clip has nothing to blend from. The new
        // clip fills the pose alone and the fade becomes the share of the layer, so the layers
        // below shine through until it is complete.
        to->Sample(RoundPart(layer.next.time, *to), pose);
        return faded;
    }
    if (to) {
        // Scratch pose 0 may be the target here, so the second clip needs the other one. Both ends
        // of the fade are mixed afterwards, and the layer counts in full.
        Pose& other = Scratch(1, Rig()->BoneCount());
        to->Sample(RoundPart(layer.next.time, *to), other);
        pose.BlendTo(other, faded);
        return 1;
    }
    // No clip comes in here. An upper layer that fades to a state without one gives way: three
    // quarters through, the eased fade is about 0.84 and the layer still counts 0.16. Without a
    // next state the fade is 0 and the answer 1.
    return !from && !layer.isFrozen ? 0 : l > 0 ? 1 - faded : 1;
}

// Moves the object by the difference between two places of the root bone, with whole rounds added.
// If a looping clip walks 2 units a round at even speed, going from 0.9 to 1.2 gives 2.4 - 1.8 =
// 0.6; without the rounds it would jump back by 1.4.
void Animator::MoveByRoot(const AnimationClip& source, double from, double to) {
    const AnimationClip* clip = source.For(Rig());
    if (!clip) return;
    Pose& pose = Scratch(1, Rig()->BoneCount());
    const auto placeAt = [&](double time) {
        const double rounds = clip->Loops() ? std::floor(time) : 0;
        const auto rootAt = [&](double part) {
            clip->Sample(static_cast<float>(part) * clip->Length(), pose);
            return pose.Position(0);
        };
        const Vec3 wayOfRound = rounds > 0 ? rootAt(1) - rootAt(0) : zero3;
        return rootAt(std::min(time - rounds, 1.0)) + wayOfRound * static_cast<float>(rounds);
    };
    Vec3 way = placeAt(to) - placeAt(from);
    way.y = 0;
    Transform& place = *GetTransform();
    // The way is measured along the axes of the model. Scale and rotation of the object bring it
    // into the space of its parent, where the local position counts.
    place.SetLocalPosition(place.LocalPosition() + place.LocalRotation() * (way * place.LocalScale()));
}

// --- Skins

Animator::BoundSkin& Animator::Bind(const std::shared_ptr<Skin>& skin) {
    // PaletteFor holds on to the returned reference while PlaceSkin binds the same skin again.
    // That is sound because a known skin is found here, before the list is changed.
    for (BoundSkin& bound : skins_) {
        if (bound.skin == skin) return bound;
    }
    // A count of 1 means that this list is the last owner, so the entry can go. That is looked at
    // only when a new skin arrives.
    std::erase_if(skins_, [](const BoundSkin& bound) { return bound.skin.use_count() == 1; });
    BoundSkin& bound = skins_.emplace_back(BoundSkin{skin});
    for (const std::string& name : skin->bones) {
        const int bone = skeleton_ ? skeleton_->FindBone(name) : -1;
        // Each bone of the skin gets an entry, -1 for one not found, so that the index stays that
        // of the skin. The first missing bone sets lacksBones and warns; further ones are silent.
        bound.bones.push_back(static_cast<int16_t>(bone));
        if (skeleton_ && bone < 0 && !std::exchange(bound.lacksBones, true)) WarnOfMissingBone(*skin, name);
    }
    return bound;
}

uint32_t Animator::PaletteFor(const std::shared_ptr<Skin>& skin) {
    // This must come before seenInFrame_ is set, because from then on the animator counts as in
    // sight.
    if (IsOutOfSight()) PlaceSockets();  // it comes into sight again
    seenInFrame_ = BonePalettes::Frame();
    BoundSkin& bound = Bind(skin);
    // Draws of the same skin within one frame share a palette; the matrices are worked out for the
    // first of them.
    if (bound.frame != BonePalettes::Frame()) {
        const std::span<Matrix> bones = BonePalettes::Add(skin->bones.size(), bound.palette);
        PlaceSkin(skin, bones);
        bound.frame = BonePalettes::Frame();
    }
    return bound.palette;
}

void Animator::PlaceSkin(const std::shared_ptr<Skin>& skin, std::span<Matrix> into) {
    static_assert(sizeof(Matrix) == sizeof(BoneMatrix));
    const BoundSkin& bound = Bind(skin);
    const std::vector<BoneMatrix>& bones = Bones();
    const BoneMatrix toWorld = BoneMatrix::From(GetTransform()->LocalToWorld());
    BoneMatrix withRoot = toWorld;
    // Bones that the skeleton lacks go along with bone 0: its place now times the inverse of its
    // place at rest. At rest this is the identity, and the vertices stay where the mesh has them.
    if (bound.lacksBones && !bones.empty()) {
        const Matrix moved = bones[0].AsMatrix() * glm::inverse(skeleton_->RestBones()[0].AsMatrix());
        Multiply(toWorld, BoneMatrix::From(moved), withRoot);
    }
    for (size_t i = 0; i < std::min(into.size(), bound.bones.size()); ++i) {
        const int bone = bound.bones[i];
        BoneMatrix world = withRoot, placed;
        if (bone >= 0 && static_cast<size_t>(bone) < bones.size()) {
            // Read from the right: the bind takes a vertex from the mesh to its bone, the bone
            // takes it into the model, and toWorld from there into the world.
            Multiply(bones[static_cast<size_t>(bone)], skin->Binds()[i], placed);
            Multiply(toWorld, placed, world);
        }
        std::memcpy(static_cast<void*>(&into[i]), &world, sizeof world);
    }
}

// --- Objects that stand for bones

const std::string& BoneSocket::BoneName() const {
    return bone.empty() ? Owner()->name : bone;
}

void BoneSocket::Describe(TypeBuilder<BoneSocket>& type) {
    type.Fields<&BoneSocket::bone>();
}

void BoneSocket::Created() {
    // Only the direct parent is asked, as the places of sockets are written as local ones against
    // the object of the animator.
    Animator* animator = Owner()->Parent() ? Owner()->Parent()->GetComponent<Animator>() : nullptr;
    if (animator) animator->AdoptSockets();
}

void Animator::AdoptSockets() {
    if (!skeleton_) return;
    for (SceneObject* child : Owner()->Children()) {
        const auto* marked = child->GetComponent<BoneSocket>();
        const int bone = marked ? skeleton_->FindBone(marked->BoneName()) : -1;
        if (bone >= 0) AddSocket(bone, *child);
    }
}

SceneObject* Animator::FindBone(std::string_view name) {
    const int bone = skeleton_ ? skeleton_->FindBone(name) : -1;
    if (bone < 0) return nullptr;
    // Places may be old while nothing is drawn; the caller should get an object that stands where
    // the bone is now.
    if (IsOutOfSight()) PlaceSockets();
    const auto find = [&]() -> SceneObject* {
        for (const Socket& socket : sockets_) {
            if (socket.bone == bone && socket.place) return socket.place->Owner();
        }
        return nullptr;
    };
    if (SceneObject* known = find()) return known;
    if (sockets_.empty()) AdoptSockets();  // it may not have been active yet
    if (SceneObject* known = find()) return known;
    SceneObject* object = SceneObject::Create(name, Owner());
    object->SetLayer(Owner()->Layer());
    AddSocket(bone, *object);
    // The name in the component stays empty, so BoneName answers with that of the object. If
    // creating it adopts sockets again, AddSocket finds the place in its list and adds no second
    // one.
    object->AddComponent<BoneSocket>();
    PlaceSockets();
    return object;
}

void Animator::AddSocket(int bone, SceneObject& object) {
    Transform* place = object.GetTransform();
    // Sockets whose objects are gone are dropped here. An object can be listed once, but several
    // objects may stand for one bone; FindBone answers with the first.
    std::erase_if(sockets_, [](const Socket& socket) { return !socket.place; });
    for (const Socket& socket : sockets_) {
        if (socket.place == place) return;
    }
    sockets_.push_back({bone, place});
}

void Animator::PlaceSockets() {
    const std::vector<BoneMatrix>& bones = Bones();
    for (Socket& socket : sockets_) {
        // An object that others have moved leads its bone and is not written to. The cast makes a
        // negative bone huge, so it fails the same test as one beyond the end.
        if (!socket.place || socket.isMovedByOthers || static_cast<size_t>(socket.bone) >= bones.size())
            continue;
        const Matrix matrix = bones[static_cast<size_t>(socket.bone)].AsMatrix();
        // The lengths of the columns are the scale; divided by them, the columns are a pure
        // rotation. The lower bound keeps a bone of size 0 from dividing by zero.
        const Vec3 size(Length(Vec3(matrix[0])), Length(Vec3(matrix[1])), Length(Vec3(matrix[2])));
        glm::mat3 turn(matrix);
        for (int axis = 0; axis < 3; ++axis) turn[axis] /= std::max(size[axis], 1e-6f);
        // What is written to the object is remembered too, since FollowSockets tells by the
        // difference whether somebody else has moved it.
        socket.position = Vec3(matrix[3]);
        socket.rotation = glm::normalize(glm::quat_cast(turn));
        // A size that somebody else gave it stays until the bone's own changes.
        const bool isSameSize = SameVector(size, socket.scale);
        if (!isSameSize) socket.scale = size;
        socket.place->SetLocalPosition(socket.position);
        socket.place->SetLocalRotation(socket.rotation);
        if (!isSameSize) socket.place->SetLocalScale(socket.scale);
    }
}

void Animator::FollowSockets() const {
    // Runs once a frame at most: the exchange notes this frame and answers with the one before.
    if (std::exchange(followedFrame_, Time::Frame()) == Time::Frame()) return;
    std::vector<const Transform*> movers(bones_.size());
    bool isMoved = false;
    for (Socket& socket : sockets_) {
        if (!socket.place || static_cast<size_t>(socket.bone) >= bones_.size()) continue;
        const Transform& place = *socket.place;
        // Once set, the mark stays. A rotation and its opposite are the same, hence the absolute
        // value; the dot product is the cosine of half the angle, so 0.99999 lets about half a
        // degree pass.
        socket.isMovedByOthers |= !SameVector(place.LocalPosition(), socket.position) ||
                                  std::fabs(glm::dot(place.LocalRotation(), socket.rotation)) < 0.99999f;
        if (socket.isMovedByOthers) movers[static_cast<size_t>(socket.bone)] = &place;
        isMoved |= socket.isMovedByOthers;
    }
    if (!isMoved) return;
    isWorking_ = true;
    for (size_t bone = 0; bone < bones_.size(); ++bone) {
        const int parent = Rig()->Parent(bone);
        const Vec3 size = pose_.Scale(bone);
        const BoneMatrix own = BoneMatrix::From(
            movers[bone] ? TransformMatrix(movers[bone]->LocalPosition(), movers[bone]->LocalRotation(), size)
                         : TransformMatrix(pose_.Position(bone), pose_.Rotation(bone), size));
        // A moved object already has its place in the model, so no parent is applied. Other bones
        // keep their place from the pose against a parent that stands earlier in the list and is
        // therefore done.
        if (movers[bone] || parent < 0) {
            bones_[bone] = own;
        } else {
            Multiply(bones_[static_cast<size_t>(parent)], own, bones_[bone]);
        }
    }
    // isWorking_ is still set, so the call to Bones in there just returns these bones.
    const_cast<Animator*>(this)->PlaceSockets();  // what hangs on the bones that only follow
    isWorking_ = false;
}

// --- Scenery

void Animator::FindObjects() {
    objectRig_ = Skeleton::FromObjects(*Owner());
    objects_.clear();
    // Walks the children in the same order as Skeleton::FromObjects and stops at the same count,
    // so that an index into objects_ is also the number of the bone. The two walks must change
    // together.
    const auto collect = [this](const auto& self, const SceneObject& object) -> void {
        for (SceneObject* child : object.Children()) {
            if (objects_.size() == objectRig_->BoneCount()) return;
            objects_.emplace_back(child->GetTransform());
            self(self, *child);
        }
    };
    collect(collect, *Owner());
}

// Only those that a clip names are its business.
void Animator::MoveObjects() {
    // Called for its effect: it brings pose_ up to date. The places in there are against parents,
    // which is what local transforms take.
    Bones();
    for (size_t l = 0; l < layers_.size(); ++l) {
        for (const Playing* playing : {&layers_[l].now, &layers_[l].next}) {
            const AnimationClip* clip = ClipOf(l, *playing).get();
            if (!clip) continue;
            for (const std::string& name : clip->Bones()) {
                const int bone = objectRig_->FindBone(name);
                // The object may have gone since FindObjects ran; then the bone is left out.
                Transform* place = bone < 0 ? nullptr : objects_[static_cast<size_t>(bone)].Get();
                const auto at = static_cast<size_t>(std::max(bone, 0));
                if (!place) continue;
                place->SetLocalPosition(pose_.Position(at));
                place->SetLocalRotation(pose_.Rotation(at));
                place->SetLocalScale(pose_.Scale(at));
            }
        }
    }
}

}  // namespace engine
