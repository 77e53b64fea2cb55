#pragma once
// Tells whether a text holds a blocked word, and masks it. There are two ways: a list of regular expressions,
// which a thread makes ready, and a tree of the words in the table "censor_word". The scripts choose.

#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "data/static_data_part.h"
#include "engine/base/worker.h"
#include "engine/scene/component.h"

namespace TarnGame {

class PrefixTrie {
  public:
    void InsertNode(std::string_view word);
    // Exactly as written, except that blanks in the text count for nothing.
    bool Is(std::string_view text) const;
    // Whatever the case of Latin letters, given that the words have capitals. The text keeps its length.
    std::string Filter(std::string_view text, char16_t repl) const;

  private:
    struct TrieNode {
        bool end = false;
        std::unordered_map<char16_t, std::unique_ptr<TrieNode>> children;
    };
    static const TrieNode* FindNode(const TrieNode& node, char16_t c);
    TrieNode rootNode;
};

class PrefixTrieTable : public engine::Component, public StaticDataPart {
    TARN_TYPE(PrefixTrieTable, engine::Component, "TarnGame.PrefixTrieTable")
  public:
    static void Describe(engine::TypeBuilder<PrefixTrieTable>& type);
    PrefixTrieTable();
    ~PrefixTrieTable() override;

    std::vector<std::string> data;  // the expressions
    std::string filter;             // stands between the letters of a word that becomes an expression

    void InitFilter();  // returns at once; texts pass unchanged until the expressions are ready
    bool IsInit() const;
    std::string ReplackSprcialChar(std::string_view value) const;  // the expression for a word
    // One "*" for each match, or for the whole text when an expression can't decide.
    std::string StringFilter(const std::string& value) const;
    // Also true when an expression isn't ready or can't decide.
    bool HasBlockWords(const std::string& value) const;

    void OnInitOld();  // makes the tree
    std::string Filter(const std::string& input, const std::string& repl) const;
    bool Is(const std::string& input) const { return chatTrie && chatTrie->Is(input); }

  private:
    struct Patterns;
    std::shared_ptr<Patterns> patterns_;
    engine::Thread compiler_;
    std::unique_ptr<PrefixTrie> chatTrie;
};

}  // namespace TarnGame
