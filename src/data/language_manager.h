#pragma once
// Texts in the player's language, by their ids in the text tables. A text that isn't there shows as its id.

#include "core/singleton.h"
#include "engine/base/ordered_map.h"

class LanguageManager : public VoskSingleton<LanguageManager> {
    TARN_TYPE(LanguageManager, VoskSingleton, "LanguageManager")
  public:
    TARN_CLASS_ENUM(LocationType, int, cn = 0, twcn = 1)  // simplified and traditional Chinese
    LocationType langugeType = LocationType::cn;          // counts from the next look-up on

    std::string GetContentById(const std::string& id) const;
    std::string GetClientContentByName(const std::string& name) const;  // what the client's own code names
};

// Lines such as "key=value" of a text resource of the program.
class LocalizationManager {
  public:
    static constexpr std::string_view chinese = "Chinese", english = "English";
    static constexpr std::string_view language = english;  // the resource that is read

    static const LocalizationManager& GetInstance();
    const std::string* GetValue(std::string_view key) const;  // null when there is none

  private:
    LocalizationManager();
    engine::HashMap<std::string, std::string> dic;
};
