/*
 * Turns the node tree, skins and animations of a glTF model into the engine's skeleton, skin and
 * clip data. Find numbers the bones once, on first use, and the public methods call it before they
 * touch boneOf_ or bones_. Clip gathers the channels through FindMoved, then samples them at even
 * steps with PlacesAt and Track::At. Positions, turns and bind matrices are all mirrored along x,
 * so they have to stay consistent with each other. Broken structure throws ModelMistake, while
 * faults of a single animation come back in `error`.
 */
#include "pack/model_bones.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/type_ptr.hpp>

#include "engine/animation/skeleton.h"

namespace {

using engine::Format, engine::Quat, engine::Vec3, engine::Vec4;
using Json = nlohmann::ordered_json;

// Steps per second that Clip aims for; the real rate is fitted to the length.
constexpr float rate = 30;
// Bounds the poses of a clip: 600 s at 30 steps make 18000 steps.
constexpr float longest = 600;  // seconds
// Differs from -1, which marks a node that is no bone.
constexpr int wanted = -2;      // a bone that has no number yet

// The x axis points the other way here.
Vec3 Mirrored(const Vec3& place) {
    return {-place.x, place.y, place.z};
}
Quat Mirrored(const Quat& turn) {
    // Mirroring x keeps the turn around x and reverses those around y and z.
    return {turn.w, turn.x, -turn.y, -turn.z};
}

template <class T>
Json Numbers(const T& vector) {
    Json list = Json::array();
    for (int i = 0; i < vector.length(); ++i) list.push_back(vector[i]);
    return list;
}

std::string TextOf(const tinygltf::Value& value, const char* key) {
    return value.Has(key) && value.Get(key).IsString() ? value.Get(key).Get<std::string>() : std::string();
}
float NumberOf(const tinygltf::Value& value, const char* key) {
    return value.Has(key) ? static_cast<float>(value.Get(key).GetNumberAsDouble()) : 0;
}

void ReadExtras(const tinygltf::Value& extras, engine::ClipData& clip, std::string& error) {
    if (!extras.IsObject()) return;
    clip.loops = extras.Has("loop") && extras.Get("loop").IsBool() && extras.Get("loop").Get<bool>();
    // Without "events" this is a null value whose length is 0, so the loop doesn't run.
    const tinygltf::Value& events = extras.Get("events");
    for (size_t i = 0; i < events.ArrayLen(); ++i) {
        const tinygltf::Value& event = events.Get(static_cast<int>(i));
        const std::string function = TextOf(event, "function");
        // The event is still added, and the loop goes on. With several such events the last one is
        // named.
        if (function.empty()) error = Format("event {0} names no function", i);
        clip.events.push_back(
            {NumberOf(event, "time"), function, TextOf(event, "text"), NumberOf(event, "number")});
    }
}

}  // namespace

bool ModelBones::IsBone(int node) {
    Find();
    return node >= 0 && static_cast<size_t>(node) < boneOf_.size() &&
           boneOf_[static_cast<size_t>(node)] != -1;
}

void ModelBones::Find() {
    // Sets the flag and tests its old value in one step, so later calls return at once and the
    // numbers stay fixed.
    if (std::exchange(isReady_, true)) return;
    const size_t count = model_.nodes.size();
    boneOf_.assign(count, -1);
    std::vector<int> parents(count, -1);
    for (size_t node = 0; node < count; ++node) {
        for (const int child : model_.nodes[node].children) {
            if (child < 0 || static_cast<size_t>(child) >= count)
                throw ModelMistake{"a node has a lost child"};
            parents[static_cast<size_t>(child)] = static_cast<int>(node);
        }
    }
    for (const tinygltf::Skin& skin : model_.skins) {
        for (int joint : skin.joints) {
            // Climbs from the joint to its root and marks each node on the way. The count of steps
            // ends the climb if the parents form a ring.
            for (size_t steps = 0; joint != -1 && steps <= count; ++steps) {
                const int parent = Accessors::At(parents, joint);
                boneOf_[static_cast<size_t>(std::exchange(joint, parent))] = wanted;
            }
        }
    }
    // Without skins every node is marked, those with a mesh included.
    if (model_.skins.empty()) std::fill(boneOf_.begin(), boneOf_.end(), wanted);
    for (size_t node = 0; node < count; ++node) {
        // Starting at the roots is enough, since the marks reach up to them.
        if (parents[node] < 0 && boneOf_[node] == wanted) Add(static_cast<int>(node), -1, 0);
    }
}

void ModelBones::Add(int node, int parent, int depth) {
    if (depth > 100) throw ModelMistake{"its nodes are nested too deeply"};
    const tinygltf::Node& from = model_.nodes[static_cast<size_t>(node)];
    // The number is taken before the children are visited, so a parent precedes its children in
    // bones_.
    const auto bone = static_cast<int>(bones_.size());
    boneOf_[static_cast<size_t>(node)] = bone;
    bones_.push_back({node, parent, from.name.empty() ? Format("node {0}", node) : from.name, PlaceOf(from)});
    for (const int child : from.children) {
        const bool isJoint = boneOf_[static_cast<size_t>(child)] == wanted;
        // A child without a mesh is taken along even if no skin names it. An unmarked one with a
        // mesh is left out with all below it; no joint can be lost there, as a joint would have
        // marked it.
        if (isJoint || model_.nodes[static_cast<size_t>(child)].mesh < 0) Add(child, bone, depth + 1);
    }
}

ModelBones::Place ModelBones::PlaceOf(const tinygltf::Node& node) {
    Place place;
    if (node.matrix.size() == 16) {
        const glm::mat4 matrix = glm::make_mat4(node.matrix.data());
        place.position = Vec3(matrix[3]);
        glm::mat3 turn(matrix);
        for (int axis = 0; axis < 3; ++axis) {
            // The length of each column is the scale along that axis. Dividing by it leaves a pure
            // turn for quat_cast, and a column of length 0 stays as it is to avoid dividing by
            // zero.
            place.scale[axis] = glm::length(turn[axis]);
            if (place.scale[axis] > 0) turn[axis] /= place.scale[axis];
        }
        place.rotation = glm::quat_cast(turn);
    }
    const auto number = [](const std::vector<double>& list, size_t i) { return static_cast<float>(list[i]); };
    if (const auto& t = node.translation; t.size() == 3)
        place.position = {number(t, 0), number(t, 1), number(t, 2)};
    if (const auto& r = node.rotation; r.size() == 4) {
        // glTF stores x, y, z, w, but this constructor takes w first.
        place.rotation = Quat(number(r, 3), number(r, 0), number(r, 1), number(r, 2));
    }
    if (const auto& s = node.scale; s.size() == 3) place.scale = {number(s, 0), number(s, 1), number(s, 2)};
    // Mirrored only here, after either source of the values. The scale has no direction and stays.
    return {Mirrored(place.position), Mirrored(place.rotation), place.scale};
}

Json ModelBones::Skeleton() {
    Find();
    if (bones_.size() > engine::mostBones) {
        throw ModelMistake{Format("it has {0} bones, {1} are possible", bones_.size(), engine::mostBones)};
    }
    Json json = {{"class", "Skeleton"}};
    for (const Bone& bone : bones_) {
        json["bones"].push_back(bone.name);
        json["parents"].push_back(bone.parent);
        json["positions"].push_back(Numbers(bone.rest.position));
        const Quat& turn = bone.rest.rotation;
        // Written with w last, unlike the order of the constructor.
        json["rotations"].push_back({turn.x, turn.y, turn.z, turn.w});
        json["scales"].push_back(Numbers(bone.rest.scale));
    }
    return json;
}

Json ModelBones::Skin(const tinygltf::Skin& skin) {
    Find();
    // A skin may come without matrices. The list then stays empty and each joint gets identity
    // rows below.
    const std::vector<float> binds =
        skin.inverseBindMatrices < 0 ? std::vector<float>() : accessors_.Read(skin.inverseBindMatrices, 16);
    if (!binds.empty() && binds.size() < skin.joints.size() * 16) {
        throw ModelMistake{Format("skin {0} has too few matrices", skin.name)};
    }
    if (skin.joints.size() > engine::mostSkinBones) {
        throw ModelMistake{Format("skin {0} has {1} bones, {2} are possible", skin.name, skin.joints.size(),
                                  engine::mostSkinBones)};
    }
    Json json = {{"class", "Skin"}};
    for (size_t joint = 0; joint < skin.joints.size(); ++joint) {
        // Bones are named rather than numbered, in the order of the joints.
        json["bones"].push_back(bones_[static_cast<size_t>(Accessors::At(boneOf_, skin.joints[joint]))].name);
        // Three rows suffice, because the fourth of an affine matrix is 0, 0, 0, 1.
        for (int row = 0; row < 3; ++row) {
            Vec4 numbers(0);
            numbers[row] = 1;
            for (int column = 0; column < 4 && !binds.empty(); ++column) {
                const float value = binds[joint * 16 + static_cast<size_t>(column * 4 + row)];
                // The file holds the matrix column by column. Mirroring on both sides negates the
                // entries where exactly one of row and column is x: row 0, column 3 changes its
                // sign, row 0, column 0 doesn't.
                numbers[column] = (row == 0) != (column == 0) ? -value : value;
            }
            json["rows"].push_back(Numbers(numbers));
        }
    }
    return json;
}

Vec4 ModelBones::Track::At(float time) const {
    const auto after =
        static_cast<size_t>(std::upper_bound(times.begin(), times.end(), time) - times.begin());
    // Finds the keys around the time. With keys at 0, 1 and 2, time 1.5 gives `after` 2, so key 1
    // and next 2. Before the first key or behind the last, both are the same one. The times must
    // not be empty.
    const size_t key = after == 0 ? 0 : after - 1, next = std::min(after, times.size() - 1);
    const bool isCubic = way == Way::Cubic;
    const auto read = [&](size_t index, size_t part) {  // cubic keys stand between their tangents
        Vec4 value(0);
        // A cubic key holds three values: the incoming tangent, the value and the outgoing
        // tangent. Key 2 has its value at index 2 * 3 + 1 = 7.
        const float* from = &values[(isCubic ? index * 3 + part : index) * static_cast<size_t>(parts)];
        for (int i = 0; i < parts; ++i) value[i] = from[i];
        return value;
    };
    const Vec4 from = read(key, 1), to = read(next, 1);
    const float span = times[next] - times[key];
    // Keys at the same time would make the division below one by zero.
    if (key == next || !(span > 0) || time <= times[key] || way == Way::Step) return from;
    const float t = (time - times[key]) / span;
    if (isCubic) {
        const float t2 = t * t, t3 = t2 * t;
        // The Hermite curve through both values. Tangents are per second, hence the factor span.
        // Halfway the weights are 0.5, 0.125, 0.5 and -0.125.
        return from * (2 * t3 - 3 * t2 + 1) + read(key, 2) * span * (t3 - 2 * t2 + t) +
               to * (3 * t2 - 2 * t3) + read(next, 0) * span * (t3 - t2);
    }
    // A quaternion and its negative are the same turn. Flipping one when they point apart keeps to
    // the shorter way.
    const float side = parts == 4 && glm::dot(from, to) < 0 ? -1 : 1;
    if (parts < 4) return from + (to - from) * t;
    const Quat turn =
        glm::slerp(Quat(from.w, from.x, from.y, from.z), Quat(to.w, to.x, to.y, to.z) * side, t);
    return {turn.x, turn.y, turn.z, turn.w};
}

std::optional<ModelBones::Track> ModelBones::Read(const tinygltf::AnimationSampler& sampler,
                                                  const std::string& path) const {
    Track track;
    track.parts = path == "rotation" ? 4 : 3;
    if (sampler.interpolation == "STEP") track.way = Track::Way::Step;
    if (sampler.interpolation == "CUBICSPLINE") track.way = Track::Way::Cubic;
    track.times = accessors_.Read(sampler.input, 1);
    track.values = accessors_.Read(sampler.output, track.parts);
    const size_t each = static_cast<size_t>(track.parts) * (track.way == Track::Way::Cubic ? 3 : 1);
    // Track::At relies on this: at least one key, rising times and enough values for each key.
    // Equal times are allowed.
    const bool isSound = !track.times.empty() && track.values.size() >= track.times.size() * each &&
                         std::is_sorted(track.times.begin(), track.times.end()) &&
                         track.times.back() <= longest;
    return isSound ? std::optional(std::move(track)) : std::nullopt;
}

bool ModelBones::FindMoved(const tinygltf::Animation& animation, std::vector<Moved>& moved,
                           std::string& error) {
    for (const tinygltf::AnimationChannel& channel : animation.channels) {
        const std::string& path = channel.target_path;
        // Morph weights and channels without a target node move no bone, so they are passed over.
        if (path == "weights" || channel.target_node < 0) continue;
        if (!IsBone(channel.target_node)) {
            error = Format("it moves {0}, which is no bone",
                           Accessors::At(model_.nodes, channel.target_node).name);
            return false;
        }
        const auto bone = static_cast<size_t>(boneOf_[static_cast<size_t>(channel.target_node)]);
        std::optional<Track> track = Read(Accessors::At(animation.samplers, channel.sampler), path);
        if (!track) {
            error = Format("the {0} of {1} is faulty", path, bones_[bone].name);
            return false;
        }
        moved.push_back({bone, path[0], std::move(*track)});
    }
    return true;
}

std::vector<ModelBones::Place> ModelBones::PlacesAt(float time, const std::vector<Moved>& moved) const {
    std::vector<Place> places;
    for (const Bone& bone : bones_) places.push_back(bone.rest);
    for (const auto& [bone, what, track] : moved) {
        // Bones without a channel keep their rest place. If two channels move the same part of a
        // bone, the later one wins.
        const Vec4 value = track.At(time);
        if (what == 't') places[bone].position = Mirrored(Vec3(value));
        // Blended components, above all cubic ones, needn't have length 1, so the turn is
        // normalized first.
        if (what == 'r')
            places[bone].rotation = Mirrored(glm::normalize(Quat(value.w, value.x, value.y, value.z)));
        if (what == 's') places[bone].scale = Vec3(value);
    }
    return places;
}

engine::ClipData ModelBones::Clip(const tinygltf::Animation& animation, std::string& error) {
    Find();
    engine::ClipData clip;
    std::vector<Moved> moved;
    if (!FindMoved(animation, moved, error)) return clip;
    // Without a skeleton of its own, it has only to do with what it moves.
    std::vector<size_t> kept;
    for (size_t bone = 0; bone < bones_.size(); ++bone) {
        if (model_.skins.empty() && std::ranges::find(moved, bone, &Moved::bone) == moved.end()) continue;
        kept.push_back(bone);
        clip.bones.push_back(bones_[bone].name);
    }
    float length = 0;
    for (const Moved& bone : moved) length = std::max(length, bone.track.times.back());
    // At least one step, so that even a clip of length 0 gets two poses.
    const auto steps = static_cast<int>(std::max(std::round(length * rate), 1.f));
    // Fits the rate so that the last step falls on the last key: 1.01 s gives 30 steps at about
    // 29.7 per second.
    clip.rate = length > 0 ? static_cast<float>(steps) / length : rate;
    for (int step = 0; step <= steps; ++step) {
        const std::vector<Place> places = PlacesAt(static_cast<float>(step) / clip.rate, moved);
        engine::Pose& pose = clip.steps.emplace_back(kept.size());
        for (size_t i = 0; i < kept.size(); ++i) {
            const Place& place = places[kept[i]];
            pose.Set(i, place.position, place.rotation, place.scale);
        }
    }
    ReadExtras(animation.extras, clip, error);
    return clip;
}
