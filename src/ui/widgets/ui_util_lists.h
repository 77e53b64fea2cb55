#pragma once
// Lists on their way between the scripts and the client.

#include <string>

#include "engine/reflect/type_info.h"
#include "engine/script/handles.h"

namespace engine {
class SceneObject;
}

struct UIUtilDropDown {
    // What func(parameter, 1) lists becomes the options of the object's drop-down. The function is let go of.
    static void AddOptionsFunc(engine::SceneObject* object, engine::script::Function func,
                               const engine::script::Value& parameter);
};

struct UIUtilListDataSource {
    // Gives a script what the provider has: func(table, list, count).
    template <class Provider>
    static void GetListData(const Provider& provider, const engine::script::Table& table,
                            const engine::script::Function& func) {
        const auto& list = provider.ProvideData();
        func.Call(table, list, static_cast<int32_t>(list.size()));
    }
    static void GetListDataType(const engine::TypeInfo*) {}  // kept for the scripts
};
