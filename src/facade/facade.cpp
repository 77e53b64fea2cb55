/*
 * Passes commands and notices on to the Controller and keeps the managers by name. Both the table
 * of managers and the cached scene object are shared by all facades, as they belong to this unit
 * and not to an instance.
 */
#include "facade/facade.h"

#include "engine/scene/world.h"

namespace {

engine::Ref<engine::SceneObject> m_GameManager;
engine::HashMap<std::string, engine::Ref<engine::Object>> m_Managers;

}  // namespace

void Facade::RegisterCommand(std::string_view commandName, CommandType commandType) {
    Controller::Instance()->RegisterCommand(commandName, commandType);
}

void Facade::RemoveCommand(std::string_view commandName) {
    Controller::Instance()->RemoveCommand(commandName);
}

bool Facade::HasCommand(std::string_view commandName) const {
    return Controller::Instance()->HasCommand(commandName);
}

void Facade::RegisterMultiCommand(CommandType commandType, NoticeNames commandNames) {
    for (const std::string_view name : commandNames) RegisterCommand(name, commandType);
}

void Facade::RemoveMultiCommand(NoticeNames commandName) {
    for (const std::string_view name : commandName) RemoveCommand(name);
}

// The handlers run before this returns. The note lives on the stack, so they must not keep a
// pointer to it.
void Facade::SendMessageCommand(std::string_view message, std::any body) {
    Message note(message, std::move(body));
    Controller::Instance()->ExecuteCommand(note);
}

engine::SceneObject* Facade::AppGameManager() {
    // Looked up again whenever the cached reference is empty.
    if (!m_GameManager) m_GameManager = engine::World::Get().FindObject("GameManager");
    return m_GameManager.Get();
}

void Facade::AddManager(std::string_view typeName, engine::Object* obj) {
    // A name whose object is gone counts as free, and the assignment then overwrites the stale
    // entry.
    if (!FindManager(typeName)) m_Managers.insert_or_assign(std::string(typeName), obj);
}

engine::Object* Facade::FindManager(std::string_view typeName) {
    const auto found = m_Managers.find(typeName);
    return found == m_Managers.end() ? nullptr : found->second.Get();
}

void Facade::RemoveManager(std::string_view typeName) {
    const auto found = m_Managers.find(typeName);
    if (found == m_Managers.end()) return;
    auto* component = engine::As<engine::Component>(found->second.Get());
    // The entry goes before the component is destroyed, so a lookup made meanwhile finds nothing.
    // An object that isn't a component is merely forgotten.
    m_Managers.erase(found);
    if (component) component->Destroy();
}

AppFacade* AppFacade::Instance() {
    static AppFacade* facade = [] {
        auto* made = new GameFacade;
        // Runs while the static is still being initialised, so InitFramework must not call
        // Instance.
        made->InitFramework();
        return made;
    }();
    return facade;
}

void AppFacade::StartUp() {
    SendMessageCommand(NotiConst::START_UP);
    RemoveCommand(NotiConst::START_UP);
}
