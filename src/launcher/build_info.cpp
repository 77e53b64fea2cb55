#include "launcher/build_info.h"

#include "engine/base/format.h"

std::string VoskBuildInfo::BuildVersion() const {
    return engine::Format("{0}.{1}", majorVersion, minorVersion);
}

std::string VoskBuildInfo::FullVersion() const {
    return engine::Format("{0}.{1}.{2}.{3}", majorVersion, minorVersion, buildNumber, revision);
}

std::string VoskBuildInfo::FullVersionPlusOne() const {
    return engine::Format("{0}.{1}.{2}.{3}", majorVersion, minorVersion, buildNumber, int64_t{revision} + 1);
}

void VoskBuildInfo::Describe(engine::TypeBuilder<VoskBuildInfo>& type) {
    using T = VoskBuildInfo;
    type.Name("VoskBuildInfo")
        .Fields<&T::bundleMapFileHash, &T::majorVersion, &T::minorVersion, &T::buildNumber, &T::revision,
                &T::locAppName, &T::devBuild, &T::exportBuild, &T::configJsonSurfix,
                &T::addtionalDefineSymbols, &T::trailBuild, &T::miniBuild, &T::identifier>();
}
