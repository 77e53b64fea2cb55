#pragma once
// Bases of the components that belong to the command framework. Each property is what the facade has under
// that name, null when that is nothing.

#include "core/facade/facade.h"
#include "engine/scene/component.h"

class GameLuaManager;

namespace Velder {

class NetworkManager;
class ObjectPoolManager;
class ResourceManager;
class SoundManager;
class ThreadManager;
class TimerManager;

class Base : public engine::Component {
    TARN_TYPE(Base, engine::Component, "Base")
  public:
    static void RegisterMessage(IView* view, NoticeNames messages);
    static void RemoveMessage(IView* view, NoticeNames messages);

    static AppFacade* facade() { return AppFacade::Instance(); }
    GameLuaManager* LuaManager() const;
    Velder::ResourceManager* ResManager() const;
    Velder::NetworkManager* NetManager() const;
    Velder::SoundManager* SoundManager() const;
    Velder::TimerManager* TimerManager() const;
    Velder::ThreadManager* ThreadManager() const;
    Velder::ObjectPoolManager* ObjPoolManager() const;
};

class View : public Base, public IView {
    TARN_TYPE(View, Base, "View")
  public:
    void OnMessage(IMessage&) override {}
};

class Manager : public Base {
    TARN_TYPE(Manager, Base, "Manager")
};

}  // namespace Velder
