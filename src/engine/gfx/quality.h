#pragma once
// How much the device is asked to draw: levels from 0 (least) on. What a level stands for is fixed here.

#include <string>
#include <vector>

namespace engine {

struct QualityLevel {
    std::string name;   // a number: some compare the present level with it
    int shadowMapSize;  // 0: no shadows
    int samples;        // of each pixel, against jagged edges
};

class Quality {
  public:
    static const std::vector<QualityLevel>& Levels();
    static int Count() { return static_cast<int>(Levels().size()); }
    static int Level();
    static void SetLevel(int level);  // others than those there are change nothing
    static const QualityLevel& Current() { return Levels()[static_cast<size_t>(Level())]; }
    static std::vector<std::string> Names();
};

}  // namespace engine
