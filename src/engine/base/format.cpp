#include "engine/base/format.h"

#include <charconv>

namespace engine {

std::string FormatArgs(std::string_view format, std::span<const FormatArg> args) {
    std::string out;
    for (size_t i = 0; i < format.size(); ++i) {
        const size_t index = format[i] == '{' && i + 2 < format.size() && format[i + 2] == '}'
                                 ? format[i + 1] - '0'
                                 : args.size();
        if (index >= args.size()) {
            out += format[i];
            continue;
        }
        const FormatArg& arg = args[index];
        char buffer[32];
        std::to_chars_result end{};
        switch (arg.kind) {
            case FormatArg::Kind::Text:
                out += arg.text;
                break;
            case FormatArg::Kind::Char:
                out += static_cast<char>(arg.number);
                break;
            case FormatArg::Kind::Bool:
                out += arg.number ? "True" : "False";
                break;
            case FormatArg::Kind::Float:
                end = std::to_chars(buffer, buffer + 32, static_cast<float>(arg.real));
                break;
            case FormatArg::Kind::Double:
                end = std::to_chars(buffer, buffer + 32, arg.real);
                break;
            case FormatArg::Kind::Unsigned:
                end = std::to_chars(buffer, buffer + 32, static_cast<uint64_t>(arg.number));
                break;
            case FormatArg::Kind::Signed:
                end = std::to_chars(buffer, buffer + 32, arg.number);
                break;
        }
        if (end.ptr) out.append(buffer, end.ptr);
        i += 2;
    }
    return out;
}

}  // namespace engine
