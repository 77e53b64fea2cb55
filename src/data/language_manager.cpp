/*
 * Looks texts up in two places: the text tables of the static data, and a resource of the program
 * that is there without them. The table look-ups fetch the data on each call and hand back the id
 * until it has loaded; the resource is read once, at first use.
 */
#include "data/language_manager.h"

#include "data/game_data.h"
#include "data/schema/texts.h"
#include "engine/application.h"
#include "engine/base/text.h"

namespace {

// Only a missing table or row falls back to the id; the text of a row that exists is returned as
// it is.
template <class Table>
std::string FindText(const Table& table, const std::string& id, LanguageManager::LocationType language) {
    const auto* row = table ? table->findItemWithId(id) : nullptr;
    if (!row) return id;
    switch (language) {
        case LanguageManager::LocationType::cn:
            return row->cn.Str();
        case LanguageManager::LocationType::twcn:
            return row->twcn.Str();
    }
    return {};
}

}  // namespace

std::string LanguageManager::GetContentById(const std::string& id) const {
    const VoskStaticDataCenter* center = game::Data();
    return center ? FindText(center->locazationTable, id, langugeType) : id;
}

std::string LanguageManager::GetClientContentByName(const std::string& name) const {
    const VoskStaticDataCenter* center = game::Data();
    return center ? FindText(center->locationClientTable, name, langugeType) : name;
}

const LocalizationManager& LocalizationManager::GetInstance() {
    // Never deleted, and its entries don't change after construction, so pointers from GetValue
    // stay valid.
    static const auto* instance = new LocalizationManager;
    return *instance;
}

LocalizationManager::LocalizationManager() {
    const std::string text = engine::Application::TextResource(language).value_or("");
    for (std::string_view line : engine::Split(text, '\n')) {
        const std::vector<std::string_view> pieces = engine::Split(line, '=');
        // A line without "=" gives a single piece and is passed over.
        if (pieces.size() > 1) dic.emplace(pieces[0], pieces[1]);
    }
}

const std::string* LocalizationManager::GetValue(std::string_view key) const {
    const auto entry = dic.find(key);
    return entry == dic.end() ? nullptr : &entry->second;
}
