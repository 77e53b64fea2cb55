#pragma once
// Assets by handle, for the scripts. Only the facade's own start-up adds it. Bare so far.

#include "facade/base.h"

class AssetCenterWrapper : public Velder::View {
    TARN_TYPE(AssetCenterWrapper, View, "AssetCenterWrapper")
};
