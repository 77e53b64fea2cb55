#pragma once
// A small stage on which one of the heroes to choose from shows himself: he comes on in an intro, then the player
// turns him with a finger and tries other looks on him. DressRoomList has all rooms of the scene.
//
// While the intro is paused, the camera moves by itself, and the looks that the player may try next are loaded. The
// game's windows are away while the intro plays, except where roles are chosen.

#include <deque>
#include <set>

#include "appearance/dress/dress_actor.h"
#include "engine/scene/component.h"

class CameraTargetDistanceTracer;
class CutSceneControl;
class LocalSmoothAnchor;
class Seat;
struct PoolAssetLoadState;

namespace engine {
class Camera;
}

class DressRoom : public engine::Component {
    TARN_TYPE(DressRoom, engine::Component, "DressRoom")
  public:
    static void Describe(engine::TypeBuilder<DressRoom>& type);
    int id = 0, sex = 0;  // whom it is for: the class and the sex
    engine::Ref<engine::Transform> seat;
    engine::Ref<engine::Camera> observerCamera;  // with a LocalSmoothAnchor
    engine::Ref<engine::Camera> faceCamera;
    engine::Ref<CutSceneControl> ComeOnAni;   // the intro, which has a place for the hero
    engine::Ref<CutSceneControl> CamLoopAni;  // moves loopCamParent while the intro is paused
    engine::Ref<engine::Transform> loopCamParent;
    engine::Ref<CameraTargetDistanceTracer> cameraDistanceTracer;
    bool needCreateProxy = false;  // without an intro: the room makes a role of its own
    int shape = 0, job = 0;        // of that role

    void TryInit();
    void WillPlayAnimation();
    void Resume();  // the paused intro
    // Has the intro begin that far on, whatever it does now.
    void ReplayIntro(float seconds);
    void OnSelected();
    void OnDeselected();
    void BeforeDisable();
    void BeforeDestroy();
    void ReleasePreload();

    void DressUp(int shape, int job, const std::vector<int>& equips) { ++dressCount; }
    void DressUpForActor(int shape, int job, int face, int hair, int clothes, const std::vector<int>& equips);
    void PreloadAssetsForActor(int shape, int job, int face, int hair, int clothes,
                               const std::vector<int>& equips);

    bool IsLoaded() const;
    DressActor* DressedActor() const { return dressedActor.Get(); }
    engine::Vec3 BodyCamPos() const { return bodyCamPos; }  // where the intro has left the camera
    engine::Quat BodyCamRot() const { return bodyCamRot; }

    void Enabled() override;
    void Started() override { TryInit(); }
    void Disabled() override;
    void Destroyed() override;

  private:
    void OnWillPlay(CutSceneControl*);
    void OnActorCompleteCall(BaseActor* actor, CutSceneControl*);
    void OnPlayCompletedCallBack(BaseActor*, CutSceneControl*);
    void OnPlayPausedCall();
    void ShowCameraActor(bool isShown = true);
    void HideWindows(bool areHidden);
    void LetTurn(bool isOn);
    bool HasCameraLoop() const { return CamLoopAni && loopCamParent && camAnchor; }
    void ShowOwnRole();
    void ReleaseEntity();
    engine::Routine PreloadCo();

    engine::Vec3 bodyCamPos{0, 0, 0};
    engine::Quat bodyCamRot = engine::noRotation;
    PoolRef<DressActor> dressedActor;
    int dressCount = 0;       // looks tried since it was chosen
    bool loadActor = false;   // the intro has come to its end once
    bool loopPlayed = false;  // the camera has moved by itself once
    bool inited = false;
    bool isSelected_ = true;  // the one that the player looks at
    bool isReplaying_ = false, hidesWindows_ = false;
    engine::Ref<engine::Transform> aniCamParent;  // on which the camera hung before
    engine::Ref<LocalSmoothAnchor> camAnchor;
    engine::Ref<engine::SceneObject> dressProxy;
    PoolRef<DressRole> entity;

    std::deque<SyncRoleData> preloadSyncDataQueue;
    std::deque<std::string> preloadTaskQueue;
    std::vector<std::shared_ptr<PoolAssetLoadState>> preloader;
    std::set<std::string, std::less<>> loadedAssets;
    engine::RoutineHandle preloading_;
};
