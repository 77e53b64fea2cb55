#pragma once
// The smaller base of the configuration tables of AI, modifiers and spells: a component of their asset.

#include "engine/scene/component.h"

namespace MMO {

class BaseTable : public engine::Component {
    TARN_TYPE(BaseTable, engine::Component, "MMO.BaseTable")
  public:
    static void Describe(engine::TypeBuilder<BaseTable>& type) {
        type.Fields<&BaseTable::TableName, &BaseTable::ExcelPath>();
    }

    virtual void Init() {}
    virtual bool Check() { return true; }

    std::string TableName, ExcelPath;
};

}  // namespace MMO
