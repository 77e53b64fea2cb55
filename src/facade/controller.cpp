/*
 * Keeps one command per notice name and a list of views with the names they listen to, and
 * delivers each notice from these. One mutex guards both tables, but it is held just for lookups
 * and changes, never while a command or view runs. That lets handlers send notices or change
 * registrations without a deadlock.
 */
#include "facade/controller.h"

#include <algorithm>

#include "engine/base/guard.h"
#include "engine/reflect/object.h"

// Never deleted, so it can still be used while other statics are destroyed at exit.
Controller* Controller::Instance() {
    static auto* controller = new Controller;
    return controller;
}

// A second registration of a name replaces the first.
void Controller::RegisterCommand(std::string_view commandName, CommandType commandType) {
    const std::lock_guard lock(m_syncRoot);
    m_commandMap.insert_or_assign(std::string(commandName), commandType);
}

void Controller::RemoveCommand(std::string_view commandName) {
    const std::lock_guard lock(m_syncRoot);
    if (const auto found = m_commandMap.find(commandName); found != m_commandMap.end())
        m_commandMap.erase(found);
}

bool Controller::HasCommand(std::string_view commandName) const {
    return FindCommand(commandName) != nullptr;
}

CommandType Controller::FindCommand(std::string_view name) const {
    const std::lock_guard lock(m_syncRoot);
    const auto found = m_commandMap.find(name);
    return found == m_commandMap.end() ? nullptr : found->second;
}

void Controller::RegisterViewCommand(IView* view, NoticeNames commandNames) {
    const std::lock_guard lock(m_syncRoot);
    // This sweep of views that are gone must come before Find, because erasing moves the elements
    // and would spoil the pointer.
    std::erase_if(m_viewCmdMap, [](const Listener& listener) { return !listener.view; });
    Listener* listener = Find(view);
    if (!listener) listener = &m_viewCmdMap.emplace_back(Listener{view, {}});
    for (const std::string_view name : commandNames) {
        if (std::ranges::find(listener->names, name) == listener->names.end())
            listener->names.emplace_back(name);
    }
}

void Controller::RemoveViewCommand(IView* view, NoticeNames commandNames) {
    const std::lock_guard lock(m_syncRoot);
    Listener* listener = Find(view);
    if (!listener) return;
    for (const std::string_view name : commandNames) std::erase(listener->names, name);
}

// The caller must hold m_syncRoot. The pointer is good only until m_viewCmdMap changes.
Controller::Listener* Controller::Find(const IView* view) {
    const auto found = std::ranges::find_if(m_viewCmdMap, [&](const Listener& l) { return l.view == view; });
    return found == m_viewCmdMap.end() ? nullptr : &*found;
}

// Returns copies, so views can come and go during delivery without disturbing the loop over them.
std::vector<engine::Ref<IView>> Controller::FindViews(std::string_view name) const {
    const std::lock_guard lock(m_syncRoot);
    std::vector<engine::Ref<IView>> views;
    for (const Listener& listener : m_viewCmdMap) {
        if (std::ranges::find(listener.names, name) != listener.names.end()) views.push_back(listener.view);
    }
    return views;
}

void Controller::ExecuteCommand(IMessage& note) {
    // A command takes the notice alone; views listening to the same name don't hear of it.
    if (const CommandType make = FindCommand(note.Name())) {
        make()->Execute(note);
        return;
    }
    for (const engine::Ref<IView>& view : FindViews(note.Name())) {
        // Tested again here, since a view called earlier may have destroyed this one.
        if (view) engine::CallGuarded(note.Name(), [&] { view->OnMessage(note); });
    }
}
