// The rooms in which heroes show themselves, and the small parts that their scenes are made of.

#include "../ui/window_stage.h"
#include "appearance/dress/dress_actor_loader.h"
#include "appearance/dress/dress_room.h"
#include "appearance/dress/dress_room_list.h"
#include "appearance/dress/local_smooth.h"
#include "appearance/dress/state_switch_ctrl.h"
#include "appearance/dress/turntables.h"
#include "core/game_const.h"
#include "cutscene/cut_scene_control.h"
#include "cutscene/cutscene_load_actor.h"
#include "effects/lighting/light_manager.h"
#include "engine/director/sequence.h"
#include "engine/gfx/camera.h"
#include "entity/manager/entity_manager.h"
#include "resources/pool_asset_manager.h"
#include "world/level_manager.h"
#include "world/streaming/simple_map_loader.h"

namespace {

using engine::Ref;
using engine::SceneObject;
using engine::Vec3;

class DressRoomsTest : public WindowStage {
  protected:
    DressRoomsTest() {
        SceneObject* object = SceneObject::Create("more managers");
        object->SurviveSceneChanges();
        object->AddComponent<EntityManager>();
        object->AddComponent<LevelManager>();
        object->AddComponent<LightManager>();
        object->AddComponent<PoolAssetManager>();

        stage = SceneObject::Create("RoomList");
        stage->SetActive(false);
        loader = stage->AddComponent<SimpleMapLoader>();
        list = stage->AddComponent<DressRoomList>();
        list->tweenDura = 0.5f;
        list->globalCamera = AddCamera(stage, "globalCamera", {0, 0, 0});
        for (const auto& [id, sex] : {std::pair(1, 0), {2, 1}, {2, 2}}) AddRoom(id, sex);
    }
    static void Play(double seconds) { Step(static_cast<int>(std::lround(seconds * 30))); }

    static engine::Camera* AddCamera(SceneObject* parent, const char* name, const Vec3& place) {
        SceneObject* object = SceneObject::Create(name, parent);
        object->GetTransform()->SetLocalPosition(place);
        return object->AddComponent<engine::Camera>();
    }
    // With an intro of eight seconds.
    void AddRoom(int id, int sex) {
        SceneObject* object = SceneObject::Create("room", stage);
        auto* room = object->AddComponent<DressRoom>();
        room->id = id;
        room->sex = sex;
        room->observerCamera = AddCamera(object, "observer", {0, 1, -4});
        room->observerCamera->Owner()->AddComponent<LocalSmoothAnchor>();
        room->faceCamera = AddCamera(object, "face", {0, 1.5f, -1});

        SceneObject* intro = SceneObject::Create("intro", object);
        room->ComeOnAni = intro->AddComponent<CutSceneControl>();
        room->ComeOnAni->cutscene = intro->AddComponent<engine::Sequence>();
        room->ComeOnAni->cutscene->SetDuration(8);
        SceneObject* hero = SceneObject::Create("hero", intro);
        hero->AddComponent<CutsceneLoadActor>()->hero = true;
        hero->AddComponent<DressActorLoader>();
        hero->AddComponent<Seat>();
        room->seat = hero->GetTransform();
        list->rooms.emplace_back(room);
    }
    float IntroTime(size_t room) const { return list->rooms[room]->ComeOnAni->cutscene->Time(); }
    bool Turns(size_t room) const { return list->rooms[room]->seat->GetComponent<Seat>()->EnableSeat; }

    SceneObject* stage;
    SimpleMapLoader* loader;
    DressRoomList* list;
};

TEST_F(DressRoomsTest, TheChosenOneComesOnAndCanBeTurnedThen) {
    stage->SetActive(true);
    Step(2);
    EXPECT_FALSE(list->rooms[0]->Owner()->IsActive());
    EXPECT_EQ(loader->LoadingProgress(), 0);
    list->CameraPosition(true);  // of nobody yet
    list->Select(1, 0);
    EXPECT_NEAR(IntroTime(0), 1, 0.01f);
    EXPECT_NEAR(IntroTime(1), 0.1f, 0.01f);
    Play(0.5);
    EXPECT_EQ(loader->LoadingProgress(), 1);
    EXPECT_TRUE(list->rooms[0]->DressedActor());
    list->Select(2, 1);
    EXPECT_NEAR(IntroTime(0), 5, 0.01f);
    EXPECT_NEAR(IntroTime(1), 1, 0.01f);
    EXPECT_NEAR(IntroTime(2), 0.1f, 0.01f) << "the class alone isn't enough";
    Play(6.5);
    EXPECT_FALSE(Turns(0) || Turns(1) || Turns(2));
    Play(2.5);
    EXPECT_TRUE(!Turns(0) && Turns(1) && !Turns(2));
    EXPECT_TRUE(windows->IsUIRootCanvasActiveTouch());

    list->CameraPosition(true);
    Play(0.6);
    EXPECT_NEAR(engine::Distance(list->globalCamera->GetTransform()->Position(), {0, 1.5f, -1}), 0, 0.01f);
    list->CameraPosition(false);
    Play(0.6);
    EXPECT_NEAR(engine::Distance(list->globalCamera->GetTransform()->Position(), {0, 1, -4}), 0, 0.01f);

    list->disableAllRoom();
    EXPECT_FALSE(list->rooms[1]->Owner()->IsActive());
    list->Select(1, 0);
    list->BeforeDestroy();
    EXPECT_FALSE(list->rooms[0]->DressedActor()) << "its actor is back in its pool";
    EXPECT_EQ(list->rooms[0]->observerCamera->cullingMask, 0u);
}

TEST_F(DressRoomsTest, TheLevelBeginsAtLastThoughNobodyIsChosen) {
    stage->SetActive(true);
    Play(14);
    EXPECT_EQ(loader->LoadingProgress(), 0);
    Play(2);
    EXPECT_EQ(loader->LoadingProgress(), 1);
}

TEST_F(DressRoomsTest, AnIntroTakesTheWindowsAndGivesThemBack) {
    SceneObject* object = list->rooms[0]->Owner();
    object->SetParent(nullptr);  // a room by itself
    const Ref<CutSceneControl> intro = list->rooms[0]->ComeOnAni;
    Step(3);
    EXPECT_FALSE(windows->IsUIRootCanvasActiveTouch());
    const auto& shown = list->rooms[0]->observerCamera->cullingMask;
    constexpr uint32_t actors = 1u << GameConst::Layers::Actor;
    EXPECT_FALSE(shown & actors);
    Play(0.6);
    EXPECT_TRUE(shown & actors);
    intro->Pause();
    EXPECT_TRUE(windows->IsUIRootCanvasActiveTouch()) << "the player chooses meanwhile";
    Step();
    list->rooms[0]->Resume();
    EXPECT_FALSE(windows->IsUIRootCanvasActiveTouch());
    intro->Stop();
    EXPECT_TRUE(windows->IsUIRootCanvasActiveTouch());
    object->SetActive(false);
    EXPECT_FALSE(shown & actors);
    object->SetActive(true);
    Step();
    EXPECT_FALSE(windows->IsUIRootCanvasActiveTouch()) << "it plays again";
    Play(0.6);
    EXPECT_TRUE(shown & actors);
    object->SetActive(false);
    EXPECT_TRUE(windows->IsUIRootCanvasActiveTouch());
    windows->EnableGameUIRdendererAndTouchEvent(false);
    object->SetActive(true);
    Step();
    object->SetActive(false);
    EXPECT_FALSE(windows->IsUIRootCanvasActiveTouch()) << "somebody else has put them away";
}

TEST_F(DressRoomsTest, WhoeverIsChosenLaterAlsoGoesOnAfterAPause) {
    stage->SetActive(true);
    list->Select(1, 0);
    Play(0.5);
    list->Select(2, 1);
    Play(0.5);
    const Ref<engine::Sequence> intro = list->rooms[1]->ComeOnAni->cutscene;
    intro->Pause();
    Step(2);
    list->ResumeCurrentRoom();
    EXPECT_EQ(intro->State(), engine::SequenceState::Playing);
    EXPECT_FALSE(windows->IsUIRootCanvasActiveTouch());
    Play(7);
    EXPECT_TRUE(Turns(1) && windows->IsUIRootCanvasActiveTouch());
}

TEST_F(DressRoomsTest, ARoomWithoutAnIntroShowsARoleOfItsOwn) {
    const Ref<DressRoom> room = list->rooms[0];
    list->rooms.resize(1);
    room->needCreateProxy = true;
    room->ComeOnAni->Owner()->DestroyNow();
    stage->SetActive(true);
    list->Select(1, 0);
    Step(2);
    EXPECT_EQ(loader->LoadingProgress(), 1);
    auto* roles = SelfRecycleObjectPool<DressRole>::Instance();
    list->AssignEquipForSelectedMainActor(1, 1, 2, 3, 4, {});
    const int idle = roles->ReportSize();
    list->AssignEquipForSelectedMainActor(1, 1, 2, 3, 4, {});
    EXPECT_EQ(roles->ReportSize(), idle) << "the one before has gone back";
    list->BeforeDestroy();
    EXPECT_EQ(roles->ReportSize(), idle + 1);
}

// --- Small parts

class LocalSmooth : public testing::Test {
  protected:
    ~LocalSmooth() override { engine::World::Get().Clear(); }
    static void Play(int frames) {
        for (int i = 0; i < frames; ++i) engine::RunFrame(0.1);
    }
    SceneObject *parent = SceneObject::Create("parent"), *object = SceneObject::Create("object");
    engine::Transform* place = object->GetTransform();
};

TEST_F(LocalSmooth, AnAnchorIsReachedAfterASecond) {
    auto* anchor = object->AddComponent<LocalSmoothAnchor>();
    parent->GetTransform()->SetPosition({10, 0, 0});
    place->SetPosition({0, 0, 4});
    Play(3);
    EXPECT_EQ(place->Position(), Vec3(0, 0, 4)) << "nobody has sent it anywhere";
    anchor->Reparent(parent->GetTransform());
    Play(5);
    EXPECT_NEAR(engine::Distance(place->Position(), {5, 0, 2}), 0, 0.01f);
    Play(6);
    EXPECT_EQ(place->LocalPosition(), engine::zero3);
    EXPECT_NEAR(engine::Angle(place->Forward(), {0, 0, -1}), 0, 0.1f);
    EXPECT_FALSE(anchor->IsEnabled());
    place->SetPosition({0, 0, 4});
    anchor->Init(parent->GetTransform());
    EXPECT_EQ(place->Position(), Vec3(10, 0, 0));
}

TEST_F(LocalSmooth, AFollowerTrailsItsPoint) {
    auto* follower = object->AddComponent<LocalSmoothFollow>();
    follower->offset = {0, 2, 0};
    object->SetParent(parent);
    Play(2);
    EXPECT_EQ(place->Position(), Vec3(0, 2, 0));
    parent->GetTransform()->SetPosition({1, 0, 0});
    for (const float way : {0.3f, 0.6f, 0.9f, 1.f}) {
        Play(1);
        EXPECT_NEAR(place->Position().x, way, 0.001f);
    }
    parent->GetTransform()->SetPosition({50, 0, 0});
    follower->OnForceStopMove();
    Play(1);
    EXPECT_EQ(place->Position(), Vec3(50, 2, 0));
}

TEST_F(LocalSmooth, APooledObjectBeginsAsABody) {
    auto* control = parent->AddComponent<StateSwitchCtrl>();
    SceneObject *body = SceneObject::Create("body", parent), *soul = SceneObject::Create("soul", parent);
    SceneObject* halo = SceneObject::Create("halo", soul);
    control->BodyStateObjList = {body, nullptr};
    control->SoulStateObjList = {soul};
    control->Spawned();
    EXPECT_TRUE(body->IsActive() && !soul->IsActive());
    EXPECT_EQ(halo->Layer(), GameConst::Layers::Soul);
    control->ToggleSoulStateObj(true);
    EXPECT_TRUE(!body->IsActive() && soul->IsActive());
}

}  // namespace
