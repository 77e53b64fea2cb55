/*
 * Gives the two centres' answers about bundles, each noted in the log under the Resource section,
 * and passes the platform's two data paths on from engine::Application without keeping them.
 */
#include "core/vosk_platform_cfg_center.h"

#include "core/log.h"
#include "engine/application.h"

bool VoskPlatformCfgCenterBase::ShouldFromBundle() {
    LogMgr::LogParam(LogMgr::Resource, "The platform has no bundles of its own");
    return false;
}

bool VoskPlatformCfgCenter::ShouldFromBundle() {
    LogMgr::LogParam(LogMgr::Resource, "The platform's configuration comes from bundles");
    return true;
}

std::string VoskPlatformCfgCenter::PersistDataPath() {
    return engine::Application::PersistentDataPath();
}

std::string VoskPlatformCfgCenter::StreamingDataPath() {
    return engine::Application::ContentPath();
}
