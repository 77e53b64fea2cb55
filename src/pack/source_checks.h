#pragma once
// What is wrong with sources that are packed as they are; empty when they are sound. Any thread.

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

std::string FindTextFault(std::string_view text);     // with its line, when it isn't UTF-8
std::string FindNestingFault(std::string_view json);  // whoever reads it calls itself for each level
std::string FindProtoFault(std::string_view text);
std::string FindShaderFault(std::string_view text);
std::string FindFontFault(std::span<const uint8_t> bytes);
std::string FindSoundFault(std::span<const uint8_t> bytes);  // Ogg and WAVE
std::string FindPictureFault(std::span<const uint8_t> bytes);

// Names that the lists, the disks or the clients couldn't take.
std::string FindNameFault(std::string_view path);
