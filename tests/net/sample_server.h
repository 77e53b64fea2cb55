#pragma once
// The sample game's server as a process of its own, on 127.0.0.1 and a port of its own.

#include <gtest/gtest.h>
#include <optional>

#include "../free_port.h"
#include "../paths.h"
#include "../process.h"

class SampleServer {
  public:
    explicit SampleServer(std::string program = SourcePath("sample/server/game.lua"))
        : program_(std::move(program)) {
        Start();
    }

    int Port() const { return port_.Number(); }
    // A line for the head of a client's script, after which the log-in and Session.Play lead here.
    std::string ScriptToJoin() const {
        return "Velder.AppConst.loginServerUrl = '127.0.0.1:" + std::to_string(Port()) + "'\n";
    }
    void Kill() { process_.reset(); }
    void Restart() {  // as its host does
        process_->End();
        Start();
    }
    void Start() {
        process_.emplace(std::vector<std::string>{BuiltPath("sample/server/sample_server"), program_,
                                                  std::to_string(Port()), testing::TempDir()},
                         testing::TempDir() + "server");
        EXPECT_TRUE(Eventually([&] { return process_->Log().find('\n') != std::string::npos; }));
        const std::string log = process_->Log();
        EXPECT_TRUE(log.starts_with("[Log] port " + std::to_string(Port()))) << log;
    }

    std::string Log() const { return process_->Log(); }

  private:
    std::string program_;
    std::optional<Process> process_;
    const FreePort port_;
};
