#pragma once
// A motion: the places of named bones at a fixed rate, so that one look-up serves all of them. Rotations take
// 16 bits a number, and places and sizes that stay as they are stand there once. A clip is one block of
// bytes, read in place. It may call by name whoever listens on the animated object (ClipListener) at given
// times.

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/pose.h"
#include "engine/asset/asset_loader.h"

namespace engine {

class AnimationClip;
class Skeleton;

struct ClipEvent {
    float time = 0;  // seconds from the begin
    std::string function;
    std::string text;
    float number = 0;
    friend bool operator==(const ClipEvent&, const ClipEvent&) = default;
};

// A component beside the animator that takes the calls of clips.
class ClipListener {
  public:
    virtual ~ClipListener() = default;
    virtual void ClipCalled(const ClipEvent& event) = 0;
};

// A clip as it is made: a pose for each step of time.
struct ClipData {
    std::vector<std::string> bones;
    float rate = 30;  // steps a second
    bool loops = false;
    std::vector<Pose> steps;
    std::vector<ClipEvent> events;

    std::vector<uint8_t> Pack(std::string& error) const;  // empty, with the reason, when it is no clip
};

class AnimationClip : public Asset {
    TARN_TYPE(AnimationClip, Asset, "AnimationClip")
  public:
    // None, with a log line, when the data is no clip.
    static std::shared_ptr<AnimationClip> Create(const ClipData& data);
    static std::shared_ptr<Asset> Load(const PackedAsset& packed, AssetSource& others);

    std::string_view ShortName() const;       // its file's name without folder and extension
    float Length() const { return length_; }  // seconds, above 0
    bool Loops() const { return loops_; }
    const std::vector<std::string>& Bones() const { return bones_; }
    const std::vector<ClipEvent>& Events() const { return events_; }  // by time

    // The pose at a time of 0 to Length(). It has room for the clip's bones.
    void Sample(float seconds, Pose& pose) const;

    // The same motion with the bones in this skeleton's order; its own ones rest where the clip has none.
    // None, with one log line, when they have no bone in common.
    const AnimationClip* For(const std::shared_ptr<Skeleton>& skeleton) const;

  private:
    bool Read(std::span<const uint8_t> bytes, std::shared_ptr<const void> memory);
    std::shared_ptr<AnimationClip> Reordered(const Skeleton& skeleton) const;

    // Bones in groups of four. Of places and sizes, only the listed groups move.
    struct Moving {
        std::span<const uint32_t> groups;
        const Float4* steps = nullptr;  // three for each of the groups, step after step
    };
    struct Fitted {
        const Skeleton* key;
        std::weak_ptr<Skeleton> skeleton;
        std::shared_ptr<AnimationClip> clip;  // none: the clip itself fits
        bool isUseless;
    };

    std::shared_ptr<const void> memory_;
    float length_ = 1, rate_ = 30;
    bool loops_ = false;
    uint32_t stepCount_ = 0, groupCount_ = 0;
    const Float4* still_ = nullptr;   // for each group the place and the size
    const int16_t* turns_ = nullptr;  // for each step and group x, y, z, w of four bones
    Moving places_, sizes_;
    std::vector<std::string> bones_;
    std::vector<ClipEvent> events_;
    mutable std::vector<Fitted> fitted_;
};

}  // namespace engine
