/*
 * Lends out render textures and tells from their reference counts when they are back, so that
 * nobody has to return them.
 */
#include "engine/gfx/target_pool.h"

namespace engine {

namespace {

constexpr int framesKept = 60;

struct Pooled {
    TargetPool::Wish wish;
    std::shared_ptr<RenderTexture> target;
    int unusedFrames = 0;
};

std::vector<Pooled>& PooledTargets() {
    static auto* all = new std::vector<Pooled>;
    return *all;
}

// Its depth may be held alone.
bool IsFree(const RenderTexture& target, long uses) {
    // One use is the pool's own, and the depth's one use is the target's. Somebody who kept just
    // the depth still blocks the target.
    return uses == 1 && (!target.Depth() || target.Depth().use_count() == 1);
}

}  // namespace

std::shared_ptr<RenderTexture> TargetPool::Take(const Wish& wish) {
    for (Pooled& pooled : PooledTargets()) {
        if (!(pooled.wish == wish) || !IsFree(*pooled.target, pooled.target.use_count())) continue;
        pooled.unusedFrames = 0;
        return pooled.target;
    }
    const auto made = wish.hasColor
                          ? RenderTexture::Create(wish.width, wish.height, wish.hasDepth, wish.samples)
                          : RenderTexture::CreateDepthOnly(wish.width, wish.height);
    return PooledTargets().emplace_back(wish, made).target;
}

void TargetPool::FrameDone() {
    std::erase_if(PooledTargets(), [](Pooled& pooled) {
        const bool isFree = IsFree(*pooled.target, pooled.target.use_count());
        // Only free frames count, and Take starts the count anew: the 61st FrameDone that finds a
        // target free drops it.
        return isFree && ++pooled.unusedFrames > framesKept;
    });
}

}  // namespace engine
