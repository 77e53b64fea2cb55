#include <gtest/gtest.h>

#include "engine/gfx/camera.h"
#include "engine/gfx/renderer.h"
#include "engine/navigation/navigation.h"
#include "engine/physics/physics.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "in_level.h"
#include "world/game.h"

namespace {

using engine::Vec3;

// All of the level that stays opaque becomes something that a ray meets.
class Sight : public InLevel, public testing::WithParamInterface<int> {
  protected:
    Sight() : InLevel(GetParam()) {
        Play(2);
        for (engine::Renderer* renderer : std::vector(engine::Renderer::All())) {
            const auto* shown = dynamic_cast<engine::MeshRenderer*>(renderer);
            if (!shown || !shown->GetMesh() || !IsOfTheLevel(*shown->Owner()) || MayThinOut(*shown)) continue;
            engine::SceneObject* wall = engine::SceneObject::Create("wall", shown->Owner());
            wall->SetLayer(walls);
            wall->AddComponent<engine::MeshCollider>()->SetMesh(shown->GetMesh());
        }
    }

    static bool IsSeen(const Vec3& feet, const Vec3& camera) {
        for (const Vec3& part : {Vec3(0, 1.5f, 0), Vec3(0, 0.8f, 0), Vec3(-0.2f, 1, 0), Vec3(0.2f, 1, 0)}) {
            const Vec3 way = feet + part - camera;
            const float length = engine::Length(way);
            if (!engine::Physics::Raycast({camera, way / length}, length, 1u << walls)) return true;
        }
        return false;
    }

  private:
    static constexpr int walls = 27;

    static bool IsOfTheLevel(const engine::SceneObject& object) {  // those who walk about hang elsewhere
        return object.Parent() ? IsOfTheLevel(*object.Parent()) : object.name != "Launcher";
    }
    static bool MayThinOut(const engine::Renderer& renderer) {
        const auto& materials = renderer.SharedMaterials();
        return !materials.empty() && materials[0] &&
               (materials[0]->HasProperty(engine::PropertyId("_HeroPlace")) || materials[0]->Queue() > 2000);
    }
};

TEST_P(Sight, TheHeroIsInItWhereverHeGoes) {
    const Vec3 start = game::PlayerRole()->Proxy()->GetTransform()->Position();
    const Vec3 behind = engine::Camera::Main()->GetTransform()->Position() - start;
    engine::NavigationPath path;
    std::string hidden;
    for (int x = -99; x < 100; ++x) {
        for (int z = -99; z < 100; ++z) {
            const auto place = engine::Navigation::NearestPoint(Vec3(x, 1, z), 6);
            if (!place || engine::Length(engine::Vec2(place->x - x, place->z - z)) > 0.1f) continue;
            if (!IsSeen(*place, *place + behind) &&
                engine::Navigation::FindPath(start, *place, path) == engine::PathStatus::Complete)
                hidden += engine::Format("{0},{1} ", x, z);
        }
    }
    EXPECT_EQ(hidden, "");
}

INSTANTIATE_TEST_SUITE_P(TownAndForest, Sight, testing::Values(1001, 1002));

}  // namespace
