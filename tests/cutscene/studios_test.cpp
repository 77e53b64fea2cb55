// Photo studios: whose they are, who stands in them, and where their cameras look from.

#include "../data/table_fixture.h"
#include "../ui/window_stage.h"
#include "appearance/dress/dress_actor_manager.h"
#include "appearance/dress/dress_actor_proxy.h"
#include "combat/skills/skill_monitor.h"
#include "cutscene/studio/tele_studio.h"
#include "cutscene/studio/tele_studio_manager.h"
#include "effects/lighting/light_manager.h"
#include "effects/performance_manager.h"
#include "entity/manager/entity_manager.h"
#include "resources/pool_asset_manager.h"
#include "world/level_manager.h"

namespace {

using engine::SceneObject;
using Layer = GameConst::Layers::Name;

const std::string config = "Assets/GameRoot/Config/", tables = config + "StaticData/Tables/";

std::string Studio(const std::string& type, const std::string& layer, const std::string& camera = "") {
    return R"({")" + type + R"(": {"studioName": ")" + layer + R"(", "cam": "camera", "seat": "seat",
                "lights": ["lamp"]}, "children": [{"name": "seat"}, {"name": "lamp", "Light": {}},
                {"name": "camera", "Camera": {})" +
           camera + "}]}";
}

constexpr const char* presets = R"(, "TeleStudioTalkCameraCtrl": {"lights": ["../lamp"], "cameraSetting": [
    {"name": "near", "cameraPos": [0, 1.6, 3], "fov": 20, "lightdata": [{"intensity": 3, "range": 7}, {}]},
    {"name": "far", "cameraPos": [0, 1.6, 9], "fov": 40}]})";

class StudiosTest : public WindowStage {
  protected:
    StudiosTest()
        : WindowStage(
              {{config + "StaticData/Prefab/StaticDataCenter.prefab.json",
                R"({"VoskStaticDataCenter": {"tables": "Assets/GameRoot/Config/StaticData/Tables.tables",
                        "envVar": ".", "teleStudioCfg": ".:TeleStudioCfg"},
                    "EnvVar": {"DissolveTime": 2, "DissolveSpeed": 1},
                    "TeleStudioCfg": {"allStudios": ["Assets/Avatar.prefab", "Assets/Avatar2.prefab",
                                                     "Assets/Team.prefab", "Assets/Tree.prefab"]}})"},
               {"Assets/Avatar.prefab.json", Studio("TeleStudioAvatar", "TeleStudioAvatar", presets)},
               {"Assets/Avatar2.prefab.json", Studio("TeleStudio", "TeleStudioAvatar")},
               {"Assets/Team.prefab.json", Studio("TeleStudio", "TeleStudioTeam2")},
               {"Assets/Tree.prefab.json", "{}"},
               {"Assets/Wolf.prefab.json", R"({"children": [{"name": "Bip001 Head", "pos": [0, 1, 0.5]}]})"},
               {"Assets/Fox.prefab.json", R"({"children": [{"name": "Bip01 Head", "pos": [0, 1, 0.1]}]})"},
               {tables + "npcTable.csv",
                "Id,name,appearanceId,height\n1001,Wolf,wolf,1.8\n1002,Fox,fox,1.8\n"},
               {tables + "petTable.csv", "Id,name\n2001,Fox\n"},
               {tables + "fashionTable.csv", "Id,appearance\n2001,fox\n"},
               {tables + "appearanceTable.csv",
                "Id,skeleton\nwolf,Assets/Wolf.prefab\nfox,Assets/Fox.prefab\n"}}) {
        SceneObject* object = SceneObject::Create("more managers");
        object->SurviveSceneChanges();
        object->AddComponent<EntityManager>();
        object->AddComponent<LevelManager>();
        object->AddComponent<LightManager>();
        object->AddComponent<PerformanceManager>();
        object->AddComponent<PoolAssetManager>();
        object->AddComponent<SkillMonitor>();
        object->AddComponent<DressActorManager>();
        Start(DressActorManager::Instance());
        object->AddComponent<TeleStudioManager>();
        studios = TeleStudioManager::Instance();
        LogLines log;
        Start(studios);
        startLog = log.lines;
    }

    static int Idle() {
        return SelfRecycleObjectPool<DressNpc>::Instance()->ReportSize() +
               SelfRecycleObjectPool<DressPet>::Instance()->ReportSize();
    }

    TeleStudioManager* studios;
    std::vector<std::string> startLog;
};

TEST_F(StudiosTest, BelongToWhoeverAskedLast) {
    ASSERT_EQ(startLog.size(), 2u);
    EXPECT_NE(startLog[0].find("Duplicated Studio Config:TeleStudioAvatar"), std::string::npos);
    EXPECT_NE(startLog[1].find("Tree"), std::string::npos);
    EXPECT_EQ(TeleStudioManager::GetAllStudioLayerMask(), 1u << 15 | 1u << 24);

    TeleStudio* studio = studios->SelectStudioForTeamMember(2, "A");
    ASSERT_TRUE(studio);
    EXPECT_TRUE(studio->cam->IsActiveAndEnabled());
    EXPECT_EQ(studio->cam->cullingMask, 1u << 24);
    EXPECT_EQ(studio->GetTransform()->Position(), engine::Vec3(0, 500, 0));
    EXPECT_EQ(studios->QueryStudio(Layer::TeleStudioTeam2, "B"), studio);
    studio->CreateDressNpc(1001, false, false, true, "");
    studios->UnloadStudio(Layer::TeleStudioTeam2, "A");
    EXPECT_TRUE(studio->IsUsing() && studio->GetActor());
    studios->UnloadStudio(Layer::TeleStudioTeam2, "B");
    EXPECT_FALSE(studio->IsUsing() || studio->GetActor() || studio->Owner()->IsActive());

    for (const int member : {-1, 0, 5}) EXPECT_FALSE(studios->SelectStudioForTeamMember(member, "A"));
    studios->CreateDefaultPlayerForTeam(2, 1, 1, 7);
    studios->UnloadStudio(Layer::TeleStudioTeam2, "A");
    EXPECT_TRUE(studio->GetActor());
    studios->LoadAllStudios();
    Step();
    EXPECT_FALSE(DressActorManager::Instance()->GetLoadedActor(
        DressActorManager::GenerateId(1 << 24, DressActorManager::DressActorUseType::TeleStudio)));
}

TEST_F(StudiosTest, ShowOneActorAtATime) {
    TeleStudio* studio = studios->QueryAvatarStudio("A");
    int loads = 0;
    const auto count = [&](SceneObject* root, bool) { loads += root != nullptr; };
    SyncNpcData wolf;
    wolf.npc_template_id = 1001;
    SyncPetData fox;
    fox.pet_template_id = fox.fashion_id = 2001;
    studio->ShowActor(&wolf, count, {}, true, "", -1);
    const PoolRef<DressActor> first = studio->GetActor();
    const uint32_t id = first->UID;
    EXPECT_TRUE(FramesUntil([&] { return loads == 1; }));
    studio->ShowActor(&wolf, count, {}, true, "", -1);
    EXPECT_EQ(studio->GetActor(), first.Get());

    const SceneObject* object = studio->seat->Owner()->Find("DressActor");
    studio->ShowActor(&fox, count, {}, true, "", -1);
    EXPECT_FALSE(first) << "it went back to its pool";
    EXPECT_EQ(studio->GetActor()->UID, id);
    EXPECT_EQ(DressActorManager::Instance()->GetLoadedActor(id), studio->GetActor());
    EXPECT_EQ(studio->seat->Owner()->Find("DressActor"), object);
    EXPECT_TRUE(FramesUntil([&] { return loads == 2; }));
    EXPECT_EQ(studio->GetActor()->Transform()->Owner()->Children()[0]->Layer(), Layer::TeleStudioAvatar);

    // Whoever hears of the new actor may want another one.
    studio->ShowActor(
        &wolf, count, [&](Entity*, EntityProxy*) { studio->ShowActor(&fox, count, {}, true, "", -1); }, true,
        "", -1);
    EXPECT_TRUE(dynamic_cast<DressPet*>(studio->GetActor()));
    EXPECT_TRUE(FramesUntil([&] { return loads == 3; }));

    const SyncEntityData* nobody = nullptr;
    studio->ShowActor(nobody, count, {}, true, "", -1);
    EXPECT_FALSE(studio->GetActor()->DetailData());
    studios->UnloadAvatarStudio("A");
    EXPECT_EQ(Idle(), 2) << "one of each kind was enough";
    EXPECT_TRUE(studio->seat->Owner()->Children().empty());
}

TEST_F(StudiosTest, CamerasStandWhereContentSays) {
    TeleStudio* studio = studios->QueryAvatarStudio("A");
    const engine::Transform* camera = studio->cam->GetTransform();
    studio->SetStudioCamera(1);
    EXPECT_EQ(camera->LocalPosition(), engine::Vec3(0, 1.6f, 9));
    EXPECT_EQ(studio->cam->fieldOfView, 40);
    studio->cam->GetTransform()->SetLocalPosition(engine::Vec3(1));
    studio->SetStudioCamera(1);
    EXPECT_EQ(camera->LocalPosition(), engine::Vec3(1)) << "the same one isn't placed again";
    studio->SetStudioCamera(2);
    EXPECT_EQ(camera->LocalPosition(), engine::Vec3(1)) << "there is none";
    studio->SetStudioCamera(0);
    EXPECT_EQ(studio->lights[0]->intensity, 3);
    EXPECT_EQ(studio->lights[0]->range, 10) << "only a spot light's changes";

    // As high as the actor, and farther from whoever puts his head forward.
    const std::pair<int, float> cases[] = {{1001, 3.5f}, {1002, 3}};
    for (const auto& [npc, distance] : cases) {
        studio->cam->GetTransform()->SetLocalPosition(engine::zero3);
        studio->CreateDressNpc(npc, false, true, true, "");
        EXPECT_TRUE(FramesUntil([&] { return camera->LocalPosition().z != 0; }));
        EXPECT_NEAR(camera->LocalPosition().y, 1.4f, 1e-4f);
        EXPECT_NEAR(camera->LocalPosition().z, distance, 1e-4f);
    }
    studios->SelectStudioForTeamMember(2, "A")->SetStudioCamera(0);  // which has no presets
}

}  // namespace
