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
    type.Name("VoskBuildInfo").Field("bundleMapFileHash", &T::bundleMapFileHash);
    type.Field("majorVersion", &T::majorVersion).Field("minorVersion", &T::minorVersion);
    type.Field("buildNumber", &T::buildNumber).Field("revision", &T::revision);
    type.Field("locAppName", &T::locAppName).Field("devBuild", &T::devBuild);
    type.Field("exportBuild", &T::exportBuild).Field("configJsonSurfix", &T::configJsonSurfix);
    type.Field("addtionalDefineSymbols", &T::addtionalDefineSymbols).Field("trailBuild", &T::trailBuild);
    type.Field("miniBuild", &T::miniBuild).Field("identifier", &T::identifier);
}
