// Photo studios: whose they are, who stands in them, and where their cameras look from.

#include "../data/table_fixture.h"
#include "../ui/window_stage.h"
#include "appearance/animation/animator_state_com.h"
#include "appearance/dress/dress_actor_manager.h"
#include "appearance/dress/dress_actor_proxy.h"
#include "combat/skills/skill_monitor.h"
#include "combat/timeline/timeline_assets.h"
#include "cutscene/cut_scene_manager.h"
#include "cutscene/studio/simulation_camera_parts.h"
#include "cutscene/studio/tele_studio_manager.h"
#include "cutscene/studio/tele_studio_simulation.h"
#include "data/schema/npcs.h"
#include "data/schema/skills.h"
#include "effects/lighting/light_manager.h"
#include "effects/performance_manager.h"
#include "engine/animation/animator_controller.h"
#include "engine/gfx/image_effect.h"
#include "engine/platform/input.h"
#include "engine/scene/template.h"
#include "entity/components/command_com.h"
#include "entity/manager/entity_manager.h"
#include "resources/pool_asset_manager.h"
#include "world/game.h"
#include "world/level_manager.h"

namespace {

using engine::SceneObject;
using Layer = GameConst::Layers::Name;

// tables is built from config within the same declaration, so config has to stay first.
const std::string config = "Assets/GameRoot/Config/", tables = config + "StaticData/Tables/";

// Builds the JSON of a studio prefab: a root with the studio component of the given type, and a
// seat, a lamp and a camera below it. The camera argument is spliced in right behind the camera
// child's Camera entry, so it must be empty or begin with a comma, as presets does.
std::string Studio(const std::string& type, const std::string& layer, const std::string& camera = "") {
    return R"({")" + type + R"(": {"studioName": ")" + layer + R"(", "cam": "camera", "seat": "seat",
                "lights": ["lamp"]}, "children": [{"name": "seat"}, {"name": "lamp", "Light": {}},
                {"name": "camera", "Camera": {})" +
           camera + "}]}";
}

// Two camera presets, picked by index: 0 stands at z 3 with a field of view of 20, 1 at z 9 with
// 40. The component sits on the camera, so the lamp, which is its sibling, is reached by ../lamp.
// Preset 0 has two light entries for a single light, and preset 1 has none.
constexpr const char* presets = R"(, "TeleStudioTalkCameraCtrl": {"lights": ["../lamp"], "cameraSetting": [
    {"name": "near", "cameraPos": [0, 1.6, 3], "fov": 20, "lightdata": [{"intensity": 3, "range": 7}, {}]},
    {"name": "far", "cameraPos": [0, 1.6, 9], "fov": 40}]})";

// Two rooms come from one prefab, but there is a bloom for the first alone, so entering room 1
// shows what happens when a room has no entry of its own. The light named a goes with role, b with
// pet.
constexpr const char* showroom = R"({"TeleStudioSimulation": {"studioName": "TeleStudioSimulateScene",
        "cam": "camera", "seat": "seat", "roomPos": [9, 0, 0], "rooms": ["Assets/Room.prefab", "Assets/Room.prefab"],
        "roomBlooms": [1], "renderTextureList": ["Assets/Picture.picture"]},
    "children": [{"name": "seat"},
        {"name": "lights", "TeleStudioSimuLightGroupsConfig": {"groups": [["role", "a"], ["pet", "b"]]},
            "children": [{"name": "a"}, {"name": "b"}]},
        {"name": "camera", "Camera": {}, "MaterialEffect": {"enabled": false},
            "TeleStudioSimuCameraConfig": {"shotConfigs": [{"pos": [0, 1, 2], "fov": 20}, {"pos": [0, 1, 5], "fov": 40}]}}]})";

// Sets up the managers and a small set of content for each test: five studio prefabs, two of which
// are there to be refused, and two NPCs, a wolf whose spawn action names no target and a fox whose
// action wants one. Tests reach the studios through the manager and step frames until loads come
// in.
class StudiosTest : public WindowStage {
  protected:
    StudiosTest()
        : WindowStage(
              {{config + "StaticData/Prefab/StaticDataCenter.prefab.json",
                R"({"VoskStaticDataCenter": {"tables": "Assets/GameRoot/Config/StaticData/Tables.tables",
                        "envVar": ".", "fieldDB": ".", "teleStudioCfg": ".:TeleStudioCfg"},
                    "TarnGame.RawDBData.FieldBasedDBData": {"tables": [{"name": "performTimeline", "targetTable": "bow"}]},
                    "children": [{"name": "bow", "TarnGame.RawDBData.FieldBasedTable": {"keyName": "ID", "dataCount": 1,
                        "stringFields": [{"name": "ID", "data": ["bow"]}],
                        "objetFields": [{"name": "TimelinePath", "data": ["Assets/Wave.skill"]}]}}],
                    "EnvVar": {"DissolveTime": 2, "DissolveSpeed": 1},
                    "TeleStudioCfg": {"allStudios": ["Assets/Avatar.prefab", "Assets/Avatar2.prefab",
                        "Assets/Showroom.prefab", "Assets/Team.prefab", "Assets/Tree.prefab"]}})"},
               {"Assets/Showroom.prefab.json", showroom},
               {"Assets/Room.prefab.json", "{}"},
               {"Assets/Picture.picture.json", R"({"class": "RenderTexture", "width": 64, "height": 64})"},
               {"Assets/Wave.skill.json", R"({"class": "STimelineTrack", "duration": 1})"},
               {"Assets/Aimed.skill.json",
                R"({"class": "STimelineTrack", "duration": 1, "where": "Target"})"},
               {"Assets/Avatar.prefab.json", Studio("TeleStudioAvatar", "TeleStudioAvatar", presets)},
               {"Assets/Avatar2.prefab.json", Studio("TeleStudio", "TeleStudioAvatar")},
               {"Assets/Team.prefab.json", Studio("TeleStudio", "TeleStudioTeam2")},
               {"Assets/Tree.prefab.json", "{}"},
               {"Assets/Wolf.prefab.json", R"({"children": [{"name": "Bip001 Head", "pos": [0, 1, 0.5]}]})"},
               {"Assets/Fox.prefab.json", R"({"children": [{"name": "Bip01 Head", "pos": [0, 1, 0.1]}]})"},
               {tables + "npcTable.csv",
                "Id,name,appearanceId,height,spawnAction\n"
                "1001,Wolf,wolf,1.8,Assets/Wave.skill\n1002,Fox,fox,1.8,Assets/Aimed.skill\n"},
               {tables + "petTable.csv", "Id,name\n2001,Fox\n"},
               {tables + "fashionTable.csv", "Id,appearance\n2001,fox\n"},
               {tables + "appearanceTable.csv",
                "Id,skeleton\nwolf,Assets/Wolf.prefab\nfox,Assets/Fox.prefab\n"}}) {
        // The managers share one object that outlives scene changes. DressActorManager is started
        // before TeleStudioManager is added, since the studios register their actors with it.
        SceneObject* object = SceneObject::Create("more managers");
        object->SurviveSceneChanges();
        object->AddComponent<EntityManager>();
        object->AddComponent<LevelManager>();
        object->AddComponent<LightManager>();
        object->AddComponent<PerformanceManager>();
        object->AddComponent<PoolAssetManager>();
        object->AddComponent<SkillMonitor>();
        object->AddComponent<DressActorManager>();
        object->AddComponent<Vosk::Manager::CutSceneManager>();
        Start(DressActorManager::Instance());
        object->AddComponent<TeleStudioManager>();
        studios = TeleStudioManager::Instance();
        // Listens only from here, so that startLog holds what the studio manager reports while it
        // starts and nothing from the set-up before it.
        LogLines log;
        Start(studios);
        startLog = log.lines;
    }

    // What still loads at the end would count as lost.
    ~StudiosTest() override {
        for (int i = 0; i < 5; ++i) engine::RunFrame(0.1);
    }

    // Counts the actors lying in the NPC and pet pools together. Tests compare it after a studio
    // has closed: a lower number would mean that an actor wasn't given back.
    static int Idle() {
        return SelfRecycleObjectPool<DressNpc>::Instance()->ReportSize() +
               SelfRecycleObjectPool<DressPet>::Instance()->ReportSize();
    }

    TeleStudioManager* studios;
    std::vector<std::string> startLog;
};

TEST_F(StudiosTest, BelongToWhoeverAskedLast) {
    // Two of the five prefabs are refused: Avatar2 claims the layer that Avatar already has, and
    // Tree has no studio component. The other three studios give the mask its three bits.
    ASSERT_EQ(startLog.size(), 2u);
    EXPECT_NE(startLog[0].find("Duplicated Studio Config:TeleStudioAvatar"), std::string::npos);
    EXPECT_NE(startLog[1].find("Tree"), std::string::npos);
    EXPECT_EQ(TeleStudioManager::GetAllStudioLayerMask(), 1u << 15 | 1u << 18 | 1u << 24);

    // Member 2 gets the studio on layer TeleStudioTeam2, which is bit 24, and A becomes its owner.
    TeleStudio* studio = studios->SelectStudioForTeamMember(2, "A");
    ASSERT_TRUE(studio);
    EXPECT_TRUE(studio->cam->IsActiveAndEnabled());
    EXPECT_EQ(studio->cam->cullingMask, 1u << 24);
    EXPECT_EQ(studio->GetTransform()->Position(), engine::Vec3(0, 500, 0));
    // B's query returns the same studio and takes it over, so A's unload further down is ignored
    // and the actor stays. Only the unload by B, the present owner, empties the studio and
    // switches it off.
    EXPECT_EQ(studios->QueryStudio(Layer::TeleStudioTeam2, "B"), studio);
    studio->CreateDressNpc(1001, false, false, true, "");
    studios->UnloadStudio(Layer::TeleStudioTeam2, "A");
    EXPECT_TRUE(studio->IsUsing() && studio->GetActor());
    studios->UnloadStudio(Layer::TeleStudioTeam2, "B");
    EXPECT_FALSE(studio->IsUsing() || studio->GetActor() || studio->Owner()->IsActive());

    // Members without a studio get null, not the studio of some other member.
    for (const int member : {-1, 0, 5}) EXPECT_FALSE(studios->SelectStudioForTeamMember(member, "A"));
    // The default player isn't shown on behalf of A, so A's unload has to leave it in place.
    studios->CreateDefaultPlayerForTeam(2, 1, 1, 7);
    studios->UnloadStudio(Layer::TeleStudioTeam2, "A");
    EXPECT_TRUE(studio->GetActor());
    // Loading the studios afresh drops the old ones together with their actors. An actor's id is
    // made from its studio's layer bit, here 1 << 24, so the manager can be asked about it without
    // using the old studio pointer.
    studios->LoadAllStudios();
    Step();
    EXPECT_FALSE(DressActorManager::Instance()->GetLoadedActor(
        DressActorManager::GenerateId(1 << 24, DressActorManager::DressActorUseType::TeleStudio)));
}

TEST_F(StudiosTest, ShowOneActorAtATime) {
    TeleStudio* studio = studios->QueryAvatarStudio("A");
    int loads = 0;
    // A call with a null root brought no model and isn't counted.
    const auto count = [&](SceneObject* root, bool) { loads += root != nullptr; };
    SyncNpcData wolf;
    wolf.npc_template_id = 1001;
    SyncPetData fox;
    fox.pet_template_id = fox.fashion_id = 2001;
    studio->ShowActor(&wolf, count, {}, true, "", -1);
    // Unlike a plain pointer, a PoolRef turns false once its actor has gone back to the pool,
    // which is checked after the fox has taken the wolf's place.
    const PoolRef<DressActor> first = studio->GetActor();
    const uint32_t id = first->UID;
    EXPECT_TRUE(FramesUntil([&] { return loads == 1; }));
    // Asking again for what is already shown must keep the actor and not swap it for a new one.
    studio->ShowActor(&wolf, count, {}, true, "", -1);
    EXPECT_EQ(studio->GetActor(), first.Get());

    const SceneObject* object = studio->seat->Owner()->Find("DressActor");
    studio->ShowActor(&fox, count, {}, true, "", -1);
    EXPECT_FALSE(first) << "it went back to its pool";
    // The id and the DressActor object belong to the place in the studio, not to the actor. Both
    // stay while a DressNpc gives way to a DressPet, and the manager must find the new actor under
    // the old id.
    EXPECT_EQ(studio->GetActor()->UID, id);
    EXPECT_EQ(DressActorManager::Instance()->GetLoadedActor(id), studio->GetActor());
    EXPECT_EQ(studio->seat->Owner()->Find("DressActor"), object);
    EXPECT_TRUE(FramesUntil([&] { return loads == 2; }));
    // The model has to take over the studio's layer: a studio camera's culling mask holds that one
    // bit, so a model on another layer wouldn't be drawn.
    EXPECT_EQ(studio->GetActor()->Transform()->Owner()->Children()[0]->Layer(), Layer::TeleStudioAvatar);

    // Whoever hears of the new actor may want another one.
    studio->ShowActor(
        &wolf, count, [&](Entity*, EntityProxy*) { studio->ShowActor(&fox, count, {}, true, "", -1); }, true,
        "", -1);
    // The callback asks for the fox while the wolf's ShowActor is still running. The inner request
    // wins with no frame in between: the actor is already a pet when the outer call returns.
    EXPECT_TRUE(dynamic_cast<DressPet*>(studio->GetActor()));
    EXPECT_TRUE(FramesUntil([&] { return loads == 3; }));

    // The null pointer has a type, since a bare nullptr wouldn't say which kind of data is meant.
    // The studio then keeps an actor, but one without data.
    const SyncEntityData* nobody = nullptr;
    studio->ShowActor(nobody, count, {}, true, "", -1);
    EXPECT_FALSE(studio->GetActor()->DetailData());
    studios->UnloadAvatarStudio("A");
    // Six requests, one of them nested and one for nobody, have left just two actors in the pools,
    // because a replaced actor is used again for the next of its kind.
    EXPECT_EQ(Idle(), 2) << "one of each kind was enough";
    EXPECT_TRUE(studio->seat->Owner()->Children().empty());
}

TEST_F(StudiosTest, CamerasStandWhereContentSays) {
    TeleStudio* studio = studios->QueryAvatarStudio("A");
    const engine::Transform* camera = studio->cam->GetTransform();
    // Preset 1 is the far one: z 9 and a field of view of 40.
    studio->SetStudioCamera(1);
    EXPECT_EQ(camera->LocalPosition(), engine::Vec3(0, 1.6f, 9));
    EXPECT_EQ(studio->cam->fieldOfView, 40);
    // The camera is moved by hand so that the next calls can be told apart: had they placed it
    // again, it would be back at z 9.
    studio->cam->GetTransform()->SetLocalPosition(engine::Vec3(1));
    studio->SetStudioCamera(1);
    EXPECT_EQ(camera->LocalPosition(), engine::Vec3(1)) << "the same one isn't placed again";
    studio->SetStudioCamera(2);
    EXPECT_EQ(camera->LocalPosition(), engine::Vec3(1)) << "there is none";
    // Preset 0 asks for intensity 3 and range 7. The lamp takes the intensity but keeps its range
    // of 10, and the second light entry, which has no light to go to, does nothing.
    studio->SetStudioCamera(0);
    EXPECT_EQ(studio->lights[0]->intensity, 3);
    EXPECT_EQ(studio->lights[0]->range, 10) << "only a spot light's changes";

    // As high as the actor, and farther from whoever puts his head forward.
    const std::pair<int, float> cases[] = {{1001, 3.5f}, {1002, 3}};
    // Both NPCs are 1.8 high, so the camera ends at 1.4 for either. The wolf's head bone is 0.5 in
    // front of it and the distance grows from the preset's 3 to 3.5; the fox's 0.1 leaves it at 3.
    for (const auto& [npc, distance] : cases) {
        // The camera is placed when the model has loaded, not within the call. Starting from zero
        // lets the wait below notice that moment, also for the second NPC.
        studio->cam->GetTransform()->SetLocalPosition(engine::zero3);
        studio->CreateDressNpc(npc, false, true, true, "");
        EXPECT_TRUE(FramesUntil([&] { return camera->LocalPosition().z != 0; }));
        EXPECT_NEAR(camera->LocalPosition().y, 1.4f, 1e-4f);
        EXPECT_NEAR(camera->LocalPosition().z, distance, 1e-4f);
    }
    studios->SelectStudioForTeamMember(2, "A")->SetStudioCamera(0);  // which has no presets
}

TEST_F(StudiosTest, WhatFollowsALoadComesOnce) {
    TeleStudio* studio = studios->QueryAvatarStudio("A");
    // The script hands over a table and a function, and the function is called with that table as
    // self. Each call adds the name to calls, so the string shows how many came and for whom.
    Run("calls = '' function called(self) calls = calls .. self.name .. ' ' end who = {name = 'shown'} "
        "studio = TeleStudioManager.Instance:QueryAvatarStudio 'A' studio:CreateDressNpc(1001, true, false, "
        "true, '', "
        "who, called)");
    const auto calls = [] {
        return TarnGame::LuaManager::Instance()->GetState()->Globals().Get<std::string>("calls");
    };
    EXPECT_TRUE(FramesUntil([&] { return !calls().empty(); }));
    EXPECT_EQ(calls(), "shown ");
    EXPECT_TRUE(FramesUntil([&] { return !studio->GetActor()->CommandCom()->IsIdle(); }))
        << "its spawn action";
    // The wolf is already shown, so the same request loads nothing and the callback stays silent.
    Run("studio:CreateDressNpc(1001, true, false, true, '', who, called)");
    Step(5);
    EXPECT_EQ(calls(), "shown ");

    // A pet's birth is shown each time, and ends with it.
    for (int births = 1; births <= 2; ++births) {
        // Both callbacks are the same function: the first call comes with the model, the second
        // with the end of the birth. After 58 frames there is still one, after 63 there are two.
        // The second round asks for the same pet and must go through all of it again, unlike the
        // repeated NPC above.
        Run("calls = '' studio:CreatePetWithPetBornShowTime(2001, {name = 'pet'}, called, called)");
        EXPECT_TRUE(FramesUntil([&] { return calls() == "pet "; }));
        Step(58);
        EXPECT_EQ(calls(), "pet ");
        Step(5);
        EXPECT_EQ(calls(), "pet pet ");
        studio->GetActor()->Proxy()->Show();  // a reload is no birth
        // 70 frames are more than the 63 a birth was given above, so a birth started by the reload
        // would have ended by now and added a third name.
        Step(70);
        EXPECT_EQ(calls(), "pet pet ");
    }

    for (const char* request : {"CreatePetWithSoulBornShowTime(2001)", "CreatePetPerformSkill(2001, 1)"}) {
        SCOPED_TRACE(request);
        // Without this the second request could find the first one's pet still there, and its
        // model would prove nothing.
        studio->DelActor();
        Run(std::string("studio:") + request);
        const SceneObject* place = studio->GetActor()->Proxy()->Owner();
        EXPECT_TRUE(FramesUntil([&] { return !place->Children().empty(); })) << "it has a model";
    }

    // The end of a spawn action is told once, however often the model has loaded.
    Run("calls = '' studio:CreateDressNpcShowSpawnWithCallback(1001, true, who, called)");
    int loads = 0;
    // The studio does its own work after a load in this callback. The wrapper keeps a copy and
    // calls it first, then counts, so when loads changes the studio's part is already done.
    const auto spawn = studio->GetActor()->customAdditionalLoadedCallback;
    studio->GetActor()->customAdditionalLoadedCallback = [&](SceneObject* root, bool needInit) {
        spawn(root, needInit);
        ++loads;
    };
    EXPECT_TRUE(FramesUntil([&] { return loads == 1; }));
    // Show loads the model a second time, which runs the studio's callback again and gives it a
    // second chance to register for the end of the action.
    studio->GetActor()->Proxy()->Show();
    EXPECT_TRUE(FramesUntil([&] { return loads == 2; }));
    // The end of the spawn action is reported by hand here, by leaving the state show-end. Two
    // loads have gone by, yet the name may appear only once.
    studio->GetActor()->AnimStateCom()->OnStateLeave(engine::AnimatorHash("show-end"));
    EXPECT_EQ(calls(), "shown ");
}

TEST_F(StudiosTest, WhoeverWaitsForAModelThatCantBeHadGoesOn) {
    studios->QueryAvatarStudio("A");
    Run("studio, who = TeleStudioManager.Instance:QueryAvatarStudio 'A', {} function heard() times = times + "
        "1 end");
    // Each request is paired with the number of callbacks it is given, since every one of them
    // must be called even though nothing can be shown. No table has a row 99. The pet's birth
    // takes two callbacks, one for the load and one for the end, hence 2.
    const std::pair<const char*, int> requests[] = {
        {"CreateDressNpc(99, true, true, true, '', who, heard)", 1},
        {"CreateDressNpcShowSpawnWithCallback(99, true, who, heard)", 1},
        {"CreateDressNpcShowSpawnWithCallback(1002, true, who, heard)", 1},  // whose action can't begin
        {"CreatePetWithPetBornShowTime(99, who, heard, heard)", 2},
        {"CreateDressMount(99, true, who, heard)", 1},
        {"WithPetBornShowTimeWithPetBornShowTime(99, who, heard)", 1},
        {"CreateDressWings(99, 1, 1, who, heard)", 1},
        {"CreateDressMainRoleOverrideIdle(true, true, 'idle', 'idle', who, heard)", 1},
    };
    for (const auto& [request, times] : requests) {
        SCOPED_TRACE(request);
        Run(std::string("times = 0 studio:") + request);
        const auto heard = [] {
            return TarnGame::LuaManager::Instance()->GetState()->Globals().Get<int>("times");
        };
        EXPECT_TRUE(FramesUntil([&, times = times] { return heard() == times; }));
        // Showing the actor again gives a callback that was kept by mistake the chance to fire a
        // second time.
        studios->QueryAvatarStudio("A")->GetActor()->Proxy()->Show();
        Step(5);
        EXPECT_EQ(heard(), times) << "once is enough";
        // Clears the studio so that the next request doesn't start from this one's actor.
        Run("studio:UnloadDressActorAppearance()");
    }
}

TEST_F(StudiosTest, ASpawnActionThatCantBeginHidesNobody) {
    TeleStudio* studio = studios->QueryAvatarStudio("A");
    bool hasLoaded = false;
    studio->CreateDressNpc(1002, true, false, true, "");  // whose action is for a target
    const auto spawn = studio->GetActor()->customAdditionalLoadedCallback;
    // The flag is set after the studio's own callback has run, so the model is looked at once the
    // attempt to begin the action is over.
    studio->GetActor()->customAdditionalLoadedCallback = [&](SceneObject* root, bool needInit) {
        spawn(root, needInit);
        hasLoaded = true;
    };
    EXPECT_TRUE(FramesUntil([&] { return hasLoaded; }));
    // The first child of the actor's object is the model. It must be visible even though no action
    // will come to reveal it.
    EXPECT_TRUE(studio->GetActor()->Transform()->Owner()->Children()[0]->IsActive());
}

TEST_F(StudiosTest, WhoeverHearsOfALoadMayShowAnotherOrLeave) {
    TeleStudio* studio = studios->QueryAvatarStudio("A");
    SyncNpcData wolf, fox;
    wolf.npc_template_id = 1001;
    fox.npc_template_id = 1002;
    bool hasLeft = false;
    // Closes the studio from within the fox's load callback, while the studio is still busy
    // reporting that load.
    const auto leave = [&](SceneObject*, bool) {
        studios->UnloadAvatarStudio("A");
        hasLeft = true;
    };
    // Replaces the wolf from within its own load callback. So the chain is: the wolf loads, the
    // fox is asked for, the fox loads, the studio closes.
    const auto showFox = [&](SceneObject*, bool) { studio->ShowActor(&fox, leave, {}, true, "", -1); };
    studio->ShowActor(&wolf, showFox, {}, true, "", -1);
    EXPECT_TRUE(FramesUntil([&] { return hasLeft; }));
    // Two more frames give anything that was put off the chance to bring an actor back.
    Step(2);
    EXPECT_TRUE(!studio->GetActor() && studio->seat->Owner()->Children().empty());
    EXPECT_EQ(Idle(), 2);
}

TEST_F(StudiosTest, TheEndOfATimelineIsToldToWhoAskedForIt) {
    TeleStudio* studio = studios->QueryAvatarStudio("A");
    studio->CreateDressNpc(1001, false, false, true, "");
    int ends = 0, gaps = 0;
    // Even for a timeline that doesn't exist the callback comes later and not within the call, so
    // a caller needn't expect to be called back at once. 25 frames on it has come.
    studio->ShowTimeline("unknown", [&] { ++gaps; });  // there is nothing to wait for
    EXPECT_EQ(gaps, 0);
    studio->ShowTimeline("bow", [&] { ++ends; });
    // The same timeline again, with no callback. It must neither swallow the first request's
    // callback nor make it come twice.
    studio->ShowTimeline("bow", {});
    Step(25);
    EXPECT_EQ(ends, 0);
    EXPECT_EQ(gaps, 1);
    Step(60);
    EXPECT_EQ(ends, 1);
}

TEST_F(StudiosTest, TheEndOfATimelineMayBringTheNextOneUnlessAnotherIsWanted) {
    TeleStudio* studio = studios->QueryAvatarStudio("A");
    // This is what the end of the timeline brings. The rest of the test checks when it may still
    // do so.
    const auto showFox = [&] { studio->CreateDressNpc(1002, false, false, true, ""); };
    const auto play = [&] {
        studio->CreateDressNpc(1001, false, false, true, "");
        studio->ShowTimeline("bow", showFox);
        Step(2);
    };
    const auto shown = [&] { return studio->GetActor()->DetailData()->GetTemplateId(); };
    play();
    // Nothing else is asked for here, so the timeline runs out and its callback shows the fox.
    Step(40);
    EXPECT_EQ(shown(), 1002);
    play();
    // A pet is asked for before the timeline is over. Replacing the wolf cuts the timeline short,
    // and its callback must not put the fox in the pet's place.
    studio->CreateDressPet(2001, false);
    EXPECT_EQ(shown(), 2001);
    play();
    // Closing the studio also cuts the timeline short, and the fox must not appear in a studio
    // that nobody uses.
    studios->UnloadAvatarStudio("A");
    EXPECT_TRUE(!studio->GetActor() && studio->seat->Owner()->Children().empty());
    EXPECT_EQ(Idle(), 3) << "all have gone back";
}

TEST_F(StudiosTest, TheEndOfATimelineMayCloseTheStudio) {
    TeleStudioSimulation* studio = studios->GetTeleStudioSimulation();
    const auto* action = game::Row(&VoskStaticDataCenter::npcTable, 1001)->spawnAction.Get();
    // Two calls that cut a running timeline short. Its callback leaves the showroom, so each call
    // finds its actor gone halfway through and has to stop there.
    const std::function<void()> endings[] = {
        [&] { studio->SelectPetFashion(2001, 1); },
        [&] {
            studio->ForceShowAction(action, studio->seat->Owner()->GetComponentInChildren<DressActorProxy>());
        }};
    for (const auto& end : endings) {
        studios->EnterSimulateScene("A");
        studio->SelectPet(2001, 2001, false, false);
        studio->ShowTimeline("bow", [&] { studios->LeaveSimulateScene("A"); });
        Step(2);
        end();
        // No frame passes after end(), so the studio has been closed within that very call.
        EXPECT_TRUE(!studio->GetActor() && !studio->IsUsing());
    }
}

TEST_F(StudiosTest, AShowroomOnAnotherLayerIsMadeOnce) {
    const auto* content = engine::As<TeleStudioCfg>(game::Data()->teleStudioCfg.Get());
    // Entry 2 is the showroom. Its layer is changed in the loaded content itself, so the studios
    // have to be loaded again before it takes effect.
    content->allStudios[2]->root->GetComponent<TeleStudio>()->studioName = Layer::TeleStudioTalk;
    studios->LoadAllStudios();
    const TeleStudio* studio = studios->QueryStudio(Layer::TeleStudioTalk, "A");
    // The getter finds no showroom any more, though QueryStudio does find one under the new layer.
    // Asking twice must give the same studio and not build a second.
    EXPECT_FALSE(studios->GetTeleStudioSimulation());
    EXPECT_EQ(studios->QueryStudio(Layer::TeleStudioTalk, "A"), studio);
}

TEST_F(StudiosTest, AShowroomHasRoomsShotsAndLightsOfItsOwn) {
    TeleStudioSimulation* studio = studios->GetTeleStudioSimulation();
    ASSERT_TRUE(studio);
    EXPECT_FALSE(studio->Owner()->IsActive() || studio->cam->IsEnabled());
    studios->EnterSimulateScene("A");
    // The place comes from roomPos, whereas the team studio above was put at a height of 500.
    EXPECT_EQ(studio->GetTransform()->Position(), engine::Vec3(9, 0, 0));
    EXPECT_FALSE(studio->cam->IsEnabled()) << "no shot is selected";
    studio->SelectStudioConfig(1);
    EXPECT_TRUE(studio->cam->IsEnabled());
    EXPECT_EQ(studio->cam->fieldOfView, 40);
    // There are two shots, 0 and 1. Index 2 leaves shot 1 in force, at z 5, while -1 switches the
    // camera off.
    studio->SelectStudioConfig(2);
    EXPECT_EQ(studio->cam->GetTransform()->LocalPosition().z, 5) << "there is none";
    studio->SelectStudioConfig(-1);
    EXPECT_FALSE(studio->cam->IsEnabled());

    // Writes one digit for each room made so far, in the order of the children: 1 for an active
    // room, 0 for a hidden one.
    const auto rooms = [&] {
        std::string active;
        for (const SceneObject* child : studio->Owner()->Children()) {
            if (child->name == "Room") active += child->IsActive() ? '1' : '0';
        }
        return active;
    };
    const auto* effect = studio->cam->GetComponent<engine::MaterialEffect>();
    studio->SelectRenderTexture(0);
    EXPECT_TRUE(studio->cam->targetTexture);
    // Entering a room takes the picture away from the camera, which draws to the screen again, and
    // the 1 in roomBlooms switches the effect on.
    studio->EnterIntoRoom(0);
    EXPECT_FALSE(studio->cam->targetTexture);
    EXPECT_TRUE(effect->IsEnabled());
    // Neither index has a room, so the first stays. The single digit also shows that room 1 isn't
    // made before somebody enters it.
    for (const int room : {2, -1}) studio->EnterIntoRoom(room);
    EXPECT_EQ(rooms(), "1");
    // The room left behind is hidden and kept, hence 01.
    studio->EnterIntoRoom(1);
    EXPECT_EQ(rooms(), "01");
    EXPECT_TRUE(effect->IsEnabled()) << "nothing is said for that room";
    studio->SelectRenderTexture(5);
    EXPECT_FALSE(studio->cam->targetTexture);

    // A pet switches to light b and turns the seat to 300 degrees.
    studio->SelectPet(2001, 2001, false, false);
    EXPECT_TRUE(!studio->Owner()->Find("lights/a")->IsActive() &&
                studio->Owner()->Find("lights/b")->IsActive());
    EXPECT_NEAR(studio->seat->LocalEuler().y, 300, 0.01f);
    studio->SelectTreasure(0, true);
    EXPECT_FALSE(studio->GetActor()->DetailData());
    // B doesn't own the showroom, so nothing changes. When A leaves, both rooms are hidden but
    // remain.
    studios->LeaveSimulateScene("B");
    EXPECT_TRUE(studio->IsUsing());
    studios->LeaveSimulateScene("A");
    EXPECT_EQ(rooms(), "00");
}

TEST_F(StudiosTest, ADragTurnsTheShowroomsCameraWhenItEnds) {
    SceneObject* exhibit = SceneObject::Create("exhibit");
    auto* camera = SceneObject::Create("camera")->AddComponent<engine::Camera>();
    camera->GetTransform()->SetPosition({0, 0, -5});
    auto* drag = camera->Owner()->AddComponent<DragTSSimulation>();
    drag->target = exhibit->GetTransform();
    Step(2);
    // Where the exhibit appears on the screen, in pixels, so the touches can be placed relative to
    // it.
    const float middle = camera->WorldToScreenPoint(engine::zero3).x;
    const auto touch = [](engine::InputEvent::Kind kind, float x) {
        engine::Input::Get().Inject({.kind = kind, .position = {x, 300}});
        Step();
    };
    using Kind = engine::InputEvent::Kind;
    // The first drag begins 300 pixels beside the exhibit and is ignored: the second pass still
    // finds the camera where it started. The second begins 20 pixels beside it and counts, but
    // turns nothing until the finger is lifted. Its 18 pixels make 90 degrees, 5 for each, which
    // takes the camera from z -5 to x -5.
    for (const float from : {middle + 300, middle + 20}) {
        touch(Kind::TouchBegan, from);
        touch(Kind::TouchMoved, from + 18);
        EXPECT_EQ(camera->GetTransform()->Position(), engine::Vec3(0, 0, -5));
        touch(Kind::TouchEnded, from + 18);
    }
    EXPECT_NEAR(camera->GetTransform()->Position().x, -5, 1e-3f);  // 18 pixels are a quarter of a turn
}

}  // namespace
