#pragma once

#include <string>
#include <string_view>
#include <utility>

#include "engine/script/handles.h"

namespace TarnGame {

// The game's small services around its scripts.
class Util {
  public:
    // Unlike the script host's own CallMethod it doesn't wait until the scripts are up.
    static engine::script::Arguments CallMethod(std::string_view module, std::string_view function,
                                                const engine::script::Arguments& args = {});
    static std::string DataPath();  // where unpacked script bundles lie; ends with "/"
    static int BoolToInt(bool b) { return b ? 1 : 0; }
    template <class List>
    static void Swap(List& list, int index1, int index2) {
        std::swap(list[static_cast<size_t>(index1)], list[static_cast<size_t>(index2)]);
    }
};

}  // namespace TarnGame
