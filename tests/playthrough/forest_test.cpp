#include "data/env_var.h"
#include "engine/animation/animator.h"
#include "engine/physics/rigid_body.h"
#include "entity/manager/entity_manager.h"
#include "entity/proxies/actor_proxy.h"
#include "in_level.h"
#include "world/game.h"

namespace {

class ForestTest : public InLevel {
  protected:
    static const engine::SceneObject* Body(const std::string& who) {
        const auto uid = WholeGame::Ask<uint32_t>(who + ".uid");
        return EntityManager::Instance()->FindProxy(uid)->Owner();
    }
};

TEST_F(ForestTest, WolvesFallWithTheBlowThatKillsThemAndGetUpWhole) {
    const_cast<EnvVar&>(game::Env()).DeadRagdollRate = 1;
    WholeGame::Run(R"lua(
        local here = server.hero.place
        wolf = server.Settle(3001, 1002, here.x + 50, here.y, 0)
        server.world.Show(wolf))lua");
    Play(1);
    const auto* hip = Body("wolf")->FindDeep("Bip001")->GetComponent<engine::RigidBody>();
    const float standing = hip->GetTransform()->Position().y;
    WholeGame::Run("server.hero.attack = 999 server.fights.Cast(server.hero, 10101, wolf)");
    PlayUntil([&] { return !hip->IsKinematic(); });
    PlayUntil([&] { return hip->IsResting(); });
    const engine::Vec3 way = hip->GetTransform()->Position() - Body("wolf")->GetTransform()->Position();
    EXPECT_LT(hip->GetTransform()->Position().y, standing - 0.2f);
    EXPECT_GT(way.y, 0) << "on the ground";
    EXPECT_LT(engine::Length(way), 3);

    PlayUntil("wolf.hp > 0");
    Play(1);
    hip = Body("wolf")->FindDeep("Bip001")->GetComponent<engine::RigidBody>();
    EXPECT_TRUE(hip->IsKinematic());
    EXPECT_NEAR(hip->GetTransform()->Position().y - Body("wolf")->GetTransform()->Position().y, 0.6f, 0.1f);
}

}  // namespace
