#pragma once
// What the numbers of the voice services mean. Empty for one that only the service itself can name.

#include <string_view>

std::string_view FindVoiceMessageError(int code);
std::string_view FindVoiceChannelError(int code);
