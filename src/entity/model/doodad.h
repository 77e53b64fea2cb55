/*
 * Joins a server record, a table row and a proxy to the general Entity. The overrides answer the
 * calls that every entity gets, while OnOperationComplete, OnDie and OnRelive change what is shown
 * of its life. SetAppearData has to come before LoadConfig and ShowAppearance, since both read the
 * record.
 */
#pragma once
// A thing of the scene that the player can operate: a chest, a lever, a plant to gather.

#include <optional>
#include <string_view>

#include "engine/base/callback.h"
#include "entity/model/entity.h"
#include "entity/records/appear_data.h"

class AnimatorCom;
class AppearanceModifyCom;
class DoodadProxy;
class OperationCom;
class VoskStaticDataDoodadEle;

class Doodad : public Entity {
  public:
    // Called last in OnAppearanceShow, after effects and life state are set; a reset empties it.
    engine::Callback<void(engine::SceneObject*, bool)> customAdditionalLoadedCallback;

    // Points into this object, so it doesn't hold beyond the next reset.
    const DoodadAppearData* AppearData() const { return appearData ? &*appearData : nullptr; }
    void SetAppearData(const DoodadAppearData& data);
    DoodadProxy* Proxy() const;
    void SetProxy(DoodadProxy* value);  // links both ways
    const VoskStaticDataDoodadEle* DoodadEle() const { return doodadEle; }
    ::OperationCom* OperationCom() const { return operaCom; }

    bool HudVisible() const;
    void AddOperationFlag(std::string_view controlFlag, bool isNew);  // numbers separated by ","
    void ReleaseOperationFlag(std::string_view controlFlag);
    void OnOperationComplete();  // shows its death before the server tells of it
    void OnVisibleAgain();

    void OnResetImp() override;
    bool IsVisibleAffectByQuest() override;
    bool IsVisibleUnderQuest() override;
    bool IsVisible() override;
    ::EntityProxy* EntityProxy() override;
    bool IsLockable(bool deadLock) override;
    void LoadConfig() override;
    void Update() override;
    void OnDelete(float duration) override;
    void ClearAppearance(bool force) override;
    void OnAppearanceShow(engine::SceneObject* root, bool resetAnim) override;
    virtual void ShowAppearance(DoodadProxy* proxy);
    virtual void OnDie();
    virtual void OnRelive();

  private:
    void OnParseEvents(std::string_view effects, bool add);
    void ShowDie(bool dirty);

    // Empty from a reset until SetAppearData.
    std::optional<DoodadAppearData> appearData;
    ::AppearanceModifyCom* appModCom = nullptr;
    ::AnimatorCom* animCom = nullptr;
    ::OperationCom* operaCom = nullptr;
    engine::Ref<DoodadProxy> proxy;
    const VoskStaticDataDoodadEle* doodadEle = nullptr;
    // True once an operation has shown the death; cleared by a reset, ClearAppearance and
    // OnRelive.
    bool operationDirty = false;
};
