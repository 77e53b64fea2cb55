#pragma once
// Groups that stand beside a table's rows: found by their id, and collected from the rows when content is
// packed.

#include <stdexcept>
#include <unordered_map>
#include <vector>

#include "core/log.h"
#include "engine/reflect/pool_types.h"

template <class Group>
class GroupIndex {
  public:
    // Throws when an id repeats.
    void Build(const std::vector<Group>& groups, int32_t Group::*id) {
        Clear(groups.size());
        for (const Group& group : groups) {
            if (Add(group.*id, group)) continue;
            throw std::invalid_argument("A group id stands twice: " + std::to_string(group.*id));
        }
    }
    // Keeps the first group of a repeated id, with a log line.
    void BuildKeepingFirst(const std::vector<Group>& groups, int32_t Group::*id, std::string_view table) {
        Clear(groups.size());
        for (const Group& group : groups) {
            if (!Add(group.*id, group)) LogMgr::LogErrorFormat("{0} has two groups {1}", table, group.*id);
        }
    }

    bool IsBuilt() const { return built_; }
    const Group* Find(int32_t id) const {
        auto found = groups_.find(id);
        return found == groups_.end() ? nullptr : found->second;
    }

  private:
    void Clear(size_t size) {
        groups_.clear();
        groups_.reserve(size);
        built_ = true;
    }
    bool Add(int32_t id, const Group& group) { return groups_.emplace(id, &group).second; }

    std::unordered_map<int32_t, const Group*> groups_;
    bool built_ = false;
};

// Hands each row to the group of its key; a row without a key belongs to none. Missing groups are made in the
// order of their first row; those that were authored keep their place and their other fields.
template <class Group, class Row, class KeyOf, class Add>
void CollectGroups(std::vector<Group>& groups, int32_t Group::*id, const engine::PoolList<Row>& rows,
                   KeyOf keyOf, Add add) {
    std::unordered_map<int32_t, size_t> places;
    for (size_t i = 0; i < groups.size(); ++i) places.emplace(groups[i].*id, i);
    for (const Row& row : rows) {
        const std::optional<int32_t> key = keyOf(row);
        if (!key) continue;
        auto [place, isNew] = places.emplace(*key, groups.size());
        if (isNew) groups.emplace_back().*id = *key;
        add(groups[place->second], row);
    }
}

template <class Row>
void AddOnce(std::vector<const Row*>& rows, const Row& row) {
    if (std::find(rows.begin(), rows.end(), &row) == rows.end()) rows.push_back(&row);
}
