#pragma once
// How much of the screen the notch of each device model takes; part of the static data. Models are written in upper case.

#include <map>

#include "engine/scene/component.h"

class IrregularScreenTable : public engine::Component {
    TARN_TYPE(IrregularScreenTable, engine::Component, "IrregularScreenTable")
  public:
    static void Describe(engine::TypeBuilder<IrregularScreenTable>& type);
    int32_t defSize = 0;  // of models that aren't listed
    std::map<std::string, int32_t> data;
    std::vector<std::string> models;
    std::vector<int32_t> sizes;  // in the order of the models
    void Init();                 // fills `data`; the first of equal models counts
};

struct Notch {
    bool isKnown = false;  // the device's model is listed
    int32_t size = 0;      // in pixels
};
const Notch& DeviceNotch();  // unknown until the static data has loaded
