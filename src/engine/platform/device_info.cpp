/*
 * Gathers what SDL and the Linux files under /proc and /sys tell of the machine. Get reads it
 * once, at the first call, and later calls return the same copy.
 */
#include "engine/platform/device_info.h"

#include <SDL.h>
#include <fstream>

#include "engine/base/text.h"

namespace engine {

namespace {

// A file that can't be opened leaves the line empty.
std::string FirstLine(const char* path) {
    std::ifstream file(path);
    std::string line;
    std::getline(file, line);
    return line;
}

// "key : value" of the first processor.
std::string ProcessorValue(std::string_view key) {
    std::ifstream file("/proc/cpuinfo");
    for (std::string line; std::getline(file, line);) {
        const size_t colon = line.find(':');
        if (colon != std::string::npos && Trim(std::string_view(line).substr(0, colon)) == key) {
            return std::string(Trim(std::string_view(line).substr(colon + 1)));
        }
    }
    return {};
}

DeviceInfo Read() {
    DeviceInfo info;
    info.memoryMegabytes = SDL_GetSystemRAM();
    info.processors = SDL_GetCPUCount();
    // The kernel gives kilohertz, so 3600000 becomes 3600. Without a number there, "cpu MHz" is
    // tried, and 0 stands if that gives none either.
    const auto kilohertz =
        ParseNumber<int>(FirstLine("/sys/devices/system/cpu/cpu0/cpufreq/cpuinfo_max_freq"));
    info.processorMegahertz =
        kilohertz ? *kilohertz / 1000
                  : static_cast<int>(ParseNumber<float>(ProcessorValue("cpu MHz")).value_or(0));
    info.processor = ProcessorValue("model name");
    info.model = FirstLine("/sys/devices/virtual/dmi/id/product_name");
    info.name = FirstLine("/proc/sys/kernel/hostname");
    return info;
}

}  // namespace

const DeviceInfo& DeviceInfo::Get() {
    static const DeviceInfo info = Read();
    return info;
}

}  // namespace engine
