// Who is in the world, as the server tells it, without a level.

#include "entity/manager/entity_manager.h"

#include <gtest/gtest.h>

#include "combat/skills/missile.h"
#include "engine/scene/world.h"
#include "engine/script/state.h"
#include "entity/model/actor.h"
#include "entity/model/doodad.h"
#include "entity/model/drop_item.h"
#include "entity/proxies/corpse_item.h"
#include "entity/proxies/entity_proxy.h"
#include "script/bindings.h"

namespace {

// Puts the kind into the top 4 bits, so the number has to stay below 2 to the power of 28. The
// script further down writes such ids out: 0x10000001 is kind 1, number 1.
constexpr uint32_t IdOf(ObjectType kind, uint32_t number) {
    return static_cast<uint32_t>(kind) << 28 | number;
}

// Each test gets a manager of its own. The object in the world owns it, so the reference is good
// until Quit.
class EntityManagerTest : public testing::Test {
  protected:
    ~EntityManagerTest() override { engine::World::Get().Quit(); }

    EntityManager& entities = *engine::SceneObject::Create("managers")->AddComponent<EntityManager>();
};

// Goes through the same steps for four kinds of entity, since each has its own way to appear.
// While one leaves, its listener reports it gone once more, sends it again and brings in another.
// The one that is leaving must be gone afterwards, the other must stay, and the first id must be
// usable again later.
TEST_F(EntityManagerTest, WhoIsSentAgainWhileHeLeavesIsGoneLikeAllOthers) {
    const struct {
        ObjectType kind;
        std::function<void(uint32_t)> appear;
    } cases[] = {
        {ObjectType::npc, [&](uint32_t uid) { entities.HandleCharAppear({.char_id = uid}); }},
        {ObjectType::doodad, [&](uint32_t uid) { entities.HandleDoodadAppear({.doodad_id = uid}); }},
        {ObjectType::missile, [&](uint32_t uid) { entities.HandleMissileAppear({.missile_id = uid}); }},
        {ObjectType::drop, [&](uint32_t uid) { entities.HandleDropItemAppear({.dropId = uid}); }},
    };
    for (const auto& [kind, appear] : cases) {
        SCOPED_TRACE(static_cast<int>(kind));
        const uint32_t uid = IdOf(kind, 1), next = IdOf(kind, 2), last = IdOf(kind, 3);
        appear(uid);
        ASSERT_NE(entities.FindProxy(uid), nullptr);
        // Runs in the middle of HandleEntityDisappear, while the proxy for uid is still on its way
        // out.
        entities.FindProxy(uid)->onProxyEvents.Add([&](ProxyEventType) {
            entities.HandleEntityDisappear(uid, 0);
            appear(uid);
            appear(next);
        });
        entities.HandleEntityDisappear(uid, 0);
        EXPECT_EQ(entities.FindProxy(uid), nullptr);
        // If the entity of uid had been put back twice, it would be handed out twice, and next and
        // last would share one body.
        appear(last);
        ASSERT_NE(entities.FindProxy(next), nullptr);
        ASSERT_NE(entities.FindProxy(last), nullptr);
        EXPECT_NE(entities.FindProxy(next)->GetEntity(), entities.FindProxy(last)->GetEntity());
        appear(uid);
        EXPECT_NE(entities.FindProxy(uid), nullptr);
    }
}

// Entities, and with them their components, serve others later.
TEST_F(EntityManagerTest, WhatAScriptKeepsIsGoneWithItsOwner) {
    engine::script::State scripts;
    BindAll(scripts);
    // The second character may get the very object the first one had. What the script kept must
    // still count as null, differ from the newcomer and raise an error when used, rather than
    // quietly speak for somebody else. The same goes for the component taken from the first one.
    scripts.RunText(R"(
        local entities = EntityManager.Instance
        local function Appear(uid)
            entities:HandleCharAppearRawData(uid, 0, 0, 0, 2, 0, 1, 1, 0, 0, 0, 2, 0)
            return entities:FindActor(uid)
        end
        local wolf = Appear(0x10000001)
        local looks = wolf.AppXXCom
        assert(not IsNull(wolf) and not IsNull(looks) and wolf == entities:FindActor(0x10000001))
        entities:HandleEntityDisappear(0x10000001, 0)
        local other = Appear(0x10000002)
        assert(IsNull(wolf) and IsNull(looks) and wolf ~= other and other.UID == 0x10000002)
        assert(not pcall(function() return wolf.UID end))
    )",
                    "=test");
}

// Or the next one would have his body, too.
TEST_F(EntityManagerTest, WhoIsRecycledLeavesTheLevelFirst) {
    const uint32_t npc = IdOf(ObjectType::npc, 1), flower = IdOf(ObjectType::doodad, 1);
    entities.HandleCharAppear({.char_id = npc});
    entities.HandleDoodadAppear({.doodad_id = flower});
    // Recycled directly, without a word from the server that they have disappeared. The manager
    // has to strike them from its lists of entities and of proxies by itself.
    entities.RecycleEntity(entities.FindActor(npc));
    entities.RecycleEntity(entities.FindDoodad(flower));
    EXPECT_EQ(entities.FindActor(npc), nullptr);
    EXPECT_EQ(entities.FindProxy(npc), nullptr);
    EXPECT_EQ(entities.FindDoodad(flower), nullptr);

    CorpseItem* corpse = entities.QueryCorpse();
    // Given back twice but kept once; otherwise the two queries below would return the same
    // corpse.
    for (int time = 0; time < 2; ++time) entities.ReleaseCorpse(corpse);
    EXPECT_NE(entities.QueryCorpse(), entities.QueryCorpse());
    // This one was added by hand and not built by the manager. Whatever the next query returns
    // must still have its mesh filter.
    entities.ReleaseCorpse(engine::SceneObject::Create("a script's")->AddComponent<CorpseItem>());
    EXPECT_TRUE(entities.QueryCorpse()->meshFilter);
}

// The owner of a is b, and the owner of b is a. Following owners to find out whose friend a pet is
// would go round for ever, so the search has to stop and answer no.
TEST_F(EntityManagerTest, PetsThatNameEachOtherAsOwnerFollowNobody) {
    const uint32_t a = IdOf(ObjectType::pet, 1), b = IdOf(ObjectType::pet, 2);
    for (const uint32_t pet : {a, b}) entities.HandleCharAppear({.char_id = pet});
    entities.SyncPetRawData(a, 1, "", 1, 0, false, b);
    entities.SyncPetRawData(b, 1, "", 1, 0, false, a);
    EXPECT_FALSE(entities.FindActor(a)->IsFriend());
}

// A captured character counts as deleted. When the same id is sent again, the manager must not go
// on with the old actor but has to give the id a new one.
TEST_F(EntityManagerTest, WhoComesBackAfterHisCaptureIsAnotherOne) {
    const uint32_t uid = IdOf(ObjectType::npc, 1);
    entities.HandleCharAppear({.char_id = uid});
    entities.OnCharCaptured(uid);
    entities.HandleCharAppear({.char_id = uid});
    EXPECT_FALSE(entities.FindActor(uid)->Deleted());
}

// The drops wait with their npc and appear when it leaves. One is reported gone before that, so it
// must be struck from what the npc holds; when the npc disappears, only the other one falls.
TEST_F(EntityManagerTest, ADropThatTheServerTookAwayDoesntFallFromItsNpc) {
    const uint32_t npc = IdOf(ObjectType::npc, 1);
    const uint32_t taken = IdOf(ObjectType::drop, 1), left = IdOf(ObjectType::drop, 2);
    entities.HandleCharAppear({.char_id = npc});
    for (const uint32_t drop : {taken, left}) entities.AddDropItemDataToActor(npc, {.dropId = drop});
    entities.HandleEntityDisappear(taken, 0);
    entities.HandleEntityDisappear(npc, 0);
    EXPECT_FALSE(entities.DropItems().Find(taken));
    EXPECT_TRUE(entities.DropItems().Find(left));
}

}  // namespace
