// Who plays in a cutscene, and what is as before afterwards.

#include "appearance/animation/animator_ik_com.h"
#include "appearance/dress/dress_actor_loader.h"
#include "camera/camera_manager.h"
#include "camera/camera_parts.h"
#include "camera/player_camera_control.h"
#include "combat/ai/ai_manager_x.h"
#include "core/game_const.h"
#include "core/game_util.h"
#include "cutscene/actor_events.h"
#include "cutscene/bind_player_camera.h"
#include "cutscene/cut_scene_control.h"
#include "cutscene/cutscene_load_actor.h"
#include "cutscene/script_events.h"
#include "data/schema/quests.h"
#include "engine/animation/animator.h"
#include "engine/director/sequence.h"
#include "engine/director/standard_items.h"
#include "engine/gfx/camera.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "in_level.h"
#include "world/game.h"
#include "world/level_manager.h"

namespace {

using engine::SceneObject;

// Builds a movie that stays inactive while a test gives it slots and items; SetActive(true) then
// sets the scene going. A slot gets its actor in one of two ways: a DressActorLoader beside it
// makes a model for the scene, or a bind flag lends it a character who is already in the level.
// BindProxyTracks names the lent ones by uid. Once the scene has ended or been destroyed, they and
// the player's camera have to be as they were.
class CutsceneActorsInLevel : public InLevel {
  protected:
    CutsceneActorsInLevel() {
        movie = SceneObject::Create("movie");
        movie->SetActive(false);
        sequence = movie->AddComponent<engine::Sequence>();
        movie->AddComponent<TarnGame::BindPlayerCamera>();
        control = movie->AddComponent<CutSceneControl>();
        control->cutscene = sequence;
        // The tests choose their playing times by these two seconds: half a second falls inside
        // the scene, three lie beyond its end.
        sequence->SetDuration(2);
        // The control gets the address of this member, not a row of its own making. A test that
        // wants another camera setting changes the row before it activates the movie.
        row.usePlayerCamera = 1;
        control->SetStaticMovieData(&row);
    }
    // The actorId is an index into the list handed to BindProxyTracks: with {a, b}, slot 0 drives
    // a and slot 1 drives b. The track group is put at cTrackGroup[0], where Driven() looks for
    // it.
    CutsceneLoadActor* AddSlot(const char* name, int actorId) {
        SceneObject* object = SceneObject::Create(name, movie);
        auto* slot = object->AddComponent<CutsceneLoadActor>();
        slot->actorId = actorId;
        slot->cTrackGroup.emplace_back(object->AddComponent<engine::CharacterTrackGroup>());
        return slot;
    }
    // For an actor made for the scene. The -1 matches no index of the BindProxyTracks list, so
    // what the loader brings is what the slot plays with.
    CutsceneLoadActor* AddSlot(const char* name, DressActorLoader::LoadEntityType kind, int templateId) {
        CutsceneLoadActor* slot = AddSlot(name, -1);
        auto* loader = slot->Owner()->AddComponent<DressActorLoader>();
        loader->loadEntityType = kind;
        loader->templateId = templateId;
        return slot;
    }
    static engine::Transform* Driven(const CutsceneLoadActor* slot) { return slot->cTrackGroup[0]->Actor(); }

    static PlayerCameraControl& Rig() { return *CameraManager::Instance()->PlayerCamera(); }
    static uint32_t Shown() { return Rig().GetComponent<engine::Camera>()->cullingMask; }
    // The shift binds tighter than the &: a mask of binary 1000 with layer 3 gives 1, with layer 2
    // it gives 0.
    static bool Shows(int layer) { return Shown() >> layer & 1; }

    // Initialised before the constructor's body adds BindPlayerCamera, so this is the mask without
    // any scene. It would be worthless for comparing if it were read later.
    const uint32_t usuallyShown = Shown();
    SceneObject* movie;
    engine::Sequence* sequence;
    CutSceneControl* control;
    VoskStaticDataMovieEle row;
};

// Four ways to fill a slot stand side by side: a loaded main role, a loaded npc, the player
// himself and a wolf of the level. The scene has to wait until the last of them is settled, play,
// and then give back camera and wolf.
TEST_F(CutsceneActorsInLevel, ComeFromTheSceneAndFromTheGameAndGoBack) {
    using Kind = DressActorLoader::LoadEntityType;
    // The wolf is a global of the scripts, not a local like the place, since the next question
    // asks for its uid.
    WholeGame::Run(
        "local place = server.hero.place wolf = server.Settle(3001, 1002, place.x + 5, place.y, 0) "
        "server.world.Show(wolf)");
    const auto wolfId = static_cast<uint32_t>(WholeGame::Ask<int>("wolf.uid"));
    const EntityManager* entities = EntityManager::Instance();
    // The proxy may be there before its model, and the layer read below belongs to the model.
    PlayUntil([&] {
        const ActorProxy* proxy = entities->FindActorProxy(wolfId);
        return proxy && proxy->Owner()->GetComponentInChildren<engine::Animator>();
    });
    ActorProxy* wolf = entities->FindActorProxy(wolfId);
    const int layer = wolf->Owner()->GetComponentInChildren<engine::Animator>()->Owner()->Layer();

    CutsceneLoadActor* hero = AddSlot("hero", Kind::mainRole, 0);
    hero->hero = true;
    const CutsceneLoadActor* twin = AddSlot("twin", Kind::npc, 3001);
    // Nobody checks what this slot drives. It is here because LoadActorsComplete() must become
    // true in spite of it.
    AddSlot("nobody", Kind::npc, 987654);
    CutsceneLoadActor *player = AddSlot("player", 0), *guest = AddSlot("guest", 1);
    // The guest has a loader too, yet his bind flag decides: further down he drives the wolf and
    // no loaded model.
    guest->Owner()->AddComponent<DressActorLoader>();
    // Only the player's slot has the main role flag. With it a slot finds the hero without being
    // named in a list; the guest has to wait for BindProxyTracks.
    player->bindProxyInGame = player->bindProxyMainRoleInGame = guest->bindProxyInGame = true;
    movie->SetActive(true);
    // Longer than the sequence, which is still found playing further down. So its two seconds
    // don't begin to run while an actor is missing.
    Play(3);
    EXPECT_FALSE(control->LoadActorsComplete()) << "one is still to be named";
    // The order counts: the hero for actorId 0, the wolf for actorId 1.
    control->BindProxyTracks({game::PlayerRole()->UID, wolfId});
    EXPECT_TRUE(control->LoadActorsComplete());
    EXPECT_EQ(control->mainActor.Get(), hero->Loader()->LoadedEntity());
    // Loaded actors hang below their slots and can go with the movie. The lent ones are compared
    // with the very transforms that the game uses.
    EXPECT_TRUE(Driven(hero) && Driven(hero)->Owner()->IsBelow(hero->Owner()));
    EXPECT_TRUE(Driven(twin) && Driven(twin)->Owner()->IsBelow(twin->Owner()));
    EXPECT_EQ(Driven(player), game::PlayerRole()->Proxy()->GetTransform());
    EXPECT_EQ(Driven(guest), wolf->GetTransform());
    // Triggered by hand instead of by the sequence, with the object that the hero's track drives.
    // The target must arrive at the IK component of the loaded copy.
    auto* look = movie->AddComponent<TarnGame::CutsceneMakeActorIkAtTarget>();
    look->isActive = true;
    look->target = Rig().GetTransform();
    look->Trigger(Driven(hero)->Owner());
    EXPECT_EQ(hero->Loader()->LoadedEntity()->AnimIKCom()->lookAtTarget, look->target);
    Play(0.5);
    EXPECT_EQ(sequence->State(), engine::SequenceState::Playing);
    EXPECT_TRUE(Rig().ExternalControlling());
    // The model is looked up anew in each round and may be missing for a while, hence the test for
    // null.
    PlayUntil([&] {
        const auto* model = wolf->Owner()->GetComponentInChildren<engine::Animator>();
        return model && model->Owner()->Layer() == GameConst::Layers::Actor;
    });
    // With the half second before, this is three seconds since the binding, one more than the
    // sequence has.
    Play(2.5);
    EXPECT_FALSE(Rig().ExternalControlling());
    EXPECT_EQ(Shown(), usuallyShown);
    // The model has to return to the layer it had before the scene, not to some default.
    PlayUntil([&] {
        const auto* model = wolf->Owner()->GetComponentInChildren<engine::Animator>();
        return model && model->Owner()->Layer() == layer;
    });
}

// Lent actors may be exchanged while a scene has them, and one may be lent to two scenes. The
// layer of such a one comes back when the last scene lets go of him.
TEST_F(CutsceneActorsInLevel, ChangePlacesAndServeTwoScenes) {
    WholeGame::Run(
        "local place = server.hero.place for i = 1, 2 do wolf = server.Settle(3001, 1002, place.x + 2 * i, "
        "place.y, 0) "
        "server.world.Show(wolf) end");
    // The loop leaves the second wolf in the global. Its uid less one is taken for the first,
    // which holds as long as uids are given out one after another.
    const auto last = static_cast<uint32_t>(WholeGame::Ask<int>("wolf.uid")), first = last - 1;
    const EntityManager* entities = EntityManager::Instance();
    const auto model = [&](uint32_t id) -> const engine::Animator* {
        const ActorProxy* proxy = entities->FindActorProxy(id);
        return proxy ? proxy->Owner()->GetComponentInChildren<engine::Animator>() : nullptr;
    };
    PlayUntil([&] { return model(first) && model(last); });
    const int layer = model(first)->Owner()->Layer();
    // Follows the model without a test for null, so it is of use only after the wait above.
    const auto isActor = [&] { return model(first)->Owner()->Layer() == GameConst::Layers::Actor; };
    CutsceneLoadActor* places[] = {AddSlot("one", 0), AddSlot("other", 1)};
    for (CutsceneLoadActor* place : places) {
        place->bindProxyInGame = true;
        place->Owner()->AddComponent<DressActorLoader>();
    }
    movie->SetActive(true);
    control->BindProxyTracks({first, last});
    // Both slots are taken already, and each must let go of its wolf to get the other one.
    control->BindProxyTracks({last, first});
    EXPECT_EQ(Driven(places[0]), entities->FindActorProxy(last)->GetTransform());
    EXPECT_EQ(Driven(places[1]), entities->FindActorProxy(first)->GetTransform());

    SceneObject* next = SceneObject::Create("next scene");
    next->AddComponent<TarnGame::BindPlayerCamera>();
    auto* nextControl = next->AddComponent<CutSceneControl>();
    SceneObject* place = SceneObject::Create("place", next);
    place->AddComponent<DressActorLoader>();
    place->AddComponent<CutsceneLoadActor>()->bindProxyInGame = true;
    // From here the first wolf is in two scenes, the second wolf only in the old one.
    nextControl->BindProxyTracks({first});
    control->DestroyCutscene(true);
    Play(1);
    EXPECT_TRUE(isActor()) << "the next scene still has him";
    nextControl->DestroyCutscene(true);
    // No scene has him any more, so the layer read before the first binding must come back.
    PlayUntil([&] { return model(first) && model(first)->Owner()->Layer() == layer; });

    const SceneObject* head =
        GameUtil::FindChildRecursive(entities->FindActorProxy(last)->Owner(), "Bip001 Head");
    EXPECT_TRUE(head) << "nobody has asked for that bone before";
}

// The server owns the places of all but the hero, who tells it of his own.
TEST_F(CutsceneActorsInLevel, StandWhereTheServerHasThemAfterwards) {
    WholeGame::Run(
        "here = server.hero.place "
        "function Settle(x) local being = server.Settle(3001, 1002, here.x + x, here.y, 0) "
        "server.world.Show(being) return being.uid end "
        "stays, goes = Settle(-60), Settle(-90)");
    const EntityManager* entities = EntityManager::Instance();
    // The hero has index 0, the one who stays 1, the one who goes 2. The same numbers serve as
    // actorId and as index into before.
    std::vector<uint32_t> uids = {game::PlayerRole()->UID};
    for (const char* name : {"stays", "goes"})
        uids.push_back(static_cast<uint32_t>(WholeGame::Ask<int>(name)));
    PlayUntil([&] {
        return std::ranges::all_of(uids, [&](uint32_t uid) {
            return entities->FindActorProxy(uid) && entities->FindActorProxy(uid)->Showed();
        });
    });
    const auto place = [&](size_t i) { return entities->FindActorTransform(uids[i])->Position(); };
    // Asks the server for its own coordinates and turns them into a position of the level, so that
    // both sides can be compared in the same units.
    const auto serversPlace = [&](size_t i) {
        const std::string being =
            "server.world.PlaceOf(server.world.beings[" + std::to_string(uids[i]) + "])";
        return LevelManager::Instance()->InterpreterFrom(WholeGame::Ask<int>(being + ".x"),
                                                         WholeGame::Ask<int>(being + ".y"), true);
    };
    // Taken before the movie starts, for the marks are set from these places and the last checks
    // measure from them.
    const engine::Vec3 before[] = {place(0), place(1), place(2)};
    // Gives one character a slot and a path with a single mark, six units along z from where he
    // stood.
    const auto lead = [&](int actorId) {
        CutsceneLoadActor* slot = AddSlot("slot", actorId);
        slot->bindProxyInGame = true;
        SceneObject* mark = SceneObject::Create("mark", movie);
        mark->GetTransform()->SetPosition(before[actorId] + engine::Vec3(0, 0, 6));
        slot->Owner()->AddComponent<engine::MoveActor>()->path = {mark->GetTransform()};
    };
    for (int i = 0; i < 3; ++i) lead(i);
    movie->SetActive(true);
    control->BindProxyTracks(uids);
    Play(1);
    // Without this the checks below would also pass if the scene had moved nobody.
    for (size_t i = 0; i < 3; ++i) EXPECT_GT(engine::HorizontalDistance(place(i), before[i]), 1) << i;
    // Sent off while the scene still leads him. Putting him back where the scene found him would
    // therefore be wrong; he belongs where the server has him by now.
    WholeGame::Run(
        "local wolf = server.world.beings[goes] server.world.GoTo(wolf, wolf.place.x, wolf.place.y - 50, "
        "30)");
    // Enough for the rest of the scene and for the wolf's walk.
    Play(4);
    for (size_t i = 0; i < 3; ++i)
        EXPECT_LT(engine::HorizontalDistance(place(i), serversPlace(i)), 0.2f) << i;
    // The hero keeps most of the six units he was led, and by the check above the server knows of
    // it.
    EXPECT_GT(engine::HorizontalDistance(place(0), before[0]), 4);
    // The one who stays was led away as well, but the server never moved him, so he stands exactly
    // where he was.
    EXPECT_LT(engine::HorizontalDistance(place(1), before[1]), 0.01f);
    EXPECT_GT(engine::HorizontalDistance(place(2), before[2]), 1);
}

// The hero changes levels while a scene still leads him. What the client then tells the server
// must belong to the new level.
TEST_F(CutsceneActorsInLevel, TellTheServerOfNoPlaceOfTheLastLevel) {
    CutsceneLoadActor* slot = AddSlot("hero", 0);
    slot->bindProxyInGame = slot->bindProxyMainRoleInGame = true;
    SceneObject* mark = SceneObject::Create("mark", movie);
    mark->GetTransform()->SetPosition(game::PlayerRole()->Proxy()->GetTransform()->Position() +
                                      engine::Vec3(0, 0, 6));
    slot->Owner()->AddComponent<engine::MoveActor>()->path = {mark->GetTransform()};
    movie->SetActive(true);
    Play(1);
    // Wraps the server's Move handler to note how far each place told lies from the one the server
    // has, then passes the call on so that moves still count. It is in place before the level
    // changes, so the first move after that is measured too.
    WholeGame::Run(
        "local handlers = require 'clients'.handlers local move = handlers.Move farthest = 0 "
        "function handlers.Move(client, to) "
        "farthest = math.max(farthest, server.world.Distance(to, server.hero.place)) return move(client, to) "
        "end "
        "server.world.EnterBirthPlace(server.hero, 1001)");
    PlayUntil("LevelManager.Instance.CurrentLevelId == 1001 and LevelManager.Instance.currentScene");
    Play(3);
    // If no move is told at all, farthest stays 0, and that is fine as well.
    EXPECT_LT(WholeGame::Ask<float>("farthest"), 5);
}

TEST_F(CutsceneActorsInLevel, MayBeSkippedWhileTheyLoad) {
    AddSlot("hero", DressActorLoader::LoadEntityType::mainRole, 0);
    // Turns false once the object is destroyed, whereas the plain pointer in the fixture would
    // still point to where it was.
    const engine::Ref<SceneObject> scene = movie;
    movie->SetActive(true);
    // A single frame: loading may begin, but the skip comes before the scene had time to play.
    engine::RunFrame(0.03);
    control->SkipAndEndPlay();
    Play(1);
    EXPECT_FALSE(scene);
    EXPECT_FALSE(Rig().ExternalControlling());
    EXPECT_EQ(Shown(), usuallyShown);
}

// One of the scene's own events destroys it while it is being played. A camera item on the same
// track must not leave the rig in passive mode afterwards.
TEST_F(CutsceneActorsInLevel, LeaveTheirCameraToThePlayerWhenOneOfTheirMomentsEndsAll) {
    WholeGame::Run(
        "function EndIt() "
        "SceneObject.FindByName('movie'):GetComponent(CutSceneControl):DestroyCutscene(true) "
        "end");
    SceneObject* track = SceneObject::Create("track", movie);
    // The track is its own actor, so the items have something to work on without a slot or a
    // loaded model.
    track->AddComponent<engine::ActorTrackGroup>()->SetActor(track->GetTransform());
    track->AddComponent<TarnGame::CutsceneTriggerScriptEvent>()->scriptsName = "EndIt";
    auto* view = track->AddComponent<PlayerCameraTransformMode>();
    view->cutsceneCtrl = control;
    view->targetTransform = track->GetTransform();
    const engine::Ref<SceneObject> scene = movie;
    movie->SetActive(true);
    Play(1);
    EXPECT_FALSE(scene);
    EXPECT_FALSE(Rig().IsPassiveMode());
}

TEST_F(CutsceneActorsInLevel, AreSeenInEachViewAndCreaturesInTheNextOnes) {
    movie->SetActive(true);
    Play(0.2);
    // The second view is pushed on top of the first without taking that one back, and the mask has
    // to be right both times.
    for (int view = 0; view < 2; ++view) {
        control->PlayerCameraPushTransformMode(movie->GetTransform(), "", 1);
        Play(0.1);
        EXPECT_TRUE(Shows(GameConst::Layers::Actor) && !Shows(GameConst::Layers::Creature)) << view;
    }
    Rig().TargetTransform2(game::PlayerRole()->Proxy()->GetTransform());  // a boss has come meanwhile
    control->DestroyCutscene(true);
    // The mask is compared only after the rig has gone back to its first view, since a change of
    // view sets what is seen.
    Rig().SetCurrentCaremaIndex(0, false, -1);
    EXPECT_EQ(Shown(), usuallyShown);
    // The rig belongs to the CameraManager and not to the fixture, so the second target is taken
    // off again.
    Rig().TargetTransform2(nullptr);
}

TEST_F(CutsceneActorsInLevel, LeaveThePlayersCameraOffWhileAnotherSceneStillPlays) {
    const auto* camera = Rig().GetComponent<engine::Camera>();
    // Both controls are given this row, so neither scene uses the player's camera.
    row.usePlayerCamera = 0;
    movie->SetActive(true);
    Play(0.2);
    EXPECT_FALSE(camera->IsEnabled());
    SceneObject* next = SceneObject::Create("next scene");
    auto* nextControl = next->AddComponent<CutSceneControl>();
    nextControl->cutscene = next->AddComponent<engine::Sequence>();
    // Long enough to be still playing when the first scene is destroyed.
    nextControl->cutscene->SetDuration(9);
    nextControl->SetStaticMovieData(&row);
    Play(0.2);
    control->DestroyCutscene(true);
    // No frame is played in between: the camera's state must be right as soon as DestroyCutscene
    // returns. It comes on again with the end of the last scene that wanted it off.
    EXPECT_FALSE(camera->IsEnabled());
    nextControl->DestroyCutscene(true);
    EXPECT_TRUE(camera->IsEnabled());
}

}  // namespace
