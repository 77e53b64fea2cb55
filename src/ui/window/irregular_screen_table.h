#pragma once
// The device models with a notch, and how many pixels it takes; part of the static data.

#include "engine/scene/component.h"

class IrregularScreenTable : public engine::Component {
    TARN_TYPE(IrregularScreenTable, engine::Component, "IrregularScreenTable")
  public:
    static void Describe(engine::TypeBuilder<IrregularScreenTable>& type);
    int defSize = 0;                  // of all others, and of those without a size
    std::vector<std::string> models;  // in capitals
    std::vector<int> sizes;           // of each model

    std::unordered_map<std::string, int> data;  // size by model, once Init has run
    void Init();
};
