/*
 * Keeps the values that hold for all materials in one Globals, made at first use and shared by
 * every call. Setters replace the entry with the same id or append one, so that an id stands in
 * its list once. Readers search the lists from the front and get null, or zero from GetVector, for
 * what nobody has set.
 */
#include "engine/gfx/shader_globals.h"

#include <algorithm>

#include "engine/gfx/texture.h"

namespace engine {

namespace {

template <class T>
struct Named {
    PropertyId id;
    T value;
};

struct Globals {
    std::vector<Named<Vec4>> vectors;
    std::vector<Named<std::shared_ptr<Texture>>> textures;
    std::vector<std::string> keywords;
    uint32_t keywordChanges = 0;
};

Globals& All() {
    static auto* all = new Globals;  // materials may be drawn until the program is gone
    return *all;
}

// The pointer leads into the vector, so it holds only until another id is added.
template <class T>
T* Find(std::vector<Named<T>>& values, PropertyId id) {
    const auto found =
        std::find_if(values.begin(), values.end(), [id](const Named<T>& value) { return value.id == id; });
    return found == values.end() ? nullptr : &found->value;
}

template <class T>
void Set(std::vector<Named<T>>& values, PropertyId id, T value) {
    if (T* known = Find(values, id)) {
        *known = std::move(value);
    } else {
        values.push_back({id, std::move(value)});
    }
}

}  // namespace

void ShaderGlobals::SetVector(PropertyId id, const Vec4& value) {
    Set(All().vectors, id, value);
}

// A null texture lets go of the old one, but the entry stays: FindTexture then gives a pointer to
// an empty shared_ptr, not null.
void ShaderGlobals::SetTexture(PropertyId id, std::shared_ptr<Texture> texture) {
    Set(All().textures, id, std::move(texture));
}

void ShaderGlobals::SetKeyword(std::string_view keyword, bool on) {
    // Setting what holds already isn't counted, so KeywordChanges() moves only when Keywords()
    // does. It also keeps a keyword from being listed twice.
    if (HasKeyword(keyword) == on) return;
    std::vector<std::string>& keywords = All().keywords;
    if (on) {
        keywords.emplace_back(keyword);
    } else {
        std::erase(keywords, keyword);
    }
    ++All().keywordChanges;
}

Vec4 ShaderGlobals::GetVector(PropertyId id) {
    const Vec4* value = FindVector(id);
    return value ? *value : Vec4(0);
}

Color ShaderGlobals::GetColor(PropertyId id) {
    const Vec4 value = GetVector(id);
    return {value.x, value.y, value.z, value.w};
}

bool ShaderGlobals::HasKeyword(std::string_view keyword) {
    const std::vector<std::string>& keywords = All().keywords;
    return std::find(keywords.begin(), keywords.end(), keyword) != keywords.end();
}

const Vec4* ShaderGlobals::FindVector(PropertyId id) {
    return Find(All().vectors, id);
}

const std::shared_ptr<Texture>* ShaderGlobals::FindTexture(PropertyId id) {
    return Find(All().textures, id);
}

const std::vector<std::string>& ShaderGlobals::Keywords() {
    return All().keywords;
}

uint32_t ShaderGlobals::KeywordChanges() {
    return All().keywordChanges;
}

}  // namespace engine
