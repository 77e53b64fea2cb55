/*
 * Looks up `key` when the component starts, so a later change of key or language doesn't reach the
 * text from here.
 */
#include "ui/widgets/localization_text.h"

#include "data/language_manager.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/text.h"

void LocalizationText::Describe(engine::TypeBuilder<LocalizationText>& type) {
    type.Fields<&LocalizationText::key>();
}

void LocalizationText::Started() {
    if (auto* text = GetComponent<engine::Text>())
        text->SetText(LanguageManager::Instance()->GetContentById(key));
}
