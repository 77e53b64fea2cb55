#pragma once
// Numbers in timelines and effects by which they would never end.

#include <functional>
#include <nlohmann/json_fwd.hpp>
#include <string>

void CheckTimeline(const nlohmann::json& source, const std::function<void(const std::string&)>& fail);
