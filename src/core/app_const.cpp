/*
 * Builds the folder paths of both layers afresh at each call from the engine's base paths, and
 * gives the web service hosts their starting values.
 */
#include "core/app_const.h"

#include "engine/application.h"

namespace TarnGame {

std::string AppConst::SoundBankDir() {
    return engine::Application::PackagePath() + "/../../../../Zadu/GeneratedSoundBanks/";
}

std::string AppConst::SoundTempDir() {
    return engine::Application::PackagePath() + "/TempBank/";
}

std::string AppConst::VoiceAudioCachePath() {
    return engine::Application::PersistentDataPath() + "/voice_audio_cache/";
}

}  // namespace TarnGame

namespace Velder {

// Kept without a scheme, since getDataCheckUrl and getCdkUrl put one in front.
std::string AppConst::webUrl = "127.0.0.1:6688";
std::string AppConst::dataCheckUrl = "127.0.0.1:6688";
std::string AppConst::cdkUrl = "127.0.0.1:6688";
std::string AppConst::loginServerUrl = "127.0.0.1:6688";

std::string AppConst::FrameworkRoot() {
    return engine::Application::PackagePath() + "/Velder";
}

}  // namespace Velder
