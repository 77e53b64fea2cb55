/*
 * Fills a list from three script tables read in step, from position 1: the old lines go, then the
 * template is copied once for each attribute type and the AttributeEle on the copy gets that
 * entry's text id, value and tried value.
 */
#include "ui/widgets/attribute_layout.h"

#include <algorithm>

#include "engine/base/text.h"
#include "engine/scene/template.h"
#include "engine/script/binder.h"
#include "ui/widgets/attribute_ele.h"

void AttributeLayout::Describe(engine::TypeBuilder<AttributeLayout>& type) {
    type.Fields<&AttributeLayout::prefab, &AttributeLayout::layout>();
}

void AttributeLayout::SetLayout(const Table& attrTypes, const Table& attrValues, const Table& attrTryValues) {
    if (!prefab || !layout) return;
    engine::SceneObject* list = layout->Owner();
    // A copy, since destroying lines may change the list's children during the loop. The template
    // may be one of them and has to stay.
    const std::vector<engine::SceneObject*> before(list->Children().begin(), list->Children().end());
    for (engine::SceneObject* line : before) {
        if (prefab != line) line->Destroy();
    }
    // Clamps before the cast, which is undefined for a double outside int32: "3000000000" becomes
    // 2147483647. What can't be parsed counts as 0.
    const auto number = [](const Table& numbers, int i) {
        const double value = engine::ParseNumber<double>(numbers.Get(i).Text()).value_or(0);
        return static_cast<int32_t>(std::clamp<double>(value, INT32_MIN, INT32_MAX));
    };
    for (int i = 1; i <= attrTypes.Length(); ++i) {
        engine::SceneObject* line = engine::Instantiate(*prefab, list);
        line->SetActive(true);  // the one it copies is hidden
        if (auto* content = line->GetComponent<AttributeEle>())
            content->SetContent(attrTypes.Get(i).Text(), number(attrValues, i), number(attrTryValues, i));
    }
    list->SetActive(false);
    list->SetActive(true);
}

void BindAttributeLayout(engine::script::Binder& binder) {
    binder.Class<AttributeLayout>().Methods<&AttributeLayout::SetLayout>().TakesNil();
}
