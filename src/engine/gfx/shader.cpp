#include "engine/gfx/shader.h"

#include <algorithm>
#include <glm/gtc/type_ptr.hpp>

#include "engine/base/console.h"
#include "engine/base/ordered_map.h"
#include "engine/base/text.h"
#include "engine/gfx/builtin_shaders.h"
#include "engine/gfx/gl.h"

namespace engine {

namespace {

struct Names {
    std::vector<std::string> names{""};
    HashMap<std::string, uint32_t> ids;
};

Names& PropertyNames() {
    static auto* names = new Names;
    return *names;
}

std::vector<std::weak_ptr<Shader>>& LoadedShaders() {
    static auto* shaders = new std::vector<std::weak_ptr<Shader>>;
    return *shaders;
}

constexpr const char* attributes[] = {"a_position", "a_normal",  "a_uv",  "a_color", "a_tangent",
                                      "a_joints",   "a_weights", "a_uv2", "a_extra"};
static_assert(std::size(attributes) == static_cast<size_t>(VertexPart::Count));

GLuint CompileStage(const std::string& name, GLenum stage, const std::string& head,
                    const std::string& source) {
    const std::string text = "#version 300 es\nprecision highp float;\nprecision highp int;\n#define " +
                             std::string(stage == GL_VERTEX_SHADER ? "VERTEX" : "FRAGMENT") + "\n" + head +
                             "#line 1\n" + source;
    const char* chars = text.c_str();
    const GLuint shader = glCreateShader(stage);
    glShaderSource(shader, 1, &chars, nullptr);
    glCompileShader(shader);
    GLint isSound = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &isSound);
    if (isSound) return shader;
    char log[2048] = {};
    glGetShaderInfoLog(shader, sizeof log, nullptr, log);
    LogError("Shader {0} doesn't compile: {1}", name, Trim(log));
    glDeleteShader(shader);
    return 0;
}

}  // namespace

PropertyId::PropertyId(std::string_view name) {
    Names& all = PropertyNames();
    const auto known = all.ids.find(name);
    if (known != all.ids.end()) {
        id_ = known->second;
        return;
    }
    id_ = static_cast<uint32_t>(all.names.size());
    all.names.emplace_back(name);
    all.ids.emplace(name, id_);
}

const std::string& PropertyId::Name() const {
    return PropertyNames().names[id_];
}

// --- Programs

const ShaderProgram::Uniform* ShaderProgram::Find(PropertyId id) const {
    for (const Uniform& uniform : uniforms) {
        if (uniform.id == id) return &uniform;
    }
    return nullptr;
}

void ShaderProgram::Use() const {
    glUseProgram(program);
}

void ShaderProgram::Set(const Uniform& uniform, float value) const {
    if (uniform.kind == GL_INT || uniform.kind == GL_BOOL) {
        glUniform1i(uniform.location, static_cast<GLint>(value));
    } else if (uniform.kind == GL_FLOAT) {
        glUniform1f(uniform.location, value);
    }
}

void ShaderProgram::Set(const Uniform& uniform, const Vec4& value) const {
    switch (uniform.kind) {
        case GL_INT:
        case GL_BOOL:
            glUniform1i(uniform.location, static_cast<GLint>(value.x));
            break;
        case GL_FLOAT:
            glUniform1f(uniform.location, value.x);
            break;
        case GL_FLOAT_VEC2:
            glUniform2f(uniform.location, value.x, value.y);
            break;
        case GL_FLOAT_VEC3:
            glUniform3f(uniform.location, value.x, value.y, value.z);
            break;
        case GL_FLOAT_VEC4:
            glUniform4f(uniform.location, value.x, value.y, value.z, value.w);
            break;
        default:
            break;
    }
}

void ShaderProgram::Set(const Uniform& uniform, const Matrix& value) const {
    if (uniform.kind == GL_FLOAT_MAT4)
        glUniformMatrix4fv(uniform.location, 1, GL_FALSE, glm::value_ptr(value));
}

// --- Shaders

std::shared_ptr<Shader> Shader::Create(std::string_view name, std::string_view source) {
    const std::shared_ptr<Shader> shader(new Shader);
    shader->name = name;
    shader->source_ = source;
    shader->ReadPragmas(source);
    LoadedShaders().push_back(shader);
    return shader;
}

std::shared_ptr<Asset> Shader::Load(const PackedAsset& packed, AssetSource&) {
    return Create(packed.path, packed.Text());
}

std::shared_ptr<Shader> Shader::Find(std::string_view name) {
    std::vector<std::weak_ptr<Shader>>& loaded = LoadedShaders();
    std::erase_if(loaded, [](const auto& shader) { return shader.expired(); });
    for (const auto& known : loaded) {
        if (std::shared_ptr<Shader> shader = known.lock(); shader->name == name) return shader;
    }
    const char* source = BuiltinShaderSource(name);
    if (!source) return nullptr;
    static auto* builtins = new std::vector<std::shared_ptr<Shader>>;  // they stay
    return builtins->emplace_back(Create(name, source));
}

void Shader::ReadPragmas(std::string_view source) {
    for (std::string_view line : Split(source, '\n')) {
        const std::vector<std::string_view> words = Split(Trim(line), ' ');
        if (words.size() < 3 || words[0] != "#pragma") continue;
        const std::string_view value = words[2];
        if (words[1] == "blend") {
            state_.blend = value == "alpha"           ? BlendMode::Alpha
                           : value == "premultiplied" ? BlendMode::Premultiplied
                           : value == "add"           ? BlendMode::Add
                           : value == "multiply"      ? BlendMode::Multiply
                                                      : BlendMode::Off;
        } else if (words[1] == "cull") {
            state_.cull = value == "off"     ? CullMode::Off
                          : value == "front" ? CullMode::Front
                                             : CullMode::Back;
        } else if (words[1] == "depth") {
            state_.depthTest = value != "off";
            state_.depthWrite = value == "on";
        } else if (words[1] == "queue") {
            queue_ = ParseNumber<int>(value).value_or(queue_);
        } else if (words[1] == "keywords") {
            for (size_t i = 2; i < words.size(); ++i) keywords_.emplace_back(words[i]);
        }
    }
}

uint32_t Shader::KeywordMask(const std::vector<std::string>& keywords) const {
    uint32_t mask = 0;
    for (size_t i = 0; i < keywords_.size() && i < 32; ++i) {
        if (std::find(keywords.begin(), keywords.end(), keywords_[i]) != keywords.end()) mask |= 1u << i;
    }
    return mask;
}

const ShaderProgram* Shader::Program(uint32_t keywordMask) const {
    if (!Device::IsReady()) return nullptr;
    for (Variant& variant : variants_) {
        if (variant.keywords != keywordMask) continue;
        if (variant.generation != Device::Generation()) {
            variant.program = Compile(keywordMask);
            variant.generation = Device::Generation();
        }
        return variant.program.get();
    }
    variants_.push_back({keywordMask, Device::Generation(), Compile(keywordMask)});
    return variants_.back().program.get();
}

bool Shader::HasProperty(PropertyId id) const {
    const ShaderProgram* program = Program(0);
    if (program) return program->Find(id) != nullptr;
    return source_.find(id.Name()) != std::string::npos;
}

std::unique_ptr<ShaderProgram> Shader::Compile(uint32_t keywordMask) const {
    std::string head;
    for (size_t i = 0; i < keywords_.size(); ++i) {
        if (keywordMask >> i & 1) head += "#define " + keywords_[i] + "\n";
    }
    const GLuint vertex = CompileStage(name, GL_VERTEX_SHADER, head, source_);
    const GLuint fragment = vertex ? CompileStage(name, GL_FRAGMENT_SHADER, head, source_) : 0;
    if (!fragment) {
        glDeleteShader(vertex);
        return nullptr;
    }
    auto made = std::make_unique<ShaderProgram>();
    made->program = glCreateProgram();
    glAttachShader(made->program, vertex);
    glAttachShader(made->program, fragment);
    for (GLuint i = 0; i < std::size(attributes); ++i) glBindAttribLocation(made->program, i, attributes[i]);
    glLinkProgram(made->program);
    glDeleteShader(vertex);
    glDeleteShader(fragment);
    GLint isSound = 0;
    glGetProgramiv(made->program, GL_LINK_STATUS, &isSound);
    if (!isSound) {
        char log[2048] = {};
        glGetProgramInfoLog(made->program, sizeof log, nullptr, log);
        LogError("Shader {0} doesn't link: {1}", name, Trim(log));
        glDeleteProgram(made->program);
        return nullptr;
    }
    made->Use();
    GLint count = 0;
    glGetProgramiv(made->program, GL_ACTIVE_UNIFORMS, &count);
    int unit = 0;
    for (GLint i = 0; i < count; ++i) {
        char uniformName[128];
        GLint size = 0;
        GLenum kind = 0;
        glGetActiveUniform(made->program, static_cast<GLuint>(i), sizeof uniformName, nullptr, &size, &kind,
                           uniformName);
        const GLint location = glGetUniformLocation(made->program, uniformName);
        const bool isTexture = kind == GL_SAMPLER_2D;
        made->uniforms.push_back({PropertyId(uniformName), location, kind, isTexture ? unit : -1,
                                  std::string_view(uniformName).starts_with("u_")});
        if (isTexture) glUniform1i(location, unit++);
    }
    return made;
}

Shader::~Shader() {
    for (const Variant& variant : variants_) {
        if (variant.program && Device::IsReady() && variant.generation == Device::Generation()) {
            glDeleteProgram(variant.program->program);
        }
    }
}

}  // namespace engine
