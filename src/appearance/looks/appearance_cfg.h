#pragma once
// Which looks a body has by its shape, face, hair and class, beside the static data.

#include <string>
#include <vector>

#include "engine/reflect/type_info.h"
#include "engine/scene/component.h"

struct IndexedItemID {
    static void Describe(engine::TypeBuilder<IndexedItemID>& type);
    int index = 0;
    int itemId = 0;
};

struct IndexedAppearanceItem {
    static void Describe(engine::TypeBuilder<IndexedAppearanceItem>& type);
    int index = 0;
    std::string appearanceID;
};

class AppearanceCfg : public engine::Component {
    TARN_TYPE(AppearanceCfg, engine::Component, "AppearanceCfg")
  public:
    static void Describe(engine::TypeBuilder<AppearanceCfg>& type);
    static const AppearanceCfg& Get();  // of the static data; an empty one without it

    std::vector<IndexedAppearanceItem> shapeBasedAppearance;
    int jobBasicItemId = 0;  // worn by whoever has no clothes
    int jobFHDItemId = 0;    // the same for close views
    int jobNudeItemId = 0;
    std::vector<IndexedItemID> faceBasedAppearance;
    std::vector<IndexedItemID> hairBasedAppearance;
    std::vector<IndexedItemID> faceFHDAppearance;
    std::vector<IndexedItemID> hairFHDAppearance;
};
