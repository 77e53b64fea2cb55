/*
 * Walks a JSON tree, children before parents, and passes each number outside its class's range to
 * the callback, as well as a TraceTarget missile without a speed above zero. It doesn't stop at a
 * fault, so one call can report several.
 */
#include "pack/timeline_checks.h"

#include <nlohmann/json.hpp>

#include "engine/base/format.h"

namespace {

constexpr struct {
    std::string_view type, field;
    double least, most;
    bool mayBeLeast;
} limits[] = {
    {"STimelineTrack", "duration", 0, 600, true},
    {"SOnHitEvent", "speed", 0, 100, false},
    {"SSetPlaybackSpeedEvent", "speed", 0, 100, false},
    {"SOnFreezeEvent", "freezeTime", 0, 10, true},
};

}  // namespace

void CheckTimeline(const nlohmann::json& source, const std::function<void(const std::string&)>& fail) {
    if (!source.is_structured()) return;
    for (const auto& part : source) CheckTimeline(part, fail);
    const auto type = source.is_object() ? source.find("class") : source.end();
    if (type == source.end() || !type->is_string()) return;
    for (const auto& limit : limits) {
        const auto value = *type == limit.type ? source.find(limit.field) : source.end();
        // A field that is missing or not a number passes.
        if (value == source.end() || !value->is_number()) continue;
        const double number = *value;
        // Above the lower bound only the upper one counts; otherwise the number must equal a bound
        // that is allowed. So freezeTime 0 passes, an SOnHitEvent speed of 0 fails and 100 passes.
        if (number > limit.least ? number <= limit.most : limit.mayBeLeast && number == limit.least) continue;
        fail(engine::Format("{0}: {1}: {2} is out of range: it must be {3} {4} and no more than {5}",
                            limit.type, limit.field, number, limit.mayBeLeast ? "at least" : "above",
                            limit.least, limit.most));
    }
    const auto method = source.find("method");
    const bool isMissile = *type == "SEffectItem" && method != source.end() && *method == "TraceTarget";
    // Unlike in the table, a missing speed is a fault here: it counts as 0.
    if (isMissile && !(source.value("speed", 0.0) > 0)) fail("SEffectItem: speed: the missile has none");
}
