#include "effects/perf_manager.h"

#include "effects/lighting/light_manager.h"
#include "engine/base/console.h"
#include "engine/base/text.h"
#include "engine/gfx/quality.h"
#include "engine/gfx/shader_globals.h"
#include "engine/platform/device_info.h"
#include "ui/window/irregular_screen_table.h"
#include "world/game.h"

PerfManager::PerfManager() {
    const engine::DeviceInfo& device = engine::DeviceInfo::Get();
    engine::Log("[Quality] system info: memory - {0}, cpu num - {1}, cpu freq - {2}", device.memoryMegabytes,
                device.processors, device.processorMegahertz);
}

engine::Vec2 PerfManager::RestrictResolution(engine::Vec2 size) {
    const float lines = std::clamp(size.y, 600.0f, 1080.0f);
    if (size.y <= 0 || lines == size.y) return size;
    return {std::ceil(size.x / size.y * lines), lines};
}

void PerfManager::SetShaderVersion(int level) {
    if (level < 0 || level > 3) return;
    engine::ShaderGlobals::SetKeyword("MID_LEVEL_FEATURE", level == 1);
    engine::ShaderGlobals::SetKeyword("HIGH_END_FEATURE", level >= 2);
}

bool PerfManager::screenAdaptationConfig() const {
    if (hasNotch_) return *hasNotch_;
    const VoskStaticDataCenter* data = game::Data();
    auto* table = data ? engine::As<IrregularScreenTable>(data->irregularScreenTable.Get()) : nullptr;
    if (!table) return false;
    table->Init();
    const auto found = table->data.find(engine::ToUpper(engine::DeviceInfo::Get().model));
    hasNotch_ = found != table->data.end();
    notchSize_ = *hasNotch_ ? found->second : table->defSize;
    return *hasNotch_;
}

int PerfManager::GetQualityLevel() const {
    return engine::Quality::Level();
}

void PerfManager::SetQualityLevel(int level) {
    if (level < 0 || level >= engine::Quality::Count()) return;
    SetShaderVersion(level);
    if (level == engine::Quality::Level()) return;
    engine::Quality::SetLevel(level);
    if (LightManager* lights = LightManager::Instance()) lights->ResetPorLight();
}

int PerfManager::RecommendQuality(int memoryMegabytes, int processors, int megahertz, int* score) {
    if (memoryMegabytes < 1024 || processors <= 2) return 0;
    const auto answer = [score](int level, int points) {
        if (score) *score = points;
        return level;
    };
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
    if (score == 0) return level;
    engine::Log("[Quality] Android device name {0}, device model {1}, score {2}, cpu is -> {3}, size -> {4}",
                device.name, device.model, score, device.processor, screenAdaptationSize());
    engine::Log("[Quality] recommend quality level: {0}", level);
    return level;
}
