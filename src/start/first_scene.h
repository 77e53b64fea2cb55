#pragma once
// The scene with which the program begins, one of its own resources. It is the launcher's, from which the game grows,
// unless the setting "firstScene" names another one, such as a tool's.

#include <string>
#include <string_view>

class FirstScene {
  public:
    static void Enter();

    // After this frame everything that there is goes, and the program begins anew with that scene.
    static void ChangeTo(std::string_view name) { next_ = name; }
    static void ChangeIfAsked();

  private:
    static void Enter(const std::string& name);
    static inline std::string next_;
};
