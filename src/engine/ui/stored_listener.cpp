/*
 * Keeps a table of methods that content may call by name, and calls them for listeners stored with
 * an event. AddStoredCall fills the table; CallStored looks up each target's class and method in
 * it, so a method must be registered before its event is raised.
 */
#include "engine/ui/stored_listener.h"

#include <map>

#include "engine/base/console.h"

namespace engine {

namespace {

using Call = void (*)(Component& target, int number, bool flag);

// The keys are views, so the names given must outlive the table, which is never freed.
std::map<std::pair<std::string_view, std::string_view>, Call>& Calls() {
    static auto* calls =
        new std::map<std::pair<std::string_view, std::string_view>, Call>;  // by class and method
    return *calls;
}

Call FindCall(const TypeInfo& type, std::string_view method) {
    // Goes from the target's own class up through its bases, so the nearest registration wins.
    for (const TypeInfo* at = &type; at; at = at->base) {
        const auto found = Calls().find({at->name, method});
        if (found != Calls().end()) return found->second;
    }
    return nullptr;
}

}  // namespace

void detail::AddStoredCall(std::string_view typeName, std::string_view method, Call call) {
    Calls()[{typeName, method}] = call;
}

void StoredListener::Describe(TypeBuilder<StoredListener>& type) {
    type.Fields<&StoredListener::target, &StoredListener::method, &StoredListener::number>();
}

void CallStored(const std::vector<StoredListener>& listeners, int number, bool flag) {
    for (const StoredListener& listener : listeners) {
        Component* target = listener.target.Get();
        if (!target) continue;
        if (const Call call = FindCall(target->Type(), listener.method)) {
            // A listener with number 2 passes 2, whatever the event brings.
            const int given = listener.number == StoredListener::ofEvent ? number : listener.number;
            target->CallGuarded([&] { call(*target, given, flag); });
        } else {
            LogError("{0} has no method {1} that a template may call", target->DisplayText(),
                     listener.method);
        }
    }
}

}  // namespace engine
