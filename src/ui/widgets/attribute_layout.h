#pragma once
// A line for each attribute that a script gives.

#include "engine/script/handles.h"
#include "engine/ui/layout.h"

class AttributeLayout : public engine::Component {
    TARN_TYPE(AttributeLayout, engine::Component, "AttributeLayout")
  public:
    static void Describe(engine::TypeBuilder<AttributeLayout>& type);
    using Table = engine::script::Table;

    engine::Ref<engine::SceneObject> prefab;  // with an AttributeEle
    engine::Ref<engine::LineLayoutGroup> layout;

    // Lists of the same length: ids of texts, values, and the values that are tried on, which may be empty.
    void SetLayout(const Table& attrTypes, const Table& attrValues, const Table& attrTryValues);
};
