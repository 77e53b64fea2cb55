/*
 * Tests attachment sockets by their three texts: a single missing one makes the whole entry count
 * as empty, while equal needs all three to match exactly.
 */
#include "data/tables/appearance.h"

bool VoskStaticDataAppearanceEle::CheckSoundBank(std::vector<std::string>&) const {
    return true;
}

void VoskStaticDataAppearanceEle::CheckAnimHelperAssets(std::string_view, AssetPaths&) const {}

bool voskAttachmentSkinSocket::empty() const {
    return socket.empty() || skeleton.empty() || skin.empty();
}

bool voskAttachmentSkinSocket::equal(std::string_view socketName, std::string_view skeletonPath,
                                     std::string_view skinPath) const {
    return socket == socketName && skeleton == skeletonPath && skin == skinPath;
}
