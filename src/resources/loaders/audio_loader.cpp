/*
 * Starts the load through BridgeLoader and casts what comes back, so an asset of another kind
 * reads as null.
 */
#include "resources/loaders/audio_loader.h"

namespace Corvel {

std::shared_ptr<AudioLoader> AudioLoader::Load(std::string_view url, Delegate callback) {
    return AutoNew<AudioLoader>(url, HandOn(std::move(callback)));
}

std::shared_ptr<engine::AudioClip> AudioLoader::ResultAudioClip() const {
    return std::dynamic_pointer_cast<engine::AudioClip>(ResultObject());
}

}  // namespace Corvel
