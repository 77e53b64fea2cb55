#pragma once
// The photo studios in which windows show characters, pets and mounts. There is one for each layer that content has a
// template for; they stand far above the level. A window queries the studio of a layer under its own name and unloads
// it again when it closes. Whoever asks later takes it over: the first one's unload then changes nothing.

#include "core/game_const.h"
#include "core/i_module_initable.h"
#include "core/singleton.h"

namespace engine {
class Template;
}
class TeleStudio;
class TeleStudioAvatar;
class TeleStudioItem;
class TeleStudioSimulation;

// The studios' templates, as part of the static data. The third is the showroom.
class TeleStudioCfg : public engine::Component {
    TARN_TYPE(TeleStudioCfg, engine::Component, "TeleStudioCfg")
  public:
    static void Describe(engine::TypeBuilder<TeleStudioCfg>& type);
    std::vector<std::shared_ptr<engine::Template>> allStudios;
};

class TeleStudioManager : public VoskSingleton<TeleStudioManager>, public IModuleInitable {
    TARN_TYPE(TeleStudioManager, VoskSingleton, "TeleStudioManager")
  public:
    using Layer = GameConst::Layers::Name;

    engine::Routine Init() override;
    double InitProgress() const override { return progress; }
    void LoadAllStudios();  // anew, whatever they show
    void UnloadAllStudio();

    // --- A window's studio; null, with a log line, when there is none on that layer
    TeleStudio* QueryStudio(Layer which, std::string_view uiName);
    void UnloadStudio(Layer which, std::string_view uiName);
    TeleStudioItem* GetTeleStudioItem(Layer which, std::string_view uiName);
    TeleStudioAvatar* GetTeleStudioAvatar(Layer which, std::string_view uiName);
    TeleStudio* QueryAvatarStudio(std::string_view uiName);
    void UnloadAvatarStudio(std::string_view uiName);

    // --- The showroom
    void EnterSimulateScene(std::string_view uiName);
    void LeaveSimulateScene(std::string_view uiName);
    TeleStudioSimulation* GetTeleStudioSimulation();  // without entering it
    void ChangeSimulateShootPos(int configIndex);

    // --- Members of a team, from 0
    static Layer GetStudioNameForTeamMember(int memberIndex);
    TeleStudio* SelectStudioForTeamMember(int memberIndex, std::string_view uiName);
    void CreateDefaultPlayerForTeam(int memberIndex, int job, int shape, uint32_t roleId);
    void ClearTeamMember(int memberIndex);

    // --- Half-length photos. The two flags are there for the scripts, which give them.
    void CreateNpcHalfLengthPhoto(int id, Layer which, int cameraIndex, bool spawn, bool cameraAdeptHeight,
                                  std::string_view useUIName);
    void CreateRoleHalfLengthPhoto(Layer which, int cameraIndex, bool spawn, bool cameraAdeptHeight,
                                   std::string_view useUIName);

    // The layers of all studios, and of those that the game scene's lights leave alone.
    static uint32_t GetAllStudioLayerMask();
    static uint32_t AllNotReceiveGameSceneLightMask();

  private:
    // A layer has at most one of each.
    using Templates = std::unordered_map<Layer, std::shared_ptr<engine::Template>>;
    using Instances = std::unordered_map<Layer, engine::Ref<TeleStudio>>;

    engine::Routine LoadWithStaticData();
    static const TeleStudioCfg* Config();
    bool AddTemplate(const std::shared_ptr<engine::Template>& source);
    TeleStudio* StudioOn(Layer which) const;
    TeleStudio* Make(Layer which);
    TeleStudio* MakeIdle(Layer which);

    uint32_t allStudioLayerMask = 0;
    uint32_t allNotReceiveGameSceneLightMask = 0;
    std::optional<Templates> prefabLookupTable;
    std::optional<Instances> instLookupTable;  // none before the first load
    double progress = 0;
};
