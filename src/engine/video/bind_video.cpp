/*
 * Lets scripts start a VideoPlayer, ask whether it is playing and listen to its onEvent.
 */
#include "engine/script/binder.h"
#include "engine/video/video_player.h"

namespace engine {

void BindVideo(script::Binder& binder) {
    binder.Class<VideoPlayer>()
        .Methods<&VideoPlayer::Play>()
        .Properties<&VideoPlayer::IsPlaying>()
        .Fields<&VideoPlayer::onEvent>();
}

}  // namespace engine
