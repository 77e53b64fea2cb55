#pragma once
// Fixed texts of windows.

#include <optional>

#include "engine/ui/dropdown.h"

// Fills the labels, dropdowns and menus of a window from the client's text table, by the names of their objects.
// Entries of lists are separated by commas.
class TextBrush : public engine::Component {
    TARN_TYPE(TextBrush, engine::Component, "TextBrush")
  public:
    static void Describe(engine::TypeBuilder<TextBrush>& type);
    TARN_CLASS_ENUM(LanguageType, int32_t, cn, twCn)

    LanguageType myLT = LanguageType::cn;

    void BrushText(const std::vector<engine::Text*>& labels) const;
    void BrushDropDowns() const;
    void BrushMenuText() const;

    void Started() override;

  private:
    std::optional<std::string> TextFor(const engine::Component& control) const;
    std::vector<std::string> EntriesFor(const engine::Component& control) const;
    bool HasLanguage() const { return myLT == LanguageType::cn || myLT == LanguageType::twCn; }
};

// Line breaks for a text in whose source they stand as a backslash and an n.
class ForceLineFeed : public engine::Component {
    TARN_TYPE(ForceLineFeed, engine::Component, "ForceLineFeed")
  public:
    static void Describe(engine::TypeBuilder<ForceLineFeed>& type);
    engine::Ref<engine::Text> text;
    void Started() override;
};
