// Sound banks: a folder "UI.bnk/" with sounds and events.json becomes "UI.bnk.bytes". The list of all banks
// and their events, by which the client knows what it may post, is made of the same files.

#include <algorithm>

#include "engine/audio/sound_bank.h"
#include "engine/base/format.h"
#include "engine/base/text.h"
#include "engine/reflect/json.h"
#include "pack/conversion.h"

namespace {

// The slash belongs to the ending, so that only files inside such a folder match and
// "UI.bnk.bytes" doesn't.
constexpr std::string_view folderEnding = ".bnk/", listName = "events.json";

// Makes a text fit for XML, both between tags and inside double quotes. The ampersand of an escape
// isn't escaped again, as each character is looked at once.
std::string Escaped(std::string_view text) {
    std::string escaped;
    for (const char c : text) {
        switch (c) {
            case '&':
                escaped += "&amp;";
                break;
            case '<':
                escaped += "&lt;";
                break;
            case '"':
                escaped += "&quot;";
                break;
            default:
                escaped += c;
        }
    }
    return escaped;
}

// False means that the caller has to stop.
bool ReadList(Conversion& conversion, const SourceFile& file, engine::SoundEventList& list) {
    const auto text = conversion.Read(file);
    std::string error;
    if (!text) return false;
    if (!engine::FromJson(text->Text(), list, error)) conversion.Fail(file, error);
    return error.empty();
}

void ConvertInfo(Conversion& conversion) {
    std::string text = "<SoundBanksInfo>\n<SoundBanks>\n";
    for (const SourceFile& file : conversion.files) {
        engine::SoundEventList list;
        // One bad list and no info is added at all, rather than one that lacks a bank.
        if (!ReadList(conversion, file, list)) return;
        std::string_view name = file.path;
        // "Sound/UI.bnk/events.json" is cut to "Sound/UI" here and to "UI" by the next line.
        name = name.substr(0, name.find(folderEnding));
        name.remove_prefix(name.rfind('/') + 1);
        text += engine::Format("<SoundBank><ShortName>{0}</ShortName><IncludedEvents>\n", Escaped(name));
        for (const engine::SoundEvent& event : list.events) {
            text += engine::Format("<Event Name=\"{0}\"/>\n", Escaped(event.name));
        }
        text += "</IncludedEvents></SoundBank>\n";
    }
    text += "</SoundBanks>\n</SoundBanksInfo>\n";
    conversion.Add(conversion.path, "Text", {text.begin(), text.end()});
}

}  // namespace

bool IsInSoundBank(std::string_view source) {
    return source.find(folderEnding) != std::string_view::npos;
}

std::string SoundBankOf(std::string_view source) {
    // The -1 leaves out the slash: "Sound/UI.bnk/click.wav" gives "Sound/UI.bnk.bytes". It must
    // only be asked about sources for which IsInSoundBank is true.
    return std::string(source.substr(0, source.find(folderEnding) + folderEnding.size() - 1)) + ".bytes";
}

bool IsSoundBankList(std::string_view source) {
    return IsInSoundBank(source) && source.ends_with(listName);
}

void ConvertSoundBank(Conversion& conversion) {
    // The ending of the target tells a single bank from the list of all banks.
    if (!conversion.path.ends_with(".bnk.bytes")) return ConvertInfo(conversion);
    engine::SoundBankData bank;
    // Holds the views until the bank is packed, so the bytes taken from them last that long.
    std::vector<std::shared_ptr<const engine::FileView>> views;
    const SourceFile* listFile = nullptr;
    for (const SourceFile& file : conversion.files) {
        if (IsSoundBankList(file.path)) {
            listFile = &file;
            continue;
        }
        if (!views.emplace_back(conversion.Read(file))) return;
        // Sounds are named by their path inside the bank: "UI.bnk/voice/hello.wav" becomes
        // "voice/hello.wav".
        const size_t folderEnd = file.path.find(folderEnding) + folderEnding.size();
        bank.sounds.push_back({file.path.substr(folderEnd), views.back()->Bytes()});
    }
    if (!listFile) return conversion.Fail(conversion.files[0], "its bank has no events.json");
    if (!ReadList(conversion, *listFile, bank.list)) return;
    const std::vector<std::string> mistakes = bank.FindMistakes();
    // Notes all mistakes, not just the first; a single one keeps the bank from being added.
    for (const std::string& mistake : mistakes) conversion.Fail(*listFile, mistake);
    if (mistakes.empty()) conversion.Add(conversion.path, "Text", bank.Pack());
}
