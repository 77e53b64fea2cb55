#pragma once
// Whether what assets refer to is there and of the right kind, and which bundles need each other for it.

#include "pack/pack_record.h"

struct ReferenceFindings {
    std::vector<ReferenceFault> faults;
    // What each bundle needs, by its number. The program's own has none: no manifest knows it.
    std::vector<std::vector<int32_t>> dependencies;
};

ReferenceFindings CheckReferences(const std::vector<const PackedBundleRecord*>& bundles);
