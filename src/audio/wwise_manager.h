#pragma once
// All sound of the game goes through here: events, banks, volumes, and the one listener. An event is played
// only if the list of all banks (Assets/TempBank/SoundbanksInfo.bytes) has it and its bank is loaded or being
// loaded. The scripts have all of it.

#include <deque>
#include <string>
#include <string_view>
#include <vector>

#include "audio/lua_callback.h"
#include "audio/sound_bank_table.h"
#include "core/i_module_initable.h"
#include "core/pool.h"
#include "core/singleton.h"

class Entity;

namespace TarnGame {

// An event that was posted a moment ago
class PoseEventHandle : public SelfRecyleObject {
  public:
    std::string name;
    float life = 0;  // seconds left

    bool IsDead() const { return isDead; }
    void LifeOut(float time);
    void OnDeleteImp() override;

  private:
    bool isDead = false;
};

class WwiseManager : public VoskSingleton<WwiseManager>, public IModuleInitable {
    TARN_TYPE(WwiseManager, VoskSingleton, "TarnGame.WwiseManager")
  public:
    engine::Routine Init() override;
    double InitProgress() const override { return progress; }

    // --- Events sound on the given object, or on the manager's own. False for one that can't be played.
    // At most EnvVar::MaxWwiseEventNum within EnvVar::WwiseEventLifeTime: the rest is dropped, and counts as posted.
    bool PostEvent(std::string_view eventName, engine::SceneObject* obj = nullptr);
    // When an event ends, the function that has waited longest gets its table and that event's name.
    bool PostEventEndWithCallback(std::string_view eventName, engine::script::Table table,
                                  engine::script::Function function);
    void PostEventEndCallback(const std::string& cookie, int callbackType, const engine::script::Value& info);
    // Once the bank is held, which somebody else has to see to
    void PostEventCoroutine(std::string_view bankName, std::string_view eventName, engine::SceneObject* obj);
    engine::Routine _PostEventCoroutine(std::string bankName, std::string eventName,
                                        engine::Ref<engine::SceneObject> obj);
    bool IsValidEventName(std::string_view eventName) const;

    void SetSwitch(std::string_view groupName, std::string_view switchName, engine::SceneObject* obj);
    void SetState(std::string_view groupName, std::string_view stateName, engine::SceneObject* obj);
    void SetRTPCValue(std::string_view rtpcName, float value);
    void SetRTPCState(bool isOpen) {}
    void InitVolume(float music, float sound);  // 0 to 100

    // --- Banks, each loaded as long as somebody needs it
    void LoadBank(std::string_view name) { banks_.Load(name); }
    void UnLoadBank(std::string_view name);  // a static one stays
    bool IsBankLoaded(std::string_view name) const { return banks_.IsHeld(name); }
    void LoadStaticBank(std::string_view bankName);  // once, however often it is asked for
    void UnLoadStaticBank(std::string_view bankName);
    bool IsValidBankName(const Entity* actor, std::string_view bankName, bool isLog) const;
    void ReportLoadedBank(std::string_view bankName);
    void ClearReportedBank(std::string_view bankName);
    void ClearReportedBank() { bankMap.clear(); }

    // --- The listener sits below the given place until that gives it back.
    void GetWwiseListener(engine::Transform* parent);
    void GiveBackWwiseListener(engine::Transform* parent);

    void DebugSkillLog(const Entity* actor, int spellId, std::string_view eventName) const;
    static std::string GetActorInfoString(const Entity* actor);  // entity/model/questions_of_audio.cpp
    void EventLog(std::string_view text) const;
    void DebugLog(std::string_view text) const;
    void ErrorLog(std::string_view text) const;

    bool isMapEditor = false;  // the scripts' own

    void Update() override;
    void Paused(bool paused) override;
    void Destroyed() override;

  private:
    engine::Routine InitConfig();
    void BuildEventBelongBankMap();
    void CreateListener();
    void Post(std::string_view eventName, engine::SceneObject* obj);

    float initMusicVolume = 100, initSoundVolume = 100;
    std::vector<std::string> staticBankMap;  // in the order of loading
    std::vector<std::string> bankMap;        // reported as loaded
    engine::Ref<engine::SceneObject> wwiseListener;
    bool isDebug = false;
    std::vector<PoseEventHandle*> eventHandleList;
    double progress = 0;
    std::deque<LuaCallback> postEventEndCallbackQueue;
    engine::HashMap<std::string, std::string> eventBelongBankMap_reverse;  // each bank with one of its events
    engine::HashMap<std::string, std::string> eventBelongBankMap;
    SoundBankTable banks_{*this};
};

}  // namespace TarnGame
