#pragma once
// Brings each notice to the command of its name, or to the views that listen to it when there is no command.
// Commands and views may send further notices while they run. Main thread only, except that commands may be
// registered on any.

#include <memory>
#include <mutex>
#include <span>
#include <string>
#include <vector>

#include "engine/base/ordered_map.h"
#include "engine/base/ref.h"
#include "facade/message.h"

class ICommand {
  public:
    virtual ~ICommand() = default;
    virtual void Execute(IMessage& message) = 0;
};

class IView {
  public:
    virtual ~IView() = default;
    virtual void OnMessage(IMessage& message) = 0;
};

// Makes a command for one notice.
using CommandType = std::shared_ptr<ICommand> (*)();
template <class T>
std::shared_ptr<ICommand> MakeCommand() {
    return std::make_shared<T>();
}

using NoticeNames = std::span<const std::string_view>;

class IController {
  public:
    virtual ~IController() = default;
    virtual void RegisterCommand(std::string_view commandName, CommandType commandType) = 0;
    virtual void RegisterViewCommand(IView* view, NoticeNames commandNames) = 0;
    virtual void ExecuteCommand(IMessage& note) = 0;
    virtual void RemoveCommand(std::string_view commandName) = 0;
    virtual void RemoveViewCommand(IView* view, NoticeNames commandNames) = 0;
    virtual bool HasCommand(std::string_view commandName) const = 0;
};

class Controller final : public IController {
  public:
    static Controller* Instance();

    void RegisterCommand(std::string_view commandName, CommandType commandType) override;
    void RegisterViewCommand(IView* view, NoticeNames commandNames) override;  // a component
    void ExecuteCommand(IMessage& note) override;
    void RemoveCommand(std::string_view commandName) override;
    void RemoveViewCommand(IView* view, NoticeNames commandNames) override;
    bool HasCommand(std::string_view commandName) const override;

  private:
    struct Listener {
        engine::Ref<IView> view;
        std::vector<std::string> names;
    };
    Listener* Find(const IView* view);
    CommandType FindCommand(std::string_view name) const;
    std::vector<engine::Ref<IView>> FindViews(std::string_view name) const;

    mutable std::mutex m_syncRoot;
    engine::HashMap<std::string, CommandType> m_commandMap;
    std::vector<Listener> m_viewCmdMap;  // in the order in which the views came
};

// Base of the game's commands.
class ControllerCommand : public ICommand {
  public:
    void Execute(IMessage&) override {}
};
