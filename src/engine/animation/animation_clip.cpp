/*
 * Packs poses into one block of bytes and plays them back from it. ClipData::Pack checks the data
 * and writes it; AnimationClip::Read checks such a block and points into it instead of copying the
 * numbers, so the order and sizes in the two must change together. Create runs both in turn, and
 * Load only reads. Sample then blends two neighbouring steps into a pose, and For hands out a
 * version of the clip whose bones follow a given skeleton, made once for each skeleton by sampling
 * and packing again.
 */
#include "engine/animation/animation_clip.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "engine/animation/skeleton.h"
#include "engine/asset/packed_objects.h"
#include "engine/base/bytes.h"
#include "engine/base/console.h"
#include "engine/base/path_text.h"

namespace engine {

namespace {

// The packed form: this; the still places and sizes; the numbers of the groups whose places move, and of
// those whose sizes do, each list filled up to 16 bytes; the moving places, the moving sizes, the rotations;
// then the names of the bones and the events.
struct Header {
    char signature[8];
    uint32_t boneCount, stepCount;
    float rate;
    uint32_t loops;
    uint32_t movingPlaces, movingSizes;
};
// A multiple of 16, so that the Float4 values after it stay aligned when Read uses them in place.
static_assert(sizeof(Header) == 32);
constexpr std::string_view signature = "TarnClp1";
constexpr size_t mostSteps = 1 << 16;
// The largest 16-bit number stands for 1, so rotation parts from -1 to 1 become -32767 to 32767.
// Sample divides by the same value.
constexpr float whole = 32767;

using Short4 = int16_t __attribute__((vector_size(8)));

// Rounds up to the next multiple of 16: 20 becomes 32, while 0 and 16 stay.
size_t Filled(size_t bytes) {
    return (bytes + 15) / 16 * 16;
}

// Compares three axes of four bones, with a small tolerance so that rounding noise doesn't make a
// group count as moving.
bool AreSame(const Float4* a, const Float4* b) {
    for (int i = 0; i < 3; ++i) {
        for (int bone = 0; bone < 4; ++bone) {
            if (std::fabs(a[i][bone] - b[i][bone]) > 1e-5f) return false;
        }
    }
    return true;
}

// Each step is compared with the first one, not with its neighbour, so a slow drift is noticed as
// soon as it adds up. One moving bone makes its whole group of four move. There must be at least
// one step.
std::vector<uint32_t> FindMoving(const std::vector<Pose>& steps, Float4 (BoneGroup::*part)[3]) {
    std::vector<uint32_t> moving;
    for (uint32_t g = 0; g < steps[0].Groups().size(); ++g) {
        const BoneGroup& first = steps[0].Groups()[g];
        const bool moves = std::any_of(steps.begin(), steps.end(), [&](const Pose& step) {
            return !AreSame(step.Groups()[g].*part, first.*part);
        });
        if (moves) moving.push_back(g);
    }
    return moving;
}

class ClipWriter : public PackWriter {
  public:
    void Groups(const std::vector<uint32_t>& groups) {
        Raw(groups.data(), groups.size() * sizeof(uint32_t));
        // Fills up the whole block, not just the list. This pads the list correctly because all
        // that was written before it is a multiple of 16 bytes long.
        bytes.resize(Filled(bytes.size()));
    }
    void Text(std::string_view text) {
        Count(text.size());
        Raw(text.data(), text.size());
    }
    // Neighbouring steps lie on the same side, so that a plain blend between them goes the short way.
    void Turns(const std::vector<Pose>& steps) {
        // The last written rotation of each bone slot, with its sign as written, so that a flip
        // carries on through the following steps.
        std::vector<Quat> last(steps[0].Groups().size() * 4, noRotation);
        for (const Pose& step : steps) {
            for (size_t g = 0; g < step.Groups().size(); ++g) {
                int16_t numbers[4][4];
                for (size_t i = 0; i < 4; ++i) {
                    Quat& before = last[g * 4 + i];
                    // Slots behind the last bone get no rotation: 5 bones fill two groups, and
                    // slots 5 to 7 are such filling.
                    const Quat turn = g * 4 + i < step.BoneCount() ? step.Rotation(g * 4 + i) : noRotation;
                    // A quaternion and its negative are the same turn, so the sign is free to
                    // choose. A negative dot product means that the two lie on opposite sides.
                    before = glm::dot(turn, before) < 0 ? -turn : turn;
                    const float parts[] = {before.x, before.y, before.z, before.w};
                    for (size_t part = 0; part < 4; ++part) {
                        // The four x come first, then the four y, z and w, which lets Sample
                        // convert four bones at a time. A part of 0.5 becomes 16383.5 and is
                        // rounded to 16384.
                        numbers[part][i] = static_cast<int16_t>(std::lround(parts[part] * whole));
                    }
                }
                Raw(numbers, sizeof numbers);
            }
        }
    }
};

bool AreFinite(const Float4* values, size_t count) {
    Float4 sum{};
    // Infinity times 0 and NaN times 0 are both NaN, and NaN stays in the sum whatever is added
    // later, so a single test at the end is enough.
    for (size_t i = 0; i < count; ++i) sum += values[i] * 0;  // what isn't finite leaves something
    return sum[0] == 0 && sum[1] == 0 && sum[2] == 0 && sum[3] == 0;
}

// Looks at the group as a plain row of Float4, so BoneGroup must hold nothing else.
bool IsFinite(const Pose& pose) {
    constexpr size_t numbers = sizeof(BoneGroup) / sizeof(Float4);
    return std::all_of(pose.Groups().begin(), pose.Groups().end(), [](const BoneGroup& group) {
        return AreFinite(reinterpret_cast<const Float4*>(&group), numbers);
    });
}

}  // namespace

// The error must come in empty, since any text in it counts as a failure. When several checks
// fail, the last reason stands.
std::vector<uint8_t> ClipData::Pack(std::string& error) const {
    if (bones.empty() || steps.empty()) error = "it moves nothing";
    if (bones.size() > mostBones)
        error = Format("it has {0} bones, {1} are possible", bones.size(), mostBones);
    if (steps.size() > mostSteps) error = "it is too long";
    // Written as a negation so that NaN is refused too.
    if (!(rate > 0) || !std::isfinite(rate)) error = "it has no rate";
    for (const Pose& step : steps) {
        if (step.BoneCount() != bones.size()) error = "a step has another count of bones";
        if (!IsFinite(step)) error = "a value isn't finite";
    }
    // Nothing below may run before this, as FindMoving and the still values read the first step.
    if (!error.empty()) return {};
    const std::vector<uint32_t> places = FindMoving(steps, &BoneGroup::place),
                                sizes = FindMoving(steps, &BoneGroup::size);
    Header header{.boneCount = static_cast<uint32_t>(bones.size()),
                  .stepCount = static_cast<uint32_t>(steps.size()),
                  .rate = rate,
                  .loops = loops,
                  .movingPlaces = static_cast<uint32_t>(places.size()),
                  .movingSizes = static_cast<uint32_t>(sizes.size())};
    signature.copy(header.signature, sizeof header.signature);
    ClipWriter writer;
    writer.Raw(&header, sizeof header);
    // Groups that move are written here as well. Sample first fills in all the still values and
    // then replaces those of the moving groups, so it can go by the group number without gaps.
    for (const BoneGroup& group : steps[0].Groups()) {
        writer.Raw(group.place, sizeof group.place);
        writer.Raw(group.size, sizeof group.size);
    }
    writer.Groups(places);
    writer.Groups(sizes);
    for (const Pose& step : steps) {
        for (uint32_t g : places) writer.Raw(step.Groups()[g].place, sizeof(Float4[3]));
    }
    for (const Pose& step : steps) {
        for (uint32_t g : sizes) writer.Raw(step.Groups()[g].size, sizeof(Float4[3]));
    }
    writer.Turns(steps);
    for (const std::string& bone : bones) writer.Text(bone);
    writer.Count(events.size());
    for (const ClipEvent& event : events) {
        writer.Raw(&event.time, sizeof event.time);
        writer.Raw(&event.number, sizeof event.number);
        writer.Text(event.function);
        writer.Text(event.text);
    }
    // A member isn't moved out by itself on return; without the move the whole block would be
    // copied.
    return std::move(writer.bytes);
}

std::shared_ptr<AnimationClip> AnimationClip::Create(const ClipData& data) {
    std::string error;
    // The bytes are shared because the clip keeps pointing into them: the same pointer goes to
    // Read as the memory to hold on to.
    const auto bytes = std::make_shared<std::vector<uint8_t>>(data.Pack(error));
    auto clip = std::make_shared<AnimationClip>();
    if (error.empty() && !clip->Read(*bytes, bytes)) error = "its length makes no sense";
    if (error.empty()) return clip;
    LogError("A clip can't be made: {0}", error);
    return nullptr;
}

std::shared_ptr<Asset> AnimationClip::Load(const PackedAsset& packed, AssetSource&) {
    auto clip = std::make_shared<AnimationClip>();
    if (clip->Read(packed.bytes, packed.memory)) return clip;
    LogError("{0} is a damaged clip", packed.path);
    return nullptr;
}

// Every count is checked before it is used as a size or an index. After a failure the clip may be
// half filled, so Create and Load throw it away.
bool AnimationClip::Read(std::span<const uint8_t> bytes, std::shared_ptr<const void> memory) {
    PackReader reader(bytes);
    const auto* header = reinterpret_cast<const Header*>(reader.Raw(sizeof(Header)));
    if (!header || std::string_view(header->signature, sizeof header->signature) != signature) return false;
    if (header->boneCount == 0 || header->boneCount > mostBones) return false;
    if (header->stepCount == 0 || header->stepCount > mostSteps) return false;
    if (!(header->rate > 0) || !std::isfinite(header->rate)) return false;
    // Rounded up: 5 bones need 2 groups.
    groupCount_ = (header->boneCount + 3) / 4;
    stepCount_ = header->stepCount;
    const auto readFloats = [&reader](size_t count) {
        const auto* values = reinterpret_cast<const Float4*>(reader.Raw(count * sizeof(Float4)));
        return values && AreFinite(values, count) ? values : nullptr;
    };
    // Sample uses these group numbers as indexes without looking at them again, so each must lie
    // below the group count.
    const auto readMoving = [&](uint32_t count, Moving& moving) {
        if (count > groupCount_) return false;
        const uint8_t* groups = reader.Raw(Filled(count * sizeof(uint32_t)));
        moving.groups = {reinterpret_cast<const uint32_t*>(groups), groups ? count : 0};
        return groups && std::all_of(moving.groups.begin(), moving.groups.end(),
                                     [&](uint32_t group) { return group < groupCount_; });
    };
    // Six Float4 for each group: x, y, z of the place, then of the size.
    still_ = readFloats(groupCount_ * 6);
    if (!still_ || !readMoving(header->movingPlaces, places_) || !readMoving(header->movingSizes, sizes_)) {
        return false;
    }
    places_.steps = readFloats(size_t{stepCount_} * places_.groups.size() * 3);
    sizes_.steps = readFloats(size_t{stepCount_} * sizes_.groups.size() * 3);
    // 32 bytes for each group and step: four parts of four bones at two bytes. The product is
    // widened first so that it can't overflow 32 bits.
    turns_ = reinterpret_cast<const int16_t*>(reader.Raw(size_t{stepCount_} * groupCount_ * 32));
    if (!places_.steps || !sizes_.steps || !turns_) return false;

    for (uint32_t i = 0; i < header->boneCount; ++i) bones_.emplace_back(reader.Text(reader.CountLeft()));
    const size_t events = reader.CountLeft();
    // The count comes from the data, so the loop also ends at the first failed read instead of
    // running through a senseless number of events.
    for (size_t i = 0; i < events && !reader.Failed(); ++i) {
        ClipEvent event;
        if (const uint8_t* numbers = reader.Raw(8)) {
            // Texts of any length lie before these numbers, so they may be unaligned and are
            // fetched one by one rather than used in place.
            event.time = GetLittle<float>(numbers);
            event.number = GetLittle<float>(numbers + 4);
        }
        event.function = reader.Text(reader.CountLeft());
        event.text = reader.Text(reader.CountLeft());
        if (!std::isfinite(event.time)) return false;
        events_.push_back(std::move(event));
    }
    if (reader.Failed()) return false;
    // Events at the same time keep the order they were written in.
    std::stable_sort(events_.begin(), events_.end(),
                     [](const ClipEvent& a, const ClipEvent& b) { return a.time < b.time; });
    loops_ = header->loops != 0;
    rate_ = header->rate;
    // The way from the first step to the last: 31 steps at 30 a second take 1 second. A single
    // step counts as two, so that the length stays above 0.
    length_ = static_cast<float>(std::max(stepCount_, 2u) - 1) / rate_;
    // Keeps the block alive, as the still values, steps, rotations and group lists all point into
    // it.
    memory_ = std::move(memory);
    return std::isfinite(length_) && length_ > 0;
}

std::string_view AnimationClip::ShortName() const {
    return StemOf(name);
}

// Times outside the clip are held at its ends, and NaN counts as 0; whoever plays a loop has to
// wrap the time first. With 31 steps at 30 a second, 0.55 seconds is step 16.5: half of step 16
// and half of step 17.
void AnimationClip::Sample(float seconds, Pose& pose) const {
    const float at = seconds > 0 ? std::min(seconds, length_) * rate_ : 0;
    const uint32_t last = stepCount_ - 1;
    const uint32_t step = std::min(static_cast<uint32_t>(at), last), next = std::min(step + 1, last);
    const float share = step == last ? 0 : at - static_cast<float>(step);
    // The shares already contain the division that turns the 16-bit numbers back into parts, which
    // saves a multiplication for each vector.
    const float fromShare = (1 - share) / whole, toShare = share / whole;

    const std::span<BoneGroup> groups = pose.Groups();
    const size_t stepSize = size_t{groupCount_} * 16;
    const auto* from = reinterpret_cast<const Short4*>(turns_ + step * stepSize);
    const auto* to = reinterpret_cast<const Short4*>(turns_ + next * stepSize);
    const Float4* still = still_;
    for (size_t g = 0; g < groupCount_; ++g, from += 4, to += 4, still += 6) {
        BoneGroup& group = groups[g];
        for (int i = 0; i < 3; ++i) {
            group.place[i] = still[i];
            group.size[i] = still[i + 3];
        }
        for (int i = 0; i < 4; ++i) {
            group.turn[i] = __builtin_convertvector(from[i], Float4) * fromShare +
                            __builtin_convertvector(to[i], Float4) * toShare;
        }
    }
    // Only listed groups are stored in these steps, so a and b run on through the list while g
    // says where the result belongs.
    const auto move = [&](const Moving& moving, Float4(BoneGroup::*part)[3]) {
        const Float4* a = moving.steps + step * moving.groups.size() * 3;
        const Float4* b = moving.steps + next * moving.groups.size() * 3;
        for (const uint32_t g : moving.groups) {
            for (int i = 0; i < 3; ++i, ++a, ++b) (groups[g].*part)[i] = *a + (*b - *a) * share;
        }
    };
    move(places_, &BoneGroup::place);
    move(sizes_, &BoneGroup::size);
}

// The result belongs to this clip: it is the clip itself or one kept in fitted_, where it stays
// until its skeleton is gone and For has to fit another one. A clip without a common bone is
// remembered too, so that the error is logged once.
const AnimationClip* AnimationClip::For(const std::shared_ptr<Skeleton>& skeleton) const {
    for (const Fitted& known : fitted_) {
        // A new skeleton may get the address of a deleted one, so the address counts only while
        // the weak pointer is alive.
        if (known.key != skeleton.get() || known.skeleton.expired()) continue;
        return known.isUseless ? nullptr : known.clip ? known.clip.get() : this;
    }
    std::erase_if(fitted_, [](const Fitted& known) { return known.skeleton.expired(); });
    Fitted fitted{skeleton.get(), skeleton, nullptr, false};
    if (skeleton->BoneNames() != bones_) {
        const auto common = static_cast<size_t>(
            std::ranges::count_if(bones_, [&](const auto& bone) { return skeleton->FindBone(bone) >= 0; }));
        fitted.isUseless = common == 0;
        if (fitted.isUseless) {
            LogError("{0} is for another skeleton than {1}: they have no bone in common", name,
                     skeleton->name);
        } else {
            // A skeleton without a name is scenery, of which a clip may move a little.
            const size_t most = std::max(bones_.size(), skeleton->BoneCount());
            // Warns below half: 11 common bones of 24 give 22 < 24, while 12 pass.
            if (!skeleton->name.empty() && 2 * common < most) {
                LogWarning(
                    "{0} seems to be for another skeleton than {1}: they have {2} of {3} bones in common",
                    name, skeleton->name, common, most);
            }
            fitted.clip = Reordered(*skeleton);
        }
    }
    fitted_.push_back(fitted);
    return fitted.isUseless ? nullptr : fitted.clip ? fitted.clip.get() : this;
}

std::shared_ptr<AnimationClip> AnimationClip::Reordered(const Skeleton& skeleton) const {
    std::vector<std::pair<size_t, size_t>> common;  // here and there
    for (size_t bone = 0; bone < bones_.size(); ++bone) {
        const int there = skeleton.FindBone(bones_[bone]);
        if (there >= 0) common.emplace_back(bone, there);
    }
    ClipData data{skeleton.BoneNames(), rate_, loops_, {}, events_};
    // Every step starts from the skeleton's rest pose, so bones that the clip doesn't know stay at
    // rest.
    data.steps.assign(stepCount_, skeleton.RestPose());
    Pose own(bones_.size());
    for (size_t step = 0; step < stepCount_; ++step) {
        // Rounding may put this time a hair beside the step; the blend with the neighbour then
        // still gives nearly its values.
        Sample(static_cast<float>(step) / rate_, own);
        for (const auto& [here, there] : common) {
            data.steps[step].Set(there, own.Position(here), own.Rotation(here), own.Scale(here));
        }
    }
    std::shared_ptr<AnimationClip> made = Create(data);
    if (made) made->name = name;
    return made;
}

}  // namespace engine
