#pragma once
// What the small map shows. Bare so far.

#include "core/singleton.h"

class RadarMapManager : public VoskSingleton<RadarMapManager> {
    TARN_TYPE(RadarMapManager, VoskSingleton, "RadarMapManager")
};
