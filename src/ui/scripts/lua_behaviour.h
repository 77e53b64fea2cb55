#pragma once
// A component written as a script: its table's "Awake", "Start", "Update", "LateUpdate" and "OnDestroy" are called like
// those of any other component.

#include "engine/scene/component.h"
#include "engine/script/handles.h"

namespace Thessel {

class LuaBehaviour : public engine::Component {
    TARN_TYPE(LuaBehaviour, engine::Component, "Thessel.LuaBehaviour")
  public:
    static void Describe(engine::TypeBuilder<LuaBehaviour>& type);
    using Arguments = engine::script::Arguments;

    // The object's behaviour with that script, made when there is none.
    static LuaBehaviour* Create(engine::SceneObject& object, const std::string& path);
    std::string LuaPath;
    void Reload();
    // Nothing when the table has no such entry. Throws without a table, and for an entry that is no function.
    Arguments CallLuaFunction(std::string_view name, const Arguments& args = {});

    virtual void Init() { Reload(); }
    void Created() override;
    void Started() override { CallLuaFunction("Start"); }
    // Without a table "Start" has said so, once.
    void Update() override {
        if (_cacheTable) CallLuaFunction("Update");
    }
    void LateUpdate() override {
        if (_cacheTable) CallLuaFunction("LateUpdate");
    }
    void Destroyed() override;

  private:
    engine::script::Table _cacheTable;
    bool isAwake = false;
};

}  // namespace Thessel
