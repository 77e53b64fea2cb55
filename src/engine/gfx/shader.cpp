#include "engine/gfx/shader.h"

#include <algorithm>
#include <glm/gtc/type_ptr.hpp>

#include "engine/base/console.h"
#include "engine/base/ordered_map.h"
#include "engine/base/text.h"
#include "engine/gfx/builtin_shaders.h"
#include "engine/gfx/gl.h"
#include "engine/gfx/shader_library.h"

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

// Clears out dead entries on each call, which is why Find can use what lock() gives without a
// check. Erasing moves entries, so no reference into the list may be kept across another call.
std::vector<std::weak_ptr<Shader>>& LoadedShaders() {
    static auto* shaders = new std::vector<std::weak_ptr<Shader>>;
    std::erase_if(*shaders, [](const auto& shader) { return shader.expired(); });
    return *shaders;
}

// The index is the location that Compile binds, so the order must be that of VertexPart. The
// assertion below compares only the lengths.
constexpr const char* attributes[] = {"a_position", "a_normal",  "a_uv",  "a_color", "a_tangent",
                                      "a_joints",   "a_weights", "a_uv2", "a_extra"};
static_assert(std::size(attributes) == static_cast<size_t>(VertexPart::Count));

constexpr std::string_view drawKeywords[] = {"SKINNED", "LIGHTMAP", "SHADOWS", "FOG", "DEPTH_ONLY"};
static_assert(std::size(drawKeywords) == static_cast<size_t>(DrawKeyword::Count));

GLuint CompileStage(const std::string& name, GLenum stage, const std::string& head,
                    const std::string& source) {
    // GLSL wants #version first. The #line starts the count anew after the defines and the
    // library, so that lines in the log are those of the shader's own text.
    const std::string text =
        "#version 300 es\nprecision highp float;\nprecision highp int;\n"
        "precision highp sampler2DShadow;\n#define " +
        std::string(stage == GL_VERTEX_SHADER ? "VERTEX" : "FRAGMENT") + "\n" + head + "#line 1\n" + source;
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

// The reference points into a vector that grows, so it may dangle once a new name is added: copy
// the text to keep it.
const std::string& PropertyId::Name() const {
    return PropertyNames().names[id_];
}

// --- Programs

const ShaderProgram::Uniform* ShaderProgram::Find(PropertyId id) const {
    for (const std::vector<Uniform>* uniforms : {&renderers_, &properties_}) {
        for (const Uniform& uniform : *uniforms) {
            if (uniform.id == id) return &uniform;
        }
    }
    return nullptr;
}

void ShaderProgram::Use() const {
    gl::UseProgram(program_.Get());
}

void ShaderProgram::SetFirstInstance(uint32_t instance) const {
    // GL starts uniforms at 0 after linking, as setInstance_ does, so a first call with 0 rightly
    // sends nothing. The program must be in use, since glUniform1i writes to the current one.
    if (setInstance_ != instance) glUniform1i(firstInstance_, static_cast<GLint>(instance));
    setInstance_ = instance;
}

void ShaderProgram::Set(const Uniform& uniform, const Vec4& value) const {
    // Whole numbers are cut towards zero: 2.9 sets 2, and 0.5 makes a bool false. Textures and
    // matrices match no case and are left as they are.
    switch (uniform.kind) {
        case GL_INT:
        case GL_BOOL:
            return glUniform1i(uniform.location, static_cast<GLint>(value.x));
        case GL_FLOAT:
            return glUniform1f(uniform.location, value.x);
        case GL_FLOAT_VEC2:
            return glUniform2f(uniform.location, value.x, value.y);
        case GL_FLOAT_VEC3:
            return glUniform3f(uniform.location, value.x, value.y, value.z);
        case GL_FLOAT_VEC4:
            return glUniform4f(uniform.location, value.x, value.y, value.z, value.w);
        default:
            break;
    }
}

void ShaderProgram::Set(PropertyId id, std::span<const Vec4> values) const {
    const Uniform* uniform = Find(id);
    if (!uniform || values.empty()) return;
    // Only arrays of Vec4 take more than the first value. With 4 places and 2 values, places 0 and
    // 1 are set and the other two keep what they had; surplus values are dropped.
    if (uniform->count == 1 || uniform->kind != GL_FLOAT_VEC4) return Set(*uniform, values.front());
    const int count = std::min(uniform->count, static_cast<int>(values.size()));
    glUniform4fv(uniform->location, count, glm::value_ptr(values.front()));
}

void ShaderProgram::Set(PropertyId id, const Matrix& value) const {
    const Uniform* uniform = Find(id);
    if (uniform && uniform->kind == GL_FLOAT_MAT4) {
        glUniformMatrix4fv(uniform->location, 1, GL_FALSE, glm::value_ptr(value));
    }
}

// --- Shaders

std::shared_ptr<Shader> Shader::Create(std::string_view name, std::string_view source) {
    const std::shared_ptr<Shader> shader(new Shader);
    shader->name = name;
    for (std::string_view line : Split(source, '\n')) {
        shader->ReadPragma(Split(Trim(line), ' '));
        shader->source_.append(line.substr(0, line.find("//"))).append("\n");
    }
    shader->ReadUniforms();
    // Only now, as the masks need the full list of keywords. One that the shader doesn't name
    // gives 0, which is what Knows() tests.
    for (size_t i = 0; i < std::size(drawKeywords); ++i) {
        shader->drawMasks_[i] = shader->KeywordMask({std::string(drawKeywords[i])});
    }
    // The same name and text lead to the same programs, so the new shader takes over the list of
    // variants, and what either compiles later serves both.
    for (const auto& known : LoadedShaders()) {
        const std::shared_ptr<Shader> other = known.lock();
        if (other && other->name == name && other->source_ == shader->source_)
            shader->variants_ = other->variants_;
    }
    if (!shader->variants_) shader->variants_ = std::make_shared<std::vector<Variant>>();
    LoadedShaders().push_back(shader);
    return shader;
}

std::shared_ptr<Asset> Shader::Load(const PackedAsset& packed, AssetSource&) {
    return Create(packed.path, packed.Text());
}

// The oldest living shader of this name wins, also over a built-in one. Built-in ones are made at
// the first request and held here, as LoadedShaders alone wouldn't keep them alive; later calls
// find them in the loop.
std::shared_ptr<Shader> Shader::Find(std::string_view name) {
    for (const auto& known : LoadedShaders()) {
        if (std::shared_ptr<Shader> shader = known.lock(); shader->name == name) return shader;
    }
    const char* source = BuiltinShaderSource(name);
    if (!source) return nullptr;
    static auto* builtins = new std::vector<std::shared_ptr<Shader>>;  // they stay
    return builtins->emplace_back(Create(name, source));
}

void Shader::ReadPragma(const std::vector<std::string_view>& words) {
    if (words.size() < 3 || words[0] != "#pragma") return;
    const std::string_view value = words[2];
    if (words[1] == "blend") {
        state_.blend = value == "alpha"           ? BlendMode::Alpha
                       : value == "premultiplied" ? BlendMode::Premultiplied
                       : value == "add"           ? BlendMode::Add
                       : value == "multiply"      ? BlendMode::Multiply
                                                  : BlendMode::Off;
    } else if (words[1] == "cull") {
        state_.cull = value == "off" ? CullMode::Off : value == "front" ? CullMode::Front : CullMode::Back;
    } else if (words[1] == "depth") {
        // Any word but on and off acts as test: depthTest is true and depthWrite false.
        state_.depthTest = value != "off";
        state_.depthWrite = value == "on";
    } else if (words[1] == "queue") {
        queue_ = ParseNumber<int>(value).value_or(queue_);
    } else if (words[1] == "keywords") {
        keywords_.insert(keywords_.end(), words.begin() + 2, words.end());
    } else if (words[1] == "use") {
        for (size_t i = 2; i < words.size(); ++i) Use(words[i]);
    } else if (words[1] == "default") {
        DefaultValue& made = defaults_.emplace_back(DefaultValue{PropertyId(value), Vec4(0)});
        for (size_t i = 3; i < words.size() && i < 7; ++i) {
            made.value[static_cast<int>(i - 3)] = ParseNumber<float>(words[i]).value_or(0);
        }
    }
}

// Parts are joined in the order they are named, so one that needs another must come after it. A
// keyword listed twice takes two bits, which KeywordMask sets together, and the repeated define
// does no harm.
void Shader::Use(std::string_view part) {
    const ShaderPart* known = FindShaderPart(part);
    if (!known) return LogError("Shader {0} uses {1}, which isn't there", name, part);
    library_ += known->source;
    for (std::string_view keyword : Split(known->keywords, ' ')) {
        if (!keyword.empty()) keywords_.emplace_back(keyword);
    }
}

// From the text, so that materials know their properties without a drawing context and in every variant.
void Shader::ReadUniforms() {
    constexpr std::string_view word = "uniform ";
    std::string_view rest = source_;
    // "uniform vec4 _Color, _Tint[2];" is split into "vec4 _Color" and "_Tint[2]", which leave
    // _Color and _Tint. Only the shader's own text is read, so a property declared in a library
    // part wouldn't be listed.
    for (size_t at = rest.find(word); at != std::string_view::npos; at = rest.find(word)) {
        rest.remove_prefix(at + word.size());
        for (std::string_view part : Split(rest.substr(0, rest.find(';')), ',')) {
            part = Trim(part.substr(0, part.find('[')));
            const std::string_view uniform = part.substr(part.find_last_of(" \t\n") + 1);
            if (!uniform.starts_with("u_")) properties_.emplace_back(uniform);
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

// Translates the fixed bits of DrawKeyword into this shader's own. With the keywords SKINNED and
// FOG, Fog comes in as bit 3 (8) and leaves as bit 1 (2); what the shader doesn't name adds
// nothing.
uint32_t Shader::KeywordMask(DrawKeywords keywords) const {
    uint32_t mask = 0;
    for (size_t i = 0; i < drawMasks_.size(); ++i) {
        if (keywords >> i & 1) mask |= drawMasks_[i];
    }
    return mask;
}

const ShaderProgram* Shader::Program(uint32_t keywordMask) const {
    if (!Device::IsReady()) return nullptr;
    // A variant that failed stays in the list with a null program, so that it is compiled and
    // logged once and not at each request. The list owns the programs: a pointer holds while the
    // list grows, but not after a lost program is replaced.
    for (Variant& variant : *variants_) {
        if (variant.keywords != keywordMask) continue;
        if (variant.program && variant.program->IsLost()) variant.program = Compile(keywordMask);
        return variant.program.get();
    }
    variants_->push_back({keywordMask, Compile(keywordMask)});
    return variants_->back().program.get();
}

bool Shader::HasProperty(PropertyId id) const {
    return std::find(properties_.begin(), properties_.end(), id) != properties_.end();
}

Vec4 Shader::Default(PropertyId id) const {
    for (const DefaultValue& known : defaults_) {
        if (known.id == id) return known.value;
    }
    return Vec4(0);
}

std::unique_ptr<ShaderProgram> Shader::Compile(uint32_t keywordMask) const {
    std::string head;
    for (size_t i = 0; i < keywords_.size(); ++i) {
        if (keywordMask >> i & 1) head += "#define " + keywords_[i] + "\n";
    }
    // After the defines, because the #ifdef lines of the library test them.
    head += library_;
    const GLuint vertex = CompileStage(name, GL_VERTEX_SHADER, head, source_);
    const GLuint fragment = vertex ? CompileStage(name, GL_FRAGMENT_SHADER, head, source_) : 0;
    auto made = std::make_unique<ShaderProgram>();
    made->program_ = GpuName(GpuName::Kind::Program);
    const GLuint program = made->program_.Get();
    if (fragment) {
        glAttachShader(program, vertex);
        glAttachShader(program, fragment);
        // This counts only at the next link, so it must come before glLinkProgram. Names that the
        // shader lacks are ignored.
        for (GLuint i = 0; i < std::size(attributes); ++i) glBindAttribLocation(program, i, attributes[i]);
        glLinkProgram(program);
    }
    glDeleteShader(vertex);
    glDeleteShader(fragment);
    if (!fragment) return nullptr;
    GLint isSound = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &isSound);
    if (!isSound) {
        char log[2048] = {};
        glGetProgramInfoLog(program, sizeof log, nullptr, log);
        LogError("Shader {0} doesn't link: {1}", name, Trim(log));
        return nullptr;
    }
    made->FindUniforms();
    return made;
}

void ShaderProgram::FindUniforms() {
    Use();
    GLint count = 0;
    glGetProgramiv(program_.Get(), GL_ACTIVE_UNIFORMS, &count);
    int units = 0;
    for (GLint i = 0; i < count; ++i) {
        char text[128];
        GLint size = 0;
        GLenum kind = 0;
        glGetActiveUniform(program_.Get(), static_cast<GLuint>(i), sizeof text, nullptr, &size, &kind, text);
        const GLint location = glGetUniformLocation(program_.Get(), text);
        if (location < 0) continue;                                                    // it stands in a block
        const std::string_view whole = text, name = whole.substr(0, whole.find('['));  // an array's is "x[0]"
        Uniform uniform{PropertyId(name), location, kind, size, -1};
        if (kind == GL_SAMPLER_2D || kind == GL_SAMPLER_2D_SHADOW) {
            // Textures of the renderer and of the material share one count, so that no two get the
            // same unit. The program remembers the unit, so it is set just once.
            uniform.unit = units++;
            glUniform1i(location, uniform.unit);
        }
        (name.starts_with("u_") ? renderers_ : properties_).push_back(uniform);
    }
    const auto connect = [this](const char* block, GpuBlocks::Slot slot) {
        const GLuint index = glGetUniformBlockIndex(program_.Get(), block);
        if (index == GL_INVALID_INDEX) return false;
        glUniformBlockBinding(program_.Get(), index, static_cast<GLuint>(slot));
        return true;
    };
    // Without the block firstInstance_ stays -1, and TakesInstances() says no.
    if (connect("Instances", GpuBlocks::Slot::Instances)) {
        firstInstance_ = glGetUniformLocation(program_.Get(), "u_firstInstance");
    }
    connect("Bones", GpuBlocks::Slot::Bones);
}

}  // namespace engine
