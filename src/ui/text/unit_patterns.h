#pragma once
// Regular expressions for single characters of an input field, which come as UTF-16 units: "\p{Cs}" is half of a
// character beyond the basic plane, an emoji for instance.

#include <memory>
#include <string>
#include <vector>

class UnitPatterns {
  public:
    // One that is no valid expression matches nothing; the log tells.
    void Add(const std::string& pattern);
    void Clear() { compiled_.clear(); }
    bool Match(char16_t unit) const;

  private:
    std::vector<std::shared_ptr<const void>> compiled_;
};

// Half characters, which nearly all emoji are made of, and the pictures of the basic plane.
inline constexpr const char* emojiPatterns[] = {R"(\p{Cs})", R"([\u2702-\u27B0])"};
