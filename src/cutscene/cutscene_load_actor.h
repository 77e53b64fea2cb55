#pragma once
// The place of one actor in a cutscene, and the tracks that drive whoever stands there: a model that the loader makes
// for the scene, or a creature of the game. The control waits until each place has its actor; one whose actor can't come
// counts, too, and its tracks rest.

#include "core/pool.h"
#include "engine/director/track_group.h"

class ActorProxy;
class CutSceneControl;
class DressActor;
class DressActorLoader;
class Entity;

class CutsceneLoadActor : public engine::Component {
    TARN_TYPE(CutsceneLoadActor, engine::Component, "CutsceneLoadActor")
  public:
    static void Describe(engine::TypeBuilder<CutsceneLoadActor>& type);
    bool hero = false;
    bool onRide = false;                        // the tracks drive the rider, not the mount
    engine::Ref<DressActorLoader> actorLoader;  // none: the one beside it
    int actorId = 0;
    int sceneValueId = 0;      // the flag of the level that says which template stands here
    std::string initAnimName;  // what he does until the tracks say otherwise
    std::vector<engine::Ref<engine::CharacterTrackGroup>> cTrackGroup;
    std::vector<engine::Ref<engine::ActorTrackGroup>> attachCams;  // cameras that go along with him
    bool bindProxyInGame = false;                                  // a creature of the game
    bool bindProxyMainRoleInGame = false;
    bool useBindProxyTransfrom = true;  // the place goes to the creature, not the creature to the place

    DressActorLoader* Loader();
    void CreateActor(CutSceneControl* csc);
    void InitTracks();
    ActorProxy* BindTrackByUid(uint32_t uid);  // null when there is nobody
    void DestroyActor();
    void ResetTempId(int templateId);
    void loadCreatureEditor() { CreateActor(nullptr); }

    void LateUpdate() override;

  private:
    template <class T>
    void WaitForLooks(T* entity);
    void OnAppearanceShow(engine::SceneObject* model, bool needInit);
    void DriveModel();
    void Drive(engine::Transform* driven);
    bool CanCarryCameras() const;  // or has none; logs it
    void AttachCameras();
    void PreloadClips() const;
    void Report();

    engine::Ref<CutSceneControl> cutsceneCtrl;
    PoolRef<Entity> actor_;
    engine::Ref<engine::Transform>
        driven_;  // by the tracks: his model, or the proxy of a creature of the game
    engine::Ref<engine::SceneObject> socket_;  // that carries cameras
    bool hasBeenInitTrack = false;             // the control has counted it
};
