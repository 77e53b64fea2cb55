#pragma once
// What the facade does on the game's notices. With the ordinary start-up only "GameZoneSelected" and
// "RemoteResDone" are sent.

#include "facade/controller.h"

// Adds and registers the framework's managers.
class StartUpCommand : public ControllerCommand {
  public:
    void Execute(IMessage& message) override;
};

// The game's managers before them and the scripts' behind.
class VoskStartupCommand : public StartUpCommand {
  public:
    void Execute(IMessage& message) override;
};

class LocalResDoneCommand : public ControllerCommand {
  public:
    void Execute(IMessage& message) override;
};

class SDataDoneCommand : public ControllerCommand {
  public:
    void Execute(IMessage& message) override;
};

// Brings the resources to the version of the zone that the player chose.
class ZoneSelCommand : public ControllerCommand {
  public:
    void Execute(IMessage& message) override;
};

class RemoteResDoneCommand : public ControllerCommand {
  public:
    void Execute(IMessage& message) override;
};

// Hands a message of the game server, a pair of its id and its bytes, to the scripts.
class SocketCommand : public ControllerCommand {
  public:
    void Execute(IMessage& message) override;
};
