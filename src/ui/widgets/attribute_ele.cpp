/*
 * Writes an attribute's localized name and its value, if wanted with a changed value beside it,
 * into two text fields for the scripts.
 */
#include "ui/widgets/attribute_ele.h"

#include "data/language_manager.h"
#include "engine/base/format.h"
#include "engine/script/binder.h"
#include "start/game_helper.h"

void AttributeEle::Describe(engine::TypeBuilder<AttributeEle>& type) {
    type.Fields<&AttributeEle::txtAttrType, &AttributeEle::txtAttrValue>();
}

void AttributeEle::SetContent(const std::string& attrType, int32_t attrValue, int32_t attrTryValue) {
    const LanguageManager* texts = GameHelper::GetLanguageManager();
    const std::string name = texts->GetContentById(attrType);
    const std::string pattern = texts->GetClientContentByName("AttrTemplate");
    // Without the pattern both fields keep their old text, even when attrTryValue is 0.
    if (pattern.empty()) return;
    if (txtAttrType) txtAttrType->SetText(name);
    if (!txtAttrValue) return;
    std::string value = "+" + std::to_string(attrValue);
    // For 10 and 5 the pattern gets "+10" and "15"; for 10 and 0 the text is plain "+10". Adding
    // in 64 bits keeps large values from overflowing.
    if (attrTryValue != 0)
        value = engine::Format(pattern, value, std::to_string(int64_t(attrValue) + attrTryValue));
    txtAttrValue->SetText(value);
}

void BindAttributeEle(engine::script::Binder& binder) {
    binder.Class<AttributeEle>().Methods<&AttributeEle::SetContent>();
}
