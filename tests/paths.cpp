/*
 * Appends a path to a folder macro, which must be a string literal.
 */
#include "paths.h"

std::string SourcePath(std::string_view inside) {
    return std::string(TARN_SOURCE_FOLDER "/").append(inside);
}

std::string BuiltPath(std::string_view inside) {
    return std::string(TARN_BUILD_FOLDER "/").append(inside);
}
