#pragma once
// What the machine under the client is able to do, as far as it tells.

#include <string>

namespace engine {

struct DeviceInfo {
    int memoryMegabytes = 0;
    int processors = 0;
    int processorMegahertz = 0;  // the fastest that it may run at; 0: not known
    std::string processor, model, name;

    static const DeviceInfo& Get();
};

}  // namespace engine
