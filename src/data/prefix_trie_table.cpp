// Checks and masks texts in two independent ways. InitFilter starts a thread that compiles the
// expressions, which StringFilter and HasBlockWords then run one after another; OnInitOld builds
// the tree from a table, which Is and Filter walk from every start in the text. The thread and the
// readers share one Patterns object, where the counter `ready` tells how far the readers may look.
// The code unit width has to be defined before pcre2.h, which picks its 8-bit functions by it.
#define PCRE2_CODE_UNIT_WIDTH 8
#include "data/prefix_trie_table.h"

#include <atomic>
#include <pcre2.h>

#include "core/log.h"
#include "data/game_data.h"
#include "data/rawdb/field_based_db.h"
#include "engine/base/text.h"

namespace TarnGame {

// --- The tree

void PrefixTrie::InsertNode(std::string_view word) {
    TrieNode* node = &rootNode;
    for (const char16_t c : engine::ToUtf16(word)) {
        std::unique_ptr<TrieNode>& child = node->children[c];
        if (!child) child = std::make_unique<TrieNode>();
        node = child.get();
    }
    // Marks only the last node, so "AB" and "ABC" can both be words on one path. An empty word
    // ends at the root and adds nothing.
    node->end = node != &rootNode;
}

const PrefixTrie::TrieNode* PrefixTrie::FindNode(const TrieNode& node, char16_t c) {
    const auto child = node.children.find(c);
    return child == node.children.end() ? nullptr : child->second.get();
}

// Tries each start and stops at the first complete word, however short. Blanks are removed
// beforehand, so "A B" holds the word "AB".
bool PrefixTrie::Is(std::string_view text) const {
    std::u16string units = engine::ToUtf16(text);
    std::erase(units, u' ');
    for (size_t begin = 0; begin < units.size(); ++begin) {
        const TrieNode* node = &rootNode;
        for (size_t i = begin; node && i < units.size(); ++i) {
            node = FindNode(*node, units[i]);
            if (node && node->end) return true;
        }
    }
    return false;
}

// The longest word from each place on.
std::string PrefixTrie::Filter(std::string_view text, char16_t repl) const {
    std::u16string units = engine::ToUtf16(text);
    for (size_t begin = 0; begin < units.size(); ++begin) {
        // A place that is already masked or blank can't begin a word.
        if (units[begin] == '*' || units[begin] == ' ') continue;
        const TrieNode* node = &rootNode;
        size_t end = begin;
        for (size_t i = begin; i < units.size(); ++i) {
            const char16_t c = units[i];
            if (c == ' ') continue;
            node = FindNode(*node, c >= 'a' && c <= 'z' ? static_cast<char16_t>(c - 'a' + 'A') : c);
            if (!node) break;
            // Remembers the last complete word but walks on, as a longer one may follow. With the
            // word "AB", the text "xa b" gives begin 1 and end 4, so the blank inside is masked
            // too: "x***".
            if (node->end) end = i + 1;
        }
        if (end == begin) continue;
        std::fill(units.begin() + static_cast<std::ptrdiff_t>(begin),
                  units.begin() + static_cast<std::ptrdiff_t>(end), repl);
        // The loop's own step then goes on right behind the masked word, so matches don't overlap.
        begin = end - 1;
    }
    return engine::ToUtf8(units);
}

// --- The expressions

// Filled in by one thread, in order; what stands before `ready` is read by the main one.
struct PrefixTrieTable::Patterns {
    std::vector<std::string> texts;
    std::vector<pcre2_code*> codes;
    std::atomic<size_t> ready = 0;

    ~Patterns() {
        // Entries that failed or were never reached are null, which pcre2_code_free accepts.
        for (pcre2_code* code : codes) pcre2_code_free(code);
    }

    void Compile(const std::stop_token& stop) {
        // A stop takes effect between two expressions. It leaves `ready` short of the count, so
        // IsInit stays false.
        for (size_t i = 0; i < texts.size() && !stop.stop_requested(); ++i) {
            int error = 0;
            size_t place = 0;
            codes[i] = pcre2_compile(reinterpret_cast<PCRE2_SPTR>(texts[i].data()), texts[i].size(),
                                     PCRE2_CASELESS | PCRE2_UTF | PCRE2_UCP, &error, &place, nullptr);
            if (codes[i]) {
                pcre2_jit_compile(codes[i], PCRE2_JIT_COMPLETE);
            } else {
                engine::LogError("{0} 屏蔽字错误 {1}", i, texts[i]);
            }
            // Has to come after the code is stored, since readers take any entry below `ready`
            // without a lock. It also moves past a failed expression, so that one doesn't hold
            // back IsInit.
            ready = i + 1;
        }
    }

    // Null means either not compiled yet or failed to compile. StringFilter skips such an entry,
    // HasBlockWords counts it as a hit.
    const pcre2_code* At(size_t i) const { return i < ready ? codes[i] : nullptr; }

    // Players' texts may make an expression run for ever.
    static pcre2_match_context* Limits() {
        constexpr uint32_t mostSteps = 100000;
        // Made once and shared by all matches. Past the limit PCRE2 returns a negative code, which
        // both callers treat as undecided.
        static pcre2_match_context* limits = [] {
            pcre2_match_context* context = pcre2_match_context_create(nullptr);
            pcre2_set_match_limit(context, mostSteps);
            return context;
        }();
        return limits;
    }
};

PrefixTrieTable::PrefixTrieTable() = default;
PrefixTrieTable::~PrefixTrieTable() = default;

void PrefixTrieTable::Describe(engine::TypeBuilder<PrefixTrieTable>& type) {
    type.Fields<&PrefixTrieTable::data, &PrefixTrieTable::filter>();
}

void PrefixTrieTable::InitFilter() {
    patterns_ = std::make_shared<Patterns>();
    patterns_->texts = data;
    // Sized before the thread starts, so the vector never moves its entries while both threads use
    // it.
    patterns_->codes.resize(data.size());
    // The thread holds its own share of the patterns, so they outlive a repeated call or the table
    // itself while it still compiles.
    compiler_ =
        engine::Thread("words", [patterns = patterns_](std::stop_token stop) { patterns->Compile(stop); });
}

bool PrefixTrieTable::IsInit() const {
    // With no expressions this is true at once; before InitFilter it is false.
    return patterns_ && patterns_->ready == patterns_->texts.size();
}

std::string PrefixTrieTable::ReplackSprcialChar(std::string_view value) const {
    constexpr std::string_view special = "|#$^*()+{}?[].";
    std::vector<std::string> pieces;
    for (size_t at = 0; at < value.size();) {
        const size_t begin = at;
        // Moves `at` behind a whole character, so one of several bytes stays in one piece.
        engine::ReadCharacter(value, at);
        const std::string_view character = value.substr(begin, at - begin);
        const bool isSpecial = character.size() == 1 && special.find(character) != special.npos;
        pieces.push_back((isSpecial ? "\\" : "") + std::string(character));
    }
    // For "a.b" and a filter F this gives "aF\.Fb". The filter goes in unescaped, so it can be an
    // expression itself.
    return engine::Join(pieces, filter);
}

std::string PrefixTrieTable::StringFilter(const std::string& value) const {
    if (!IsInit()) return value;
    std::string text = value;
    for (size_t i = 0; i < patterns_->codes.size(); ++i) {
        if (!patterns_->At(i)) continue;
        // Room for the worst case: three letters with an empty match at each place give three
        // letters, four masks and the closing zero, which is 8 or 3 * 2 + 2.
        std::string masked(text.size() * 2 + 2, 0);  // an empty match adds a mask
        size_t length = masked.size();
        const int matches = pcre2_substitute(patterns_->At(i), reinterpret_cast<PCRE2_SPTR>(text.data()),
                                             text.size(), 0, PCRE2_SUBSTITUTE_GLOBAL, nullptr,
                                             Patterns::Limits(), reinterpret_cast<PCRE2_SPTR>("*"), 1,
                                             reinterpret_cast<PCRE2_UCHAR*>(masked.data()), &length);
        if (matches < 0) return "*";  // nobody gets around the words with a text that can't be decided
        if (matches == 0) continue;
        // PCRE2 has set `length` to the size of the result without its closing zero. The next
        // expression then works on the masked text.
        masked.resize(length);
        text = std::move(masked);
    }
    return text;
}

namespace {

std::string MessageOf(int error) {
    char text[128] = {};
    pcre2_get_error_message(error, reinterpret_cast<PCRE2_UCHAR*>(text), sizeof(text));
    return text;
}

}  // namespace

bool PrefixTrieTable::HasBlockWords(const std::string& value) const {
    if (!patterns_) return false;
    for (size_t i = 0; i < patterns_->texts.size(); ++i) {
        const pcre2_code* code = patterns_->At(i);
        // Stands for an expression without code, so that it takes the same path as a failed match
        // below: logged and counted as blocked.
        int result = PCRE2_ERROR_NULL;
        if (code) {
            // One pair is enough, as only the fact of a match counts. An expression with groups
            // then returns 0, which isn't negative and so is still a hit.
            pcre2_match_data* match = pcre2_match_data_create(1, nullptr);
            result = pcre2_match(code, reinterpret_cast<PCRE2_SPTR>(value.data()), value.size(), 0, 0, match,
                                 Patterns::Limits());
            pcre2_match_data_free(match);
        }
        if (result == PCRE2_ERROR_NOMATCH) continue;
        if (result < 0) {
            const std::string& text = patterns_->texts[i];
            engine::LogError("{0} -> {1}->{2} -> {3}", i, code ? text : std::string(), text,
                             MessageOf(result));
        }
        return true;
    }
    return false;
}

void PrefixTrieTable::OnInitOld() {
    // Replaces an earlier tree. If the table or its column is missing, the new tree stays empty:
    // Is finds nothing and Filter changes nothing.
    chatTrie = std::make_unique<PrefixTrie>();
    const VoskStaticDataCenter* center = game::Data();
    const FieldBasedTable* table =
        center && center->fieldDB ? center->fieldDB->FindFieldTable("censor_word") : nullptr;
    const Field* words = table ? table->FindField("Word") : nullptr;
    if (!words) {
        LogMgr::ErrorParam(LogMgr::General, "The static data has no blocked words");
        return;
    }
    for (int row = 0; row < words->GetDataCount(); ++row) chatTrie->InsertNode(words->GetStringValue(row));
}

std::string PrefixTrieTable::Filter(const std::string& input, const std::string& repl) const {
    // Only the first UTF-16 unit of `repl` is used, so "##" masks like "#". Without a tree or a
    // mask the text passes unchanged.
    return chatTrie && !repl.empty() ? chatTrie->Filter(input, engine::ToUtf16(repl)[0]) : input;
}

}  // namespace TarnGame
