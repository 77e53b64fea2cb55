#pragma once
// Whether what a template puts on a skeleton fits it: skins need their bones there, clips at least one in common.
// Clothes and weapons that come together in the game only are left to the client's log.

#include <vector>

#include "pack/pack_record.h"

std::vector<ReferenceFault> FindBoneFaults(const std::vector<const PackedBundleRecord*>& bundles);
