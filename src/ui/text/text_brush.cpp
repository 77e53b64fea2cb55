/*
 * Puts texts from the client's table on the labels, dropdowns and menus of a window when it
 * starts. TextFor finds the row by the name of the control's object and picks the language column;
 * EntriesFor cuts that text at commas for the two kinds of lists. A control without a row keeps
 * what it has. ForceLineFeed shares only the conversion of written line breaks.
 */
#include "ui/text/text_brush.h"

#include "core/log.h"
#include "data/game_data.h"
#include "data/schema/texts.h"
#include "engine/base/text.h"
#include "ui/widgets/menus.h"

namespace {

std::string WithLineFeeds(std::string text) {
    // The search goes on behind the new line feed, which is one character where two stood: with a
    // match at 1, the next look starts at 2.
    for (size_t at = 0; (at = text.find("\\n", at)) != std::string::npos; ++at) text.replace(at, 2, "\n");
    return text;
}

}  // namespace

void TextBrush::Describe(engine::TypeBuilder<TextBrush>& type) {
    type.Fields<&TextBrush::myLT>();
}

void TextBrush::Started() {
    BrushText(Owner()->GetComponentsInChildren<engine::Text>(true));
    BrushDropDowns();
    BrushMenuText();
}

// None for a control that isn't named after a row.
std::optional<std::string> TextBrush::TextFor(const engine::Component& control) const {
    const VoskStaticDataCenter* center = game::Data();
    const bool hasTable = center && center->locationClientTable;
    const auto* row = hasTable ? center->locationClientTable->findItemWithId(control.Owner()->name) : nullptr;
    if (!row) return {};
    // Any value but cn reads the twcn column, so callers check HasLanguage before they use the
    // text.
    return std::string((myLT == LanguageType::cn ? row->cn : row->twcn).Str());
}

void TextBrush::BrushText(const std::vector<engine::Text*>& labels) const {
    for (engine::Text* label : labels) {
        const std::optional<std::string> text = TextFor(*label);
        if (!text) continue;
        if (HasLanguage()) {
            label->SetText(WithLineFeeds(*text));
        } else {
            LogMgr::Log("You haven't set the 'LanguageType' value");
        }
    }
}

std::vector<std::string> TextBrush::EntriesFor(const engine::Component& control) const {
    const std::optional<std::string> text = HasLanguage() ? TextFor(control) : std::nullopt;
    if (!text) return {};
    // The parts are views into the local text, so they are copied into strings before it goes.
    const std::vector<std::string_view> parts = engine::Split(*text, ',');
    return {parts.begin(), parts.end()};
}

void TextBrush::BrushDropDowns() const {
    for (engine::Dropdown* list : Owner()->GetComponentsInChildren<engine::Dropdown>(true)) {
        const std::vector<std::string> entries = EntriesFor(*list);
        // No entries means no row or no valid language; the options then stay as they are.
        if (!entries.empty()) list->SetOptions(entries);
    }
}

void TextBrush::BrushMenuText() const {
    for (UIMenuView* menu : Owner()->GetComponentsInChildren<UIMenuView>(true)) {
        std::vector<std::string> entries = EntriesFor(*menu);
        if (!entries.empty()) menu->SetDataList(std::move(entries));
    }
}

void ForceLineFeed::Describe(engine::TypeBuilder<ForceLineFeed>& type) {
    type.Fields<&ForceLineFeed::text>();
}

void ForceLineFeed::Started() {
    if (text) text->SetText(WithLineFeeds(text->GetText()));
}
