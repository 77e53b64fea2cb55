#pragma once
// Stands on the root of a cutscene. It has the actors come, starts the sequence once the level allows it, and takes
// windows and cameras from the player meanwhile, if the scene is a movie of the CutSceneManager. All that comes back
// with DestroyCutscene, which the end of the sequence and a skip lead to, or when the object goes in any other way.
// cutscene_state.h says what happens when; the actors' places are in cutscene_load_actor.h.

#include "core/pool.h"
#include "cutscene/cutscene_state.h"
#include "engine/scene/component.h"

class Actor;
class ActorProxy;
class BaseActor;
class CameraMode;
class CameraTargetDistanceTracer;
class CutsceneLoadActor;
class LuaUIController;
class PlayerCameraControl;
class VoskStaticDataMovieEle;
struct SyncRoleData;

namespace engine {
class Sequence;
}
namespace TarnGame {
class BindPlayerCamera;
}

class CutSceneControl : public engine::Component {
    TARN_TYPE(CutSceneControl, engine::Component, "CutSceneControl")
  public:
    using EventType = CutsceneState::EventType;
    using State = std::shared_ptr<CutsceneState>;

    class Fsm {
      public:
        explicit Fsm(CutSceneControl* control) : targetCtrl(control) {}
        const State& GetCurrentState() const { return currentCutsceneState; }
        void ChangeCutsceneState(State state);  // none: the cutscene has ended
        void EventHandle(EventType event);

      private:
        engine::Ref<CutSceneControl> targetCtrl;
        State currentCutsceneState;
    };

    static void Describe(engine::TypeBuilder<CutSceneControl>& type);
    engine::Ref<engine::Sequence> cutscene;
    bool manualLoadActor = false;      // the actors come with ManualLoadActors, Play or DirectorPlay
    bool directorControlPlay = false;  // it plays only after DirectorPlay
    bool playAndAutoEnd = true;        // goes when the sequence ends
    bool autoOffOnUI = false;          // a movie without the game's windows
    bool playWithoutVFXCamera = true;  // and without what the effects' camera shows
    std::vector<engine::Ref<CutsceneLoadActor>> resetLoadActor;  // for ResetLoadActorTempIds
    engine::Ref<LuaUIController> uiLogicCtrl;
    std::string bankName = std::string(noBank);
    std::string soundStartEventName;
    std::string soundStopEventName;                                  // when it is skipped
    std::vector<engine::Ref<engine::SceneObject>> needAdaptiveObjs;  // grow with wide screens

    engine::Event<BaseActor*, CutSceneControl*>
        onLoadHeroCompleted;  // all actors are there; the control is null
    engine::Event<CutSceneControl*> onWillPlay;
    engine::Event<BaseActor*, CutSceneControl*>
        onPlayCompleted;  // the sequence has ended; may destroy the cutscene
    engine::Event<> onPlayPaused;

    const std::shared_ptr<Fsm>& GetFsm();
    void ManualLoadActors() { GetFsm()->EventHandle(EventType::ManualLoadActors); }
    void Play() { GetFsm()->EventHandle(EventType::Play); }
    void DirectorPlay() { GetFsm()->EventHandle(EventType::DirectorPlay); }
    void Pause() { GetFsm()->EventHandle(EventType::Pause); }
    void Resume() { GetFsm()->EventHandle(EventType::Continue); }
    void Stop();
    void SkipAndEndPlay();
    void DestroyCutscene(bool skip);
    void WillPlayCutScene() { onWillPlay(this); }
    bool IsFinished() const;
    bool HasEnded() const { return hasEnded_; }  // for good: it is being destroyed
    float GetCutSceneTime() const;
    void BeginPlay();  // from the state that has seen to it that it may

    // The row of a movie; none for cutscenes that others play.
    const VoskStaticDataMovieEle* StaticMovieData() const { return staticMovieData; }
    void SetStaticMovieData(const VoskStaticDataMovieEle* row) { staticMovieData = row; }
    void OnEnterMovie();
    void OnExitMovie();

    // --- The player's camera
    void PlayerCameraPushTransformMode(engine::Transform* targetTransform, std::string_view skeletonName,
                                       float distance);
    void PlayerCameraPopPassiveMode();
    // Sharp is what is as far away as that bone; without a name nothing follows the main role's distance.
    void PlayerCameraAutoTraceDOF(engine::Transform* targetTransform, std::string_view skeletonName);
    void PlayerCameraPopAutoTraceDOF();

    // --- Actors (cut_scene_control_actors.cpp)
    bool hadInitActors = false;
    PoolRef<BaseActor> mainActor;
    bool LoadActorsComplete() const { return loadActorsComplete; }
    void SetLoadActorsComplete(bool value);
    void InitActors();
    void CreateActorCallBack(engine::SceneObject* actor);  // one more place is ready
    void ClearActors();
    // Ties the tracks of each place that stands for a creature of the game to the one whose id stands at the place's
    // actorId in the list.
    void BindProxyTracks(const std::vector<uint32_t>& args);
    void UnBindTracks();
    void ReplaceMainActorProperty(int shape, int job, int face, int hair, const std::vector<int>& equipments);
    void ResetLoadActorTempIds(int index, int tempId, const std::string& fashionId);
    void ResetLoadActor(int actorId, const SyncRoleData* data, bool isMainRole);
    void MakeActorOverrideAnimation(int actorId, std::string_view stateName, std::string_view actionName);
    void MakeBindProxyOverrideAnimation(int uid, std::string_view stateName, std::string_view actionName);
    void MakeBindProxyChangeEndBegin(int uid, bool value);

    void Created() override { GetFsm(); }
    void Started() override;
    void Update() override;
    void Destroyed() override;

  private:
    static constexpr std::string_view noBank = "empty";

    struct BoundProxy {
        engine::Ref<ActorProxy> proxy;
        PoolRef<Actor> actor;  // who it is: the proxy may be somebody else's one day
        engine::Ref<CutsceneLoadActor> slot;
        bool isLent;
    };

    void ListenToSequence();
    void HandleStopCutscene();
    void HandlePauseCutScene() { onPlayPaused(); }
    void MakeObjsToAdaptSrceen();
    void InitCamera();
    void GiveBack(bool skip);
    void PutCamerasBack();
    void UnBindPlayerCamera();
    void EndCurrentMovie(bool skip);
    void ForgetListeners();
    void TakeCameras() const;
    bool Bind(CutsceneLoadActor& slot, ActorProxy& proxy);  // false: he has another place already
    static void Release(const BoundProxy& bound);
    template <class F>
    void ForEachSlot(F&& call) const;
    Actor* BoundActor(int uid) const;

    std::shared_ptr<Fsm> fsm;
    int createActorIndex = 0;  // places that are ready
    int loadActorCount = 0;
    bool loadActorsComplete = false;
    bool hasUsedSkip = false;
    bool hasToldEnd_ = false;  // of the sequence, which may play again
    bool hasEnded_ = false, isListening_ = false, hasBank_ = false;
    std::vector<BoundProxy> bindActorProxys;
    engine::Ref<TarnGame::BindPlayerCamera> playerCameraBinding_;

    const VoskStaticDataMovieEle* staticMovieData = nullptr;
    bool hadDisposedCameraController = false;  // the player's windows and cameras are taken
    bool hasTakenWindows_ = false, hasStoppedTracing_ = false;
    engine::Ref<PlayerCameraControl> steeredCamera_;
    std::shared_ptr<CameraMode> cameraMode;
    engine::Ref<CameraTargetDistanceTracer> dofAutoTracer;
    bool dofDisabled = false;
};
