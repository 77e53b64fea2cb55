/*
 * Counts the users of each sound bank, so that it is loaded for the first and unloaded after the
 * last. The first Load makes an entry and asks the loader; later ones only raise the count. Loaded
 * enters the bank's number, counts the first user and then carries out the releases that came too
 * early.
 */
#include "audio/sound_bank_table.h"

#include "audio/wwise_manager.h"
#include "engine/audio/sound_engine.h"
#include "engine/base/console.h"

namespace TarnGame {

SoundBankTable::~SoundBankTable() {
    for (const auto& [name, handle] : handles_) {
        if (handle.bankId != 0) engine::SoundEngine::Get().UnloadBank(handle.bankId);
    }
}

void SoundBankTable::Load(std::string_view bankName) {
    const std::string name(bankName);
    const auto [place, isNew] = handles_.try_emplace(name);
    if (!isNew) {
        ++place->second.count;
        return;
    }
    if (loader_) {
        loader_->Load(name, {&manager_, [this, name](uint32_t bankId) { Loaded(name, bankId); }});
    } else {
        engine::LogError("The sound bank {0} can't be loaded yet", name);
        place->second.isLoading = false;
    }
    manager_.ReportLoadedBank(name);
}

void SoundBankTable::Loaded(const std::string& name, uint32_t bankId) {
    // The entry must still be there: Release doesn't erase one that is loading, it only notes the
    // wish.
    Handle& handle = handles_.find(name)->second;
    handle.isLoading = false;
    handle.bankId = bankId;
    if (bankId != 0) ++handle.count;
    // Load, Load, Release and then Loaded with a number: the count goes from 1 to 2, the waiting
    // release brings it back to 1, and the bank stays. The waiting number is cleared first, and
    // the handle isn't touched in the loop, as Release may erase it.
    for (int releases = std::exchange(handle.releasesToCome, 0); releases > 0; --releases) Release(name);
}

void SoundBankTable::Release(std::string_view bankName) {
    const auto found = handles_.find(bankName);
    if (found == handles_.end()) return;
    Handle& handle = found->second;
    if (handle.isLoading) {
        ++handle.releasesToCome;
    } else if (--handle.count <= 0) {
        // Number and name are copied out, because erasing destroys the entry that holds them.
        const uint32_t bankId = handle.bankId;
        const std::string name = found->first;
        handles_.erase(found);
        if (bankId != 0) engine::SoundEngine::Get().UnloadBank(bankId);
        manager_.ClearReportedBank(name);
    }
}

int SoundBankTable::CountOf(std::string_view name) const {
    const auto found = handles_.find(name);
    return found == handles_.end() ? 0 : found->second.count - found->second.releasesToCome;
}

bool SoundBankTable::IsHeld(std::string_view name) const {
    const auto found = handles_.find(name);
    return found != handles_.end() && found->second.count > 0;
}

}  // namespace TarnGame
