/*
 * Collects the clothes of an NPC when they are first asked for and keeps them in npcFashions; also
 * reports the assets of a fashion row.
 */
#include "data/tables/fashion.h"

#include "data/group_index.h"

const std::vector<const VoskStaticDataFashionEle*>* VoskStaticDataFashion::GetRelationNpcAllFashion(
    int npcId) {
    if (!npcFashions.contains(npcId)) InitNpcFashion(npcId);
    // InitNpcFashion creates an entry only when a row matches, so a missing entry means no clothes
    // and gives null.
    auto found = npcFashions.find(npcId);
    return found == npcFashions.end() ? nullptr : &found->second;
}

void VoskStaticDataFashion::InitNpcFashion(int npcId) {
    // An id of 0 would otherwise match the rows whose relationNpcId is 0.
    if (npcId == 0) return;
    for (const VoskStaticDataFashionEle& row : datalist) {
        if (row.relationNpcId == npcId && row.type == "ftNpcClothes") AddOnce(npcFashions[npcId], row);
    }
}

void VoskStaticDataFashionEle::ReportAllAssetsPath(AssetPaths& paths) const {
    ReportAssetFields(engine::TypeOf<VoskStaticDataFashionEle>(), this, paths);
    // Of the other kinds, the appearance is an id.
    if (type == "ftHeadFrame" || type == "ftChatBubble") paths.emplace(appearance);
}
