// Which looks follow from what somebody wears. Nothing is loaded.

#include <gtest/gtest.h>

#include "appearance/animation/animator_control.h"
#include "appearance/animation/animator_helper.h"
#include "appearance/assembly/bone_binding.h"
#include "appearance/looks/appearance_order.h"
#include "appearance/looks/appearance_strategies.h"
#include "engine/animation/animation_clip.h"
#include "engine/animation/animator.h"
#include "engine/animation/animator_controller.h"
#include "engine/animation/skin_binding.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/world.h"

namespace {

// Merge pairs skins by position and attachments by key. A replacing merge takes cloak and belt
// from next but keeps hair, as next's list ends before the third slot. A filling merge puts in
// belt alone, because the second slot of worn is the only empty one, and it adds the key T without
// touching S.
TEST(LooksTest, AnOrderReplacesOrOnlyFillsWhatIsEmpty) {
    using Attachments = std::map<std::string, std::string>;
    AppearanceOrder worn("body");
    worn.skinPath = {"coat", "", "hair"};
    worn.attachmentWithSocket = {{"S", "a"}};
    AppearanceOrder next("");
    next.skinPath = {"cloak", "belt"};
    next.attachmentWithSocket = {{"S", "b"}, {"T", "c"}};

    AppearanceOrder replaced = worn, filled = worn;
    replaced.Merge(next, false);
    filled.Merge(next, true);
    // The empty skeleton path of next does not wipe out "body", even in a merge that replaces.
    EXPECT_EQ(replaced.skeletonPath, "body");
    EXPECT_EQ(replaced.skinPath, (std::vector<std::string>{"cloak", "belt", "hair"}));
    EXPECT_EQ(replaced.attachmentWithSocket, (Attachments{{"S", "b"}, {"T", "c"}}));
    EXPECT_EQ(filled.skinPath, (std::vector<std::string>{"coat", "belt", "hair"}));
    EXPECT_EQ(filled.attachmentWithSocket, (Attachments{{"S", "a"}, {"T", "c"}}));
}

TEST(LooksTest, ASocketTellsWhatHangsInItInAnyCase) {
    // Besides the case, the rows vary what surrounds the telling part: x_Weapon_B1 counts as
    // Weapon_B in spite of the text before and after it. A socket without a name falls through to
    // Other.
    const std::pair<const char*, AppearanceIdentity> sockets[] = {
        {"GUADIAN_L_HAND", AppearanceIdentity::guadian_L_hand},
        {"guadian_l_talon", AppearanceIdentity::guadian_L_talon},
        {"guadian-transspell", AppearanceIdentity::guadian_TransSpell},
        {"x_Weapon_B1", AppearanceIdentity::Weapon_B},
        {"", AppearanceIdentity::Other},
    };
    for (const auto& [socket, identity] : sockets)
        EXPECT_EQ(AppearanceXStrategy::GetAppearanceIdentity(socket), identity) << socket;
}

TEST(LooksTest, AWeaponsFashionTellsItsClips) {
    // Unlike the sockets above, the fashion has to match in case: ftskinbow is as unknown as an
    // empty name, and both give etInvalid rather than an error.
    EXPECT_EQ(AnimatorHelper::GetEquipTypeFunc("ftSkinBow"), "etBow");
    EXPECT_EQ(AnimatorHelper::GetEquipTypeFunc("ftskinbow"), "etInvalid");
    EXPECT_EQ(AnimatorHelper::GetEquipTypeFunc(""), "etInvalid");
}

TEST(LooksTest, ASkinWithABoneMapperHangsOnTheBonesThatItNames) {
    const auto shared = std::make_shared<engine::Skin>();
    shared->bones = {"joint1", "joint2"};
    shared->rows.resize(6);
    // The skin is filled by hand, so FieldsLoaded is called by hand too, once bones and rows are
    // both in place.
    shared->FieldsLoaded();
    engine::SceneObject* coat = engine::SceneObject::Create("coat");
    coat->AddComponent<BoneMapper>()->boneNames = {"Bip001", "Bip001 Head"};
    coat->AddComponent<engine::SkinnedRenderer>();
    auto* binding = coat->AddComponent<engine::SkinBinding>();
    binding->SetSkin(shared);
    auto* group = coat->AddComponent<AppearanceSkinGroup>();
    group->allSkins = {coat->GetComponent<engine::SkinnedRenderer>()};
    auto* bones = engine::SceneObject::Create("skeleton")->AddComponent<BoneLookupTable>();
    group->BindToBones(bones);

    // The names of the mapper land on a skin of the binding's own. Writing them into the shared
    // one would rename the bones of everything else that uses it.
    EXPECT_EQ(binding->GetSkin()->bones, (std::vector<std::string>{"Bip001", "Bip001 Head"}));
    EXPECT_EQ(shared->bones[0], "joint1") << "others hang on it, too";
    // A mapper with fewer names than the skin has bones replaces just the first ones. The second
    // bone keeps "Bip001 Head" and not "joint2", so binding again starts from the skin that was
    // renamed before.
    coat->GetComponent<BoneMapper>()->boneNames = {"Root"};
    group->BindToBones(bones);
    EXPECT_EQ(binding->GetSkin()->bones, (std::vector<std::string>{"Root", "Bip001 Head"}));
    engine::World::Get().Clear();
}

// The clip is named by its whole path, and the search goes by the part between the last slash and
// the extension: "howl". The name of the state that plays it, "idle", finds nothing.
TEST(LooksTest, AModelsClipIsFoundByTheNameOfItsFile) {
    const auto clip = std::make_shared<engine::AnimationClip>();
    clip->name = "Assets/Model/Wolf/howl.anim";
    const auto controller = std::make_shared<engine::AnimatorController>();
    engine::AnimatorState& state = controller->layers.emplace_back().states.emplace_back();
    state.name = "idle";
    state.clip = clip;
    controller->Resolve();
    engine::SceneObject* model = engine::SceneObject::Create("wolf");
    model->AddComponent<engine::Animator>()->SetController(controller);
    const auto* control = model->AddComponent<AnimatorControl>();
    EXPECT_EQ(control->GetAnimationClipByName("howl"), clip);
    EXPECT_EQ(control->GetAnimationClipByName("idle"), nullptr);
    engine::World::Get().Clear();
}

// Each tells its mount when it runs.
TEST(LooksTest, NobodySitsOnWhatHeCarries) {
    const auto make = [](engine::SceneObject* parent) {
        engine::SceneObject* model = engine::SceneObject::Create("model", parent);
        model->AddComponent<engine::Animator>();
        return model->AddComponent<AnimatorControl>();
    };
    AnimatorControl *stag = make(nullptr), *rider = make(nullptr);
    // The first mount holds. The next two are refused, since the stag already carries the rider
    // and the saddle is the stag's own child. Were the stag to sit on its rider, OnRun would be
    // passed from one to the other without end.
    rider->Mount(stag->GetTransform());
    stag->Mount(rider->GetTransform());
    stag->Mount(engine::SceneObject::Create("saddle", stag->Owner())->GetTransform());
    rider->OnRun(1);
    EXPECT_TRUE(rider->HasMount());
    EXPECT_FALSE(stag->HasMount());
    engine::World::Get().Clear();
}

}  // namespace
