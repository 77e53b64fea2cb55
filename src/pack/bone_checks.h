#pragma once
// Whether what a template puts on a skeleton fits it: skins need their bones there, clips at least one in common.
// Clothes and weapons that come together in the game only are left to the client's log.

#include <string>
#include <vector>

#include "pack/pack_record.h"

struct BoneFault {
    const PackedReference* reference;
    std::string cause;
};

std::vector<BoneFault> FindBoneFaults(const std::vector<const PackedBundleRecord*>& bundles);
