/*
 * Keeps two tables of named values: one of texts for this run, parsed at each read, and one of
 * JSON values that is saved to a file. A saved value that changes goes through Put, which updates
 * the table under its lock and then has WriteSoon queue a background write. Further changes join a
 * write that is queued but hasn't taken its text yet. Getters work on copies, so no lock is held
 * while a value is converted.
 */
#include "engine/base/settings.h"

#include <filesystem>
#include <mutex>
#include <nlohmann/json.hpp>

#include "engine/base/console.h"
#include "engine/base/file.h"
#include "engine/base/ordered_map.h"
#include "engine/base/text.h"
#include "engine/base/worker.h"

namespace engine {

namespace {

std::mutex runMutex;
HashMap<std::string, std::string>& RunValues() {
    static HashMap<std::string, std::string> values;
    return values;
}

// Returns a copy, since the entry may be replaced or erased as soon as the lock is gone.
std::optional<std::string> Find(std::string_view name) {
    const std::lock_guard lock(runMutex);
    const auto found = RunValues().find(name);
    if (found == RunValues().end()) return std::nullopt;
    return found->second;
}

std::optional<bool> ParseBool(std::string_view text) {
    for (const char* yes : {"1", "true", "on"}) {
        if (EqualsIgnoringCase(text, yes)) return true;
    }
    for (const char* no : {"0", "false", "off"}) {
        if (EqualsIgnoringCase(text, no)) return false;
    }
    return std::nullopt;
}

// Without a value, the default is returned silently. A text that doesn't parse is erased before it
// is logged, so later reads take the silent way.
template <class T, class Parse>
T ParseSetting(std::string_view name, T otherwise, Parse parse, const char* kind) {
    const std::optional<std::string> text = Find(name);
    if (!text) return otherwise;
    if (const std::optional<T> value = parse(*text)) return *value;
    {
        const std::lock_guard lock(runMutex);
        RunValues().erase(std::string(name));
    }
    LogError("The setting {0} is \"{1}\", which is no {2}; {3} holds instead", name, *text, kind, otherwise);
    return otherwise;
}

}  // namespace

// Splits at the first "=", so "a=b=c" sets a to "b=c" and "a=" sets an empty text. "=b" is refused
// for want of a name.
bool Settings::SetFromOption(std::string_view nameAndValue) {
    const size_t equals = nameAndValue.find('=');
    if (equals == 0 || equals == nameAndValue.npos) return false;
    Set(nameAndValue.substr(0, equals), nameAndValue.substr(equals + 1));
    return true;
}

void Settings::Set(std::string_view name, std::string_view value) {
    const std::lock_guard lock(runMutex);
    RunValues()[std::string(name)] = value;
}

std::string Settings::Text(std::string_view name, std::string_view otherwise) {
    return Find(name).value_or(std::string(otherwise));
}

int64_t Settings::Int(std::string_view name, int64_t otherwise) {
    return ParseSetting(name, otherwise, ParseNumber<int64_t>, "whole number");
}

double Settings::Number(std::string_view name, double otherwise) {
    return ParseSetting(name, otherwise, ParseNumber<double>, "number");
}

bool Settings::Bool(std::string_view name, bool otherwise) {
    return ParseSetting(name, otherwise, ParseBool, "switch");
}

struct SavedSettings::Store {
    std::mutex mutex;  // guards all but the file
    // Has to be an object even when empty, since erasing a key from a JSON null throws.
    nlohmann::json values = nlohmann::json::object();
    std::string path;
    bool isWriteDue = false;
    std::mutex writing;  // held while the file is written, so that the newest values come last

    nlohmann::json Find(std::string_view key) {
        const std::lock_guard lock(mutex);
        const auto found = values.find(std::string(key));
        return found == values.end() ? nlohmann::json() : *found;
    }

    void Write() {
        // Taken before the other mutex and kept until the file is replaced. Otherwise a slow write
        // with older text could end after a newer one.
        const std::lock_guard order(writing);
        std::string text;
        {
            const std::lock_guard lock(mutex);
            // Cleared under the same lock that takes the text: a change made before is in this
            // text, and one made after queues another write.
            isWriteDue = false;
            // With the replace handler, a string that isn't valid UTF-8 gets substitute
            // characters; by default dump would throw.
            text = values.dump(2, ' ', false, nlohmann::json::error_handler_t::replace) + "\n";
        }
        ReplaceFile(path, text);
    }
};

SavedSettings::SavedSettings() : store_(std::make_shared<Store>()) {}
SavedSettings::~SavedSettings() = default;

SavedSettings& SavedSettings::Get() {
    static SavedSettings settings;
    return settings;
}

void SavedSettings::Open(const std::string& path) {
    const std::lock_guard lock(store_->mutex);
    store_->path = path;
    // Values set before Open are dropped here, not merged with those of the file.
    store_->values = nlohmann::json::object();
    std::error_code none;
    if (std::filesystem::is_directory(path, none)) std::filesystem::remove_all(path, none);  // a script's
    if (!std::filesystem::exists(path, none)) return;
    // Parsing without exceptions gives a discarded value for bad or empty text, which is no object
    // and so ends in the error below.
    nlohmann::json values = nlohmann::json::parse(ReadFile(path).value_or(""), nullptr, false);
    if (values.is_object()) {
        // Anything else than a plain value was never saved here, and may be nested without end.
        for (auto& [key, value] : values.items()) {
            if (value.is_primitive()) store_->values[key] = std::move(value);
        }
    } else {
        LogError("The saved settings in {0} can't be read; the defaults hold", path);
    }
}

template <class Value>
void SavedSettings::Put(std::string_view key, Value value) {
    {
        const std::lock_guard lock(store_->mutex);
        nlohmann::json& present = store_->values[std::string(key)];
        nlohmann::json fresh = value;
        // JSON numbers compare by value across types, so 1 equals 1.0; the type test makes that a
        // change. A new key starts as null and differs from any number or text.
        if (present.type() == fresh.type() && present == fresh) return;
        present = std::move(fresh);
    }
    // Outside the block above, because WriteSoon locks the same mutex, which can't be locked twice
    // by one thread.
    WriteSoon();
}

void SavedSettings::WriteSoon() {
    {
        const std::lock_guard lock(store_->mutex);
        if (store_->path.empty() || store_->isWriteDue) return;
        store_->isWriteDue = true;
    }
    RunInBackground([store = store_] { store->Write(); });
}

int SavedSettings::GetInt(std::string_view key, int otherwise) const {
    const nlohmann::json value = store_->Find(key);
    if (!value.is_number_integer()) return otherwise;
    const auto number = value.get<int64_t>();
    // A number that doesn't survive the cast is out of range: 3000000000 would become -1294967296,
    // so the default is returned.
    return number == static_cast<int>(number) ? static_cast<int>(number) : otherwise;
}

float SavedSettings::GetFloat(std::string_view key, float otherwise) const {
    const nlohmann::json value = store_->Find(key);
    return value.is_number() ? value.get<float>() : otherwise;
}

std::string SavedSettings::GetString(std::string_view key, std::string_view otherwise) const {
    const nlohmann::json value = store_->Find(key);
    return value.is_string() ? value.get<std::string>() : std::string(otherwise);
}

void SavedSettings::SetInt(std::string_view key, int value) {
    Put(key, value);
}
void SavedSettings::SetFloat(std::string_view key, float value) {
    Put(key, value);
}
void SavedSettings::SetString(std::string_view key, std::string_view value) {
    Put(key, value);
}

// A null in the file counts as missing, too, since Find gives null for an absent key.
bool SavedSettings::HasKey(std::string_view key) const {
    return !store_->Find(key).is_null();
}

void SavedSettings::DeleteKey(std::string_view key) {
    {
        const std::lock_guard lock(store_->mutex);
        if (store_->values.erase(std::string(key)) == 0) return;
    }
    WriteSoon();
}

}  // namespace engine
