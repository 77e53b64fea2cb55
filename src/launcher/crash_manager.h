#pragma once
// What older scripts told the crash reports. Nothing of it is needed any more: the service finds out for itself.

#include "facade/base.h"

class CrashManager : public Velder::View {
    TARN_TYPE(CrashManager, Velder::View, "CrashManager")
  public:
    void Init() {}
    void SetVersion(std::string_view version) {}
    void SetDumpSaveDir(std::string_view dir) {}
    void SetDebugMode(int) {}
    void ReportException(std::string_view exception, std::string_view message) {}
    void ReportException(std::string_view name, std::string_view reason, std::string_view stackMsg) {}
    void SetLogFileName(std::string_view name) {}
    void SetLogPath(std::string_view path) {}
    void SetLogOn(int) {}
};
