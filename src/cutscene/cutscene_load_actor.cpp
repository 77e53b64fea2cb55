/*
 * Fills one place of a cutscene and binds tracks and cameras to whoever stands there. CreateActor
 * asks the loader for a model; once its looks are loaded, a callback runs InitTracks, which binds
 * the tracks, attaches the cameras and reports to the control. BindTrackByUid takes a creature
 * already in the game instead, and reports nothing itself. LateUpdate then checks whether the
 * tracks may still move what they hold, and renews the cameras' bond.
 */
#include "cutscene/cutscene_load_actor.h"

#include "appearance/animation/animator_helper.h"
#include "appearance/animation/animator_helper_com.h"
#include "appearance/assembly/appearance_xx_com.h"
#include "appearance/dress/dress_actor_loader.h"
#include "core/log.h"
#include "core/upper_rooms.h"
#include "cutscene/actor_events.h"
#include "cutscene/cut_scene_control.h"
#include "engine/animation/animator.h"
#include "engine/director/standard_items.h"
#include "entity/manager/entity_manager.h"
#include "entity/proxies/actor_proxy.h"
#include "world/level_manager.h"

void CutsceneLoadActor::Describe(engine::TypeBuilder<CutsceneLoadActor>& type) {
    using C = CutsceneLoadActor;
    type.Fields<&C::hero, &C::onRide, &C::actorLoader, &C::actorId, &C::sceneValueId, &C::initAnimName,
                &C::cTrackGroup, &C::attachCams, &C::bindProxyInGame, &C::bindProxyMainRoleInGame,
                &C::useBindProxyTransfrom>();
}

DressActorLoader* CutsceneLoadActor::Loader() {
    if (!actorLoader) actorLoader = GetComponent<DressActorLoader>();
    return actorLoader.Get();
}

// --- An actor of the scene's own

void CutsceneLoadActor::CreateActor(CutSceneControl* csc) {
    cutsceneCtrl = csc;
    DressActorLoader* loader = Loader();
    if (!loader) {
        LogMgr::ErrorParam(LogMgr::Character, "CutsceneLoadActor has no DressActorLoader");
        return Report();
    }
    const int flag =
        sceneValueId > 0 ? LevelManager::Instance()->GetMapFlagPlaneSupportValue(sceneValueId) : 0;
    // Has to be set before loading starts. A flag of 1203 makes the loader use template 1203; a
    // flag of 0 leaves it the template it has.
    if (flag > 0) loader->templateId = flag;
    loader->LoadDressActor({this,
                            [this](DressActor* actor) {
                                if (hero && cutsceneCtrl) cutsceneCtrl->mainActor = actor;
                                WaitForLooks(actor);
                            }},
                           {this, [this](Doodad* doodad) { WaitForLooks(doodad); }});
    // No proxy after the call is taken to mean that nobody comes, so the place is counted at once
    // and doesn't hold up the control.
    if (!loader->LoadedProxy()) Report();
}

template <class T>
void CutsceneLoadActor::WaitForLooks(T* entity) {
    if (entity) entity->customAdditionalLoadedCallback = {this, &CutsceneLoadActor::OnAppearanceShow};
}

// Whenever it gets another model.
void CutsceneLoadActor::OnAppearanceShow(engine::SceneObject*, bool) {
    InitTracks();
}

void CutsceneLoadActor::InitTracks() {
    engine::SceneObject* model = Loader() ? Loader()->LoadedProxy() : nullptr;
    if (!model) {
        LogMgr::ErrorParam(LogMgr::Character, "CutsceneLoadActor InitTracks has no DressActorLoader");
        return Report();
    }
    actor_ = model->GetComponent<EntityProxy>()->GetEntity();
    const DressActor* actor = Loader()->LoadedEntity();
    if (!initAnimName.empty() && actor) actor->AnimCom()->OverrideAction("show-loop", initAnimName, true);
    engine::Transform* place = model->GetTransform();
    // Clears whatever offset, turn or scale the model brought along, so that it stands exactly
    // where its parent does.
    place->SetLocalPosition(engine::Vec3(0));
    place->SetLocalRotation(engine::noRotation);
    place->SetLocalScale(engine::Vec3(1));
    // Comes before the cameras, since AttachCameras hands them driven_.
    DriveModel();
    if (CanCarryCameras()) AttachCameras();
    PreloadClips();
    Owner()->SetLayer(Owner()->Layer(), true);
    // Comes last, so that the control hears of the actor when his tracks are already bound.
    Report();
}

// Without onRide the first animator found is driven. With it, the choice is the first one whose
// parent is named Horse_M, or the first of all if there is none. Without animators the tracks keep
// what they had.
void CutsceneLoadActor::DriveModel() {
    const auto animators = Owner()->GetComponentsInChildren<engine::Animator>();
    if (animators.empty()) return;
    engine::Transform* driven = animators.front()->GetTransform();
    const auto rider = std::ranges::find_if(animators, [](const engine::Animator* animator) {
        const engine::SceneObject* carrier = animator->Owner()->Parent();
        return carrier && carrier->name == "Horse_M";
    });
    if (onRide && rider != animators.end()) driven = (*rider)->GetTransform();
    Drive(driven);
}

// Null makes the tracks let go. Bindings go through here so that driven_ matches what the tracks
// hold, which LateUpdate relies on.
void CutsceneLoadActor::Drive(engine::Transform* driven) {
    driven_ = driven;
    for (const engine::Ref<engine::CharacterTrackGroup>& group : cTrackGroup) {
        if (group) group->SetActor(driven);
    }
}

bool CutsceneLoadActor::CanCarryCameras() const {
    if (attachCams.empty() || (actor_ && actor_->AppXXCom())) return true;
    LogMgr::ErrorParam(LogMgr::Character, "CutsceneLoadActor InitTracks has no LoadedEntity or AppXXCom");
    return false;
}

// Cameras with an event that hangs them up go along with the "Cam" socket of the model of this moment, others of a
// creature of the game with its proxy.
void CutsceneLoadActor::AttachCameras() {
    if (attachCams.empty()) return;
    const AppearanceXXCom* parts = actor_ ? actor_->AppXXCom() : nullptr;
    const engine::Transform* found = parts ? parts->FindSocket("Cam") : nullptr;
    engine::SceneObject* socket = found ? found->Owner() : nullptr;
    const engine::Ref<engine::SceneObject> before = std::exchange(socket_, socket);
    for (const engine::Ref<engine::ActorTrackGroup>& group : attachCams) {
        if (!group) continue;
        if (auto* event = group->Owner()->GetComponentInChildren<engine::SetParentEvent>(true)) {
            // Without a socket, the event's parent is cleared if it is still the socket of the
            // previous call; a parent that came from elsewhere is left alone.
            if (socket || (before && event->parent == before)) event->ChangeParent(socket);
        } else if (socket && bindProxyInGame && group->Actor() != driven_.Get()) {
            // Reached every frame through LateUpdate, so the actor is set just when it differs.
            group->SetActor(driven_.Get());
        }
    }
}

// The model may go back to its pool and the creature leave the game: they then serve others, whom no track may move.
void CutsceneLoadActor::LateUpdate() {
    // The proxy of a game creature needn't be below this place, so for it the entity alone counts.
    // A model of the scene's own must also still hang below the place, or the tracks let go.
    if (driven_ && !(actor_ && (bindProxyInGame || driven_->Owner()->IsBelow(Owner())))) Drive(nullptr);
    AttachCameras();
}

// The clips returned are dropped: the point is to ask the helper for each action of the tracks
// before they play it.
void CutsceneLoadActor::PreloadClips() const {
    auto* helper = Owner()->GetComponentInChildren<AnimatorHelper>();
    if (!helper) return;
    for (const engine::Ref<engine::CharacterTrackGroup>& group : cTrackGroup) {
        if (!group) continue;
        for (const auto* item : group->Owner()->GetComponentsInChildren<TarnGame::PlayActionItem>(true))
            helper->GetAnimationClip(item->actionName);
    }
}

// Counts the place once. InitTracks runs again with each new model, which would otherwise look
// like a further actor to the control.
void CutsceneLoadActor::Report() {
    if (!std::exchange(hasBeenInitTrack, true) && cutsceneCtrl) cutsceneCtrl->CreateActorCallBack(Owner());
}

void CutsceneLoadActor::DestroyActor() {
    if (DressActorLoader* loader = Loader()) loader->UnloadDressActor();
}

// CreateActor replaces this template if the level's flag gives a positive one.
void CutsceneLoadActor::ResetTempId(int templateId) {
    if (DressActorLoader* loader = Loader()) loader->templateId = templateId;
}

// --- A creature of the game

ActorProxy* CutsceneLoadActor::BindTrackByUid(uint32_t uid) {
    if (!upper_rooms::isGameMode) return nullptr;
    ActorProxy* proxy = EntityManager::Instance()->FindActorProxy(uid);
    if (!proxy) {
        LogMgr::LogAlertFormat(" BindTrackByUid : target proxy {0} is null", uid);
        return nullptr;
    }
    engine::Transform *place = GetTransform(), *creature = proxy->GetTransform();
    // After the swap, place is the one that gets moved and creature the one copied from. With
    // useBindProxyTransfrom on, the cutscene's place moves to the creature; with it off, the
    // creature moves to the place.
    if (!useBindProxyTransfrom) std::swap(place, creature);
    place->SetPosition(creature->Position());
    place->SetRotation(creature->Rotation());
    // LateUpdate lets go of a proxy outside this place unless bindProxyInGame is set, so the
    // binding lasts only with that flag.
    Drive(proxy->GetTransform());
    actor_ = proxy->GetEntity();
    if (!CanCarryCameras()) return nullptr;
    AttachCameras();
    return proxy;
}
