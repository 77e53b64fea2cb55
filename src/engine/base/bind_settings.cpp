/*
 * Opens two stores to scripts: Settings, of which they can only read booleans, and SavedSettings,
 * which they can read, write and delete by key. Each call is passed straight on, and nothing is
 * kept here.
 */
#include "engine/base/settings.h"
#include "engine/script/binder.h"

namespace engine {

void BindSettings(script::Binder& binder) {
    binder.Class<Settings>("Settings").StaticMethod("Bool", [](std::string_view name) {
        return Settings::Bool(name);
    });
}

// For scripts there is one store, the player's own.
void BindSavedSettings(script::Binder& binder) {
    using Saved = SavedSettings;
    using Key = std::string_view;
    // The lambdas fetch the store with Get() at each call, not while binding, so scripts need no
    // object of it. The value after each getter stands in for a fallback the script leaves out.
    binder.Class<Saved>("SavedSettings")
        .StaticMethod(
            "GetInt", [](Key key, int otherwise) { return Saved::Get().GetInt(key, otherwise); }, 0)
        .StaticMethod(
            "GetFloat", [](Key key, float otherwise) { return Saved::Get().GetFloat(key, otherwise); }, 0.0f)
        .StaticMethod(
            "GetString", [](Key key, Key otherwise) { return Saved::Get().GetString(key, otherwise); }, Key())
        .StaticMethod("SetInt", [](Key key, int value) { Saved::Get().SetInt(key, value); })
        .StaticMethod("SetFloat", [](Key key, float value) { Saved::Get().SetFloat(key, value); })
        .StaticMethod("SetString", [](Key key, Key value) { Saved::Get().SetString(key, value); })
        .StaticMethod("HasKey", [](Key key) { return Saved::Get().HasKey(key); })
        .StaticMethod("DeleteKey", [](Key key) { Saved::Get().DeleteKey(key); });
}

}  // namespace engine
