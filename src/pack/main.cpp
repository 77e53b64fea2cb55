/*
 * Runs the packer from the command line. It either writes the script reference and ends, or turns
 * the arguments into PackOptions, registers the client's types and calls Pack. Mistakes go to
 * stderr and a summary to stdout. The exit code is 0 for success, 1 when the work failed and 2
 * when the call itself was wrong.
 */
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <string>
#include <vector>

#include "core/client_types.h"
#include "engine/base/file.h"
#include "engine/base/format.h"
#include "engine/engine_types.h"
#include "engine/script/binder.h"
#include "engine/script/reference.h"
#include "pack/packer.h"

namespace fs = std::filesystem;

namespace {

constexpr const char* usage =
    "Usage: tarnpack [--md5] SOURCES OUT\n"
    "       tarnpack --reference OUT\n"
    "Packs a folder of content sources into what the update server offers and the client reads.\n"
    "  --md5        name the bundles as clients on Android ask for them\n"
    "  --reference  write down what scripts may call, as a text and for editors\n";

int WriteReference(const std::string& folder) {
    const engine::script::ScriptReference reference = engine::script::MakeReference(
        {engine::script::BindFound<engine::EngineClasses>, engine::script::BindFound<ClientClasses>});
    // The stubs are tried only once the guide is written, so a failure may leave a new guide
    // beside old stubs.
    if (engine::ReplaceFile(folder + "/scripts.md", reference.guide) &&
        engine::ReplaceFile(folder + "/tarn.lua", reference.stubs)) {
        return 0;
    }
    std::fprintf(stderr, "tarnpack: %s can't be written\n", folder.c_str());
    return 1;
}

}  // namespace

int main(int count, char** arguments) {
    // Counts only as the first of exactly two arguments. Anywhere else "--reference" ends up as an
    // unknown option below.
    if (count == 3 && std::string_view(arguments[1]) == "--reference") return WriteReference(arguments[2]);
    PackOptions options;
    std::vector<std::string> folders;
    for (int i = 1; i < count; ++i) {
        const std::string argument = arguments[i];
        if (argument == "--md5") {
            // Options may stand before, between or after the folders.
            options.md5Names = true;
        } else if (argument.starts_with('-')) {
            std::fprintf(stderr, "tarnpack: there is no option %s\n%s", argument.c_str(), usage);
            return 2;
        } else {
            folders.push_back(argument);
        }
    }
    if (folders.size() != 2) {
        std::fputs(usage, stderr);
        return 2;
    }
    // Only the sources have to exist already; the output folder isn't checked here.
    if (!fs::is_directory(folders[0])) {
        std::fprintf(stderr, "tarnpack: %s is no folder\n", folders[0].c_str());
        return 2;
    }
    options.sources = folders[0];
    options.out = folders[1];
    // The naming mode is part of this text, so runs with and without --md5 identify themselves
    // differently.
    options.program = engine::Format("{0}{1}", ThisProgram(), options.md5Names ? " md5" : "");

    // Has to come before Pack, whose converters look up classes by name.
    RegisterClientTypes();
    const auto start = std::chrono::steady_clock::now();
    try {
        const PackResult result = Pack(options);
        for (const std::string& mistake : result.mistakes) std::fprintf(stderr, "%s\n", mistake.c_str());
        // Mistakes suppress the summary, and one is enough to make the run fail.
        if (!result.mistakes.empty()) return 1;
        const std::chrono::duration<double> took = std::chrono::steady_clock::now() - start;
        std::printf("%zu of %zu bundles are new (%.1f s)\n", result.writtenBundles, result.bundles,
                    took.count());
    } catch (const std::exception& exception) {
        std::fprintf(stderr, "tarnpack: %s\n", exception.what());
        return 1;
    }
    return 0;
}
