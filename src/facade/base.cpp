/*
 * Gives components a short way to the controller and to the facade's managers. Each getter asks
 * the facade by name at every call and keeps nothing, so a manager added or removed later is
 * noticed. A name held by an object of another class makes the getter throw std::bad_cast.
 */
#include "facade/base.h"

#include "audio/sound_manager.h"
#include "facade/framework_managers.h"
#include "facade/manager_names.h"
#include "facade/timer_manager.h"
#include "resources/resource_manager.h"
#include "script/game_lua_manager.h"

namespace Velder {

// An empty list stops here, as the controller would otherwise enter a listener without names.
void Base::RegisterMessage(IView* view, NoticeNames messages) {
    if (!messages.empty()) Controller::Instance()->RegisterViewCommand(view, messages);
}

void Base::RemoveMessage(IView* view, NoticeNames messages) {
    if (!messages.empty()) Controller::Instance()->RemoveViewCommand(view, messages);
}

GameLuaManager* Base::LuaManager() {
    return facade()->GetManager<GameLuaManager>(ManagerName::Lua);
}

Velder::ResourceManager* Base::ResManager() {
    return facade()->GetManager<Velder::ResourceManager>(ManagerName::Resource);
}

Velder::NetworkManager* Base::NetManager() {
    return facade()->GetManager<Velder::NetworkManager>(ManagerName::Network);
}

// The return type needs its namespace, since inside Base the plain name SoundManager means this
// method.
Velder::SoundManager* Base::SoundManager() {
    return facade()->GetManager<Velder::SoundManager>(ManagerName::Sound);
}

Velder::TimerManager* Base::TimerManager() {
    return facade()->GetManager<Velder::TimerManager>(ManagerName::Timer);
}

Velder::ThreadManager* Base::ThreadManager() {
    return facade()->GetManager<Velder::ThreadManager>(ManagerName::Thread);
}

Velder::ObjectPoolManager* Base::ObjPoolManager() {
    return facade()->GetManager<Velder::ObjectPoolManager>(ManagerName::ObjectPool);
}

}  // namespace Velder
