#include "core/game_const.h"

const std::set<std::string, std::less<>> GameConst::BigFilePath = {
    "Assets/GameRoot/SUI/UIImage/UIDefalutImage",
};
