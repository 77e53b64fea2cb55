#pragma once
// One photo studio: a seat, a camera that draws into a texture, a few lights, all on a layer of their own, and one
// actor who stands on the seat. It is the root of a template; TeleStudioManager makes it and hands it to windows, which
// show the texture. Whoever is shown has a record like anybody in the world, but the server doesn't know him.
//
// ShowActor does nothing for who stands there already, by kind and template id. To show him with other looks, unload
// his appearance first, or reload the actor itself.

#include "appearance/dress/dress_actor.h"
#include "core/game_const.h"
#include "engine/gfx/camera.h"
#include "engine/gfx/light.h"
#include "engine/script/handles.h"

class DressActorProxy;
class Seat;
class STimelineTrack;

class TeleStudio : public engine::Component {
    TARN_TYPE(TeleStudio, engine::Component, "TeleStudio")
  public:
    using Table = engine::script::Table;
    using Function = engine::script::Function;
    using OnAppearanceLoaded = engine::Callback<void(engine::SceneObject*, bool)>;  // after each load
    using OnEntityCreated = engine::Callback<void(Entity*, EntityProxy*)>;

    static void Describe(engine::TypeBuilder<TeleStudio>& type);
    bool AutoSetLayer = true;  // the camera sees only the studio's layer
    bool notReceiveLevelLight = true;
    GameConst::Layers::Name studioName = GameConst::Layers::Default;  // below 28
    std::shared_ptr<engine::RenderTexture> renderTexture;             // the same asset as in the window
    engine::Ref<engine::Camera> cam;
    std::vector<engine::Ref<engine::Light>> lights;
    engine::Ref<engine::Transform> seat;
    engine::Event<> onDissolveFinished;  // each listener is called once

    // --- Whose studio it is
    virtual void EnterStudio(std::string_view uiName);
    virtual void LeaveStudio(std::string_view uiName);
    std::string User() const { return curUIUser; }  // the window's name; empty: nobody
    bool IsUsing() const { return !curUIUser.empty(); }
    bool CanLeaveStudio(std::string_view uiName) const { return uiName == curUIUser; }

    // --- Who stands in it. Whoever hears that he has stopped because he leaves can't show another one then.
    void ShowActor(const SyncEntityData* data, const OnAppearanceLoaded& customCallback,
                   const OnEntityCreated& onCreateCallback, bool showAttachments, std::string_view fashionId,
                   int mountId);
    void ShowActor(const SyncEntityData* data, bool showAttachments, Table table, Function func);
    DressActor* GetActor() const { return actor.Get(); }
    void UnloadDressActorAppearance();
    void DelActor();
    void SetSeatScale(float scaleValue);

    // --- The camera
    void SetStudioCamera(int index);
    void AdaptHeightForCamera();
    void EnableCameraDepth(bool) {}  // kept for the scripts

    // --- What he does
    void ShowTimeline(std::string_view timelineAssetName,
                      const engine::Callback<void()>& onFinishTimelineCallback);
    void ShowSpawnAction(const STimelineTrack* spawnAction, DressActorProxy* proxy);
    void ForceShowAction(const STimelineTrack* action, DressActorProxy* proxy);
    void ShowSkillAction(DressActorProxy* proxy, int skillId);
    void MakeActorPerformAnimClip(std::string_view clipName, DressActorProxy* proxy,
                                  std::string_view stateName);
    void ShowAnimation(std::string_view action1);
    void UpdateAuraState(int fashionId, bool isOn);
    void AddEffectOnActor(int effectId);
    void DeleteEffectOnActor(int effectId);
    void SwitchActorDissolve();
    void DoDissolveAnim(Table table, Function func);

    // --- Somebody by his id. What follows a load (a spawn action, a clip, the camera's height, the script's call)
    // doesn't come for who stands there already.
    void CreateDressMainRole(bool cameraAdeptHeight, bool showAttachments);
    void CreateDressMainRoleOverrideIdle(bool cameraAdeptHeight, bool showAttachments, std::string clipName,
                                         std::string stateName, Table table, Function callback);
    void CreateDressGuildBossOverrideIdle(const SyncRoleData* tempData, bool cameraAdeptHeight,
                                          bool showAttachments, std::string clipName, std::string stateName,
                                          Table table, Function callback);
    void CreateDressNpc(int npcId, bool showSpawn, bool cameraAdeptHeight, bool showAttachments,
                        std::string_view fashionId, Table table = {}, Function func = {});
    void CreateDressNpcWithAnimClip(int npcId, std::string clipName, std::string stateName,
                                    bool cameraAdeptHeight, bool showAttachments, std::string_view fashionId);
    void CreateIdleUIDressNpc(int npcId, bool showAttachments);
    void CreateDressNpcShowSpawnWithCallback(int npcId, bool showSpawn, Table lua, Function func);
    void CreateDressPet(const SyncPetData* data, bool showSpawn);
    void CreateDressPet(int petId, bool showSpawn);
    void CreatePetWithSoulBornShowTime(int petId);
    void CreatePetWithPetBornShowTime(int petId, Table table, Function func, Function loadFinishCallback);
    void CreatePetPerformSkill(int petId, int skillId);
    void CreateDressMount(const SyncMountData* data, bool showSpawn, Table table, Function func);
    void CreateDressMount(int mountId, bool showSpawn, Table table = {}, Function func = {});
    void CreateDressMount(int mountId, bool mountSoulState, bool showSpawn);
    void CreateDressTreasure(int treasureId, bool showSpawn);
    void WithPetBornShowTimeWithPetBornShowTime(int treasureId, Table table, Function func);
    void CreateDressArtifact(int artifactId, int artifactLv);
    void CreateDressWings(int wingsId, int job, int shape, Table table = {}, Function func = {});
    void CreateShenQi(int shenqiId, int appLevel, bool showSpawn);
    static SyncRoleData CopyMainRoleData(bool mount, bool equips, bool wings);

    void Created() override;
    void Disabled() override;

  protected:
    SyncEntityData* ShownRecord() const;

  private:
    static constexpr std::string_view DressActorName = "DressActor";

    engine::SceneObject* ActorObject() const;
    DressActorProxy* ActorProxy() const;
    DressActor* SpawnActor(const SyncEntityData& data, bool showAttachments, std::string_view fashionId);
    void CreateActor(const SyncEntityData* data, bool showAttachments,
                     const OnAppearanceLoaded& customCallback, const OnEntityCreated& onCreateCallback,
                     std::string_view fashionId, int mountId);
    void StopActor();
    void GiveBackActor();
    DressActorProxy* BindToSeat(DressActor& newActor);
    // False when it doesn't begin; `onEnd` isn't called then.
    bool PlayOn(const STimelineTrack& timeline, DressActorProxy& proxy,
                const engine::Callback<void()>& onEnd);
    engine::Routine Dissolve();
    void EndDissolve();
    void Request(const SyncEntityData& data, bool showAttachments, std::string_view fashionId,
                 std::function<void(DressActorProxy*)> afterLoad);
    void CreateRoleOverrideIdle(const SyncRoleData& data, bool cameraAdeptHeight, bool showAttachments,
                                std::string clipName, std::string stateName, Table table, Function callback);
    bool IsShowingTemplate(int templateId) const;

    std::string curUIUser;
    engine::Ref<Seat> seatCom;
    PoolRef<DressActor> actor;
    bool isStopping_ = false;
};
