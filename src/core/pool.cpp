/*
 * Turns a class's mangled name into readable text for the error about an object that is given back
 * twice.
 */
#include "core/pool.h"

#include <cstdlib>
#include <cxxabi.h>

#include "core/log.h"

std::string ReadableName(const std::type_info& type) {
    char* readable = abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr);
    const std::string name = readable ? readable : type.name();
    // Null after a failed demangling, which free accepts.
    std::free(readable);
    return name;
}

void LogGivenBackTwice(const std::type_info& type) {
    LogMgr::ErrorParam(LogMgr::General, "An object was given back to its pool twice: {0}",
                       ReadableName(type));
}
