/*
 * Passes what the game notes to the engine's log.
 */
#include "launcher/platform/crash_reports.h"

#include "engine/base/console.h"

CrashReports* CrashReports::service = new CrashReports;

// As an argument, `line` may contain braces.
void CrashReports::Log(std::string_view line) {
    engine::Log("{0}", line);
}
