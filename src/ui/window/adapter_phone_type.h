#pragma once
// The device models whose screens need windows of another layout; part of the static data.

#include "engine/scene/component.h"

class AdapterPhoneType : public engine::Component {
    TARN_TYPE(AdapterPhoneType, engine::Component, "AdapterPhoneType")
  public:
    static void Describe(engine::TypeBuilder<AdapterPhoneType>& type);
    std::vector<std::string> phoneTypeList;
    bool CheckIsInAdapterList(std::string_view model) const;
};
