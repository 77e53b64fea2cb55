#pragma once
// What "#pragma use" brings into a shader.

#include <string_view>

namespace engine {

struct ShaderPart {
    std::string_view name;
    std::string_view keywords;  // of the draw; the shader has an answer to them through this part
    const char* source;
};

const ShaderPart* FindShaderPart(std::string_view name);  // null when there is none

}  // namespace engine
