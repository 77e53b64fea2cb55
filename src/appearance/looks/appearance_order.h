#pragma once
// What a character is to look like, as a value: its skeleton, skins, attachments, mount and sounds. Orders are
// laid over each other, one for each thing that it wears.

#include <map>
#include <string>
#include <vector>

#include "data/schema/characters.h"

struct AppearanceOrder {
    std::string skeletonPath;
    std::vector<std::string> skinPath;                        // by slot
    std::map<std::string, std::string> attachmentWithSocket;  // socket -> asset
    voskAttachmentSkinSocket ride;                            // the mount, and where on it the body sits
    std::string soundBankName;

    explicit AppearanceOrder(std::string skeleton) : skeletonPath(std::move(skeleton)), skinPath(4) {}
    explicit AppearanceOrder(const VoskStaticDataAppearanceEle* ele);

    // What the other one has replaces this one's, or only fills what is empty here.
    void Merge(const AppearanceOrder& other, bool keep);
};
