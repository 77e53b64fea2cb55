#include "script/util.h"

#include "engine/application.h"
#include "engine/base/format.h"
#include "launcher/util.h"
#include "script/lua_manager.h"

namespace TarnGame {

engine::script::Arguments Util::CallMethod(std::string_view module, std::string_view function,
                                           const engine::script::Arguments& args) {
    return LuaManager::Instance()->CallFunction(engine::Format("{0}.{1}", module, function), args);
}

std::string Util::DataPath() {
    return Velder::Util::DataPath();
}

}  // namespace TarnGame
