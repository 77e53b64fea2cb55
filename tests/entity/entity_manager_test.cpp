// Who is in the world, as the server tells it, without a level.

#include "entity/manager/entity_manager.h"

#include <gtest/gtest.h>

#include "combat/skills/missile.h"
#include "engine/scene/world.h"
#include "entity/model/drop_item.h"
#include "entity/proxies/entity_proxy.h"

namespace {

constexpr uint32_t IdOf(ObjectType kind, uint32_t number) {
    return static_cast<uint32_t>(kind) << 28 | number;
}

class EntityManagerTest : public testing::Test {
  protected:
    ~EntityManagerTest() override { engine::World::Get().Quit(); }

    EntityManager& entities = *engine::SceneObject::Create("managers")->AddComponent<EntityManager>();
};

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
        entities.FindProxy(uid)->onProxyEvents.Add([&](ProxyEventType) {
            entities.HandleEntityDisappear(uid, 0);
            appear(uid);
            appear(next);
        });
        entities.HandleEntityDisappear(uid, 0);
        EXPECT_EQ(entities.FindProxy(uid), nullptr);
        appear(last);
        ASSERT_NE(entities.FindProxy(next), nullptr);
        ASSERT_NE(entities.FindProxy(last), nullptr);
        EXPECT_NE(entities.FindProxy(next)->GetEntity(), entities.FindProxy(last)->GetEntity());
        appear(uid);
        EXPECT_NE(entities.FindProxy(uid), nullptr);
    }
}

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
