#pragma once
// Voice messages among the clients on one machine: clips are recorded with the microphone and lie in a folder that
// all of them use, the setting "voiceFolder". There is no recognised text.

#include <deque>
#include <functional>
#include <memory>
#include <vector>

#include "audio/voice/voice_services.h"
#include "engine/audio/voices.h"

namespace engine {
class Microphone;
}

class FolderVoiceMessages : public VoiceMessageService {
  public:
    explicit FolderVoiceMessages(std::string folder);
    ~FolderVoiceMessages() override;

    void SetAudioCachePath(const std::string& folder) override { cacheFolder_ = folder; }
    void ClearAudioCachePath() override;
    void SetListener(VoiceMessageListener* listener) override { listener_ = listener; }
    int Init(const std::string&, const std::string&, int) override { return 0; }
    int Login(const std::string&, const std::string&, const std::string&) override;
    int Logout() override { return 0; }
    int SetUserInfo(const VoiceUserInfo&) override { return 0; }
    int StartPlayAudio(const std::string& path) override;
    int StopPlayAudio() override;
    int StartAudioSpeech(uint64_t& requestId, bool) override;
    int StopAudioSpeech() override;
    int CancelAudioMessage() override;
    int DownloadFileByUrl(const std::string& url, const std::string& savePath) override;
    void Update() override;

  private:
    float Record(engine::Microphone& microphone);

    const std::string folder_;
    std::string cacheFolder_, playedPath_;
    VoiceMessageListener* listener_ = nullptr;
    std::deque<std::function<void(VoiceMessageListener&)>> results_;  // told in the next update
    std::unique_ptr<engine::Microphone> microphone_;                  // while it records
    std::vector<int16_t> samples_;
    uint64_t requestId_ = 0;
    engine::Voices::Id playing_ = 0;
};
