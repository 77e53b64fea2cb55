/*
 * Gathers the mount levels that bring a skill on the first call and returns the kept list
 * afterwards; levels that tie keep table order.
 */
#include "data/tables/mount_level.h"

const std::vector<const VoskStaticDataMountLevelEle*>& VoskStaticDataMountLevel::GetMountSkillList() {
    if (!mountSkillList.empty()) return mountSkillList;
    for (const VoskStaticDataMountLevelEle& row : datalist) {
        if (row.skill != 0) mountSkillList.push_back(&row);
    }
    std::stable_sort(mountSkillList.begin(), mountSkillList.end(),
                     [](const auto* a, const auto* b) { return a->level < b->level; });
    return mountSkillList;
}
