#include "engine/base/console.h"

#include <cstdio>

namespace engine::console {

void Write(LogKind, std::string_view text) {
    std::fprintf(stderr, "%.*s\n", static_cast<int>(text.size()), text.data());
}

}  // namespace engine::console
