/*
 * Passes script calls on to YIM for voice messages and to YTalk for the team's channel, and keeps
 * the two out of each other's way. Playing a clip pauses the channel until YIM reports that no
 * other clip is left; recording takes the microphone from it and changes the game's volume until
 * EndRecording. Init settles the message service before it sets up both sides, and Update drives
 * the service and YIM. `talk` is empty before InitTalk, so calls into it are guarded. Voice frames
 * and the members' status reach the scripts through listeners and an event.
 */
#include "audio/voice_manager.h"

#include <algorithm>

#include "audio/voice/folder_voice_messages.h"
#include "audio/wwise_manager.h"
#include "core/bind_singleton.h"
#include "core/log.h"
#include "data/game_data.h"
#include "engine/base/settings.h"
#include "engine/base/text.h"
#include "engine/base/time.h"
#include "script/call_fight.h"

// Init returns a routine, so scripts get a wrapper that hands it to StartRoutine.
void BindVoiceManager(engine::script::Binder& binder) {
    using T = TarnGame::VoiceManager;
    BindSingleton<T>(binder)
        .Method("Init", [](T& self) { self.StartRoutine(self.Init()); })
        .Methods<&T::Login, &T::Logout, &T::StartPlayAudio, &T::StopPlayAudio, &T::OnPlayCompletion,
                 &T::DownloadFileByUrlManul, &T::DownloadFileByUrlAuto, &T::StartAudioSpeech,
                 &T::StopAudioSpeech, &T::CancelAudioMessage, &T::OnRecordVolumeChange>()
        .Methods<&T::AddDataToTalkCacheForJoinChannel, &T::JoinChannelTeamTalk, &T::LeaveChannelTeamTalk,
                 &T::LeaveChannelAll, &T::SetSpeakerOn, &T::SetSpeakerOff, &T::SetSpeakerMicOn,
                 &T::SetSpeakerMicOff, &T::SetListenOtherVoice, &T::SetVolume, &T::GetVolume,
                 &T::SetVadCallbackEnabled, &T::RmPcmLuaCallbackRemote, &T::TalkMembersStatusChange,
                 &T::GetTalkMembersStatusMap, &T::PlatformLimitDebug, &T::DebugLog>()
        .Fields<&T::recordVolumeChangeEvent, &T::talkMicOrSpeakerStatusChangeEvent>()
        .Property("InitProgress", &T::InitProgress)
        .TakesNil()
        .Methods<&T::AddPcmLuaCallbackRemote>();
}

namespace TarnGame {

namespace {

// True also says that `talk` exists: the callers then use it without a further check.
bool IsTalking() {
    return VoiceManager::talk && VoiceManager::talk->IsTalking();
}

// WwiseManager::InitVolume gives the same parameter its first value, the sound volume.
void SetGameVolume(float volume) {
    WwiseManager::Instance()->SetRTPCValue("talk_RTPC", volume);
}

}  // namespace

// The result stops nothing here: the methods below call this for its log line and go on.
bool VoiceManager::PlatformLimitDebug(std::string_view msg) {
    LogMgr::LogWarning(msg);
    return false;
}

engine::Routine VoiceManager::Init() {
    // Has to come before im.Init, which registers im as the listener of whatever service is there.
    // Without the setting the present service stays.
    if (const std::string folder = engine::Settings::Text("voiceFolder"); !folder.empty()) {
        VoiceServices::messages = std::make_unique<FolderVoiceMessages>(folder);
    }
    im.Init();
    InitTalk();
    co_return;
}

void VoiceManager::InitTalk() {
    PlatformLimitDebug("YTalk(Editor):InitTalk");
    // `talk` is static and kept: a second Init finds the component and just runs its Init again.
    if (!talk) talk = engine::SceneObject::Create("YTalkObj", Owner())->AddComponent<YTalk>();
    talk->Init();
}

void VoiceManager::Update() {
    // The service goes first, so what it reports in its Update counts for im in the same frame.
    // Unscaled time keeps the gaps between downloads the same when the game runs slower or stands
    // still.
    VoiceServices::messages->Update();
    im.Update(engine::Time::UnscaledDelta());
}

void VoiceManager::Paused(bool paused) {
    PlatformLimitDebug(engine::Format("YIM && YTalk(Editor):OnPause {0}", paused));
    im.OnPause(paused);
    if (talk) paused ? talk->PauseChannel() : talk->ResumeChannel();
}

void VoiceManager::Destroyed() {
    VoskSingleton::Destroyed();
    PlatformLimitDebug("YTalk(Editor):UnInitTalk");
    if (talk) talk->UnInit();
}

// --- Voice messages

void VoiceManager::Login(Text userId, Text password, Text token) {
    PlatformLimitDebug("YIM(Editor):Login");
    im.Login(userId, password, token);
}

void VoiceManager::Logout() {
    PlatformLimitDebug("YIM(Editor):Logout");
    im.Logout();
}

void VoiceManager::StartPlayAudio(Text path, const Table& table, const Function& startPlay,
                                  const Function& endPlay) {
    PlatformLimitDebug("YIM(Editor):StartPlayAudio");
    // Asked before the pause, which may change the answer. A refused clip brings no
    // OnPlayCompletion, so the channel is resumed right here; otherwise it's resumed there.
    const bool isTalking = IsTalking();
    if (isTalking) talk->PauseChannel();
    if (!im.StartPlayAudio(path, {table, startPlay}, {table, endPlay}) && isTalking) talk->ResumeChannel();
}

void VoiceManager::StopPlayAudio(const Table& table, const Function& callback) {
    PlatformLimitDebug("YIM(Editor):StopPlayAudio");
    im.StopPlayAudio({table, callback});
}

void VoiceManager::OnPlayCompletion(int, Text) {
    PlatformLimitDebug("YIM(Editor):OnPlayCompletion");
    // YIM calls this when no further clip waits, whatever the error code, so a clip that failed or
    // was cancelled gives the channel back too.
    if (IsTalking()) talk->ResumeChannel();
}

bool VoiceManager::DownloadFileByUrlManul(Text url, Text requestId, const Table& table,
                                          const Function& callback) {
    PlatformLimitDebug("YIM(Editor):DownloadFileByUrlManul");
    return im.DownloadFileByUrlManul(url, requestId, {table, callback});
}

bool VoiceManager::DownloadFileByUrlAuto(Text url, Text requestId, Text duration, const Table& table,
                                         const Function& callback) {
    PlatformLimitDebug("YIM(Editor):DownloadFileByUrlAuto");
    // Text that isn't a number counts as 0 seconds, and YIM cuts long clips to 60. "abc" gives a
    // gap of 2 seconds before the next download, "90" one of 62.
    return im.DownloadFileByUrlAuto(url, requestId, engine::ParseNumber<int>(duration).value_or(0),
                                    {table, callback});
}

void VoiceManager::StartAudioSpeech(const Table& table, const Function& startSpeech) {
    PlatformLimitDebug("YIM(Editor):StartAudioSpeech");
    game::CallFight("CheckAudioPermission");
    // The channel lets go of the microphone before the recording asks for it. EndRecording takes
    // back both this and the volume.
    if (IsTalking()) talk->ReleaseMicSync();
    SetGameVolume(game::Env().TalkWwiseVolume);
    im.StartAudioSpeech({table, startSpeech});
}

void VoiceManager::StopAudioSpeech(const Table& table, const Function& stopAudio, const Function& send) {
    PlatformLimitDebug("YIM(Editor):StopAudioSpeech");
    // `send` comes later, from YIM::OnStopAudioSpeechStatus. EndRecording doesn't look at the
    // service's answer, so microphone and volume come back even after a refusal.
    im.StopAudioSpeech({table, stopAudio}, {table, send});
    EndRecording();
}

void VoiceManager::CancelAudioMessage(const Table& table, const Function& callback) {
    PlatformLimitDebug("YIM(Editor):CancelAudioMessage");
    im.CancelAudioMessage({table, callback});
    EndRecording();
}

void VoiceManager::EndRecording() {
    if (IsTalking()) talk->ResumeMicSync();
    // A value from the game's data, not the one that was set before the recording.
    SetGameVolume(game::Env().NotTalkWwiseVolume);
}

// --- The team's channel

void VoiceManager::AddDataToTalkCacheForJoinChannel(Text key, Text value) {
    PlatformLimitDebug("YTalk(Editor):AddDataToTalkCacheForJoinChannel");
    // Written before the lookup, so the call that brings the second of the two joins at once. The
    // values stay: once both are there, a new "teamId" joins again, and so does a call with some
    // other key.
    talkDataCache[key] = value;
    const auto role = talkDataCache.find("roleId"), team = talkDataCache.find("teamId");
    if (role != talkDataCache.end() && team != talkDataCache.end())
        JoinChannelTeamTalk(role->second, team->second);
}

void VoiceManager::JoinChannelTeamTalk(Text userId, Text channelId) {
    PlatformLimitDebug("YTalk(Editor):JoinChannelTeamTalk\nUserId:" + userId + " channelId:" + channelId);
    if (talk) talk->JoinChannelTeam(userId, channelId);
}

void VoiceManager::LeaveChannelTeamTalk(Text channelId) {
    PlatformLimitDebug("YTalk(Editor):LeaveChannelTeamTalk\nChannelId:" + channelId);
    if (talk) talk->LeaveChannelMultiMode(channelId);
}

void VoiceManager::LeaveChannelAll() {
    PlatformLimitDebug("YTalk(Editor):LeaveChannelAll");
    if (talk) talk->LeaveChannelAll();
}

void VoiceManager::SetSpeakerOn() {
    PlatformLimitDebug("YTalk(Editor):SetSpeakerOn");
    // The channel is told about mute, so on is passed as false. The microphone works the same way.
    if (talk) talk->SetSpeakerMute(false);
}

void VoiceManager::SetSpeakerOff() {
    PlatformLimitDebug("YTalk(Editor):SetSpeakerOff");
    if (talk) talk->SetSpeakerMute(true);
}

void VoiceManager::SetSpeakerMicOn() {
    PlatformLimitDebug("YTalk(Editor):SetSpeakerMicOn");
    if (talk) talk->SetMicrophoneMute(false);
}

void VoiceManager::SetSpeakerMicOff() {
    PlatformLimitDebug("YTalk(Editor):SetSpeakerMicOff");
    if (talk) talk->SetMicrophoneMute(true);
}

void VoiceManager::SetListenOtherVoice(Text userId, bool isOn) {
    if (talk) talk->SetListenOtherVoice(userId, isOn);
}

void VoiceManager::SetVolume(int volume) {
    if (talk) talk->SetVolume(volume);
}

int VoiceManager::GetVolume() const {
    // Without a channel object the answer can't be told from a volume of 0.
    return talk ? talk->GetVolume() : 0;
}

void VoiceManager::SetVadCallbackEnabled(bool on) {
    if (talk) talk->SetVadCallbackEnabled(on);
}

void VoiceManager::AddPcmLuaCallbackRemote(const Function& function) {
    // One subscription serves all listeners and stays after the last has gone. Without `talk` the
    // function is still listed, and the next call tries to subscribe again.
    if (!hearsFrames_ && talk) {
        hearsFrames_ = true;
        talk->SetPcmCallbackEnable({this, &VoiceManager::OnPcmFrame}, remoteVoices);
    }
    auto& listeners = pcmLuaCallbackRemote;
    if (std::find(listeners.begin(), listeners.end(), function) == listeners.end())
        listeners.push_back(function);
}

void VoiceManager::RmPcmLuaCallbackRemote(const Function& function) {
    std::erase(pcmLuaCallbackRemote, function);
}

void VoiceManager::OnPcmFrame(int flag, int channels, int rate, int sampleBytes,
                              std::span<const uint8_t> samples) {
    if (flag != remoteVoices) return;
    // A copy, since a listener may add or remove listeners while the loop runs. One removed
    // meanwhile still gets this frame.
    const std::vector<Function> listeners = pcmLuaCallbackRemote;
    for (const Function& listener : listeners) {
        engine::CallGuarded("A listener to voices",
                            [&] { listener.Call(channels, rate, sampleBytes, samples); });
    }
}

void VoiceManager::TalkMembersStatusChange(Text userId, DivType div, bool status) {
    if (userId.empty()) return;                // the player's own, before there is a role
    // The cast turns a negative number into a huge one, so one comparison catches both ends.
    if (static_cast<size_t>(div) > 1) return;  // a script may give any number
    std::array<bool, 2>& on = tempTalkMemberStatusMap[userId];
    // A call brings one half of the state, so both are kept per player. Microphone on gives -1,
    // then speaker on gives 2, then microphone off gives 1.
    on[static_cast<size_t>(div)] = status;
    const auto [mic, speaker] = on;
    talkMembersStatusMap[userId] = mic ? (speaker ? 2 : -1) : (speaker ? 1 : 0);
    // Goes out even if nothing has changed.
    talkMicOrSpeakerStatusChangeEvent(talkMembersStatusMap);
}

}  // namespace TarnGame
