#pragma once
// What an object of the static data asset implements when it is no table but wants to be made ready with
// them: behaviour trees, raw databases, the word filter, the tuning record.

#include "data/static_data_table.h"

class StaticDataPart {
  public:
    virtual ~StaticDataPart() = default;
    virtual void InitWithTables() {}
    virtual void ReportAssetPath(AssetPaths& paths) const {}
};
