#pragma once
// An actor for looking at: in dressing rooms, studios, cutscenes, event areas. It is built from a record and
// animated like any other, and may play skills, but the server doesn't know it and nobody fights it. Whoever
// took it from its pool shows it, takes it down (proxy Hide, OnDelete) and gives it back.

#include "appearance/assembly/appearance_types.h"
#include "entity/commands/command.h"
#include "entity/model/base_actor.h"
#include "entity/records/sync_data.h"

class SkillTimelineRequest;
enum class ActionGenre : int32_t;

class DressActor : public BaseActor {
  public:
    bool hasSoulEyeShow = false;  // for the scripts
    engine::Callback<void(engine::SceneObject*, bool)>
        customAdditionalLoadedCallback;  // after each completed model
    bool showAttachments = true;
    bool SPEmpty = true;
    bool NeedSyncLayer = false;

    SyncEntityData* DetailData() const { return detailData.get(); }
    const std::shared_ptr<SyncEntityData>& SharedDetailData() const { return detailData; }  // for the scripts
    void SetDetailData(const SyncEntityData& data);  // takes a copy; its kind must fit the class
    void ClearDetailData() { detailData.reset(); }
    engine::Transform* Transform() const { return transform_.Get(); }  // on which it was shown last
    bool HasLostItsPlace() const { return !transform_ && transform_.Handle().generation != 0; }
    ::EntityProxy* Proxy() const { return proxy_.Get(); }
    void SetProxy(::EntityProxy* value);  // links both ways

    void ShowAppearance(engine::Transform* trans, int layer) override;
    using BaseActor::ShowAppearance;
    void ReloadAppearance(const SyncRoleData& syncRoleData);
    void ForceStopCurrentCommand();
    void ForceStopAllCommands();
    void ChangePose(int value);  // 0: off
    void OnEnterPoseState();
    void OnLeavePoseState();
    void TriggerDissolve(bool on, int dissolveSettingIndex);

    void OnResetImp() override;
    ::EntityProxy* EntityProxy() override { return Proxy(); }
    void PushSkillRequest(BaseSkillRequest* request) override;
    void Update() override;
    void OnAppearanceNodeLoaded(engine::SceneObject* object, AppearanceIdentity identity) override;
    void OnAppearanceShow(engine::SceneObject* object, bool needInit) override;
    bool IsSpEmptyState() override { return SPEmpty; }
    bool NeedSyncLayerOnSoul() override { return NeedSyncLayer; }
    void SwitchDissolveMaterial() override;
    void TriggerDissolve(bool on) override;

  protected:
    template <class Record>
    Record* DataAs() const {
        return dynamic_cast<Record*>(detailData.get());
    }
    int TemplateId() const { return detailData ? detailData->GetTemplateId() : 0; }
    bool PlaysIdleShow(engine::Animator* animator);
    bool SwitchSoulMaterial();

    int layer = 0;

  private:
    std::shared_ptr<SyncEntityData> detailData;
    engine::Ref<engine::Transform> transform_;
    engine::Ref<::EntityProxy> proxy_;
};

class DressRole : public DressActor {
  public:
    bool needCheckIdleShow = false;
    bool UseFHD = false;  // the parts for close views

    static SyncRoleData Record(int shape, int job, int sex, int face, int hair, int clothes);
    void Ride(int rideId);
    void UpdateFashion(int clothes_id, int wings_id, int effect_id, int horcruxes_id, int halo_id,
                       int inscriptions_id);
    using BaseActor::UpdateFashionEffect;
    void UpdateFashionEffect();

    void OnResetImp() override;
    void LoadConfig() override;
    void ShowRealAppearance() override;
    void OnAppearanceShow(engine::SceneObject* object, bool needInit) override;
    bool CheckIdleShow(engine::Animator* animator) override;
    std::vector<std::string> ReportPreloadAssets(const SyncEntityData* data) override;
    bool HasMount() override;

  private:
    int loadedFashionEffectId = 0;
};

class DressNpc : public DressActor {
  public:
    std::string currentFashionId;
    void SetFHD(bool highRes) { useFHD = highRes; }

    void OnResetImp() override;
    void ShowRealAppearance() override;

  private:
    bool useFHD = true;
};

class DressPet : public DressActor {
  public:
    bool lucencyState = false;
    void UpdateDressPetSoulShow();

    void OnResetImp() override;
    void ShowRealAppearance() override;
    bool CheckIdleShow(engine::Animator* animator) override { return PlaysIdleShow(animator); }
};

class DressMount : public DressActor {
  public:
    bool MountSoulState = true;
    void UpdateMountSoulStateShow(engine::SceneObject* object);

    void OnResetImp() override;
    void ShowRealAppearance() override;
    bool CheckIdleShow(engine::Animator* animator) override { return PlaysIdleShow(animator); }
};

// A single thing that is no body: its own animator is the main one.
class DressThing : public DressActor {
  public:
    void OnAppearanceNodeLoaded(engine::SceneObject* object, AppearanceIdentity identity) override;
};

class DressTreasure : public DressThing {
  public:
    void ShowRealAppearance() override;
    void OnAppearanceNodeLoaded(engine::SceneObject* object, AppearanceIdentity identity) override;
};

class DressArtifact : public DressThing {
  public:
    void ShowRealAppearance() override;
};

class DressWings : public DressThing {
  public:
    void ShowRealAppearance() override;
};

class DressShenqi : public DressThing {
  public:
    void ShowRealAppearance() override;
};
