// What players look like while they fight, change and go, in a level of the sample game.

#include "appearance/animation/animator_helper.h"
#include "appearance/animation/animator_helper_com.h"
#include "appearance/assembly/appearance_xx_com.h"
#include "appearance/dress/dress_actor_manager.h"
#include "appearance/looks/appearance_strategies.h"
#include "appearance/weapons/weapon_control.h"
#include "engine/animation/animator.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "in_level.h"
#include "world/game.h"

namespace {

class LooksInLevel : public InLevel {
  protected:
    LooksInLevel() : InLevel(1001) {}  // where nobody fights and dies
    MainRole& hero = *EntityManager::Instance()->MainRole();

    const engine::MeshRenderer* Sword() const {
        const auto* sword = hero.Proxy()->Owner()->GetComponentInChildren<WeaponControl>(true);
        return sword ? sword->Owner()->GetComponentInChildren<engine::MeshRenderer>(true) : nullptr;
    }
};

TEST_F(LooksInLevel, WhoGetsAModelNextFindsNothingOfTheLastOne) {
    PlayUntil([&] { return Sword(); });
    const engine::MeshRenderer* sword = Sword();
    const auto glow = [&] { return sword->SharedMaterials()[0]->GetFloat("_BatiPower"); };
    const float own = glow();
    hero.AppXXCom()->SetAllRendererProp("_BatiPower", own + 5);
    engine::Transform* hand = hero.AppXXCom()->FindSocket("guadian_r_hand");
    ASSERT_TRUE(hand);
    const engine::Ref<engine::SceneObject> torch = engine::SceneObject::Create("torch", hand->Owner());
    hero.ShowWeapon("");
    hero.FadeWeapon(WeaponIdentity::guadian_R_hand, WeaponState::Default, 5, game::Env().GhostShapeMaterial,
                    "_AlphaValue", engine::Curve::Linear(0, 1, 1, 0));
    Play(0.2);
    hero.Proxy()->Hide();
    Play(0.1);
    EXPECT_FALSE(torch);
    EXPECT_EQ(glow(), own);
}

TEST_F(LooksInLevel, AStageShowsAPetInItsOwnCoatAndMayOutliveAllManagers) {
    WholeGame::Run(R"lua(
        for name, id in pairs {pet = 300001, role = 0} do
            local loader = SceneObject.Create(name, EntityManager.Instance.sceneObject):AddComponent(DressActorLoader)
            loader.loadEntityType, loader.templateId = DressActorLoader.LoadEntityType[name], id
            loader.job, loader.sex, loader.shape, loader.hair, loader.face = 1, 1, 1, 1, 1
            loader:LoadDressActor()
        end)lua");
    const auto isThere = [](const char* name) {
        return engine::World::Get().FindObject(name)->GetComponentInChildren<engine::Animator>() != nullptr;
    };
    PlayUntil([&] { return isThere("pet") && isThere("role"); });
}

TEST_F(LooksInLevel, AWindowThatClosesAtOnceLeavesNobodyBehind) {
    const auto count = [] {
        Play(1);
        return CountObjects(engine::World::Get().Roots());
    };
    const auto show = [&](bool twice) {
        engine::SceneObject* stage = engine::SceneObject::Create("stage");
        for (int i = 0; i <= twice; ++i)
            DressActorManager::Instance()->LoadEntity(hero.DetailData(), stage->GetTransform());
        if (twice) Play(2);
        stage->DestroyNow();
    };
    show(true);
    const size_t before = count();
    for (int i = 0; i < 5; ++i) show(false);
    EXPECT_LE(count(), before);
}

TEST_F(LooksInLevel, UnknownClothesStillHaveABodyInThem) {
    SyncRoleData role = *hero.DetailData();
    role.clothes_id = 99;
    EXPECT_FALSE(AppearanceRoleStrategy::GetMainNodeInfo(role, false, true).assetPaths[0].empty());
}

// The body stays, and leaves its fighting states later.
TEST_F(LooksInLevel, NewClothesInAFightDontEndIt) {
    const int& states = hero.AnimCom()->fightingRefCount;
    hero.AnimatorHelper()->Play("attack-loop");
    PlayUntil([&] { return states == 1; });
    hero.RefreshAppearance();
    Play(0.5);
    EXPECT_EQ(states, 1);
    hero.SetAnimatorTrigger("EndLoop");
    Play(10);
    EXPECT_EQ(states, 0);
}

TEST_F(LooksInLevel, ScriptsGiveCurvesPartsAndRecords) {
    WholeGame::Run(R"lua(
        local hero, env = EntityManager.Instance.MainRole, StaticDataManager.Instance.DataCenter.envVar
        hero.AppModCom:TriggerHitRim(1, env.hitRimCurve)
        hero:FadeWeapon(0, 0, 0.1, env.GhostShapeMaterial, "_AlphaValue", env.hitRimCurve)
        local part = AppXXNodeInfo()
        part.identity = 2
        hero.AppXXCom:LoadNodes { part })lua");
}

}  // namespace
