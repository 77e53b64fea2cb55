#pragma once
// Groups the rows of any table by a second key, which the rows tell through HasKey2.

#include <unordered_map>

#include "core/log.h"
#include "data/static_data_table.h"

template <class T, class TK, class TK2>
struct voskLookupGroup {
    static_assert(std::is_base_of_v<voskStaticIDData<TK>, T> && std::is_base_of_v<HasKey2<TK2>, T>);

    TK2 groupId{};
    std::vector<const T*> groupedElements;
};

template <class T, class TK, class TK2>
class voskAddtionalLookupGroup {
  public:
    using Group = voskLookupGroup<T, TK, TK2>;

    // Regroups these rows. The groups stand in the order of their first row.
    bool ReciveList(const std::vector<const T*>& rows) {
        groups.clear();
        std::unordered_map<TK2, size_t> places;
        for (const T* row : rows) {
            const TK2 key = row->GetKey2();
            auto [place, isNew] = places.emplace(key, groups.size());
            if (isNew) groups.push_back({key, {}});
            groups[place->second].groupedElements.push_back(row);
        }
        lookupTable.clear();
        for (const auto& [key, place] : places) lookupTable.emplace(key, &groups[place]);
        return true;
    }

    // Indexes `groups` as it stands. False when a key repeats; the first of its groups is found then.
    bool Init() {
        lookupTable.clear();
        bool unique = true;
        for (const Group& group : groups) {
            if (lookupTable.emplace(group.groupId, &group).second) continue;
            LogMgr::ErrorParam(LogMgr::General, "lookup table key conflicted: {0}", group.groupId);
            unique = false;
        }
        return unique;
    }

    std::vector<Group> groups;
    std::unordered_map<TK2, const Group*> lookupTable;
};
