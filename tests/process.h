#pragma once
// A program that runs beside the test and ends with it. What it prints can be read all the while.

#include <csignal>
#include <fcntl.h>
#include <string>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

#include "engine/base/file.h"

class Process {
  public:
    // The first argument is the program.
    Process(std::vector<std::string> arguments, std::string outputPath) : outputPath_(std::move(outputPath)) {
        std::vector<char*> raw;
        for (std::string& argument : arguments) raw.push_back(argument.data());
        raw.push_back(nullptr);
        const int output = open(outputPath_.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
        const int errors =
            open((outputPath_ + ".log").c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
        id_ = fork();
        if (id_ == 0) {
            dup2(output, STDOUT_FILENO);
            dup2(errors, STDERR_FILENO);
            execv(raw[0], raw.data());
            _exit(127);
        }
        close(output);
        close(errors);
    }
    Process(const Process&) = delete;
    ~Process() {
        if (id_ > 0) EndBy(SIGKILL);
    }

    void End() { EndBy(SIGTERM); }  // in its own time

    std::string Output() const { return engine::ReadFile(outputPath_).value_or(""); }
    std::string Log() const { return engine::ReadFile(outputPath_ + ".log").value_or(""); }  // its errors

  private:
    void EndBy(int signal) {
        kill(id_, signal);
        waitpid(id_, nullptr, 0);
        id_ = 0;
    }

    std::string outputPath_;
    pid_t id_;
};

// Whether a program that still runs for the test has crashed.
inline bool HasCrashed() {
    siginfo_t ended = {};
    waitid(P_ALL, 0, &ended, WEXITED | WNOHANG | WNOWAIT);
    return ended.si_pid && ended.si_status != 0;  // a signal, or the exit code of a sanitizer
}

// Looks at it again and again for so many minutes, which only what hangs takes.
template <class Condition>
bool Eventually(Condition condition, int minutes = 20) {
    for (int i = 0; i < minutes * 3000; ++i) {
        if (condition()) return true;
        if (HasCrashed()) return false;
        usleep(20000);
    }
    return false;
}
