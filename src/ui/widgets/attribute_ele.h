#pragma once

#include "engine/ui/text.h"

// A line in a list of attributes: the attribute's name, its value, and what the value would become.
class AttributeEle : public engine::Component {
    TARN_TYPE(AttributeEle, engine::Component, "AttributeEle")
  public:
    static void Describe(engine::TypeBuilder<AttributeEle>& type);

    engine::Ref<engine::Text> txtAttrType, txtAttrValue;
    // The type is the id of a text; a tried value of 0 means that nothing is tried.
    void SetContent(const std::string& attrType, int32_t attrValue, int32_t attrTryValue);
};
