#pragma once
// Bases of the components that belong to the command framework. Each property is what the facade has under
// that name, null when that is nothing.

#include "engine/scene/component.h"
#include "facade/facade.h"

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
    static GameLuaManager* LuaManager();
    static Velder::ResourceManager* ResManager();
    static Velder::NetworkManager* NetManager();
    static Velder::SoundManager* SoundManager();
    static Velder::TimerManager* TimerManager();
    static Velder::ThreadManager* ThreadManager();
    static Velder::ObjectPoolManager* ObjPoolManager();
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
