/*
 * Ranks two names by their first characters: each is sorted into a kind, kinds decide first, and
 * within words or digits the codes do.
 */
#include "ui/widgets/character_comparator.h"

#include "engine/base/text.h"
#include "engine/base/text_encoding.h"
#include "engine/script/binder.h"

namespace {

enum class Kind { Word, Digit, Other };

Kind KindOf(char32_t c) {
    if ((c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z')) return Kind::Word;
    if (c >= '0' && c <= '9') return Kind::Digit;
    // Characters up to 0xff other than ASCII letters and digits stay Other, even if the encoding
    // has a code for them.
    return c > 0xff && CharacterComparator::GetCharFirstPY(c) > 0 ? Kind::Word : Kind::Other;
}

}  // namespace

// Printable ASCII gives its own code, a two-byte character its bytes as one number: 0xB0 0xA1
// gives 176 * 256 + 161 = 45217, so letters come before Chinese.
int32_t CharacterComparator::GetCharFirstPY(char32_t c) {
    if (c >= 32 && c <= 126) return static_cast<int32_t>(c);
    // The usual characters stand there in the order of their sound.
    constexpr int simplifiedChinese = 936;
    static const auto encoding =
        engine::TextEncoding::OfCodePage(simplifiedChinese).value_or(engine::TextEncoding());
    std::string utf8;
    engine::AppendCharacter(utf8, c);
    const std::string bytes = encoding.Encode(utf8);
    if (bytes.size() < 2) return -1;
    return static_cast<uint8_t>(bytes[0]) * 256 + static_cast<uint8_t>(bytes[1]);
}

bool CharacterComparator::CompareString(std::string_view A, std::string_view B) {
    if (A.empty() || B.empty()) return A.empty();
    size_t atA = 0, atB = 0;
    const char32_t a = engine::ReadCharacter(A, atA), b = engine::ReadCharacter(B, atB);
    const Kind kindA = KindOf(a), kindB = KindOf(b);
    // Equal first characters give true both ways round, as with "A1" and "A2". Capitals precede
    // small letters: 'B' is 66, 'a' 97.
    if (kindA == Kind::Word && kindB == Kind::Word) return GetCharFirstPY(b) >= GetCharFirstPY(a);
    if (kindA == Kind::Word || kindB == Kind::Word) return kindA == Kind::Word;
    if (kindA == Kind::Digit && kindB == Kind::Digit) return b >= a;
    return kindA == Kind::Digit;
}

void BindCharacterComparator(engine::script::Binder& binder) {
    binder.Class<CharacterComparator>("CharacterComparator")
        .Methods<&CharacterComparator::CompareString, &CharacterComparator::GetCharFirstPY>();
}
