/*
 * Lists the fields of the script export's configuration for the engine, one level at a time: the
 * component holds tables, and each table holds its own keys.
 */
#include "tools/build/lua_exporter_cfg.h"

void LuaDBKey::Describe(engine::TypeBuilder<LuaDBKey>& type) {
    type.Fields<&LuaDBKey::type, &LuaDBKey::name, &LuaDBKey::defaultValue, &LuaDBKey::isAsset>();
}

void LuaDBTable::Describe(engine::TypeBuilder<LuaDBTable>& type) {
    type.Fields<&LuaDBTable::excelPath, &LuaDBTable::tableName, &LuaDBTable::DBName, &LuaDBTable::keys>();
}

void LuaExporterCfg::Describe(engine::TypeBuilder<LuaExporterCfg>& type) {
    type.Fields<&LuaExporterCfg::outputPath, &LuaExporterCfg::dumpedAssetsInfo, &LuaExporterCfg::tables>();
}
