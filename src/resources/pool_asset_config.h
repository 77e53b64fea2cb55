#pragma once

#include "engine/reflect/type_info.h"

// What happens to a template's instances when the scene changes.
TARN_ENUM(PoolAssetLevel, int32_t,
          Level_0_Release = 0,       // idle ones go; the template itself as soon as nobody uses it
          Level_1_Cull_Release = 1,  // both go with the scene
          Level_1_Cull = 2,          // idle instances go, the template stays
          Level_2_Never = 3          // nothing goes
)

// Pool settings of one template file, or of all in a folder
struct PoolAssetConfig {
    static void Describe(engine::TypeBuilder<PoolAssetConfig>& type);
    PoolAssetLevel level = PoolAssetLevel::Level_1_Cull_Release;
    int32_t preloadAmount = 0;
    bool cullDespawned = true;
    int32_t cullAbove = 5;
};
