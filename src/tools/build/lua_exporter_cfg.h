#pragma once
// Which spreadsheets are written out as tables for the scripts, and how.

#include "tools/build/bundle_builder.h"

TARN_ENUM(LuaDBKeyType, int32_t, String, Number, Bool, Table)

struct LuaDBKey {
    static void Describe(engine::TypeBuilder<LuaDBKey>& type);
    LuaDBKeyType type = LuaDBKeyType::String;
    std::string name, defaultValue;
    bool isAsset = false;  // the text names an asset, which the bundles must then hold
};

struct LuaDBTable {
    static void Describe(engine::TypeBuilder<LuaDBTable>& type);
    std::string excelPath, tableName, DBName;
    std::vector<LuaDBKey> keys;
};

class LuaExporterCfg : public engine::Component {
    TARN_TYPE(LuaExporterCfg, engine::Component, "LuaExporterCfg")
  public:
    static void Describe(engine::TypeBuilder<LuaExporterCfg>& type);
    std::string outputPath;
    engine::Ref<VoskAssetbundleBuilder> dumpedAssetsInfo;
    std::vector<LuaDBTable> tables;
};
