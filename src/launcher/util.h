#pragma once
// Where the game keeps its files, and a few services on them. Folders end with "/".

#include <optional>
#include <string>
#include <string_view>

#include "engine/script/handles.h"

namespace Velder {

class Util {
  public:
    static std::string DataPath();         // writable
    static std::string UpdPath();          // what updates have brought
    static std::string AppContentPath();   // came with the program; may be an address inside its package
    static std::string GetRelativePath();  // an address for web requests, before the name of a packaged file

    // 32 lower-case hexadecimal digits
    static std::string md5(std::string_view text);
    static std::string md5file(const std::string& path);      // throws when the file can't be read
    static std::string GetFileText(const std::string& path);  // likewise
    // Calls the scripts of the command framework's own start-up. None without it.
    static std::optional<engine::script::Arguments> CallMethod(std::string_view module,
                                                               std::string_view function,
                                                               const engine::script::Arguments& args = {});
    static void ClearMemory();  // the scripts let go of what they don't use any more
    static bool CheckEnvironment() { return true; }
};

}  // namespace Velder
