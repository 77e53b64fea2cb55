#pragma once
// Records by one of their texts, which no two may share.

#include <span>
#include <string>
#include <string_view>

#include "core/log.h"
#include "engine/base/ordered_map.h"
#include "engine/reflect/member_name.h"

template <class T, std::string T::*key>
class NamedRecords {
  public:
    bool init(std::span<const T> records) {  // false at one that is there already; those before it stay
        mapping.Clear();
        for (const T& record : records) {
            if (mapping.Add(record.*key, record)) continue;
            LogMgr::ErrorParam(LogMgr::Editor, "{0} {1} duplicated:{2}", engine::TypeName<T>(),
                               engine::MemberName<key>(), record.*key);
            return false;
        }
        return true;
    }

    engine::OrderedMap<std::string, T> mapping;
};
