/*
 * Plays sound events by name and decides from two lists whether one may be heard:
 * eventBelongBankMap, read from the description of the banks, names an event's bank, and bankMap
 * holds the banks reported as loaded. PostEvent also limits how many events go out within a time,
 * by handles that Update ages and recycles. Other paths tell a script when an event ends or wait
 * some frames for a bank. InitConfig needs the static data first and sets progress to 1 at its
 * end. The listener is lent to scene objects and made anew when it's lost with one.
 */
#include "audio/wwise_manager.h"

#include <algorithm>
#include <pugixml.hpp>
#include <set>

#include "core/log.h"
#include "data/game_data.h"
#include "data/static_data_manager.h"
#include "engine/audio/audio_source.h"
#include "engine/audio/sound_engine.h"
#include "engine/base/console.h"
#include "engine/base/time.h"
#include "resources/loaders/asset_file_loader.h"

namespace TarnGame {

// With 0.05 seconds of life and frames of 0.02, a handle has 0.03 and 0.01 left and is dead in the
// third. Exactly 0 is dead, too.
void PoseEventHandle::LifeOut(float time) {
    if (isDead) return;
    life -= time;
    isDead = life <= 0;
}

void PoseEventHandle::OnDeleteImp() {
    // Handles are used again. PostEvent sets a new life but not isDead, so a mark left here would
    // end the next use in its first Update.
    life = 0;
    isDead = false;
}

// --- Start and end

engine::Routine WwiseManager::Init() {
    // This routine ends at once while InitConfig goes on, so the progress tells when sounds are
    // ready, not the end of this one.
    StartRoutine(InitConfig());
    co_return;
}

engine::Routine WwiseManager::InitConfig() {
    progress = 0;
    // The volumes and limits come from the static data, which must be there before game::Data is
    // asked.
    co_await engine::WaitUntil([] { return StaticDataManager::Instance()->InitProgress() >= 1; });
    BuildEventBelongBankMap();
    banks_.SetLoader(std::make_unique<SoundBankLoader>());
    const VoskStaticDataCenter* center = game::Data();
    if (const EnvVar* values = center ? center->envVar.Get() : nullptr) {
        // The listener also serves as the mark of an earlier run: while there is one, the
        // initializer isn't instantiated again.
        if (values->AkInitializer && !wwiseListener) values->AkInitializer->Instantiate(Owner());
        InitVolume(initMusicVolume, initSoundVolume);
    }
    // Wwise needs its Init bank before the others. On a repeat, names that are still listed aren't
    // loaded again.
    LoadStaticBank("Init");
    LoadStaticBank("UI");
    if (!wwiseListener) CreateListener();  // a script may start all this again
    progress = 1;
}

void WwiseManager::BuildEventBelongBankMap() {
    const auto loader =
        Corvel::AssetFileLoader::Load("Assets/TempBank/SoundbanksInfo.bytes", {}, Corvel::LoaderMode::Sync);
    const auto asset = loader->Asset<engine::TextAsset>();
    loader->Release();
    // At a first start the maps then stay empty, and no event passes IsValidEventName.
    if (!asset || asset->Text().empty()) return;
    pugi::xml_document document;
    const pugi::xml_parse_result parsed = document.load_buffer(asset->Bytes().data(), asset->Bytes().size());
    // pugixml keeps what it has read before the error, so the loop below still enters those banks.
    if (!parsed) engine::LogError("The list of sound banks is damaged: {0}", parsed.description());
    for (const pugi::xml_node bank :
         document.child("SoundBanksInfo").child("SoundBanks").children("SoundBank")) {
        const std::string name = bank.child_value("ShortName");
        const pugi::xml_node events = bank.child("IncludedEvents");
        // A bank without a list of events is entered under its own name. That brings it into the
        // reverse map, too, where IsValidBankName looks.
        if (!events) eventBelongBankMap[name] = name;
        for (const pugi::xml_node event : events) eventBelongBankMap[event.attribute("Name").value()] = name;
    }
    // One event per bank is left: if "UI" has "Play_a" and "Play_b", the later one met stays.
    // IsValidBankName asks only whether the bank is there.
    for (const auto& [event, bank] : eventBelongBankMap) eventBelongBankMap_reverse[bank] = event;
}

void WwiseManager::Update() {
    const float seconds = engine::Time::Delta();
    // A handle goes back to the pool before its pointer leaves the list. Its age says nothing
    // about whether the sound has ended.
    std::erase_if(eventHandleList, [seconds](PoseEventHandle* handle) {
        handle->LifeOut(seconds);
        if (!handle->IsDead()) return false;
        handle->RecycleMe();
        return true;
    });
}

void WwiseManager::Paused(bool paused) {
    engine::SoundEngine& sounds = engine::SoundEngine::Get();
    if (paused) {
        sounds.Suspend();
    } else {
        sounds.WakeUp();
        sounds.RenderAudio();
    }
}

void WwiseManager::Destroyed() {
    VoskSingleton::Destroyed();
    // A static bank is loaded once by LoadStaticBank, so one release settles it. Callbacks that
    // still wait for the end of an event are dropped without a call.
    for (const std::string& bank : std::exchange(staticBankMap, {})) banks_.Release(bank);
    bankMap.clear();
    eventBelongBankMap.clear();
    eventBelongBankMap_reverse.clear();
    postEventEndCallbackQueue.clear();
    for (PoseEventHandle* handle : std::exchange(eventHandleList, {})) handle->RecycleMe();
}

// --- Events

bool WwiseManager::IsValidEventName(std::string_view eventName) const {
    const auto found = eventBelongBankMap.find(eventName);
    if (found == eventBelongBankMap.end()) {
        // An unknown name is reported once, even if it's asked for in every frame. Names asked for
        // while the map is empty aren't remembered, so they can still be reported later.
        static std::set<std::string, std::less<>> told;
        // A game without sounds needn't hear of each that is missing.
        if (!eventBelongBankMap.empty() && told.emplace(eventName).second)
            engine::LogWarning("WwiseManager->EventName:{0} 无效，找不到所属的Bank。", eventName);
        return false;
    }
    // Knowing the event isn't enough: its bank must have been announced by ReportLoadedBank and
    // not cleared since.
    if (std::find(bankMap.begin(), bankMap.end(), found->second) != bankMap.end()) return true;
    LogMgr::LogWarningFormat("WwiseManager->EventName:{0} 无效，所属的Bank:{1} 没有下载。", eventName,
                             found->second);
    return false;
}

void WwiseManager::Post(std::string_view eventName, engine::SceneObject* obj) {
    engine::SoundEngine::Get().PostEvent(eventName, obj ? obj : Owner());
}

bool WwiseManager::PostEvent(std::string_view eventName, engine::SceneObject* obj) {
    if (!IsValidEventName(eventName)) return false;
    if (isDebug && eventName != "Play_hero_pub_fst") {
        EventLog(engine::Format("PostEvent:{0} BelongBank:{1}", eventName,
                                eventBelongBankMap.find(eventName)->second));
    }
    const EnvVar& values = game::Env();
    // True tells that the name is valid, not that a sound was posted. With a limit of 20 and 20
    // handles alive, the next event is dropped without a message until Update retires a handle.
    if (static_cast<int>(eventHandleList.size()) >= values.MaxWwiseEventNum) return true;
    Post(eventName, obj);
    PoseEventHandle* handle = SelfRecycleObjectPool<PoseEventHandle>::Instance()->SpawnObject();
    handle->name = eventName;
    // The place is taken for this fixed time, however long the sound lasts.
    handle->life = values.WwiseEventLifeTime;
    eventHandleList.push_back(handle);
    return true;
}

bool WwiseManager::PostEventEndWithCallback(std::string_view eventName, engine::script::Table table,
                                            engine::script::Function function) {
    if (!IsValidEventName(eventName)) return false;
    if (isDebug) {
        DebugLog(
            engine::Format("PostEventEndCallbackQueue Enqueue Count:{0}", postEventEndCallbackQueue.size()));
        EventLog(engine::Format("PostEvent:{0}", eventName));
    }
    // Queued before the event is posted, so that an end reported at once finds its callback. These
    // events don't count towards MaxWwiseEventNum.
    postEventEndCallbackQueue.push_back({std::move(table), std::move(function)});
    constexpr int endOfEvent = 1;
    engine::SoundEngine::Get().PostEvent(eventName, Owner(), {this, [this](const std::string& ended) {
                                                                  PostEventEndCallback(ended, endOfEvent, {});
                                                              }});
    return true;
}

void WwiseManager::PostEventEndCallback(const std::string& cookie, int callbackType,
                                        const engine::script::Value&) {
    if (isDebug) {
        DebugLog(engine::Format("Cookie:{0}", cookie));
        DebugLog(engine::Format("CallbackType:{0}", callbackType));
        DebugLog(
            engine::Format("PostEventEndCallbackQueue Dequeue Count:{0}", postEventEndCallbackQueue.size()));
    }
    // Destroyed empties the queue, so an end may still arrive when nobody waits.
    if (postEventEndCallbackQueue.empty()) return;
    // Out of the queue before it runs, since the script may post its next event from there.
    const LuaCallback callback = std::move(postEventEndCallbackQueue.front());
    postEventEndCallbackQueue.pop_front();
    callback(cookie);
}

void WwiseManager::PostEventCoroutine(std::string_view bankName, std::string_view eventName,
                                      engine::SceneObject* obj) {
    if (bankName.empty()) {
        LogMgr::LogErrorFormat("Post event {0} fail: bank name is empty", eventName);
        return;
    }
    // The routine outlives this call, so the names, which are mere views, are copied. The object
    // goes in as a Ref, which can be asked later whether it's still there.
    StartRoutine(_PostEventCoroutine(std::string(bankName), std::string(eventName), obj));
}

engine::Routine WwiseManager::_PostEventCoroutine(std::string bankName, std::string eventName,
                                                  engine::Ref<engine::SceneObject> obj) {
    // About 2.8 seconds at 60 frames a second. A bank that is loaded already costs no frame.
    constexpr int patienceFrames = 167;
    // Tells an object that has gone since from none given at all, in which case Post takes the
    // owner.
    const bool hasObject = static_cast<bool>(obj);
    for (int frames = 0; !IsBankLoaded(bankName);) {
        co_await engine::NextFrame{};
        if (++frames == patienceFrames) {
            LogMgr::LogError("找到builder, 点击batch soundbank, 从新生成客户端bank文件!");
            co_return;
        }
    }
    // What was to be heard from an object that has gone meanwhile isn't heard from anywhere else.
    if ((hasObject && !obj) || !IsValidEventName(eventName)) co_return;
    if (isDebug) EventLog(engine::Format("PostEvent:{0}", eventName));
    Post(eventName, obj.Get());
}

// --- What they depend on

void WwiseManager::SetSwitch(std::string_view groupName, std::string_view switchName,
                             engine::SceneObject* obj) {
    if (!groupName.empty() && !switchName.empty()) {
        engine::SoundEngine::Get().SetSwitch(groupName, switchName, obj ? obj : Owner());
    } else if (obj) {
        LogMgr::LogAlertFormat("{0} StateGroupName:{1} SwitchName:{2}", obj->name, groupName, switchName);
    } else {
        LogMgr::LogAlertFormat("StateGroupName:{0} SwitchName:{1}", groupName, switchName);
    }
}

void WwiseManager::SetState(std::string_view groupName, std::string_view stateName,
                            engine::SceneObject* obj) {
    if (!groupName.empty() && !stateName.empty()) {
        // A state in Wwise holds for the whole game, so `obj` only serves the message below.
        engine::SoundEngine::Get().SetState(groupName, stateName);
    } else if (obj) {
        LogMgr::LogAlertFormat("{0} StateGroupName:{1} StateName:{2}", obj->name, groupName, stateName);
    } else {
        LogMgr::LogAlertFormat("StateGroupName:{0} StateName:{1}", groupName, stateName);
    }
}

void WwiseManager::SetRTPCValue(std::string_view rtpcName, float value) {
    engine::SoundEngine::Get().SetParameter(rtpcName, value);
}

void WwiseManager::InitVolume(float music, float sound) {
    // Kept so that a repeated InitConfig sets the same volumes again. VoiceManager changes
    // talk_RTPC later, around a recording.
    initMusicVolume = music;
    initSoundVolume = sound;
    SetRTPCValue("music_bus_vol", music);
    SetRTPCValue("sound_bus_vol", sound);
    SetRTPCValue("talk_RTPC", sound);
}

// --- Banks

void WwiseManager::LoadStaticBank(std::string_view bankName) {
    if (bankName.empty() ||
        std::find(staticBankMap.begin(), staticBankMap.end(), bankName) != staticBankMap.end()) {
        return;
    }
    // Listed and loaded once, however often it's asked for, so that a single release in
    // UnLoadStaticBank or Destroyed matches it.
    staticBankMap.emplace_back(bankName);
    banks_.Load(bankName);
}

void WwiseManager::UnLoadBank(std::string_view name) {
    // One reference to a static bank belongs to staticBankMap. At a count of 2 the caller's own is
    // released; at 1 the call does nothing.
    const bool isStatic = std::find(staticBankMap.begin(), staticBankMap.end(), name) != staticBankMap.end();
    if (!isStatic || banks_.CountOf(name) > 1) banks_.Release(name);
}

void WwiseManager::UnLoadStaticBank(std::string_view bankName) {
    const auto found = std::find(staticBankMap.begin(), staticBankMap.end(), bankName);
    if (found == staticBankMap.end()) return;
    // Moved out before the entry is erased, since `bankName` may be a view of that very entry.
    const std::string name = std::move(*found);
    staticBankMap.erase(found);
    banks_.Release(name);
}

bool WwiseManager::IsValidBankName(const Entity* actor, std::string_view bankName, bool isLog) const {
    // The map comes from the description of the banks, so true doesn't mean that the bank is
    // loaded.
    if (eventBelongBankMap_reverse.find(bankName) != eventBelongBankMap_reverse.end()) return true;
    if (isLog) {
        ErrorLog(
            engine::Format("BankName:{0} 无效，{1} 找不到该Bank。", bankName, GetActorInfoString(actor)));
    }
    return false;
}

void WwiseManager::ReportLoadedBank(std::string_view bankName) {
    // A name is in bankMap at most once, and nothing is counted: a second report is logged and
    // dropped, and a single ClearReportedBank takes the bank out.
    if (std::find(bankMap.begin(), bankMap.end(), bankName) != bankMap.end()) {
        LogMgr::LogErrorFormat("Bank:{0} 已经汇报过了，检查bank下载的引用计数机制是否正常。", bankName);
        return;
    }
    DebugLog(engine::Format("ReportLoadedBank:{0}", bankName));
    bankMap.emplace_back(bankName);
}

void WwiseManager::ClearReportedBank(std::string_view bankName) {
    const auto found = std::find(bankMap.begin(), bankMap.end(), bankName);
    if (found == bankMap.end()) {
        LogMgr::LogErrorFormat("Bank:{0} 已经清除过汇报了，检查bank卸载的引用计数机制是否正常。", bankName);
        return;
    }
    DebugLog(engine::Format("ClearReportedBank:{0}", bankName));
    // From here on the bank's events fail in IsValidEventName, though their names are still known.
    bankMap.erase(found);
}

// --- The listener

void WwiseManager::CreateListener() {
    engine::SceneObject* listener = engine::SceneObject::Create("WwiseListener", Owner());
    listener->AddComponent<engine::SoundEventListener>();
    listener->SurviveSceneChanges();
    wwiseListener = listener;
}

void WwiseManager::GetWwiseListener(engine::Transform* parent) {
    if (!parent) return;
    if (!wwiseListener) CreateListener();  // it went together with whoever had it
    DebugLog(engine::Format("GetWwiseListener:{0}", parent->DisplayText()));
    wwiseListener->SetParent(parent->Owner(), false);
    // Set after the change of parent, since the position is relative to the new one.
    wwiseListener->GetTransform()->SetLocalPosition({0, 0, 0});
}

void WwiseManager::GiveBackWwiseListener(engine::Transform* parent) {
    // Before progress is 1, InitConfig is still going to make the listener itself.
    if (!wwiseListener && progress >= 1) return CreateListener();  // it went together with whoever had it
    // Only the present holder can give it back. If A had it and B has taken it since, the call for
    // A changes nothing.
    if (!parent || !wwiseListener || wwiseListener->Parent() != parent->Owner()) return;
    wwiseListener->SetParent(Owner(), false);
    wwiseListener->GetTransform()->SetLocalPosition({0, 0, 0});
}

// --- Messages

void WwiseManager::DebugSkillLog(const Entity* actor, int spellId, std::string_view eventName) const {
    // Goes through ErrorLog and so appears even when isDebug is off.
    ErrorLog(engine::Format("{0} SpellId:{1} EventName:{2}", GetActorInfoString(actor), spellId, eventName));
}

void WwiseManager::EventLog(std::string_view text) const {
    if (isDebug) LogMgr::LogFormat("WwiseManager->{0}", text);
}

void WwiseManager::DebugLog(std::string_view text) const {
    // The caller has put the text together by now, so a check of isDebug before the call saves
    // that work.
    if (isDebug) LogMgr::LogAlertFormat("WwiseManager->{0}", text);
}

void WwiseManager::ErrorLog(std::string_view text) const {
    LogMgr::LogWarningFormat("WwiseManager->{0}", text);
}

}  // namespace TarnGame
