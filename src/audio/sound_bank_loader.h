#pragma once
// Brings sound banks from the game's bundles into the sound engine.

#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "engine/base/callback.h"

namespace engine {
class TextAsset;
}

class CustomBankLoader {
  public:
    // The bank's number in the sound engine. 0: it couldn't be loaded.
    using OnBankLoaded = engine::Callback<void(uint32_t bankId)>;

    virtual ~CustomBankLoader() = default;
    virtual void Load(std::string_view bankName, const OnBankLoaded& callback) {}
};

namespace TarnGame {

class SoundBankLoader : public CustomBankLoader {
  public:
    void Load(std::string_view bankName, const OnBankLoaded& callback) override;

    static std::string GetBankPath(std::string_view bankName);
    void LoadFromAssetBundle(std::string_view assetPath, const OnBankLoaded& callback);
    void LoadFromEditor(std::string_view assetPath, const OnBankLoaded& callback) {}
    static void LoadBank(const std::shared_ptr<engine::TextAsset>& asset, std::string_view assetPath,
                         const OnBankLoaded& callback);
    // From any address: the sound engine wants an even one, so the bytes are copied if need be. What they lie in is
    // `memory`. The bank's number; 0, with a line in the log, when they are none.
    static uint32_t LoadBank(std::span<const uint8_t> bytes, std::shared_ptr<const void> memory,
                             std::string_view name);
};

}  // namespace TarnGame
