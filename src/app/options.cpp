/*
 * Turns the command line into an Options and tells the caller whether to go on. One constant table
 * holds each option's name, help and the function that checks and stores its value; both the
 * reading and the help list work from it, so a new option is one new row. Arguments are taken in
 * order, and the first wrong one ends the reading with a message and exit code 2. The options for
 * settings and the log take effect at once instead of being kept in the Options.
 */
#include "app/options.h"

#include <cstdio>

#include "core/log.h"
#include "engine/base/settings.h"
#include "engine/base/text.h"

namespace {

struct Option {
    std::string_view name;
    std::string_view value;  // what it takes, if anything
    std::string_view help;
    // Returns false to refuse the value. A plain function pointer is enough, as the lambdas below
    // capture nothing, and it lets the table be constexpr.
    bool (*take)(Options& options, std::string_view value);
};

// Leaves the number as it was if the text is no number or not above 0. As 0 can't be given, it
// stays free to mean "not set".
template <class T>
bool TakeNumber(T& number, std::string_view text) {
    const auto read = engine::ParseNumber<T>(text);
    if (!read || *read <= 0) return false;
    number = *read;
    return true;
}

// Splits at the first x: "1280x720" gives 1280 and 720. The width may already be stored when the
// height is refused, which does no harm, as the program then doesn't start.
bool TakeSize(Options& options, std::string_view text) {
    const size_t cross = text.find('x');
    return cross != std::string_view::npos && TakeNumber(options.width, text.substr(0, cross)) &&
           TakeNumber(options.height, text.substr(cross + 1));
}

bool TakeLogLevel(std::string_view level) {
    using engine::LogKind;
    // This word has to match exactly, while the names of the kinds below may be written in either
    // case.
    if (level == "all") {
        LogMgr::ShowAll();
        return true;
    }
    for (const LogKind kind : {LogKind::Log, LogKind::Warning, LogKind::Error}) {
        if (!engine::EqualsIgnoringCase(level, engine::console::KindName(kind))) continue;
        engine::console::SetPrinted(kind);
        return true;
    }
    return false;
}

// Refuses an empty value, because an empty text in the Options means that the option wasn't given.
bool TakeText(std::string& text, std::string_view value) {
    text = value;
    return !text.empty();
}

// The two switches return the outcome of their own assignment, turned round for draws, so they
// come out true and are never refused.
constexpr Option all[] = {
    {"--content", "DIR", "the game's read-only content",
     [](Options& o, std::string_view value) { return TakeText(o.content, value); }},
    {"--data", "DIR", "where the client keeps its own data",
     [](Options& o, std::string_view value) { return TakeText(o.data, value); }},
    {"--headless", "", "no window; the picture is drawn off screen",
     [](Options& o, std::string_view) { return o.isHeadless = true; }},
    {"--no-render", "", "nothing is drawn at all, and there is no window",
     [](Options& o, std::string_view) { return !(o.draws = false); }},
    {"--size", "WIDTHxHEIGHT", "the picture in pixels, 1280x720 unless given", TakeSize},
    {"--fixed-step", "SECONDS", "every frame lasts exactly that long",
     [](Options& o, std::string_view value) { return TakeNumber(o.fixedStep, value); }},
    {"--frames", "NUMBER", "end after that many frames",
     [](Options& o, std::string_view value) { return TakeNumber(o.frames, value); }},
    {"--seconds", "SECONDS", "end after that much time",
     [](Options& o, std::string_view value) { return TakeNumber(o.seconds, value); }},
    {"--screenshot", "FILE.png", "keep the last frame as a picture",
     [](Options& o, std::string_view value) { return TakeText(o.screenshot, value); }},
    {"--run", "FILE.lua", "run a script once the game's scripts are up",
     [](Options& o, std::string_view value) { return TakeText(o.script, value); }},
    {"--set", "NAME=VALUE", "change a setting",
     [](Options&, std::string_view value) { return engine::Settings::SetFromOption(value); }},
    {"--log", "LEVEL", "what to show of the log: all, log, warning or error; all also turns on debugging",
     [](Options&, std::string_view value) { return TakeLogLevel(value); }},
};

void PrintHelp() {
    std::puts("tarn [options]: the client of the game\n");
    for (const Option& option : all) {
        std::string usage(option.name);
        if (!option.value.empty()) usage.append(" ").append(option.value);
        // Printing through data() needs texts that end in a zero, which the literals in the table
        // do.
        std::printf("  %-24s %s\n", usage.c_str(), option.help.data());
    }
    std::puts("  --help                   this list");
}

// Names have to match in full, so neither a shortened name nor the form --frames=3 is found.
const Option* Find(std::string_view name) {
    for (const Option& option : all) {
        if (option.name == name) return &option;
    }
    return nullptr;
}

}  // namespace

bool ReadOptions(std::span<char*> arguments, Options& options, int& exitCode) {
    for (size_t i = 0; i < arguments.size(); ++i) {
        const std::string_view name = arguments[i];
        if (name == "--help") {
            PrintHelp();
            exitCode = 0;
            return false;
        }
        const Option* option = Find(name);
        if (!option) {
            exitCode = Refuse(engine::Format("There is no option {0}; --help lists them", name));
            return false;
        }
        // The placeholder for the help also decides whether an option takes the argument behind
        // it.
        const bool takesValue = !option->value.empty();
        if (takesValue && i + 1 == arguments.size()) {
            exitCode = Refuse(engine::Format("{0} needs {1} behind it", name, option->value));
            return false;
        }
        // Moves on past the value so that the loop doesn't read it as an option. Whatever stands
        // there is taken: after --run, even "--help" is the name of a script.
        const std::string_view value = takesValue ? arguments[++i] : "";
        if (!option->take(options, value)) {
            exitCode = Refuse(engine::Format("{0} needs {1}, not \"{2}\"", name, option->value, value));
            return false;
        }
    }
    // Checked after the loop, since the two options may come in either order.
    if (!options.draws && !options.screenshot.empty()) {
        exitCode = Refuse("--no-render leaves nothing for --screenshot to keep");
        return false;
    }
    return true;
}

// Gives back the exit code 2, so that a caller can report and leave in one statement. The length
// is passed along because a string_view needn't end in a zero.
int Refuse(std::string_view reason) {
    std::fprintf(stderr, "tarn: %.*s\n", static_cast<int>(reason.size()), reason.data());
    return 2;
}
