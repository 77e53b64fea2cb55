#pragma once
// Where things of this clone lie. Only paths.cpp is compiled with the clone's own folder, so that the compiler cache
// serves all other files to every clone.

#include <string>
#include <string_view>

std::string SourcePath(std::string_view inside);  // such as "sample/content"
std::string BuiltPath(std::string_view inside);   // such as "src/tarn"
