#pragma once
// One reference-counted record for each asset that is in use. Only the facade's own start-up adds it.

#include "core/singleton.h"

class AssetCenter : public VoskSingleton<AssetCenter> {
    TARN_TYPE(AssetCenter, VoskSingleton, "AssetCenter")
};
