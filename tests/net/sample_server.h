#pragma once
// The sample game's server as a process of its own, on 127.0.0.1 and a port of its own.

#include <csignal>
#include <cstdio>
#include <string>
#include <sys/wait.h>
#include <unistd.h>

class SampleServer {
  public:
    SampleServer() { Start(0); }
    ~SampleServer() { Kill(); }

    int Port() const { return port_; }
    void Kill() {
        kill(process_, SIGKILL);
        waitpid(process_, nullptr, 0);
    }
    void Restart() { Start(port_); }

  private:
    void Start(int port) {
        int ends[2];
        if (pipe(ends) != 0) return;
        process_ = fork();
        if (process_ == 0) {
            dup2(ends[1], STDOUT_FILENO);
            dup2(ends[1], STDERR_FILENO);
            close(ends[0]);
            execl(TARN_SAMPLE_SERVER, TARN_SAMPLE_SERVER, TARN_SAMPLE_CONTENT "/../server/game.lua",
                  std::to_string(port).c_str(), nullptr);
            _exit(127);
        }
        close(ends[1]);
        std::FILE* output = fdopen(ends[0], "r");
        if (std::fscanf(output, "[Log] port %d", &port_) != 1) port_ = 0;
        std::fclose(output);
    }

    pid_t process_ = 0;
    int port_ = 0;
};
