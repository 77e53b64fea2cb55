#pragma once
// The way into the command framework: sends notices, and knows managers by name. The managers sit on the
// scene object "GameManager"; only a start by AppFacade::StartUp registers them, so with the ordinary
// start-up every manager asked for here is null.
//
//     AppFacade::Instance()->SendMessageCommand(NotiConst::UPDATE_MESSAGE, std::string("..."));

#include <typeinfo>

#include "engine/base/console.h"
#include "engine/scene/scene_object.h"
#include "facade/controller.h"

class Facade {
  public:
    virtual ~Facade() = default;

    virtual void InitFramework() {}
    virtual void RegisterCommand(std::string_view commandName, CommandType commandType);
    virtual void RemoveCommand(std::string_view commandName);
    virtual bool HasCommand(std::string_view commandName) const;
    void RegisterMultiCommand(CommandType commandType, NoticeNames commandNames);
    void RemoveMultiCommand(NoticeNames commandName);

    void SendMessageCommand(std::string_view message, std::any body = {});

    static engine::SceneObject* AppGameManager();
    void AddManager(std::string_view typeName, engine::Object* obj);  // unless the name is taken
    // The manager that has the name already. Otherwise adds a new one and returns null.
    template <class T>
    T* AddManager(std::string_view typeName) {
        if (T* present = GetManager<T>(typeName)) return present;
        if (engine::SceneObject* owner = AppGameManager()) {
            AddManager(typeName, owner->AddComponent<T>());
        } else {
            engine::LogError("The scene has no object GameManager to hold the {0}", typeName);
        }
        return nullptr;
    }
    // Null when there is none; throws std::bad_cast when it is of another class.
    template <class T>
    T* GetManager(std::string_view typeName) const {
        engine::Object* object = FindManager(typeName);
        T* manager = engine::As<T>(object);
        if (object && !manager) throw std::bad_cast();
        return manager;
    }
    void RemoveManager(std::string_view typeName);  // destroys it, too

  private:
    static engine::Object* FindManager(std::string_view typeName);
};

class AppFacade : public Facade {
  public:
    static AppFacade* Instance();
    void InitFramework() override;  // with the commands of start/commands.cpp
    void StartUp();                 // once; does nothing from then on
};

// The one that Instance gives.
class GameFacade final : public AppFacade {
  public:
    void InitFramework() override;
};
