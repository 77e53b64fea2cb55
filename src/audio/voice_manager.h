#pragma once
// The scripts' way to everything that players say: voice messages (YIM) and the team's voice channel (YTalk). While
// a message is recorded, the game is quieter and the channel's microphone is free for it.

#include <array>
#include <string>
#include <vector>

#include "audio/voice/y_talk.h"
#include "audio/voice/yim.h"
#include "core/i_module_initable.h"
#include "core/singleton.h"
#include "engine/base/ordered_map.h"

namespace TarnGame {

class VoiceManager : public VoskSingleton<VoiceManager>, public IModuleInitable {
    TARN_TYPE(VoiceManager, VoskSingleton, "TarnGame.VoiceManager")
  public:
    static inline YIM& im = *new YIM;
    static inline engine::Ref<YTalk> talk;

    engine::Routine Init() override;
    double InitProgress() const override { return 1; }

    // --- Voice messages. Callbacks get the table first.
    using Table = engine::script::Table;
    using Function = engine::script::Function;
    using Text = const std::string&;
    void Login(Text userId, Text password, Text token);
    void Logout();
    // `endPlay` comes in every case, also without `startPlay` when the clip can't be played.
    void StartPlayAudio(Text path, const Table& table, const Function& startPlay, const Function& endPlay);
    void StopPlayAudio(const Table& table, const Function& callback);
    void OnPlayCompletion(int errorcode, Text path);
    // The callback gets the path of the saved clip, or none when it can't be had or has to make room for another one or
    // for a recording. False: it isn't called, try again later.
    bool DownloadFileByUrlManul(Text url, Text requestId, const Table& table, const Function& callback);
    bool DownloadFileByUrlAuto(Text url, Text requestId, Text duration, const Table& table,
                               const Function& callback);
    void StartAudioSpeech(const Table& table, const Function& startSpeech);
    // `send` gets the clip's address, its seconds, the recognised text and the id of the recording.
    void StopAudioSpeech(const Table& table, const Function& stopAudio, const Function& send);
    void CancelAudioMessage(const Table& table, const Function& callback);
    void OnRecordVolumeChange(int volume) { recordVolumeChangeEvent(volume); }
    engine::Event<int> recordVolumeChangeEvent;

    // --- The team's channel
    TARN_CLASS_ENUM(DivType, int32_t, Mic, Speaker)
    void AddDataToTalkCacheForJoinChannel(Text key,
                                          Text value);  // joins once "roleId" and "teamId" are there
    void JoinChannelTeamTalk(Text userId, Text channelId);
    void LeaveChannelTeamTalk(Text channelId);
    void LeaveChannelAll();
    void SetSpeakerOn();
    void SetSpeakerOff();
    void SetSpeakerMicOn();
    void SetSpeakerMicOff();
    void SetListenOtherVoice(Text userId, bool isOn);
    void SetVolume(int volume);
    int GetVolume() const;
    void SetVadCallbackEnabled(bool on);
    // Each gets channel count, rate, bytes of a sample and the samples that others say.
    void AddPcmLuaCallbackRemote(const Function& function);
    void RmPcmLuaCallbackRemote(const Function& function);

    // Who has what on: 0 nothing, 1 the speaker, 2 both, -1 the microphone
    using StatusMap = engine::OrderedMap<std::string, int>;
    void TalkMembersStatusChange(Text userId, DivType div, bool status);
    StatusMap& GetTalkMembersStatusMap() { return talkMembersStatusMap; }
    engine::Event<StatusMap&> talkMicOrSpeakerStatusChangeEvent;

    static bool PlatformLimitDebug(std::string_view msg);  // always false
    static void DebugLog(std::string_view) {}

    void Update() override;
    void Paused(bool paused) override;
    void Destroyed() override;

  private:
    void InitTalk();
    void EndRecording();
    void OnPcmFrame(int flag, int channels, int rate, int sampleBytes, std::span<const uint8_t> samples);

    StatusMap talkMembersStatusMap;
    engine::HashMap<std::string, std::array<bool, 2>> tempTalkMemberStatusMap;  // by DivType
    engine::HashMap<std::string, std::string> talkDataCache;
    std::vector<Function> pcmLuaCallbackRemote;
    static constexpr int remoteVoices = 1;  // the kind of samples that the scripts hear
    bool hearsFrames_ = false;
};

}  // namespace TarnGame
