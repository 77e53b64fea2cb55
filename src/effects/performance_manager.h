#pragma once
// Decides with the player how much is drawn: the quality level, and whose effects show. NeedPlayEffect is asked
// before an entity, its skill or its missile plays an effect.

#include <map>
#include <set>
#include <string>
#include <unordered_set>

#include "core/i_module_initable.h"
#include "core/singleton.h"

class EffectLod;
class Entity;

class PerformanceManager : public VoskSingleton<PerformanceManager>, public ReadyModule {
    TARN_TYPE(PerformanceManager, VoskSingleton, "PerformanceManager")
  public:
    double InitProgress() const override { return 1; }

    float f_UpdateInterval = 0.5f;  // seconds over which the frame rate is measured

    int QualityCount() const;
    int CurrentQuality() const;
    void SetQuality(int l);
    void SwitchQuality();  // to the next level, and from the last to the first
    int GetRecommendationLevel() const;

    void AddEffectToLogManager(EffectLod* effect) { effectLodManager.insert(effect); }
    void RemoveEffectToLogManager(EffectLod* effect) { effectLodManager.erase(effect); }
    void UpdateEffectLod();

    bool NeedPlayEffect(Entity* entity) const;
    void SetHideOtherRoleEffect(bool hide);
    void SetHideMyPlayerEffect(bool hide);
    bool HideOtherPlayerEffect() const { return hideOtherPlayerEffect; }
    bool HideMyPlayerEffect() const { return hideMyPlayerEffect; }

    void SetBrightness(float value);  // of the screen, 0 to 1; below 0: as the device has it
    float FrameRate() const { return f_Fps; }

    using Names = std::map<std::string, std::set<std::string>>;  // by kind

    void Created() override;
    void Update() override;

  private:
    void OnLowMemory();
    void MeasureFrameRate();
    void TakeSnapshots();
    void SnapshotObjects();
    void SnapshotLoaders();
    void SnapshotTypes();

    std::set<EffectLod*> effectLodManager;
    bool hideOtherPlayerEffect = false;
    bool hideMyPlayerEffect = false;
    float f_LastInterval = 0;
    int i_Frames = 0;
    float f_Fps = 0;
    int lowTime = 0;                   // warnings of little memory
    std::unordered_set<int> snapshot;  // by instance id
    Names snap, snapType, diff;
};
