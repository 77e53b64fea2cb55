#include "launcher/crash_bugly_manager.h"

#include "engine/base/settings.h"
#include "launcher/platform/crash_reports.h"

engine::Routine Vosk::Manager::CrashBuglyManager::Init() {
    CrashReports& service = *CrashReports::service;
    service.SetDebugMode(true);
    service.Start(engine::Settings::Text("crashReportId"));
    service.HandleExceptions();
    service.Log("Crash reports are on");
    return ReadyModule::Init();
}
