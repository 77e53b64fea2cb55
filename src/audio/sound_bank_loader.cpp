/*
 * Turns a bank's name into an asset path, fetches that asset in a routine and passes its bytes to
 * the sound engine. From bundles the way is Load, LoadFromAssetBundle, the routine, then the two
 * LoadBank overloads: the first unpacks the asset, the second sees to the alignment and gets the
 * number. That number travels back through the callback, and 0 stands for a failure at either
 * step.
 */
#include "audio/sound_bank_loader.h"

#include "audio/wwise_manager.h"
#include "core/game_const.h"
#include "core/log.h"
#include "engine/audio/sound_engine.h"
#include "resources/loaders/asset_file_loader.h"

namespace TarnGame {

namespace {

using OnBankLoaded = CustomBankLoader::OnBankLoaded;

constexpr uintptr_t AK_BANK_PLATFORM_DATA_ALIGNMENT = 16;
constexpr uintptr_t AK_BANK_PLATFORM_DATA_ALIGNMENT_MASK = AK_BANK_PLATFORM_DATA_ALIGNMENT - 1;

// Path and callback are taken by value because the routine goes on after its caller has returned,
// when a view or reference could be dangling.
engine::Routine CoLoadFromAssetbundle(std::string assetPath, OnBankLoaded callback) {
    const auto loader = Corvel::AssetFileLoader::Load(assetPath);
    co_await loader;
    // Tells a missing asset from one of another type: the first is reported below, the second
    // arrives in LoadBank as a null TextAsset and is reported there.
    const bool isThere = loader->Asset() != nullptr;
    const auto asset = loader->Asset<engine::TextAsset>();
    loader->Release();
    if (isThere) {
        SoundBankLoader::LoadBank(asset, assetPath, callback);
    } else {
        LogMgr::LogErrorFormat("Load bank:{0} from bundle fail.", assetPath);
        callback(0);
    }
}

}  // namespace

std::string SoundBankLoader::GetBankPath(std::string_view bankName) {
    // The mark counts anywhere in the name, not only at its start. With the language "English",
    // "dialogue_intro" becomes "English/dialogue_intro" before it is put into the path format.
    const bool isSpoken = bankName.find("dialogue_") != std::string_view::npos;
    const std::string folder = isSpoken ? std::string(GameConst::SoundDialogueLanguage) + "/" : "";
    return engine::Format(GameConst::SoundBankFilePathFormat, folder + std::string(bankName));
}

void SoundBankLoader::Load(std::string_view bankName, const OnBankLoaded& callback) {
    const std::string path = GetBankPath(bankName);
    if (GameConst::LoadFromFile(GameConst::soundFlag)) {
        LoadFromEditor(path, callback);
    } else {
        LoadFromAssetBundle(path, callback);
    }
}

void SoundBankLoader::LoadFromAssetBundle(std::string_view assetPath, const OnBankLoaded& callback) {
    WwiseManager::Instance()->StartRoutine(CoLoadFromAssetbundle(std::string(assetPath), callback));
}

void SoundBankLoader::LoadBank(const std::shared_ptr<engine::TextAsset>& asset, std::string_view assetPath,
                               const OnBankLoaded& callback) {
    if (!asset) {
        LogMgr::ErrorParam(LogMgr::Resource, "{0} is no sound bank", assetPath);
        callback(0);
        return;
    }
    // The asset goes along as the owner of the bytes, which are only a view into it.
    callback(LoadBank(asset->Bytes(), asset, assetPath));
}

uint32_t SoundBankLoader::LoadBank(std::span<const uint8_t> bytes, std::shared_ptr<const void> memory,
                                   std::string_view name) {
    if (reinterpret_cast<uintptr_t>(bytes.data()) & AK_BANK_PLATFORM_DATA_ALIGNMENT_MASK) {
        const auto copy =
            std::make_shared<std::vector<uint8_t>>(bytes.size() + AK_BANK_PLATFORM_DATA_ALIGNMENT);
        // The negated address, masked, is the distance to the next multiple of 16: an address
        // ending in 0x8 gives 8, one ending in 0x0 gives 0. It is at most 15, so the 16 spare
        // bytes always suffice.
        const size_t offset =
            -reinterpret_cast<uintptr_t>(copy->data()) & AK_BANK_PLATFORM_DATA_ALIGNMENT_MASK;
        std::copy(bytes.begin(), bytes.end(), copy->begin() + static_cast<std::ptrdiff_t>(offset));
        bytes = {copy->data() + offset, bytes.size()};
        // The view now points into the copy, so the copy has to replace the asset as its owner.
        memory = copy;
    }
    uint32_t bankId = 0;
    const engine::SoundResult result = engine::SoundEngine::Get().LoadBank(bytes, memory, bankId, name);
    if (result == engine::SoundResult::Success) return bankId;
    LogMgr::LogErrorFormat("SoundBankLoader.LoadBank: bank loading failed with result {0}: {1}",
                           engine::DescribeEnum(result).NameOf(static_cast<int64_t>(result)), name);
    return 0;
}

}  // namespace TarnGame
