#pragma once
// Shows what the server tells of spells: which actor plays which timeline, and when the results are to be seen. Casts
// of the player that needn't wait for the server are played at once. Results for targets come in bursts; one is
// applied each frame, more when many wait. Also knows the spells that the player has learned, and loads what spells need before a level
// starts.

#include <optional>
#include <unordered_map>
#include <vector>

#include "combat/skills/skill_contexts.h"
#include "combat/skills/spell_cache_com.h"
#include "core/i_game_flow.h"
#include "core/i_module_initable.h"
#include "core/singleton.h"

namespace engine {
class Asset;
}
class STimelineTrack;
class VoskStaticDataSpellEle;

// A result for one target that waits for its frame.
struct ServerEffectRequest : SelfRecyleObject {
    uint32_t char_id = 0;
    int spell_id = 0;
    int spell_level = 0;
    int spell_rune = 0;
    uint32_t target_id = 0;
    uint32_t from_obj_id = 0;  // the missile that brought it
    uint32_t series_id = 0;
    int round_table_type = 0;
    int value = 0;
    int damage_type = 0;
    int value_type = 0;
    int life_leech = 0;
    std::vector<SpellCacheItem>
        followers;  // what else was told of the target meanwhile; each waits with its time

    void OnDeleteImp() override { followers.clear(); }
};

class SkillManager : public VoskSingleton<SkillManager>, public IModuleInitable, public IGameFlow {
    TARN_TYPE(SkillManager, VoskSingleton, "SkillManager")
  public:
    static constexpr int SERVER_REQUEST_EXEC_PER_FRAME = 1;

    // For the scripts: how a killed target is knocked back.
    float s_DeadStartSpeed = 13;
    float s_DeadDecelerate = 20;
    float s_DeadMoveDuration = 1;
    bool DebugEnable = false;                     // traces skills, effects and the spell cache
    std::unordered_map<int, int> UseSkillIdDict;  // the skill in each slot

    // --- From the server
    void OnSpellCastFromServer(uint32_t char_id, int spell_id, int spell_level, int spell_rune,
                               uint32_t target_id, int target_x, int target_y, int spell_state,
                               uint32_t remain_frame, int accumulate_phase, uint32_t series_id);
    void OnSpellFinishFromServer(uint32_t char_id, bool is_force_break, int spell_id);
    void OnSpellEffectFromServer(uint32_t char_id, int spell_id, int spell_level, int spell_rune,
                                 uint32_t target_id, uint32_t from_obj_id, uint32_t series_id,
                                 int round_table_type, int value, int damage_type, int value_type,
                                 int life_leech);
    void OnSpellDamageFromServer(uint32_t char_id, int64_t cur_hp, int64_t max_hp);
    void OnSpellSpDamageFromServer(uint32_t char_id, int cur_sp, int max_sp);
    void OnSpellDieFromServer(uint32_t char_id, bool crushed);

    // --- Played at once
    void OnSpellCastFromLocal(uint32_t char_id, int spell_id, uint32_t target_id, int target_x, int target_y,
                              int accumulate_phase);
    void OnActionFromLocal(uint32_t char_id, int spell_id, uint32_t target_id, const STimelineTrack* timeline,
                           int);
    void OnSpell(const STimelineTrack* timeline, SkillXContext* skillCtx, SpellContext* spellCtx);
    static void ParseStandaloneItems(const std::vector<std::shared_ptr<engine::Asset>>& items,
                                     SkillXContext* skillCtx, SpellContext* spellCtx,
                                     engine::Transform* eventFrom, bool isHit);

    // --- What the player has learned
    void SyncSkillLevel(int id, int level, int rune) { playerSpellMap[id] = {id, level, rune}; }
    void RemoveSkillInMap(int id) { playerSpellMap.erase(id); }
    int GetAllLevelUpCostValue(int roleLevel) const;
    void SyncCaptureSpell(int spellId) { captureSpellIds.push_back(spellId); }
    bool HasCaptureSpell() const;
    void SyncSkillSlot(int slot, int skill_id) { UseSkillIdDict[slot] = skill_id; }
    std::optional<int> SkillInSlot(int slot) const;
    const VoskStaticDataSpellEle* GetPlayerSpellById(
        int spell_id) const;  // of his level and rune; else the first
    static int GetSpellKey(int spell_id, int spell_level, int spell_rune) {
        return static_cast<int>(static_cast<uint32_t>(spell_id) + (static_cast<uint32_t>(spell_level) << 16) +
                                (static_cast<uint32_t>(spell_rune) << 24));
    }

    void WarmUp();
    bool IsWarmupFinished() const { return warmupCount == 0; }

    engine::Routine Init() override;
    double InitProgress() const override { return 1; }
    void OnEnterGame() override;
    void OnLeaveGame() override {}
    void OnSceneFinished() override {}
    void OnSceneUnloaded() override;
    void OnSceneLoaded() override {}
    void Update() override;
    void OnEntityDisappear(uint32_t uid);  // the next one under its id begins anew

  private:
    void OperateDoodad(uint32_t char_id, uint32_t doodad_id, uint32_t series_id);
    void OnSpellCastX(uint32_t char_id, int spell_id, uint32_t target_id, const STimelineTrack* timeline,
                      uint32_t series_id, bool empty);
    void Apply(const ServerEffectRequest& request);
    void PushResult(Actor* actor, SpellCacheItem item);
    void ShowFollowers(ServerEffectRequest& request, float toldUntil);

    std::unordered_map<int, SpellInfo> playerSpellMap;
    std::vector<int> captureSpellIds;
    std::vector<ServerEffectRequest*> serverEffectRequestQueue;
    int warmupCount = 0;
};
