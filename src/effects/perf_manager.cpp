/*
 * Applies a quality level to the shaders, the window size and the engine's own settings, and
 * recommends a level from memory, core count and clock speed. SetQualityLevel drives the rest: it
 * sets the shader keywords and the resolution first, and touches the engine level and the lights
 * only when the level really changes. The sizes are worked out once in the constructor. The
 * recommendation is only returned and logged, so a caller has to pass it to SetQualityLevel for it
 * to take effect.
 */
#include "effects/perf_manager.h"

#include "effects/lighting/light_manager.h"
#include "engine/application.h"
#include "engine/base/console.h"
#include "engine/base/text.h"
#include "engine/gfx/device.h"
#include "engine/gfx/quality.h"
#include "engine/gfx/shader_globals.h"
#include "engine/platform/device_info.h"

namespace {

// 32 for "OpenGL ES 3.2 ..."; 0 without drawing.
int ShaderLevel() {
    // Reads just one digit on each side of the first dot, so a version such as 4.10 would come out
    // as 41. A dot at the very end is fine, since substr may start at the end of the text and then
    // gives an empty piece.
    const std::string_view device = engine::Device::Description();
    const size_t dot = device.find('.');
    if (dot == std::string_view::npos || dot == 0) return 0;
    const auto major = engine::ParseNumber<int>(device.substr(dot - 1, 1));
    const auto minor = engine::ParseNumber<int>(device.substr(dot + 1, 1));
    return major && minor ? *major * 10 + *minor : 0;
}

}  // namespace

PerfManager::PerfManager() {
    // The members' initializers have run by now, so originalResolution is ready. Each level gets
    // the same size, so going from one level to another doesn't resize; only the first call may,
    // when the original height lies outside 600 to 1080.
    _resolutions.fill(RestrictResolution(originalResolution));
    const engine::DeviceInfo& device = engine::DeviceInfo::Get();
    engine::Log("[Quality] system info: memory - {0}, cpu num - {1}, cpu freq - {2}, shader lv - {3}",
                device.memoryMegabytes, device.processors, device.processorMegahertz, ShaderLevel());
}

engine::Vec2 PerfManager::RestrictResolution(engine::Vec2 size) {
    // The width follows in proportion and is rounded up: 2560x1440 becomes 1920x1080. A height of
    // zero or less is returned as it came, which also keeps the division below from dividing by
    // zero.
    const float lines = std::clamp(size.y, 600.0f, 1080.0f);
    if (size.y <= 0 || lines == size.y) return size;
    return {std::ceil(size.x / size.y * lines), lines};
}

void PerfManager::SetShaderVersion(int level) {
    if (level < 0 || level > 3) return;
    // Both keywords are written each time, so the one from the previous level is switched off.
    // Level 0 clears both, and levels 2 and 3 look the same to the shaders.
    engine::ShaderGlobals::SetKeyword("MID_LEVEL_FEATURE", level == 1);
    engine::ShaderGlobals::SetKeyword("HIGH_END_FEATURE", level >= 2);
}

// A window that the player has made larger or smaller since keeps its size.
void PerfManager::SetResolutionScale(int level) {
    if (level < 0 || level >= static_cast<int>(_resolutions.size())) return;
    if (engine::Window::Size() != resolution_) return;
    const engine::Vec2 size = _resolutions[static_cast<size_t>(level)];
    // The exchange remembers the new size while comparing it with the old one, so the window is
    // resized only on a real change.
    if (size != std::exchange(resolution_, size))
        engine::Window::Resize(static_cast<int>(size.x), static_cast<int>(size.y));
    engine::Log("[Quality] resolution set to {0}x{1}", size.x, size.y);
}

int PerfManager::GetQualityLevel() const {
    return engine::Quality::Level();
}

void PerfManager::SetQualityLevel(int level) {
    if (level < 0 || level >= engine::Quality::Count()) return;
    // These two come before the comparison with the current level, so choosing the level that is
    // already active still brings keywords and window into line with it.
    SetShaderVersion(level);
    SetResolutionScale(level);
    if (level == engine::Quality::Level()) return;
    engine::Quality::SetLevel(level);
    engine::Application::qualityLevel = level;  // how many things load at once
    LightManager::Instance()->ResetPorLight();
}

int PerfManager::RecommendQuality(int memoryMegabytes, int processors, int megahertz, int* score) {
    // Leaves `score` unwritten, by which GetRecommendedQuality tells this case from the scored
    // ones.
    if (memoryMegabytes < 1024 || processors <= 2) return 0;
    const auto answer = [score](int level, int points) {
        if (score) *score = points;
        return level;
    };
    // With three or four cores the clock changes only the score, never the level: four cores at
    // 2500 MHz give level 0 with 50 points, while six at 2100 MHz reach level 1 with 70 further
    // down.
    if (processors <= 4) return answer(0, megahertz < 1801 ? 20 : megahertz <= 2000 ? 35 : 50);
    if (megahertz < 1801) return answer(0, 50);
    if (megahertz <= 2200) return answer(1, 70);
    return megahertz <= 2600 ? answer(2, 90) : answer(3, 100);
}

int PerfManager::GetRecommendedQuality() const {
    const engine::DeviceInfo& device = engine::DeviceInfo::Get();
    int score = 0;
    const int level =
        RecommendQuality(device.memoryMegabytes, device.processors, device.processorMegahertz, &score);
    // Every scored answer has at least 20 points, so zero means that memory or cores fell short,
    // and then nothing is logged.
    if (score == 0) return level;
    engine::Log("[Quality] Android device name {0}, device model {1}, score {2}, cpu is -> {3}, size -> {4}",
                device.name, device.model, score, device.processor, screenAdaptationSize());
    engine::Log("[Quality] recommend quality level: {0}", level);
    return level;
}
