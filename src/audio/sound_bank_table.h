#pragma once
// Which sound banks are loaded, and by how many. A bank is reported to the WwiseManager from the moment that
// its loading begins; it is held once its bytes are in the sound engine, or somebody has asked a second time.

#include <memory>
#include <string>
#include <string_view>

#include "audio/sound_bank_loader.h"
#include "engine/base/ordered_map.h"

namespace TarnGame {

class WwiseManager;

class SoundBankTable {
  public:
    explicit SoundBankTable(WwiseManager& manager) : manager_(manager) {}
    ~SoundBankTable();  // unloads what is left, whoever wants it
    SoundBankTable(const SoundBankTable&) = delete;

    void SetLoader(std::unique_ptr<CustomBankLoader> loader) { loader_ = std::move(loader); }
    void Load(std::string_view name);
    void Release(std::string_view name);
    bool IsHeld(std::string_view name) const;
    int CountOf(std::string_view name) const;  // those who want it

  private:
    struct Handle {
        int count = 0;
        int releasesToCome = 0;  // asked for before the bank was there to be released
        bool isLoading = true;
        uint32_t bankId = 0;
    };
    void Loaded(const std::string& name, uint32_t bankId);

    WwiseManager& manager_;
    std::unique_ptr<CustomBankLoader> loader_;
    engine::HashMap<std::string, Handle> handles_;
};

}  // namespace TarnGame
