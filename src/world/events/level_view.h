#pragma once
// How far the player sees, and through what. A level has its own fog, sky and reach of sight; areas put others in their
// place while the player is inside. Areas may overlap: the one entered last counts.

#include <algorithm>
#include <memory>
#include <vector>

#include "engine/base/maths.h"

namespace engine {
class Material;
}

struct AreaFog {
    float start = 0, end = 0, horizontal = 0, height = 0;  // see LightManager::SetFogEnv
};
struct AreaSky {
    std::shared_ptr<engine::Material> material;
};
struct AreaSight {
    float scale = 1;
};
struct AreaWay {  // see InputManager::RestrictDir
    bool isRestricted = false;
    engine::Vec3 direction{0};
};

// What one area puts in place of the level's own. It ends with the area.
template <class T>
class AreaValue {
  public:
    AreaValue() = default;
    AreaValue(const AreaValue&) = delete;
    AreaValue& operator=(const AreaValue&) = delete;
    ~AreaValue() { End(); }

    void Begin(T value) {
        End();
        value_ = std::move(value);
        all_.push_back(this);
    }
    bool End() { return std::erase(all_, this) > 0; }  // false: it hasn't begun
    static const T* Present() { return all_.empty() ? nullptr : &all_.back()->value_; }

  private:
    static inline std::vector<const AreaValue*> all_;  // in the order of their begin
    T value_;
};

// Put in place what holds now: when an area is entered or left, and when the level's own things are there. Fog fades from
// what is seen, or changes at once.
namespace level_view {
void ShowFog(bool fades = false);
void ShowSky();
void ShowSight();
}  // namespace level_view
