/*
 * Builds an order from an appearance row and lays one order over another. Both treat empty text as
 * nothing asked for, so a gap in one order never wipes out a value in the other.
 */
#include "appearance/looks/appearance_order.h"

#include "core/log.h"

// Delegating first means that a null row still leaves a complete order, with four empty skin
// slots.
AppearanceOrder::AppearanceOrder(const VoskStaticDataAppearanceEle* ele) : AppearanceOrder(std::string()) {
    if (!ele) {
        LogMgr::ErrorParam(LogMgr::General, "AppearanceOrder ele is null");
        return;
    }
    skeletonPath = ele->skeleton;
    skinPath.assign(ele->skins.begin(), ele->skins.end());
    for (const voskAttachmentSocketPair& pair : ele->attachments) {
        if (pair.socket.empty() || pair.attachment.empty()) continue;
        // emplace leaves an existing entry alone, so the first attachment named for a socket stays
        // and the later one is only reported.
        if (!attachmentWithSocket.emplace(pair.socket, pair.attachment).second) {
            LogMgr::WarningParam(LogMgr::Character, "appearance {0} names the socket {1} twice", ele->Id,
                                 pair.socket);
        }
    }
    ride = ele->ride;
    soundBankName = ele->bankName;
}

void AppearanceOrder::Merge(const AppearanceOrder& other, bool keep) {
    // With "a" here and "b" there, keep leaves "a" and otherwise "b" wins; an empty text there
    // leaves "a" in both cases.
    const auto take = [keep](std::string& mine, const std::string& theirs) {
        if (!theirs.empty() && (!keep || mine.empty())) mine = theirs;
    };
    take(skeletonPath, other.skeletonPath);
    // The table can give a row a different number of skins, so only slots that both orders have
    // are merged.
    for (size_t i = 0; i < std::min(skinPath.size(), other.skinPath.size()); ++i)
        take(skinPath[i], other.skinPath[i]);
    for (const auto& [socket, attachment] : other.attachmentWithSocket) {
        if (keep) {
            attachmentWithSocket.emplace(socket, attachment);
        } else {
            attachmentWithSocket[socket] = attachment;
        }
    }
    if (!other.ride.empty() && (!keep || ride.empty())) ride = other.ride;
    take(soundBankName, other.soundBankName);
}
