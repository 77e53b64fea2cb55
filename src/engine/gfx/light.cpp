/*
 * Enabled lights keep themselves in one global list, and a LightSet turns that list into compact
 * records for one camera. Collect has to run first: it refills the records, picks the main light
 * and takes a new collection number. Choose then packs the strongest lights for a layer and a
 * place into a 64-bit key, and Apply unpacks the key and hands those records to a shader. A key
 * holds indices into the records, so it is good only until the next Collect.
 */
#include "engine/gfx/light.h"

#include <cmath>

#include "engine/gfx/camera.h"
#include "engine/gfx/render_settings.h"
#include "engine/gfx/shader.h"
#include "engine/scene/transform.h"

namespace engine {

namespace {

constexpr size_t mostSources = 255;  // of which a byte can name one

std::vector<Light*>& LiveLights() {
    // Allocated once and never destroyed, so a light that is disabled during shutdown still finds
    // the list.
    static auto* live = new std::vector<Light*>;
    return *live;
}

}  // namespace

void Light::Describe(TypeBuilder<Light>& type) {
    type.Fields<&Light::kind, &Light::color, &Light::intensity, &Light::range, &Light::spotAngle,
                &Light::cullingMask, &Light::castsShadows>();
}

const std::vector<Light*>& Light::All() {
    return LiveLights();
}

void Light::Enabled() {
    LiveLights().push_back(this);
}

void Light::Disabled() {
    std::erase(LiveLights(), this);
}

void LightSet::Collect(const Camera& camera) {
    static uint64_t collections = 0;
    // The counter is shared by all sets, so keys of two cameras or two frames differ even when
    // they name the same indices.
    collection_ = ++collections;
    sources_.clear();
    mainLight_ = nullptr;
    const Light* wished = camera.stage ? camera.stage->mainLight.Get() : nullptr;
    isSameEverywhere_ = true;
    for (const Light* light : Light::All()) {
        if (sources_.size() == mostSources || light->intensity <= 0 ||
            !(light->cullingMask & camera.cullingMask))
            continue;
        const Transform* transform = light->GetTransform();
        const Vec3 forward = transform->Forward();
        const Color& color = light->color;
        Source source{.place = Vec4(-forward, 0),
                      .color = Vec4(Vec3(color.r, color.g, color.b) * light->intensity, 0),
                      .cone = Vec4(0, 0, 0, -2),
                      .mask = light->cullingMask,
                      .range = std::max(light->range, 0.001f)};
        const bool isSun = light->kind == Light::Kind::Directional && light->castsShadows;
        // The wished light wins whenever it turns up and can't be displaced; otherwise a strictly
        // brighter one takes over, so the first of equals stays.
        if (isSun && (!mainLight_ || light == wished ||
                      (mainLight_ != wished && light->intensity > mainLight_->intensity))) {
            mainLight_ = light;
            // The index this light gets from the push_back below, so nothing in between may skip
            // it.
            mainSource_ = sources_.size();
        }
        if (light->kind != Light::Kind::Directional) {
            isSameEverywhere_ = false;
            source.place = Vec4(transform->Position(), 1);
            source.color.a = 1 / (source.range * source.range);
        }
        if (light->kind == Light::Kind::Spot) {
            // Half the angle, in radians: 30 degrees from edge to edge give the cosine of 15
            // degrees, about 0.966.
            source.cone = Vec4(forward, std::cos(std::clamp(light->spotAngle, 1.0f, 179.0f) * pi / 360));
        }
        sources_.push_back(source);
    }
    if (!isSameEverywhere_) return;
    // Directional lights are equally strong everywhere, so empty bounds will do and one key per
    // layer serves all places.
    for (int layer = 0; layer < 32; ++layer) chosen_[static_cast<size_t>(layer)] = ChooseAmongAll(layer, {});
}

float LightSet::StrengthAt(const Source& source, const Bounds& place) const {
    const float strength = std::max({source.color.r, source.color.g, source.color.b});
    if (source.place.w == 0) return strength;
    // Distance counts from the nearest point of the box: at 4 with a range of 10, 0.6 of the
    // strength is left. The cone of a spot plays no part.
    const Vec3 nearest = glm::clamp(Vec3(source.place), place.Low(), place.High());
    const float share = 1 - Distance(nearest, Vec3(source.place)) / source.range;
    return strength * std::max(share, 0.0f);
}

uint64_t LightSet::Choose(int layer, const Bounds& place) const {
    return isSameEverywhere_ ? chosen_[static_cast<size_t>(layer)] : ChooseAmongAll(layer, place);
}

uint64_t LightSet::ChooseAmongAll(int layer, const Bounds& place) const {
    struct {
        float strength;
        uint8_t source;
    } chosen[mostLights + 1];
    size_t found = 0;
    for (size_t i = 0; i < sources_.size(); ++i) {
        if (!(sources_[i].mask >> layer & 1)) continue;
        const float strength = StrengthAt(sources_[i], place);
        if (strength <= 0) continue;
        size_t at = found;  // strongest first; the last place is for what drops out
        for (; at > 0 && chosen[at - 1].strength < strength; --at) chosen[at] = chosen[at - 1];
        chosen[at] = {strength, static_cast<uint8_t>(i)};
        found = std::min(found + 1, mostLights);
    }
    uint64_t key = collection_ << 32;
    // Sources 2 and 0, in this order, give the low bytes 3 and 1, so 0x0103. The added 1 leaves a
    // zero byte to mean that no more follow.
    for (size_t i = 0; i < found; ++i) key |= static_cast<uint64_t>(chosen[i].source + 1) << (i * 8);
    return key;
}

void LightSet::Apply(const ShaderProgram& program, uint64_t chosen) const {
    static const PropertyId count = "u_lightCount", places = "u_lightPlaces", colors = "u_lightColors",
                            cones = "u_lightCones", mainLight = "u_mainLight";
    // The collection number in the upper half makes this fail after each Collect, so changed
    // records are sent again.
    if (program.lights == chosen) return;
    program.lights = chosen;
    Vec4 values[3][mostLights];
    size_t found = 0;
    // Stays -1 when the main light isn't among the chosen ones.
    float mainIndex = -1;
    for (; found < mostLights && (chosen >> (found * 8) & 0xff) != 0; ++found) {
        const size_t index = (chosen >> (found * 8) & 0xff) - 1;
        const Source& source = sources_[index];
        if (mainLight_ && index == mainSource_) mainIndex = static_cast<float>(found);
        values[0][found] = source.place;
        values[1][found] = source.color;
        values[2][found] = source.cone;
    }
    program.Set(count, static_cast<float>(found));
    program.Set(mainLight, mainIndex);
    program.Set(places, std::span(values[0], found));
    program.Set(colors, std::span(values[1], found));
    program.Set(cones, std::span(values[2], found));
}

}  // namespace engine
