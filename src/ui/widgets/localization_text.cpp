#include "ui/widgets/localization_text.h"

#include "data/language_manager.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/text.h"

void LocalizationText::Describe(engine::TypeBuilder<LocalizationText>& type) {
    type.Fields<&LocalizationText::key>();
}

void LocalizationText::Started() {
    auto* text = GetComponent<engine::Text>();
    const LanguageManager* languages = LanguageManager::Instance();
    if (text && languages) text->SetText(languages->GetContentById(key));
}
