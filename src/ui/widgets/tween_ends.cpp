/*
 * Wraps a script's function and table into an End that a tween can run later, and casts targets by
 * the name of their kind. The makers differ in what they pass and in whether a missing table
 * forbids the call; where it does, or without a function, the End is empty.
 */
#include "ui/widgets/tween_ends.h"

#include "engine/ui/image.h"
#include "engine/ui/text.h"

namespace tween_ends {

End CallMethod(const Table& table, const Function& func) {
    if (!table || !func) return nullptr;
    return [=] { func.Call(table); };
}

End CallMethodWith(const Table& table, const Function& func, engine::Transform& transform) {
    if (!table || !func) return nullptr;
    // Captured as a Ref, since the call comes long after the reference was passed.
    return [=, at = engine::Ref<engine::Transform>(&transform)] { func.Call(table, at); };
}

End CallBare(const Table& table, const Function& func) {
    return table ? CallAlone(func) : nullptr;
}

End CallAlone(const Function& func) {
    if (!func) return nullptr;
    return [=] { func.Call(); };
}

End CallFunction(const Table& table, const Function& func) {
    if (!func) return nullptr;
    return [=] { func.Call(table); };
}

engine::Object* TakenAs(engine::Object* target, std::string_view kind) {
    if (kind == "Transform") return engine::As<engine::Transform>(target);
    if (kind == "Image") return engine::As<engine::Image>(target);
    if (kind == "Text") return engine::As<engine::Text>(target);
    return nullptr;
}

}  // namespace tween_ends
