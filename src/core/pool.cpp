#include "core/pool.h"

#include <cstdlib>
#include <cxxabi.h>

#include "core/log.h"

void LogGivenBackTwice(const std::type_info& type) {
    char* readable = abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr);
    LogMgr::ErrorParam(LogMgr::General, "An object was given back to its pool twice: {0}",
                       readable ? readable : type.name());
    std::free(readable);
}
