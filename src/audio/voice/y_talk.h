/*
 * Puts a component in front of the channel service and keeps just one thing itself, whether a
 * channel has been joined. Requests that return a number are defined in the source file, where it
 * is logged, while simple setters and getters pass straight through. The service is looked up at
 * each call, so another one put into VoiceServices is used at once, but it knows the receiver only
 * after Init has run again.
 */
#pragma once
// The team's voice channel: what can be asked of the channel service, whose results go to the log and to the
// scripts (Game.Fight.VoiceError), and what it tells by itself (Game.Fight.VoiceEvent). The VoiceManager has one.

#include <string>

#include "audio/voice/voice_services.h"
#include "engine/scene/component.h"

namespace TarnGame {

// Requests return nothing, so callers learn of success through IsTalking, the log or the scripts.
class YTalk : public engine::Component {
    TARN_TYPE(YTalk, engine::Component, "TarnGame.YTalk")
  public:
    void Init();
    void UnInit();

    bool IsTalking() const { return isTalking; }  // a channel has been joined
    // Changes the flag alone and asks nothing of the service. A later event 2 or 5 overrides it.
    void SetIsTalking(bool value) { isTalking = value; }

    void JoinChannelTeam(const std::string& userId, const std::string& channelId);
    void JoinChannelMultiMode() {}
    void SpeakToChannel(const std::string& channelId);
    void LeaveChannelMultiMode(const std::string& channelId);
    void LeaveChannelAll();
    void KickOtherFromChannel(const std::string& userId, const std::string& channelId, int seconds) {}
    void PauseChannel();
    void ResumeChannel();

    void SetOutputToSpeaker(bool on);
    void SetOtherMicMute(const std::string& userId, bool mute);
    void SetOtherSpeakerMute(const std::string& userId, bool mute);
    void SetListenOtherVoice(const std::string& userId, bool on);
    void SetReleaseMicWhenMute(bool on);
    void SetExitCommModeWhenHeadsetPlugin(bool on);
    void SetVadCallbackEnabled(bool on);
    void PlayBackgroundMusic(const std::string& path, bool repeat);
    void StopBackgroundMusic();
    void SetBackgroundMusicVolume(int volume);
    void SetHeadsetMonitorOn(bool mic, bool music);
    void SetSoundtouchPichSemiTones(float halfTones);
    void SetReverbEnabled(bool on);
    void RequestRestApi(const std::string& command, const std::string& body);
    void GetChannelUserList(const std::string& channelId, int maxCount, bool notifyMemChange);
    void SendMessage(const std::string& channelId, const std::string& content);

    // The setters from here on have no result, so they leave no line in the log and call no
    // script. With the default service they have no effect, and the getters keep giving its fixed
    // values.
    void SetSpeakerMute(bool mute) { Service().SetSpeakerMute(mute); }
    bool GetSpeakerMute() const { return Service().GetSpeakerMute(); }
    void SetMicrophoneMute(bool mute) { Service().SetMicrophoneMute(mute); }
    bool GetMicrophoneMute() const { return Service().GetMicrophoneMute(); }
    void SetAutoSendStatus(bool on) { Service().SetAutoSendStatus(on); }
    void SetVolume(int volume) { Service().SetVolume(volume); }
    int GetVolume() const { return Service().GetVolume(); }
    void SetUseMobileNetworkEnabled(bool on) { Service().SetUseMobileNetworkEnabled(on); }
    bool GetUseMobileNetworkEnabled() const { return Service().GetUseMobileNetworkEnabled(); }
    // The answer goes directly to the caller, and false does not pass through DealErrorCode.
    bool ReleaseMicSync() { return Service().ReleaseMicSync(); }
    bool ResumeMicSync() { return Service().ResumeMicSync(); }
    // The callback is only passed on, not kept here, so a service that is put in later does not
    // know it.
    void SetPcmCallbackEnable(const VoiceChannelService::PcmFrame& callback, int flag) {
        Service().SetPcmCallbackEnable(callback, flag);
    }
    void SetRecordingTimeMs(int milliseconds) { Service().SetRecordingTimeMs(milliseconds); }
    void SetPlayingTimeMs(int milliseconds) { Service().SetPlayingTimeMs(milliseconds); }
    void SetToken(const std::string& token) { Service().SetToken(token); }
    float GetSoundtouchPitchSemiTones() const { return Service().GetSoundtouchPitchSemiTones(); }
    void SetServerRegion();
    void SetServerRegin();
    void SetLogLevel() {}

    // From the service: "event,error,channel,parameter"
    void OnEvent(const std::string& message);
    void OnRequestRestApi(const std::string& message) {}
    void OnMemberChange(const std::string& message) {}

  private:
    // Dereferenced without a check, so VoiceServices::channels must not be null. All components
    // share this one service.
    static VoiceChannelService& Service() { return *VoiceServices::channels; }
    static std::string OwnUserId();  // entity/model/questions_of_audio.cpp
    // Every request that returns a number ends here. The operation is the name under which the log
    // and the scripts see it, with the ids added for some channel calls.
    static bool DealErrorCode(std::string_view operation, int code);
    void OnJoinChannelSuccess(const std::string& channelId);
    void OnLeaveChannelAll() { isTalking = false; }

    // Set by event 2 and cleared by event 5, or set directly through SetIsTalking. Requests alone
    // do not change it.
    bool isTalking = false;
};

}  // namespace TarnGame
