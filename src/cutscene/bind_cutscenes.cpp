/*
 * Opens the cutscene classes to scripts: the manager that plays movies, the control of a single
 * scene and the director. Each function registers one of them with the binder through pointers to
 * members, so a script reaches just the members listed here. From a control it gets the state
 * machine with GetFsm and sends it events with EventHandle.
 */
#include "core/bind_singleton.h"
#include "cutscene/cut_scene_control.h"
#include "cutscene/cut_scene_manager.h"
#include "cutscene/cutscene_load_actor.h"
#include "cutscene/cutscenes_director.h"
#include "data/schema/quests.h"
#include "engine/director/sequence.h"
#include "entity/model/base_actor.h"
#include "entity/records/sync_data.h"
#include "ui/scripts/lua_ui_controller.h"

using engine::script::Binder;

void BindCutSceneManager(Binder& binder) {
    using M = Vosk::Manager::CutSceneManager;
    // Init yields a routine that the manager itself has to run. The lambda starts it and returns
    // nothing, so a script that wants to know how far it has come reads InitProgress.
    BindSingleton<M>(binder)
        .Method("Init", [](M& self) { self.StartRoutine(self.Init()); })
        .Properties<&M::InitProgress, &M::CurCutscene, &M::CurrentMovieName>()
        .Property<&M::CurGameMovieState, &M::SetCurGameMovieState>()
        .Methods<&M::PlayMovie, &M::EndMovie, &M::ForceEndMovie, &M::ResumeCurMovie>();
}

void BindCutSceneControl(Binder& binder) {
    using C = CutSceneControl;
    // The nested type is registered under a dotted name of its own. Of its methods only
    // EventHandle is bound here: scripts can send events, but changing the state directly is left
    // to C++.
    binder.Class<C::Fsm>("CutSceneControl.Fsm").Methods<&C::Fsm::EventHandle>();
    binder.Class<C>()
        .Methods<&C::GetFsm, &C::ManualLoadActors, &C::Play, &C::DirectorPlay, &C::Pause, &C::Resume,
                 &C::Stop, &C::SkipAndEndPlay, &C::DestroyCutscene, &C::WillPlayCutScene, &C::IsFinished,
                 &C::GetCutSceneTime>()
        .Methods<&C::OnEnterMovie, &C::OnExitMovie, &C::PlayerCameraPushTransformMode,
                 &C::PlayerCameraPopPassiveMode, &C::PlayerCameraAutoTraceDOF,
                 &C::PlayerCameraPopAutoTraceDOF>()
        .Methods<&C::InitActors, &C::CreateActorCallBack, &C::ClearActors, &C::BindProxyTracks,
                 &C::ReplaceMainActorProperty, &C::ResetLoadActorTempIds, &C::ResetLoadActor,
                 &C::MakeActorOverrideAnimation, &C::MakeBindProxyOverrideAnimation,
                 &C::MakeBindProxyChangeEndBegin>()
        .Fields<&C::hadInitActors, &C::onLoadHeroCompleted, &C::onWillPlay, &C::onPlayCompleted,
                &C::onPlayPaused>()
        .Property<&C::LoadActorsComplete, &C::SetLoadActorsComplete>()
        .Property<&C::StaticMovieData, &C::SetStaticMovieData>()
        .TakesNil();
}

void BindCutscenesDirector(Binder& binder) {
    using D = TarnGame::CutscenesDirector;
    binder.Class<D>()
        .Methods<&D::SetCompletedLuaCallback, &D::StartPlayFirstMovie, &D::ClearMoives, &D::SkipEndMovies>()
        .TakesNil();
}
