/*
 * Records, plays and exchanges voice clips as WAV files in one folder. Calls answer at once with 0
 * or an error number, while later outcomes are queued in results_ as functions that Update hands
 * to the listener. A recording runs from StartAudioSpeech through Record, which Update calls to
 * collect samples, to StopAudioSpeech, which writes the file. The file's name serves as the
 * address that DownloadFileByUrl looks up in the same folder. Without regular calls of Update,
 * neither volumes nor results reach the listener.
 */
#include "audio/voice/folder_voice_messages.h"

#include <algorithm>
#include <cmath>
#include <random>

#include "engine/audio/microphone.h"
#include "engine/base/bytes.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"

namespace {

// Of the numbers that a message service answers with
enum Error {
    noFile = 12,
    noDevice = 32,
    recordingFailed = 2001,
    nothingRecorded = 2005,
    records = 2007,
    playingCancelled = 2015,
    plays = 2013,
    playsNothing = 2014,
    recordsNothing = 2016
};

// Builds a mono file of 16-bit PCM: a head of 44 bytes, then the samples as they lie in memory.
// The size at byte 4 leaves out the first 8 bytes, so 100 samples make 200 bytes of data and 236
// there.
std::vector<uint8_t> MakeWav(const std::vector<int16_t>& samples) {
    constexpr uint32_t rate = engine::Microphone::rate, headSize = 44;
    const auto size = static_cast<uint32_t>(samples.size() * sizeof(int16_t));
    std::vector<uint8_t> bytes(headSize + size);
    const auto text = [&](size_t at, std::string_view name) {
        std::copy(name.begin(), name.end(), &bytes[at]);
    };
    text(0, "RIFF");
    engine::PutLittle(&bytes[4], headSize - 8 + size);
    text(8, "WAVEfmt ");
    engine::PutLittle(&bytes[16], uint32_t{16});
    engine::PutLittle(&bytes[20], uint16_t{1});
    engine::PutLittle(&bytes[22], uint16_t{1});
    engine::PutLittle(&bytes[24], rate);
    engine::PutLittle(&bytes[28], uint32_t{rate * sizeof(int16_t)});
    engine::PutLittle(&bytes[32], uint16_t{sizeof(int16_t)});
    engine::PutLittle(&bytes[34], uint16_t{16});
    text(36, "data");
    engine::PutLittle(&bytes[40], size);
    // Without samples, headSize is already one past the last byte and must not be indexed.
    if (size > 0) std::memcpy(&bytes[headSize], samples.data(), size);
    return bytes;
}

}  // namespace

FolderVoiceMessages::FolderVoiceMessages(std::string folder) : folder_(std::move(folder)) {}

// Defined here because deleting the microphone needs its full type, which the header only
// declares.
FolderVoiceMessages::~FolderVoiceMessages() = default;

void FolderVoiceMessages::ClearAudioCachePath() {
    if (!cacheFolder_.empty()) engine::DeletePath(cacheFolder_);
}

int FolderVoiceMessages::Login(const std::string&, const std::string&, const std::string&) {
    // Queued, so that the listener hears of it in the next Update and not before this call has
    // returned.
    results_.push_back([](VoiceMessageListener& listener) { listener.OnLogin(0); });
    return 0;
}

// --- Playing

int FolderVoiceMessages::StartPlayAudio(const std::string& path) {
    // A path that is not empty marks a clip in play. It stays until StopPlayAudio or until Update
    // finds the voice finished.
    if (!playedPath_.empty()) return plays;
    const auto file = engine::ReadFile(path);
    if (!file) return noFile;
    const auto bytes = std::make_shared<const std::string>(*file);
    const std::shared_ptr<engine::AudioClip> clip = engine::AudioClip::Create(engine::AsBytes(*bytes), bytes);
    if (!clip) return noFile;
    playing_ = engine::Voices::Play({.clip = clip});
    playedPath_ = path;
    return 0;
}

int FolderVoiceMessages::StopPlayAudio() {
    if (playedPath_.empty()) return playsNothing;
    engine::Voices::Stop(playing_);
    // Emptying the path here keeps Update from reporting the same clip a second time as finished
    // with 0.
    results_.push_back([path = std::exchange(playedPath_, {})](VoiceMessageListener& listener) {
        listener.OnPlayCompletion(playingCancelled, path);
    });
    return 0;
}

// --- Recording

int FolderVoiceMessages::StartAudioSpeech(uint64_t& requestId, bool) {
    if (microphone_) return records;
    microphone_ = engine::Microphone::Open();
    if (!microphone_) return noDevice;
    std::random_device chance;
    // Two draws of 32 bits fill the 64. The number also names the file, so clients sharing the
    // folder must hardly ever draw the same one.
    requestId = requestId_ = uint64_t{chance()} << 32 | chance();
    samples_.clear();
    return 0;
}

// How loud it was: 0 to 100, or less when nothing has come.
float FolderVoiceMessages::Record(engine::Microphone& microphone) {
    // Samples after the first minute are dropped, but they still count for the volume.
    constexpr size_t most = size_t{engine::Microphone::rate} * 60;
    // Stays at -1 if nothing was read, which gives about -0.003 and makes Update skip the volume.
    // Widening to int lets -32768 become 32768, which gives 100.
    int loudest = -1;
    for (const int16_t sample : microphone.Read()) {
        loudest = std::max(loudest, std::abs(int{sample}));
        if (samples_.size() < most) samples_.push_back(sample);
    }
    return static_cast<float>(loudest) / 327.68f;
}

int FolderVoiceMessages::StopAudioSpeech() {
    // Taken out first, so the recording is over whichever way this returns. What has come since
    // the last Update is still read below.
    const auto microphone = std::exchange(microphone_, nullptr);
    if (!microphone) return recordsNothing;
    Record(*microphone);
    if (samples_.empty()) return nothingRecorded;
    const std::string name = std::to_string(requestId_) + ".wav";
    if (!engine::ReplaceFile(folder_ + "/" + name, MakeWav(samples_))) return recordingFailed;
    // Rounded up: 1.2 seconds are told as 2.
    const auto seconds =
        static_cast<int>(std::ceil(static_cast<float>(samples_.size()) / engine::Microphone::rate));
    results_.push_back([=, id = requestId_](VoiceMessageListener& listener) {
        listener.OnStopAudioSpeechStatus(0, id, name, seconds, "");
    });
    return 0;
}

int FolderVoiceMessages::CancelAudioMessage() {
    if (!microphone_) return recordsNothing;
    // Nothing is queued, so the listener hears no result. The samples stay until the next start
    // clears them.
    microphone_ = nullptr;
    return 0;
}

int FolderVoiceMessages::DownloadFileByUrl(const std::string& url, const std::string& savePath) {
    const auto path = engine::JoinInside(folder_, url);  // the address comes from other players
    const auto clip = path ? engine::ReadFile(*path) : std::nullopt;
    // A refused address, a missing file and a failed write all become noFile. The listener gets
    // that number, while the call itself returns 0.
    const int error = clip && engine::ReplaceFile(savePath, *clip) ? 0 : noFile;
    results_.push_back(
        [=](VoiceMessageListener& listener) { listener.OnDownloadByUrl(error, url, savePath); });
    return 0;
}

void FolderVoiceMessages::Update() {
    if (microphone_) {
        const float volume = Record(*microphone_);
        if (volume >= 0 && listener_) listener_->OnRecordVolume(volume);
    }
    if (!playedPath_.empty() && !engine::Voices::IsPlaying(playing_)) {
        results_.push_back([path = std::exchange(playedPath_, {})](VoiceMessageListener& listener) {
            listener.OnPlayCompletion(0, path);
        });
    }
    // The queue is swapped for an empty one first, so results added by a listener during the loop
    // wait for the next update and do not disturb the walk. Without a listener they are dropped.
    for (const auto& tell : std::exchange(results_, {})) {
        if (listener_) tell(*listener_);
    }
}
