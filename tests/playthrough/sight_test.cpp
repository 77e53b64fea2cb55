/*
 * Checks what the camera shows of the hero and of those he talks to. Sight turns the opaque meshes
 * of a level into colliders and then, for each place on a grid that the hero can walk to, casts
 * rays from where the camera would be to his body. InSight starts talks and questions by script,
 * and then counts the creatures drawn, measures angles and distances between the speakers, or asks
 * which view the camera has taken.
 */
#include <gtest/gtest.h>
#include <set>

#include "engine/gfx/camera.h"
#include "engine/gfx/renderer.h"
#include "engine/gfx/skinned_renderer.h"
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
        // Goes through a copy of the list, so that a renderer that comes or goes meanwhile can't
        // upset the loop.
        for (engine::Renderer* renderer : std::vector(engine::Renderer::All())) {
            const auto* shown = dynamic_cast<engine::MeshRenderer*>(renderer);
            if (!shown || !shown->GetMesh() || !IsOfTheLevel(*shown->Owner()) || MayThinOut(*shown)) continue;
            // As a child of the mesh's own object it takes over its position, rotation and scale.
            engine::SceneObject* wall = engine::SceneObject::Create("wall", shown->Owner());
            wall->SetLayer(walls);
            wall->AddComponent<engine::MeshCollider>()->SetMesh(shown->GetMesh());
        }
    }

    // One free ray out of four is enough: to 1.5 and 0.8 above the feet, and at a height of 1 to
    // 0.2 on either side. Each ray ends at its point, so walls behind the hero don't count.
    static bool IsSeen(const Vec3& feet, const Vec3& camera) {
        for (const Vec3& part : {Vec3(0, 1.5f, 0), Vec3(0, 0.8f, 0), Vec3(-0.2f, 1, 0), Vec3(0.2f, 1, 0)}) {
            const Vec3 way = feet + part - camera;
            const float length = engine::Length(way);
            if (!engine::Physics::Raycast({camera, way / length}, length, 1u << walls)) return true;
        }
        return false;
    }

  private:
    // The rays ask for this layer alone, which keeps the game's own colliders on other layers out
    // of it.
    static constexpr int walls = 27;

    // Climbs to the topmost parent and decides by its name.
    static bool IsOfTheLevel(const engine::SceneObject& object) {  // those who walk about hang elsewhere
        return object.Parent() ? IsOfTheLevel(*object.Parent()) : object.name != "Launcher";
    }
    // Only the first material is looked at. A renderer without one counts as opaque and becomes a
    // wall.
    static bool MayThinOut(const engine::Renderer& renderer) {
        const auto& materials = renderer.SharedMaterials();
        return !materials.empty() && materials[0] &&
               (materials[0]->HasProperty(engine::PropertyId("_HeroPlace")) || materials[0]->Queue() > 2000);
    }
};

TEST_P(Sight, TheHeroIsInItWhereverHeGoes) {
    const Vec3 start = game::PlayerRole()->Proxy()->GetTransform()->Position();
    // The camera's offset at the start is used for every place, so the test holds for a camera
    // that follows him without turning.
    const Vec3 behind = engine::Camera::Main()->GetTransform()->Position() - start;
    engine::NavigationPath path;
    std::string hidden;
    for (int x = -99; x < 100; ++x) {
        for (int z = -99; z < 100; ++z) {
            const auto place = engine::Navigation::NearestPoint(Vec3(x, 1, z), 6);
            // The nearest walkable point must lie within 0.1 of the grid point, seen from above.
            // Its height is left out, since the ground needn't be at 1.
            if (!place || engine::Length(engine::Vec2(place->x - x, place->z - z)) > 0.1f) continue;
            // The path is searched last, and only for places that are hidden, because a hidden
            // place he can't get to does no harm. All of them are gathered into one string, so a
            // single failure names each.
            if (!IsSeen(*place, *place + behind) &&
                engine::Navigation::FindPath(start, *place, path) == engine::PathStatus::Complete)
                hidden += engine::Format("{0},{1} ", x, z);
        }
    }
    EXPECT_EQ(hidden, "");
}

INSTANTIATE_TEST_SUITE_P(TownAndForest, Sight, testing::Values(1001, 1002));

class InSight : public InLevel {
  protected:
    InSight() : InLevel(1001) {}

    // Of the creatures in the level, by the first of each one's parts.
    static int CountSeen() {
        // The shift binds before the and, so this picks the bit of the part's layer. Parts with
        // the same parent count once, however many skinned renderers a creature has.
        const uint32_t mask = engine::Camera::Main()->cullingMask;
        std::set<const engine::SceneObject*> seen;
        for (const engine::Renderer* renderer : engine::Renderer::All()) {
            const engine::SceneObject& part = *renderer->Owner();
            if (dynamic_cast<const engine::SkinnedRenderer*>(renderer) && mask >> part.Layer() & 1)
                seen.insert(part.Parent());
        }
        return static_cast<int>(seen.size());
    }
};

TEST_F(InSight, WhoeverSpeaksStandsAloneBeforeTheCamera) {
    Play(2);
    // Kept for the end, when exactly as many must be back.
    const int all = CountSeen();
    WholeGame::Run(R"lua(
        for uid, who in pairs(require "Game/World".known) do
            if who.npc == 2003 then require "Game/Talk".Begin(uid) end
        end)lua");
    PlayUntil("UIManager.Instance:IsOpen 'DialogueWindow'");
    Play(0.5);
    EXPECT_EQ(CountSeen(), 2);
    WholeGame::Run("server.hero.equips[2] = 111 server.world.ShowChange(server.hero)");
    Play(1);
    EXPECT_EQ(CountSeen(), 2) << "in new clothes, too";
    WholeGame::Run("UIManager.Instance:CloseCurrent 'DialogueWindow'");
    Play(0.5);
    EXPECT_EQ(CountSeen(), all);
}

TEST_F(InSight, WhomOthersSpeakToAsWellShowsHisFaceToEach) {
    Play(2);
    // The villager and Aside are globals because later scripts use them. Aside sets the height of
    // the way to 0, so that standing higher or lower doesn't count as looking away.
    WholeGame::Run(R"lua(
        local world = server.world
        for uid, being in pairs(world.beings) do
            if being.npc == 2003 then villager = being end
        end
        require "Game/Talk".Begin(villager.uid)
        function Aside()
            local entities = EntityManager.Instance
            local his, mine = entities:FindActorTransform(villager.uid), entities:FindActorTransform(server.hero.uid)
            local way = mine.position - his.position
            way.y = 0
            return Vector3.Angle(his.forward, way)
        end)lua");
    PlayUntil("UIManager.Instance:IsOpen 'DialogueWindow'");
    Play(1);
    EXPECT_LT(WholeGame::Ask<float>("Aside()"), 5);
    // Somebody else, 60 away on the server's map, now asks for the villager's attention too. On
    // this client he must go on facing the hero.
    WholeGame::Run(R"lua(
        local place = villager.place
        server.world.Attend(villager, {place = {level = 1001, x = place.x, y = place.y + 60}}, 20))lua");
    Play(0.5);
    EXPECT_LT(WholeGame::Ask<float>("Aside()"), 5);
}

// Who reads slowly keeps the villager, and one who has walked into the hero stands apart from him then.
TEST_F(InSight, WhoeverSpeaksStandsBeforeTheHeroUntilHeIsThrough) {
    Play(2);
    // The server counts in smaller units: the 5 between them there has to show as less than 0.5
    // here, which the assertion below makes sure of before the talk begins.
    WholeGame::Run(R"lua(
        for uid, being in pairs(server.world.beings) do
            if being.npc == 2003 then villager = being end
        end
        local place = server.hero.place
        villager.home.room = 100
        villager.place.x, villager.place.y = place.x + 5, place.y
        server.world.Halt(villager)
        function Distance()
            local entities = EntityManager.Instance
            return Vector3.Distance(entities:FindActorTransform(villager.uid).position,
                entities:FindActorTransform(server.hero.uid).position)
        end)lua");
    Play(0.5);
    ASSERT_LT(WholeGame::Ask<float>("Distance()"), 0.5);
    WholeGame::Run("require 'Game/Talk'.Begin(villager.uid)");
    PlayUntil("UIManager.Instance:IsOpen 'DialogueWindow'");
    Play(2);
    // Measured once they have moved apart. A minute later it must be the same to within 0.01, so
    // neither may drift or walk off while the window stays open.
    const auto distance = WholeGame::Ask<float>("Distance()");
    EXPECT_GT(distance, 1);
    Play(60);
    EXPECT_NEAR(WholeGame::Ask<float>("Distance()"), distance, 0.01);
}

TEST_F(InSight, EachQuestionLeadsOutOfTheNearViews) {
    for (int question = 0; question < 2; ++question) {  // the second one waits for the first
        Play(2);
        for (int i = 0; i < 2; ++i) {
            WholeGame::Run("CameraManager.Instance:ChangeViewStrategy(false)");
            Play(2);
        }
        // Without this a camera that had never left view 0 would pass the wait below. No question
        // is answered here, so the second one has to bring the camera back while the first is
        // still open.
        ASSERT_EQ(WholeGame::Ask<int>("CameraManager.Instance.CurrentViewStrategy"), 2);
        WholeGame::Run("require 'Game/Ask'('?', '+', '-', print)");
        PlayUntil("CameraManager.Instance.CurrentViewStrategy == 0");
    }
}

TEST_F(InSight, AQuestionCanBeAnsweredWhileAnotherWindowIsOpen) {
    RunFile("finger", "finger.lua");
    WholeGame::Run("require 'Game/Ask'('?', '+', '-', function(isYes) answer = isYes end)");
    Play(0.5);
    // Opened after the question, so the tap has to reach a button while a later window is up.
    WholeGame::Run("windows:Show 'BagWindow'");
    Play(1);
    WholeGame::Run("StartRoutine(Tap, 'AskWindow/panel/yes')");
    // Only a yes ends the wait: the answer is nil until the callback runs, and a no would make it
    // false.
    PlayUntil("answer");
}

}  // namespace
