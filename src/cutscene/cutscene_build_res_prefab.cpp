/*
 * Turns a cutscene from its editing form into the form the game loads, and back. BuildCutscene
 * notes on each actor's place which tracks and cameras belong to it, then destroys the actors
 * loaded for editing, hands the start over to CutSceneControl and sets up cameras, canvas and
 * black screen. The tracks are matched through the animators of the loaded actors, so this has to
 * happen before the actors go. RecoverCutscene loads actors into the places again and lets the
 * sequence start by itself. SetBlackScreen stands apart: it adds the fades that the build later
 * only prepares for.
 */
#include "cutscene/cutscene_build_res_prefab.h"

#include "appearance/animation/animator_helper.h"
#include "appearance/dress/dress_actor_proxy.h"
#include "camera/camera_parts.h"
#include "core/game_const.h"
#include "core/log.h"
#include "core/upper_rooms.h"
#include "cutscene/cut_scene_control.h"
#include "cutscene/cutscene_load_actor.h"
#include "cutscene/screen_fades.h"
#include "engine/animation/animator.h"
#include "engine/director/sequence.h"
#include "engine/director/standard_items.h"
#include "engine/gfx/camera.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "entity/proxies/doodad_proxy.h"

using engine::SceneObject;
using engine::Transform;
using TarnGame::BlackScreenFade;

namespace {

// Several groups may drive the same transform, hence a list for each. The keys are plain addresses
// and serve only within the method that fills the map.
template <class Group>
using GroupsByTransform = std::map<const Transform*, std::vector<engine::Ref<Group>>>;

// Hidden ones, too.
template <class T>
std::vector<T*> AllBelow(const SceneObject& object) {
    return object.GetComponentsInChildren<T>(true);
}

}  // namespace

void CutsceneBuildResPrefab::Describe(engine::TypeBuilder<CutsceneBuildResPrefab>& type) {
    using C = CutsceneBuildResPrefab;
    type.Fields<&C::cutscene, &C::actors, &C::addBlackScreen>();
}

void CutsceneBuildResPrefab::BuildCutscene() {
    BuildCharacterTrackGroupTarget();
    BuildAttachCam();
    DeleteAllActors();
    SetCutsceneTrigger();
    SetCemaraCullingMask();
    SetUICanvas();
    SetBlackScreenInitState();
}

void CutsceneBuildResPrefab::BuildCharacterTrackGroupTarget() {
    if (!cutscene || !actors) return;
    GroupsByTransform<engine::CharacterTrackGroup> tracks;
    for (engine::CharacterTrackGroup* group : AllBelow<engine::CharacterTrackGroup>(*cutscene)) {
        // A group without an actor cannot be matched to a place and is left out.
        if (group->Actor()) tracks[group->Actor()].emplace_back(group);
    }
    for (const SceneObject* place : actors->Owner()->Children()) {
        // The tracks drive the transform that carries the animator, which may lie deeper than the
        // place, so the animator is what gets looked up.
        const auto* animator = place->GetComponentInChildren<engine::Animator>();
        const auto driven = animator ? tracks.find(animator->GetTransform()) : tracks.end();
        auto* slot = place->GetComponent<CutsceneLoadActor>();
        // The list is replaced, not extended, so building twice does not double it. A place
        // without a match keeps the list it had.
        if (slot && driven != tracks.end()) slot->cTrackGroup = driven->second;
    }
}

void CutsceneBuildResPrefab::BuildAttachCam() {
    if (!cutscene || !actors) return;
    GroupsByTransform<engine::ActorTrackGroup> cameras;
    for (const AttachCameraDefine* mark : AllBelow<AttachCameraDefine>(*cutscene)) {
        auto* group = mark->GetComponent<engine::ActorTrackGroup>();
        // The group must have an actor, but it is filed under the target of its mark, because that
        // is what the places are compared with below.
        if (group && group->Actor() && mark->attachTarget)
            cameras[mark->attachTarget.Get()].emplace_back(group);
    }
    for (const SceneObject* place : actors->Owner()->Children()) {
        // Compared with the place's own transform, unlike the character tracks, which go by the
        // animator below it.
        const auto attached = cameras.find(place->GetTransform());
        auto* slot = place->GetComponent<CutsceneLoadActor>();
        if (slot && attached != cameras.end()) slot->attachCams = attached->second;
    }
}

void CutsceneBuildResPrefab::DeleteAllActors() {
    if (cutscene) {
        // Comes before the search, which looks only below the places and would miss an actor that
        // an event had moved elsewhere.
        for (engine::SetParentEvent* event : AllBelow<engine::SetParentEvent>(*cutscene)) event->PutBack();
    }
    if (!actors) return;
    // Gathered first and destroyed afterwards, since destroying an actor during the walk would
    // change the children being walked over.
    std::vector<engine::Ref<SceneObject>> loaded;
    const auto collect = [&loaded](const engine::Component* proxy) { loaded.emplace_back(proxy->Owner()); };
    for (const SceneObject* place : actors->Owner()->Children()) {
        place->ForEachComponent<DressActorProxy>(collect, true);
        place->ForEachComponent<DoodadProxy>(collect, true);
    }
    for (const engine::Ref<SceneObject>& actor : loaded) {
        // An object with both kinds of proxy is in the list twice, and one below another goes with
        // its parent; the Ref is empty by then.
        if (actor) actor->DestroyNow();
    }
}

void CutsceneBuildResPrefab::LetStartByItself(bool on) {
    auto* trigger = Owner()->GetComponentInChildren<engine::SequenceTrigger>(true);
    // The trigger and the control are set to opposite values, so that one of them starts the
    // sequence and not both. With on set to true the trigger starts it and the control is
    // disabled.
    if (trigger) trigger->startsByItself = on;
    if (auto* control = GetComponent<CutSceneControl>()) control->SetEnabled(!on);
}

void CutsceneBuildResPrefab::SetCutsceneTrigger() {
    LetStartByItself(false);
}

void CutsceneBuildResPrefab::SetCemaraCullingMask() {
    constexpr auto creatures =
        static_cast<uint32_t>(GameConst::Layers::LayerMask(GameConst::Layers::Creature));
    // Clears the creature bits and leaves the others: with a layer mask of 4, a culling mask of 7
    // becomes 3. A second run changes nothing.
    for (engine::Camera* camera : AllBelow<engine::Camera>(*Owner())) camera->cullingMask &= ~creatures;
}

void CutsceneBuildResPrefab::SetUICanvas() {
    auto* scaler = Owner()->GetComponentInChildren<engine::CanvasScaler>(true);
    if (scaler && Owner()->GetComponentInChildren<engine::Canvas>(true))
        scaler->SetReferenceResolution({1280, 720});
}

// --- The black screen

engine::Image& CutsceneBuildResPrefab::PaintBlack(SceneObject& canvas) const {
    auto* image = canvas.GetComponent<engine::Image>();
    // An image that is already there is used again, so the canvas object does not collect several.
    if (!image) image = canvas.AddComponent<engine::Image>();
    image->SetColor({0, 0, 0, 1});
    return *image;
}

void CutsceneBuildResPrefab::SetBlackScreenInitState() {
    const auto* canvas = Owner()->GetComponentInChildren<engine::Canvas>(true);
    // Without a fade in the cutscene nothing here would clear the black image again, so it is left
    // alone.
    if (!addBlackScreen || !canvas || !Owner()->GetComponentInChildren<BlackScreenFade>(true)) return;
    PaintBlack(*canvas->Owner()).SetEnabled(true);
}

void CutsceneBuildResPrefab::SetBlackScreen() {
    // Fades that exist already are kept as they are, which makes a second call harmless to their
    // times.
    if (!addBlackScreen || Owner()->GetComponentInChildren<BlackScreenFade>(true)) return;
    const auto* director = Owner()->GetComponentInChildren<engine::DirectorGroup>(true);
    if (!director) {
        LogMgr::ErrorParam(LogMgr::General, "cut scene has no directorGroup to use GlobalItemTrack");
        return;
    }
    const auto* track = director->Owner()->GetComponentInChildren<engine::GlobalTrack>(true);
    // The fades need a global track to sit on; one is created below the director only if none is
    // found.
    if (!track)
        track = SceneObject::Create("GlobalTrack", director->Owner())->AddComponent<engine::GlobalTrack>();
    const auto* canvas = Owner()->GetComponentInChildren<engine::Canvas>(true);
    if (!canvas) return;
    engine::Image& image = PaintBlack(*canvas->Owner());
    const auto add = [&](BlackScreenFade* fade, float at, float duration) {
        fade->fireTime = at;
        fade->duration = duration;
        fade->target = canvas->Owner();
        // Both fades share the one image on the canvas object.
        fade->image = &image;
    };
    const auto make = [track](std::string_view name) { return SceneObject::Create(name, track->Owner()); };
    // Begins with the sequence and takes half a second.
    add(make("BlackToClear")->AddComponent<TarnGame::CutsceneBlackScreenToClear>(), 0, 0.5f);
    const auto* sequence = cutscene ? cutscene->GetComponent<engine::Sequence>() : nullptr;
    // The closing fade is placed by the sequence's length, so without a sequence there is only the
    // opening one.
    if (!sequence) return;
    // Fires half a second before the end: at 9.5 for a sequence of 10 seconds.
    add(make("ClearToBlack")->AddComponent<TarnGame::CutsceneBlackScreenToBlack>(),
        sequence->Duration() - 0.5f, 1);
}

// --- Back to editing

void CutsceneBuildResPrefab::RecoverCutscene() {
    upper_rooms::isGameMode = false;
    // Found by name below this object, not through the actors field that the build uses.
    if (const SceneObject* places = Owner()->Find("Actors")) {
        for (CutsceneLoadActor* slot : places->GetComponentsInChildren<CutsceneLoadActor>())
            slot->CreateActor(nullptr);
    }
    // Undoes SetCutsceneTrigger. The camera masks and the canvas resolution stay as the build has
    // set them.
    LetStartByItself(true);
}

void CutsceneBuildResPrefab::RecoverAllAnimator() {
    // Includes hidden objects, so actors that are switched off at the moment get their controllers
    // as well.
    for (AnimatorHelper* helper : AllBelow<AnimatorHelper>(*Owner())) helper->OverrideRuntimeController();
}
