#pragma once

#include <cstdint>
#include <string>

#include "engine/reflect/type_info.h"

// What a build says of itself, in the file "version.txt".
struct VoskBuildInfo {
    std::string bundleMapFileHash;
    int32_t majorVersion = 0;
    int32_t minorVersion = 0;
    int32_t buildNumber = 0;
    int32_t revision = 0;
    std::string locAppName;
    bool devBuild = false;
    bool exportBuild = false;
    std::string configJsonSurfix;
    std::string addtionalDefineSymbols;
    bool trailBuild = false;
    bool miniBuild = false;
    std::string identifier;

    std::string BuildVersion() const;  // "1.2"
    std::string FullVersion() const;   // "1.2.3.4"
    std::string FullVersionPlusOne() const;

    static void Describe(engine::TypeBuilder<VoskBuildInfo>& type);
};
