#pragma once
// Lists on their way from the client to the scripts.

#include "engine/reflect/type_info.h"
#include "engine/script/handles.h"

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
