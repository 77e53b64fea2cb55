// 200 characters of 30 bones that blend two clips, up to the matrices that move their skins; then the same
// with the whole animator step: states of two layers, transitions and five sockets each.

#include "compare.h"
#include "engine/animation/animator.h"
#include "engine/base/format.h"
#include "engine/base/time.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/world.h"

namespace {

using namespace engine;

// Times skinning work as a ratio against a plain loop that reaches its skin matrices through glm
// alone. The skeleton and two motions are built on first use and then shared. Each motion keeps
// the same keys twice, as raw steps for `PlainLoop` and as a clip for the engine, so both sides
// blend the same data with the same weight of 0.3. On either side a skin matrix is the bone's
// placed matrix times its inverse rest matrix. `Compare` runs the plain loop first in each turn,
// then the engine's code.
constexpr size_t characters = 200, boneCount = 30;

// Arms, legs and a head on a spine of five.
int16_t ParentOf(size_t bone) {
    // Bone 4 follows 3, bones 5, 10, 15, 20 and 25 branch off 4, and bone 11 follows 10. A
    // parent's number is always lower than its child's, so one pass in ascending order finds each
    // parent done.
    return static_cast<int16_t>(bone == 0 ? -1 : bone % 5 == 0 && bone > 4 ? 4 : static_cast<int>(bone) - 1);
}

std::shared_ptr<Skeleton> MakeSkeleton() {
    auto root = SceneObject::CreateDetached("root");
    std::vector<SceneObject*> objects;
    for (size_t bone = 0; bone < boneCount; ++bone) {
        // Bone 0 is handled apart because its parent number, -1, would turn into a huge index. For
        // the others the parent has already been pushed, as parents have lower numbers.
        SceneObject* parent = bone == 0 ? root.get() : objects[static_cast<size_t>(ParentOf(bone))];
        objects.push_back(SceneObject::Create(Format("bone {0}", bone), parent));
        objects.back()->GetTransform()->SetLocalPosition({0, 0.2f, 0});
    }
    return Skeleton::FromObjects(*root);
}

struct Step {
    Vec3 place[boneCount];
    Quat turn[boneCount];
    Vec3 size[boneCount];
};

// One looping movement in two forms with equal content. `beat` scales how far the bones turn.
struct Motion {
    std::vector<Step> steps;  // as the plain loop likes it
    std::shared_ptr<AnimationClip> clip;

    Motion(const Skeleton& skeleton, float beat) {
        ClipData data{.bones = skeleton.BoneNames(), .loops = true};
        // Makes 31 steps, not 30: the phase at step 30 is a full circle past that at step 0, so
        // the last step repeats the first and the loop closes without a jump.
        for (int i = 0; i <= 30; ++i) {
            Step& step = steps.emplace_back();
            Pose& pose = data.steps.emplace_back(boneCount);
            for (size_t bone = 0; bone < boneCount; ++bone) {
                // Adding the bone's number shifts each bone by one radian against the one before,
                // so bones don't share the same turn.
                const float phase = static_cast<float>(i) / 30 * 2 * pi + static_cast<float>(bone);
                step.place[bone] = skeleton.RestPose().Position(bone);
                if (bone == 0) step.place[bone].y += std::sin(phase) * 0.05f;
                step.turn[bone] = FromEuler({std::sin(phase) * beat, std::cos(phase) * beat, 0});
                step.size[bone] = one3;
                pose.Set(bone, step.place[bone], step.turn[bone], one3);
            }
        }
        clip = AnimationClip::Create(data);
    }
};

// A static inside the function is built at the first call, so `Walk`, `Wave` and `Binds` can rely
// on the skeleton whichever of them runs first.
const std::shared_ptr<Skeleton>& Bones() {
    static const std::shared_ptr<Skeleton> skeleton = MakeSkeleton();
    return skeleton;
}
const Motion& Walk() {
    static const Motion motion(*Bones(), 20);
    return motion;
}
const Motion& Wave() {
    static const Motion motion(*Bones(), 60);
    return motion;
}

// Inverse rest matrices in the order of the bones. A bone in its rest pose times its bind gives
// the identity, so a skin at rest stays where it was modelled.
std::vector<Matrix> Binds() {
    std::vector<Matrix> binds;
    for (const BoneMatrix& bone : Bones()->RestBones()) binds.push_back(glm::inverse(bone.AsMatrix()));
    return binds;
}

// Spreads the characters over the clip so that they don't sample the same moment: character 100
// gets 3 / 97, about 0.03. The result stays below 1, which `PlainLoop` needs for its indices.
float PhaseOf(size_t character) {
    return static_cast<float>(character % 97) / 97;
}

// The bare minimum: a plain loop over the resampled steps.
void PlainLoop() {
    static const std::vector<Matrix> binds = Binds();
    static std::vector<Matrix> skins(characters * boneCount);
    static Matrix world[boneCount];
    for (size_t character = 0; character < characters; ++character) {
        // The highest phase, 96 / 97, gives about 28.7, so `step + 1` is at most 29 and stays
        // inside the 31 steps. Character 50 gets 14.95, which is step 14 with a share of 0.95.
        const float at = PhaseOf(character) * 29;
        const auto step = static_cast<size_t>(at);
        const float share = at - static_cast<float>(step);
        const Step &a0 = Walk().steps[step], &a1 = Walk().steps[step + 1];
        const Step &b0 = Wave().steps[step], &b1 = Wave().steps[step + 1];
        for (size_t bone = 0; bone < boneCount; ++bone) {
            // A quaternion and its negative are the same turn. With a negative dot product the
            // second is subtracted, so the blend goes the short way round. The result isn't of
            // unit length; one normalize after the last of the three blends makes up for that.
            const auto near = [](const Quat& from, const Quat& to, float t) {
                return glm::dot(from, to) < 0 ? from * (1 - t) - to * t : from * (1 - t) + to * t;
            };
            const Vec3 place = glm::mix(glm::mix(a0.place[bone], a1.place[bone], share),
                                        glm::mix(b0.place[bone], b1.place[bone], share), 0.3f);
            const Vec3 size = glm::mix(glm::mix(a0.size[bone], a1.size[bone], share),
                                       glm::mix(b0.size[bone], b1.size[bone], share), 0.3f);
            const Quat turn = glm::normalize(near(near(a0.turn[bone], a1.turn[bone], share),
                                                  near(b0.turn[bone], b1.turn[bone], share), 0.3f));
            Matrix local = glm::mat4_cast(turn);
            // Scaling the columns of the turn applies the size before the turn, and the place goes
            // into the last column: place * turn * size.
            for (int axis = 0; axis < 3; ++axis) local[axis] *= size[axis];
            local[3] = Vec4(place, 1);
            const int parent = ParentOf(bone);
            // `world` is reused for each character. That works because the parent's entry was
            // already rewritten for this character earlier in the same pass.
            world[bone] = parent < 0 ? local : world[parent] * local;
            skins[character * boneCount + bone] = world[bone] * binds[bone];
        }
    }
    benchmark::DoNotOptimize(skins.data());
}

void Poses(benchmark::State& state) {
    std::vector<BoneMatrix> binds, skins(characters * boneCount);
    for (const Matrix& bind : Binds()) binds.push_back(BoneMatrix::From(bind));
    Pose pose(boneCount), other(boneCount);
    BoneMatrix bones[boneCount];
    // The buffers live outside the lambda, so setting them up isn't timed. `pose` is sampled from
    // one clip, takes in 0.3 of `other`, and is then turned into bone matrices by way of the
    // parents.
    const auto ours = [&] {
        for (size_t character = 0; character < characters; ++character) {
            Walk().clip->Sample(PhaseOf(character), pose);
            Wave().clip->Sample(PhaseOf(character), other);
            pose.BlendTo(other, 0.3f);
            PlaceBones(pose, Bones()->Parents(), bones);
            BoneMatrix* into = &skins[character * boneCount];
            for (size_t bone = 0; bone < boneCount; ++bone) Multiply(bones[bone], binds[bone], into[bone]);
        }
        benchmark::DoNotOptimize(skins.data());
    };
    Compare(state, ours, PlainLoop);
}
// An odd number of turns has a true middle: of 201 ratios the one at index 100 is reported. The
// first turn, which also builds statics, therefore hardly matters.
BENCHMARK(Poses)->Iterations(201);

// Seven states in each of two layers with three ways out of each; both layers play all the time.
std::shared_ptr<AnimatorController> Plan() {
    auto controller = std::make_shared<AnimatorController>();
    for (const char* name : {"Speed", "Fighting", "Hit"}) controller->parameters.push_back({.name = name});
    for (const bool isUpper : {false, true}) {
        AnimatorLayer& layer = controller->layers.emplace_back();
        if (isUpper) layer.bones = {"bone 4"};
        for (int i = 0; i < 7; ++i) {
            AnimatorState& state = layer.states.emplace_back();
            state.name = Format("state {0}", i);
            state.clip = isUpper ? Wave().clip : Walk().clip;
            for (const char* parameter : {"Speed", "Fighting", "Hit"}) {
                // The three ways out differ only in the parameter they test, which makes 2 * 7 * 3
                // = 42 transitions in the plan. The benchmark never sets a parameter while it
                // runs.
                state.transitions.push_back({.to = "state 0", .when = {{.parameter = parameter}}});
            }
        }
    }
    // Transitions refer to states and parameters by name, so this comes after both layers are
    // complete.
    controller->Resolve();
    return controller;
}

void AnimatorSteps(benchmark::State& state) {
    constexpr size_t sockets = 5;
    const auto skin = std::make_shared<Skin>();
    skin->bones = Bones()->BoneNames();
    for (const Matrix& bind : Binds()) {
        // glm stores columns, so the matrix is transposed to read its rows. The fourth row of such
        // a matrix is 0, 0, 0, 1 and is left out; 30 bones give 90 rows.
        for (int row = 0; row < 3; ++row) skin->rows.push_back(glm::transpose(bind)[row]);
    }
    skin->FieldsLoaded();
    const std::shared_ptr<AnimatorController> controller = Plan();
    std::vector<Animator*> animators;
    std::vector<Transform*> held;
    std::vector<Matrix> skins(characters * boneCount);
    for (size_t character = 0; character < characters; ++character) {
        SceneObject* object = SceneObject::Create("character");
        object->GetTransform()->SetPosition({static_cast<float>(character), 0, 0});
        Animator* animator = animators.emplace_back(object->AddComponent<Animator>());
        animator->SetSkeleton(Bones());
        animator->SetController(controller);
        for (size_t i = 0; i < sockets; ++i) {
            // Takes bones 5, 10, 15, 20 and 25, the first of each limb. The skeleton has to be set
            // before its bones can be found.
            held.push_back(animator->FindBone(Format("bone {0}", 5 + i * 5))->GetTransform());
        }
    }
    Time::BeginFrame(0.033);
    const auto ours = [&] {
        Animator::StepAll();
        for (size_t i = 0; i < characters; ++i) {
            animators[i]->PlaceSkin(skin, std::span(&skins[i * boneCount], boneCount));
        }
        // Asks for 200 * 5 = 1,000 world matrices inside the timed part, so that whatever it takes
        // to bring them up to date counts too.
        for (const Transform* place : held) benchmark::DoNotOptimize(place->LocalToWorld());
    };
    Compare(state, ours, PlainLoop);
    // `animators` and `held` are plain pointers into the world, so it is cleared only after the
    // last turn.
    World::Get().Clear();
}
BENCHMARK(AnimatorSteps)->Iterations(201);

}  // namespace
