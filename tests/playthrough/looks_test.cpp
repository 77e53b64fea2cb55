// What players look like while they fight, change and go, in a level of the sample game.

#include "../data/table_fixture.h"
#include "appearance/animation/animator_helper.h"
#include "appearance/animation/animator_helper_com.h"
#include "appearance/assembly/appearance_xx_com.h"
#include "appearance/dress/dress_actor_manager.h"
#include "appearance/looks/appearance_strategies.h"
#include "appearance/weapons/weapon_control.h"
#include "combat/skills/skill_manager.h"
#include "engine/animation/animator.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "in_level.h"
#include "world/game.h"

namespace {

// Every test here plays in the same kind of level and works on its hero. The base constructor runs
// before the members are initialised, so the level exists by the time the hero is looked up.
class LooksInLevel : public InLevel {
  protected:
    LooksInLevel() : InLevel(1001) {}  // where nobody fights and dies
    MainRole& hero = *EntityManager::Instance()->MainRole();

    // Gives null as long as the hero has no weapon in his model, so tests can poll it with
    // PlayUntil before they keep the pointer.
    const engine::MeshRenderer* Sword() const {
        const auto* sword = hero.Proxy()->Owner()->GetComponentInChildren<WeaponControl>(true);
        return sword ? sword->Owner()->GetComponentInChildren<engine::MeshRenderer>(true) : nullptr;
    }

    // Another player, who stands where the hero does.
    Role& AddRole(uint32_t uid) const {
        EntityManager& entities = *EntityManager::Instance();
        // Both records are copies, so changing the id leaves the hero's own data alone. The
        // newcomer differs from him in nothing but that id, and has to appear before his details
        // are synced.
        CharAppearData data = *hero.AppearData();
        data.char_id = uid;
        entities.HandleCharAppear(data);
        SyncRoleData details = *hero.DetailData();
        details.role_id = uid;
        entities.SyncRoleData(details);
        return dynamic_cast<Role&>(*entities.FindActor(uid));
    }
    // An actor without an animator helper has no body yet and counts as unseen. The check covers
    // the whole hierarchy, so a hidden parent hides him too.
    static bool IsSeen(const Actor& actor) {
        return actor.AnimatorHelper() && actor.AnimatorHelper()->Owner()->IsActiveInHierarchy();
    }
};

TEST_F(LooksInLevel, WhoGetsAModelNextFindsNothingOfTheLastOne) {
    PlayUntil([&] { return Sword(); });
    const engine::MeshRenderer* sword = Sword();
    const auto glow = [&] { return sword->SharedMaterials()[0]->GetFloat("_BatiPower"); };
    // Read before anything changes it, so the test holds whatever value the material was made
    // with.
    const float own = glow();
    hero.AppXXCom()->SetAllRendererProp("_BatiPower", own + 5);
    engine::Transform* hand = hero.AppXXCom()->FindSocket("guadian_r_hand");
    ASSERT_TRUE(hand);
    const engine::Ref<engine::SceneObject> torch = engine::SceneObject::Create("torch", hand->Owner());
    hero.ShowWeapon("");
    // The fade lasts 5 seconds but only 0.2 are played before the model is hidden, so it is still
    // running when the model is given up.
    hero.FadeWeapon(WeaponIdentity::guadian_R_hand, WeaponState::Default, 5, game::Env().GhostShapeMaterial,
                    "_AlphaValue", engine::Curve::Linear(0, 1, 1, 0));
    Play(0.2);
    hero.Proxy()->Hide();
    Play(0.1);
    EXPECT_FALSE(torch);
    // The renderer found at the start is read again after the hide, so the test relies on the
    // model being kept for the next user. It must have lost the added 5, as well as the torch hung
    // on its hand.
    EXPECT_EQ(glow(), own);
}

TEST_F(LooksInLevel, AFadeTakesNoWeaponThatIsDrawnAfterwards) {
    PlayUntil([&] { return Sword(); });
    auto* sword = hero.Proxy()->Owner()->GetComponentInChildren<WeaponControl>(true);
    const auto fade = [&] {
        // At 0.2 seconds the fade is over well within the 0.5 played after it, so whatever its end
        // does to the weapon has happened before the check.
        hero.FadeWeapon(WeaponIdentity::guadian_R_hand, WeaponState::Default, 0.2f,
                        game::Env().GhostShapeMaterial, "_AlphaValue", engine::Curve::Linear(0, 1, 1, 0));
    };
    hero.HideWeapon();
    fade();
    // The first round draws the sword through its own control, the second through the hero. Either
    // way the drawing comes after the fade began and must win over its end.
    sword->Show("");
    Play(0.5);
    EXPECT_TRUE(sword->Owner()->IsActive());
    fade();
    hero.ShowWeapon("");
    Play(0.5);
    EXPECT_TRUE(sword->Owner()->IsActive());
}

// Such as a herb that the player has picked.
TEST_F(LooksInLevel, WhatIsHiddenIsOutOfReach) {
    const_cast<EnvVar&>(game::Env()).SoulDetectRange1 = 1;
    Play(2);  // until nobody else is sensed
    // The names reach, herb and senses are globals because the later scripts and conditions read
    // them; place is needed in this chunk only.
    WholeGame::Run(R"lua(
        reach, herb = require "Game/World".inReach, 0x30001234
        require "Game/Fight".OnPerceivedUpdate = function(_, isSensed) senses = isSensed end
        local place = server.hero.place
        EntityManager.Instance:HandleDoodadRawAppear(herb, 4001, place.x + 10, place.y, 0, 0))lua");
    // Both must hold first, or their absence later would prove nothing.
    PlayUntil("reach[herb] and senses");
    WholeGame::Run(
        "DoodadManager.Instance:SyncAddOnceOperatedDoodadId(4001) "
        "EntityManager.Instance:UpdateProxiesVisible()");
    // A missing entry is nil in Lua, and "or false" turns it into the boolean that is asked for.
    EXPECT_FALSE(WholeGame::Ask<bool>("reach[herb] or false"));
    PlayUntil("not senses");
}

TEST_F(LooksInLevel, AStageShowsAPetInItsOwnCoatAndMayOutliveAllManagers) {
    // Each key serves as the object's name and as the name of the entity type. The pet is chosen
    // by its template id, while the role has 0 there.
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
    // Nothing destroys the two afterwards, so they are still around when the level is taken down.
    PlayUntil([&] { return isThere("pet") && isThere("role"); });
}

TEST_F(LooksInLevel, AWindowThatClosesAtOnceLeavesNobodyBehind) {
    // A second is played first, so that loads and removals still under way are done before the
    // objects are counted.
    const auto count = [] {
        Play(1);
        return CountObjects(engine::World::Get().Roots());
    };
    const auto show = [&](bool twice) {
        engine::SceneObject* stage = engine::SceneObject::Create("stage");
        // The flag counts as 0 or 1, so false loads one entity and true loads two.
        for (int i = 0; i <= twice; ++i)
            DressActorManager::Instance()->LoadEntity(hero.DetailData(), stage->GetTransform());
        // Only the double run waits for its models. The single one destroys the stage right after
        // the request, with the load possibly still pending.
        if (twice) Play(2);
        stage->DestroyNow();
    };
    // A full run comes first, so that objects which stay after a first load are already part of
    // the count to compare with.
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
    // A reference, so the condition and the checks below see the current count. It needs the same
    // component to live through the change of clothes.
    const int& states = hero.AnimCom()->fightingRefCount;
    hero.AnimatorHelper()->Play("attack-loop");
    PlayUntil([&] { return states == 1; });
    hero.RefreshAppearance();
    Play(0.5);
    // Neither lost nor counted twice: at 0 the fight would have ended early, and at 2 one exit
    // would leave 1 behind.
    EXPECT_EQ(states, 1);
    hero.SetAnimatorTrigger("EndLoop");
    Play(10);
    EXPECT_EQ(states, 0);
}

TEST_F(LooksInLevel, ScriptsGiveCurvesPartsAndRecords) {
    // There is nothing to expect afterwards; what matters is that the calls take a curve from the
    // tables, plain numbers for enums and a Lua table as a list of parts.
    WholeGame::Run(R"lua(
        local hero, env = EntityManager.Instance.MainRole, StaticDataManager.Instance.DataCenter.envVar
        hero.AppModCom:TriggerHitRim(1, env.hitRimCurve)
        hero:FadeWeapon(0, 0, 0.1, env.GhostShapeMaterial, "_AlphaValue", env.hitRimCurve)
        local part = AppXXNodeInfo()
        part.identity = 2
        hero.AppXXCom:LoadNodes { part })lua");
}

// His body stays, and hears meanwhile what he does.
TEST_F(LooksInLevel, WhoGetsUpWhileHisClothesChangeStands) {
    hero.SetIsDeadByServer(true);
    hero.OnDie(true);
    Play(3);
    SyncRoleData worn = *hero.DetailData();
    worn.clothes_id = 400002;
    // Apart from the clothes, all ids are those he already wears, so nothing else changes.
    hero.UpdateFashion(worn.clothes_id, worn.wings_id, worn.effect_id, worn.artifact_ex_id, worn.weapon_id,
                       worn.horcruxes_id, worn.guard_id, worn.halo_id, worn.inscriptions_id);
    // No time is played since the change of clothes, so he is revived while it is still under way.
    hero.OnRelive();
    Play(3);
    EXPECT_FALSE(hero.AnimatorHelper()->Animator()->GetBool("Die"));
}

TEST_F(LooksInLevel, OthersAreSeenAsSoonAsNothingHidesThem) {
    EntityManager& entities = *EntityManager::Instance();
    Role& role = AddRole(77);
    const auto isSeen = [&](int limit) {
        entities.SetMaxCountOfVisibleRolesValue(limit);
        Play(1);
        return IsSeen(role);
    };
    EXPECT_TRUE(isSeen(10));
    EXPECT_FALSE(isSeen(0));
    // Refreshed while the limit hides him, then made invisible as well, so raising the limit to 10
    // takes away just one of two reasons.
    role.RefreshAppearance();
    const CHAR_CONTROL_FLAG invisible[] = {CHAR_CONTROL_FLAG::ccfInvisible};
    role.AddOperationFlags(invisible, true);
    EXPECT_FALSE(isSeen(10));
    role.ReleaseOperationFlags(invisible);
    EXPECT_TRUE(isSeen(10));
    entities.HidPet(role.UID, false);  // by a script, which alone may show him again
    role.RefreshAppearance();
    // If the first call gives false, the second runs too and leaves the limit at 10, so the
    // script's hiding is tested under both limits.
    EXPECT_FALSE(isSeen(0) || isSeen(10));
    entities.HidPet(role.UID, true);
    EXPECT_TRUE(isSeen(10));
}

TEST_F(LooksInLevel, APetIsSeenAndLikedLikeItsRoleAlsoIfItCameFirst) {
    EntityManager& entities = *EntityManager::Instance();
    CharAppearData data = *hero.AppearData();
    // The type sits in the top four bits and the number 7 below them; the shift binds tighter than
    // the "or".
    data.char_id = static_cast<uint32_t>(ObjectType::pet) << 28 | 7;
    entities.HandleCharAppear(data);
    // The last argument names role 77 as the owner, who doesn't exist until AddRole below.
    entities.SyncPetRawData(data.char_id, 300001, "", 1, 300001, false, 77);
    Actor& pet = *entities.FindActor(data.char_id);
    Role& role = AddRole(77);
    PlayUntil([&] { return IsSeen(pet); });
    EXPECT_EQ(pet.IsFriend(), role.IsFriend());
    entities.SetMaxCountOfVisibleRolesValue(0);
    Play(1);
    // The limit hides the role, and the pet has to follow him once visibility is worked out again.
    entities.UpdateProxiesVisible();
    EXPECT_FALSE(IsSeen(pet));
    entities.SetMaxCountOfVisibleRolesValue(10);
    PlayUntil([&] { return IsSeen(pet); });
}

TEST_F(LooksInLevel, WhoFellLimplyStandsUpAgain) {
    const_cast<EnvVar&>(game::Env()).DeadRagdollRate = 1;
    Actor& wolf = AddWolf();
    wolf.SetIsDeadByServer(true);
    wolf.OnSkillDie(nullptr);
    Play(1);
    // The switched-off animator shows that the wolf went limp; reviving must switch it on again.
    EXPECT_FALSE(wolf.AnimatorHelper()->Animator()->IsEnabled());
    wolf.OnRelive();
    Play(1);
    EXPECT_TRUE(wolf.AnimatorHelper()->Animator()->IsEnabled());
}

TEST_F(LooksInLevel, WhoHadBurstGetsABodyWhenRevived) {
    Actor& wolf = AddWolf();
    SkillManager::Instance()->OnSpellDieFromServer(wolf.UID, true);
    Play(1);
    EXPECT_FALSE(IsSeen(wolf));
    wolf.OnRelive();
    // Polled instead of checked after a fixed time, as the body has to be provided anew.
    PlayUntil([&] { return IsSeen(wolf); });
}

// Others have it, too, but no other shape.
TEST_F(LooksInLevel, AnAuraThatOnlyChangesRolesLeavesAWolfItsBody) {
    // A table with a single aura, number 1, whose only flag is the transformation.
    const TestTables tables{{"auraTable", "Id,ControlFlags\n1,ccfTransform\n"}};
    const_cast<VoskStaticDataCenter*>(game::Data())->auraTable = tables.center.auraTable;
    Actor& wolf = AddWolf();
    EntityManager::Instance()->UpdateAuraState(wolf.UID, 1, true, true);
    // Hiding and showing makes the wolf get its body again while the aura is on.
    wolf.Proxy()->Hide();
    wolf.Proxy()->Show();
    PlayUntil([&] { return IsSeen(wolf); });
}

}  // namespace
