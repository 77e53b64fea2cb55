/*
 * Keeps a fixed table of quality levels and the index of the present one, which starts at 2 and
 * moves only in SetLevel, so it always points into the table.
 */
#include "engine/gfx/quality.h"

namespace engine {

namespace {

int present = 2;

}  // namespace

const std::vector<QualityLevel>& Quality::Levels() {
    static const std::vector<QualityLevel> levels{{"0", 0, 1}, {"1", 0, 1}, {"2", 1024, 1}, {"3", 2048, 4}};
    return levels;
}

int Quality::Level() {
    return present;
}

void Quality::SetLevel(int level) {
    if (level >= 0 && level < Count()) present = level;
}

std::vector<std::string> Quality::Names() {
    std::vector<std::string> names;
    for (const QualityLevel& level : Levels()) names.push_back(level.name);
    return names;
}

}  // namespace engine
