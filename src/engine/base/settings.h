#pragma once
// Two kinds of settings. Settings hold for one run: what was given at start ("--set NAME=VALUE") over the
// defaults that stand where a setting is read. SavedSettings outlive the run: the player's choices and what
// the game must remember, by key, in one file of the persistent data folder.

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace engine {

// Set before the game starts, then only read, on any thread. A value that doesn't suit the type asked for is
// logged once, and the default holds.
class Settings {
  public:
    static bool SetFromOption(std::string_view nameAndValue);  // "NAME=VALUE"; false when it isn't
    static void Set(std::string_view name, std::string_view value);

    static std::string Text(std::string_view name, std::string_view otherwise = {});
    static int64_t Int(std::string_view name, int64_t otherwise = 0);
    static double Number(std::string_view name, double otherwise = 0);
    static bool Bool(std::string_view name,
                     bool otherwise = false);  // "1", "true", "on", "0", "false", "off"
};

// Any thread. Changes are written soon after, in the background, and at the latest when the program ends.
class SavedSettings {
  public:
    // The game's own, kept in memory only until Open.
    static SavedSettings& Get();

    SavedSettings();
    ~SavedSettings();
    // An unreadable file is logged and counts as empty.
    void Open(const std::string& path);

    // A value of another kind than asked for counts as missing, except that a whole number is a float, too.
    int GetInt(std::string_view key, int otherwise = 0) const;
    float GetFloat(std::string_view key, float otherwise = 0) const;
    std::string GetString(std::string_view key, std::string_view otherwise = {}) const;
    void SetInt(std::string_view key, int value);
    void SetFloat(std::string_view key, float value);
    void SetString(std::string_view key, std::string_view value);

    bool HasKey(std::string_view key) const;
    void DeleteKey(std::string_view key);

  private:
    struct Store;
    template <class Value>
    void Put(std::string_view key, Value value);
    void WriteSoon();

    std::shared_ptr<Store> store_;  // shared with the write that may still be under way
};

}  // namespace engine
