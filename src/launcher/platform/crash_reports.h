#pragma once
// The service that collects crashes and unhandled errors of players' devices, as far as the game calls it. A phone's
// build puts its own in place of the desktop's, where whoever sits before it sees them himself: that one only notes in
// the log what the game tells it.

#include <string>
#include <string_view>

class CrashReports {
  public:
    static CrashReports* service;  // never null

    virtual ~CrashReports() = default;
    virtual void SetDebugMode(bool on) {}
    virtual void Start(const std::string& applicationId) {}
    virtual void HandleExceptions() {}
    virtual void Log(std::string_view line);
};
