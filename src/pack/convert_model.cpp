// Models in glTF: the asset of the source's own path is a template with the nodes of the default scene;
// meshes, materials and embedded pictures stand beside it ("Assets/Models/Tree.Trunk.mesh").

#include <charconv>
#include <cmath>
#include <glm/gtc/type_ptr.hpp>
#include <nlohmann/json.hpp>
#include <set>
#include <tiny_gltf.h>

#include "engine/base/format.h"
#include "engine/base/path_text.h"
#include "engine/gfx/mesh.h"
#include "pack/conversion.h"
#include "pack/model_bones.h"
#include "pack/source_checks.h"

namespace {

using Json = nlohmann::ordered_json;
using engine::Format;

constexpr size_t mostVertices = 100000;  // phones draw it

// Pictures are packed as they are.
bool KeepPicture(tinygltf::Image* image, int, std::string*, std::string*, int, int,
                 const unsigned char* bytes, int size, void*) {
    // The bytes are still encoded. They go where tinygltf would put decoded pixels, and AddPicture
    // hands them on unchanged.
    image->image.assign(bytes, bytes + size);
    image->as_is = true;
    return true;
}

// One mesh out of its primitives, which become its parts. The x axis points the other way here, and texture
// coordinates begin at the bottom; whoever looks at a triangle still sees its corners in the same order.
class MeshBuilder {
  public:
    explicit MeshBuilder(const Accessors& accessors) : accessors_(accessors) {}

    // The names are gathered from all primitives first, because Append must know at the first
    // primitive whether a later one has the attribute. The result is moved out, so a builder
    // serves for one mesh only.
    engine::MeshData Build(const tinygltf::Mesh& mesh) {
        for (const tinygltf::Primitive& primitive : mesh.primitives) {
            for (const auto& [name, accessor] : primitive.attributes) present_.insert(name);
        }
        for (const tinygltf::Primitive& primitive : mesh.primitives) Add(primitive);
        // Only when no primitive has normals. If some have them, the others get `up3` from Append
        // instead.
        if (!present_.contains("NORMAL")) data_.ComputeNormals();
        return std::move(data_);
    }

  private:
    // Where only some primitives have an attribute, the others get `instead`.
    template <class T, class F>
    void Append(std::vector<T>& list, const tinygltf::Primitive& primitive, const char* name, int parts,
                T instead, F&& make) {
        // An attribute that no primitive has leaves its list empty.
        if (!present_.contains(name)) return;
        const auto found = primitive.attributes.find(name);
        if (found != primitive.attributes.end()) {
            const std::vector<float> numbers = accessors_.Read(found->second, parts);
            for (size_t i = 0; i < numbers.size(); i += static_cast<size_t>(parts))
                list.push_back(make(&numbers[i]));
        }
        // Brings the list to the length of the positions, which must have been added before. If a
        // first primitive of 4 vertices has no uv and a second of 3 has, the list holds 4 times
        // `instead` and then the 3 that were read. Without this the second one's values would land
        // on the first one's vertices.
        list.resize(data_.positions.size(), instead);
    }

    void Add(const tinygltf::Primitive& primitive) {
        // tinygltf has -1 for a mode that wasn't set, and glTF takes that as triangles.
        if (primitive.mode != TINYGLTF_MODE_TRIANGLES && primitive.mode != -1) {
            throw ModelMistake{"meshes of anything but triangles aren't supported"};
        }
        // Indices in glTF begin at 0 in each primitive, while here all share one vertex list. This
        // is what AddTriangles adds to them.
        const auto first = static_cast<uint32_t>(data_.positions.size());
        const auto position = primitive.attributes.find("POSITION");
        if (position == primitive.attributes.end()) throw ModelMistake{"a mesh has no positions"};
        const std::vector<float> places = accessors_.Read(position->second, 3);
        for (size_t i = 0; i < places.size(); i += 3) {
            data_.positions.emplace_back(-places[i], places[i + 1], places[i + 2]);
        }
        using engine::Vec2, engine::Vec3, engine::Vec4;
        // A v of 0.25 from the top becomes 0.75 from the bottom.
        const auto uv = [](const float* from) { return Vec2(from[0], 1 - from[1]); };
        Append(data_.normals, primitive, "NORMAL", 3, engine::up3,
               [](const float* from) { return Vec3(-from[0], from[1], from[2]); });
        Append(data_.uv, primitive, "TEXCOORD_0", 2, Vec2(0), uv);
        Append(data_.uv2, primitive, "TEXCOORD_1", 2, Vec2(0), uv);
        // Mirroring one axis turns round the cross product of normal and tangent, so the sign in w
        // has to change with it.
        Append(data_.tangents, primitive, "TANGENT", 4, Vec4(1, 0, 0, 1),
               [](const float* from) { return Vec4(-from[0], from[1], from[2], -from[3]); });
        AppendColors(primitive);
        // Vertices without weights follow the first bone of the skin entirely, together with the
        // zeros that the joints get below.
        Append(data_.weights, primitive, "WEIGHTS_0", 4, Vec4(1, 0, 0, 0),
               [](const float* from) { return Vec4(from[0], from[1], from[2], from[3]); });
        Append(data_.joints, primitive, "JOINTS_0", 4, std::array<uint8_t, 4>{}, [](const float* from) {
            std::array<uint8_t, 4> joints;
            for (int i = 0; i < 4; ++i) {
                // A joint is kept in one byte, so 255 is the last number that fits; a larger one
                // couldn't be cast without naming another bone.
                if (from[i] > 255) throw ModelMistake{"a mesh with more than 256 bones isn't supported"};
                joints[static_cast<size_t>(i)] = static_cast<uint8_t>(from[i]);
            }
            return joints;
        });
        AddTriangles(primitive, first);
    }

    void AppendColors(const tinygltf::Primitive& primitive) {
        const auto found = primitive.attributes.find("COLOR_0");
        // Colours come with three or four parts, and Append has to step through the numbers by the
        // right count. A primitive without colours gets opaque white.
        const bool hasAlpha = found != primitive.attributes.end() && accessors_.Parts(found->second) == 4;
        Append(data_.colors, primitive, "COLOR_0", hasAlpha ? 4 : 3, UINT32_MAX,
               [hasAlpha](const float* from) {
                   // With three parts the alpha bits are set from the start, which makes the
                   // colour opaque.
                   uint32_t color = hasAlpha ? 0 : 0xff000000;
                   for (int i = 0; i < (hasAlpha ? 4 : 3); ++i) {
                       // Stored in linear light, shown like the colours of pictures.
                       const float part = std::clamp(from[i], 0.f, 1.f),
                                   shown = i < 3 ? std::pow(part, 1 / 2.2f) : part;
                       // Red takes the lowest byte. Linear 0.5 is shown as 0.73, which gives 186
                       // or 0xba, so (0.5, 0, 1) without alpha becomes 0xffff00ba. Parts beyond 0
                       // to 1 were clamped, as they would spill into the next byte.
                       color |= static_cast<uint32_t>(std::lround(shown * 255)) << (8 * i);
                   }
                   return color;
               });
    }

    void AddTriangles(const tinygltf::Primitive& primitive, uint32_t first) {
        const auto from = static_cast<uint32_t>(data_.indices.size());
        if (primitive.indices >= 0) {
            for (const float index : accessors_.Read(primitive.indices, 1)) {
                data_.indices.push_back(first + static_cast<uint32_t>(index));
            }
        } else {
            // Without indices, each three vertices in a row are a triangle.
            for (uint32_t i = first; i < data_.positions.size(); ++i) data_.indices.push_back(i);
        }
        // Drops a last triangle that isn't complete: of 8 indices 6 stay. It counts from `from`,
        // so the parts before are left alone.
        data_.indices.resize(data_.indices.size() - (data_.indices.size() - from) % 3);
        data_.parts.push_back({from, static_cast<uint32_t>(data_.indices.size()) - from});
    }

    const Accessors& accessors_;
    std::set<std::string> present_;  // attributes that any primitive has
    engine::MeshData data_;
};

// Converts one model, once. The model refers to its pictures, materials, meshes and skins by
// number, so each of these is added before whatever uses it, and its path is stored at the same
// number. Most mistakes are thrown as ModelMistake and end the conversion; those of single
// animations are only noted.
class ModelConverter {
  public:
    explicit ModelConverter(Conversion& conversion) : conversion_(conversion), source_(conversion.files[0]) {}

    void Convert() {
        const bool isText = source_.path.ends_with(".gltf");
        // The nesting of a text is checked before the JSON parser gets to see it; a ".glb" passes
        // this check unseen.
        const auto file = conversion_.ReadChecked(source_, [=](const engine::FileView& view) {
            return isText ? FindNestingFault(view.Text()) : std::string();
        });
        if (!file) return;
        tinygltf::TinyGLTF loader;
        loader.SetImageLoader(KeepPicture, nullptr);
        std::string error, warning;
        // Files that the model names are looked for relative to this folder on the disk.
        const std::string folder = source_.disk.substr(0, source_.disk.rfind('/'));
        const auto size = static_cast<unsigned>(file->Bytes().size());
        // The first bytes decide which loader is used, not the ending of the path.
        const bool isBinary = file->Text().starts_with("glTF");
        const bool ok =
            isBinary
                ? loader.LoadBinaryFromMemory(&model_, &error, &warning, file->Bytes().data(), size, folder)
                : loader.LoadASCIIFromString(&model_, &error, &warning, file->Text().data(), size, folder);
        // Only the first line of the loader's message is shown.
        if (!ok) throw ModelMistake{error.substr(0, error.find('\n'))};
        // Extensions that the model merely uses don't stop it; only one that it can't be shown
        // without does.
        for (const std::string& extension : model_.extensionsRequired) {
            if (extension != "KHR_materials_unlit") throw ModelMistake{Format("it needs {0}", extension)};
        }
        for (const tinygltf::Buffer& buffer : model_.buffers) NoteFile(buffer.uri);
        for (const tinygltf::Image& image : model_.images) AddPicture(image);
        for (const tinygltf::Material& material : model_.materials) AddMaterial(material);
        for (const tinygltf::Mesh& mesh : model_.meshes) AddMesh(mesh);
        // Must stand before AddMotion and AddNode: the first puts the Animator into it, the second
        // appends to "children".
        template_ = {{"children", Json::array()}};
        AddMotion();
        if (!model_.scenes.empty()) {
            // The default scene is -1 when the file names none; then the first one is taken.
            // Without any scenes the template stays without children.
            const int scene = std::max(model_.defaultScene, 0);
            for (const int node : Accessors::At(model_.scenes, scene).nodes) {
                AddNode(node, 0, template_);
            }
        }
        AddObjects(conversion_.path, template_, true);
    }

    // The template as people would write it.
    std::string TemplateSource() const { return template_.dump(); }

  private:
    void NoteFile(const std::string& uri) {
        // A "data:" address carries its content in itself, so there is no other file to note.
        if (uri.empty() || uri.starts_with("data:")) return;
        conversion_.others.push_back(source_.path.substr(0, source_.path.rfind('/') + 1) + FileOf(uri));
    }

    // "My%20House.bin" is the address of "My House.bin".
    static std::string FileOf(std::string_view uri) {
        std::string file;
        for (size_t i = 0; i < uri.size(); ++i) {
            // What isn't a proper code stays as it is: the percent sign in "100%" or "%zz" is
            // copied like any other character.
            const auto code = uri[i] == '%' && i + 2 < uri.size() ? HexNumber(uri.substr(i + 1, 2)) : -1;
            file += code < 0 ? uri[i] : static_cast<char>(code);
            if (code >= 0) i += 2;
        }
        return file;
    }
    static int HexNumber(std::string_view digits) {
        int number = 0;
        const auto result = std::from_chars(digits.begin(), digits.end(), number, 16);
        // Both characters must be digits: in "2g" the reading stops after the 2, and the answer is
        // -1.
        return result.ec == std::errc() && result.ptr == digits.end() ? number : -1;
    }

    // "Assets/Models/Tree.Trunk.mesh"; a name that is taken gets a number.
    std::string PathFor(std::string name, std::string_view ending, std::string_view otherwise) {
        if (name.empty()) name = otherwise;
        // A slash in a name would put the asset into another folder, so "a/b" becomes "a_b".
        for (char& c : name) c = c == '/' || c == '\\' ? '_' : c;
        const std::string model = ModelPath();
        std::string path = Format("{0}.{1}{2}", model, name, ending);
        // The insertion that tests a path also reserves it. A second mesh "Trunk" becomes
        // "Tree.Trunk 2.mesh", so the numbers depend on the order in the model.
        for (int i = 2; !paths_.insert(path).second; ++i)
            path = Format("{0}.{1} {2}{3}", model, name, i, ending);
        return path;
    }

    void AddPicture(const tinygltf::Image& image) {
        NoteFile(image.uri);
        pictures_.push_back(PathFor(image.name, "", "picture"));
        conversion_.Add(pictures_.back(), "Texture", image.image);
    }

    void AddMaterial(const tinygltf::Material& material) {
        const tinygltf::PbrMetallicRoughness& surface = material.pbrMetallicRoughness;
        Json color = Json::array();
        for (size_t i = 0; i < surface.baseColorFactor.size(); ++i) {
            const double part = surface.baseColorFactor[i];
            // Stored in linear light, shown like the colours of pictures.
            color.push_back(i < 3 ? std::pow(part, 1 / 2.2) : part);
        }
        Json json = {{"class", "Material"},
                     {"shaderName", material.extensions.contains("KHR_materials_unlit") ? "Unlit" : "Lit"},
                     {"colors", Property("_Color", color)}};
        // The index is -1 when there is no texture. Otherwise it names a texture, which in turn
        // names the picture.
        if (surface.baseColorTexture.index >= 0) {
            const int picture = Accessors::At(model_.textures, surface.baseColorTexture.index).source;
            json["textures"] = Property("_MainTex", Accessors::At(pictures_, picture));
        }
        materials_.push_back(PathFor(material.name, ".mat", "material"));
        AddObjects(materials_.back(), json, false);
    }

    // Gives a list with a single pair of name and value, such as [["_MainTex",
    // "Assets/Models/Tree.Bark"]].
    static Json Property(const char* name, const Json& value) {
        return Json::array({Json::array({name, value})});
    }

    void AddMesh(const tinygltf::Mesh& mesh) {
        std::string error;
        const engine::MeshData data = MeshBuilder(accessors_).Build(mesh);
        // Counts the vertices of all primitives together, as they share one mesh.
        if (data.positions.size() > mostVertices) {
            throw ModelMistake{Format("mesh {0} has {1} vertices, {2} are possible", mesh.name,
                                      data.positions.size(), mostVertices)};
        }
        std::vector<uint8_t> bytes = data.Pack(error);
        if (!error.empty()) throw ModelMistake{Format("mesh {0}: {1}", mesh.name, error)};
        meshes_.push_back(PathFor(mesh.name, ".mesh", "mesh"));
        conversion_.Add(meshes_.back(), "Mesh", std::move(bytes));
    }

    // Bones become no objects. Skins hang right below the top, as they follow nothing but bones.
    void AddMotion() {
        // Must run before the nodes are added, because MakeNode looks up the paths in `skins_`. A
        // model with animations but no skins gets clips and no Animator.
        if (model_.skins.empty() && model_.animations.empty()) return;
        if (!model_.skins.empty()) {
            const std::string path = ModelPath() + ".skeleton";
            AddObjects(path, bones_.Skeleton(), false);
            template_["Animator"] = {{"skeleton", path}};
            for (const tinygltf::Skin& skin : model_.skins) {
                skins_.push_back(PathFor(skin.name, ".skin", "skin"));
                AddObjects(skins_.back(), bones_.Skin(skin), false);
            }
        }
        for (const tinygltf::Animation& animation : model_.animations) {
            std::string error;
            const engine::ClipData clip = bones_.Clip(animation, error);
            std::vector<uint8_t> bytes = error.empty() ? clip.Pack(error) : std::vector<uint8_t>();
            // Clips lie in the model's folder under their own name, without that of the model:
            // "Walk" in "Assets/Models/Tree" becomes "Assets/Models/Walk.anim".
            const std::string path = Format(
                "{0}{1}.anim", conversion_.path.substr(0, conversion_.path.rfind('/') + 1), animation.name);
            // Unlike other assets, a clip whose path is taken gets no number; it is a mistake. The
            // path is reserved only by a clip that has none so far.
            if (error.empty() && !paths_.insert(path).second) error = "there is another one of this name";
            if (error.empty()) {
                conversion_.Add(path, "Clip", std::move(bytes), "", clip.bones);
            } else {
                // Noted instead of thrown, so the remaining animations and the template are still
                // converted.
                conversion_.Fail(source_, Format("animation {0}: {1}", animation.name, error));
            }
        }
    }

    std::string ModelPath() const { return std::string(engine::WithoutEnding(conversion_.path)); }

    Json MakeNode(int index, int depth) {
        // The top nodes have depth 0, so 100 still passes. A circle of nodes that all come through
        // here ends at this line, too, instead of using up the stack.
        if (depth > 100) throw ModelMistake{"its nodes are nested too deeply"};
        const tinygltf::Node& node = Accessors::At(model_.nodes, index);
        Json json = {{"name", node.name.empty() ? Format("node {0}", index) : node.name}};
        AddPlace(json, node);
        if (node.mesh >= 0) {
            const bool isSkinned = node.skin >= 0;
            Json materials = Json::array();
            // MeshBuilder makes one part of each primitive, so there is one material for each in
            // the same order. A null keeps the place of a primitive without one.
            for (const tinygltf::Primitive& primitive : Accessors::At(model_.meshes, node.mesh).primitives) {
                materials.push_back(
                    primitive.material < 0 ? Json() : Json(Accessors::At(materials_, primitive.material)));
            }
            json[isSkinned ? "SkinnedRenderer" : "MeshRenderer"] = {
                {"mesh", Accessors::At(meshes_, node.mesh)}, {"materials", materials}};
            if (isSkinned) json["SkinBinding"] = {{"skin", Accessors::At(skins_, node.skin)}};
        }
        for (const int child : node.children) AddNode(child, depth + 1, json);
        return json;
    }

    // Hangs a node on `parent`, with two exceptions: a bone is skipped and its children go to the
    // top of the template, and a node with a skin goes to the top itself.
    void AddNode(int index, int depth, Json& parent) {
        const tinygltf::Node& node = Accessors::At(model_.nodes, index);
        if (!model_.skins.empty() && bones_.IsBone(index)) {
            // What is no bone but hangs on one stays, skins for instance.
            for (const int child : node.children) AddNode(child, depth + 1, template_);
            return;
        }
        Json json = MakeNode(index, depth);
        // In glTF the bones alone place a skinned mesh, and the place of its node doesn't count.
        // Left in, it would move the mesh a second time.
        if (node.skin >= 0) {
            for (const char* place : {"pos", "rot", "scale"}) json.erase(place);
        }
        (node.skin >= 0 ? template_ : parent)["children"].push_back(std::move(json));
    }

    static void AddPlace(Json& json, const tinygltf::Node& node) {
        std::vector<double> place = node.translation, turn = node.rotation, size = node.scale;
        // A matrix takes precedence over the separate values and is taken apart: its last column
        // is the place, the lengths of the other three are the sizes, and what remains is the
        // turn.
        if (node.matrix.size() == 16) {
            glm::dmat4 matrix = glm::make_mat4(node.matrix.data());
            place = {matrix[3].x, matrix[3].y, matrix[3].z};
            size.clear();
            for (int axis = 0; axis < 3; ++axis) size.push_back(glm::length(glm::dvec3(matrix[axis])));
            // No rotation can mirror, so a mirroring matrix gets a negative x size. With the
            // diagonal (1, 1, -1) the sizes become (-1, 1, 1), and the division below leaves (-1,
            // 1, -1), which is a half turn about y.
            if (glm::determinant(glm::dmat3(matrix)) < 0) size[0] = -size[0];
            for (int axis = 0; axis < 3; ++axis) {
                // A column of length 0 stays as it is, since dividing it would give no numbers.
                if (size[static_cast<size_t>(axis)] != 0) matrix[axis] /= size[static_cast<size_t>(axis)];
            }
            const glm::dquat rotation = glm::quat_cast(glm::dmat3(matrix));
            turn = {rotation.x, rotation.y, rotation.z, rotation.w};
        }
        // The nodes are mirrored along x just as MeshBuilder mirrors the vertices.
        if (place.size() == 3) json["pos"] = {-place[0], place[1], place[2]};
        // Mirroring x keeps turns about x and reverses those about y and z: a quarter turn about
        // y, (0, 0.71, 0, 0.71), becomes (0, -0.71, 0, 0.71).
        if (turn.size() == 4) json["rot"] = {turn[0], -turn[1], -turn[2], turn[3]};
        if (size.size() == 3) json["scale"] = size;
    }

    // Compiles the JSON and adds the result, as a template for a tree and otherwise as data with
    // the name of its type. Only the first error is reported. Bone names are handed on where the
    // JSON has "bones".
    void AddObjects(const std::string& path, const Json& json, bool isTree) {
        engine::CompiledObjects compiled = engine::CompileObjects(json.dump(), path, isTree);
        if (!compiled.errors.empty()) throw ModelMistake{compiled.errors[0]};
        conversion_.AddReferences(source_, compiled.references);
        conversion_.Add(path, isTree ? "Template" : "Data", std::move(compiled.bytes),
                        isTree ? "" : compiled.type->name, json.value("bones", std::vector<std::string>()));
    }

    Conversion& conversion_;
    const SourceFile& source_;
    // Members are set up in the order in which they stand here, so the model has to come before
    // the two that are given it, and the accessors before the bones.
    tinygltf::Model model_;
    const Accessors accessors_{model_};
    ModelBones bones_{model_, accessors_};
    Json template_;
    // Shared by pictures, materials, meshes, skins and clips, so none of them can take the path of
    // another.
    std::set<std::string> paths_;
    std::vector<std::string> pictures_, materials_, meshes_, skins_;  // the paths of what the model numbers
};

}  // namespace

// A ModelMistake from any depth of the conversion ends here and is noted at the model's file.
void ConvertModel(Conversion& conversion) {
    try {
        ModelConverter(conversion).Convert();
    } catch (const ModelMistake& mistake) {
        conversion.Fail(conversion.files[0], mistake.text);
    }
}

// Runs the whole conversion to get at the template's JSON, so the assets, noted files and
// animation mistakes land in the given conversion as well.
std::optional<std::string> ModelAsTemplate(Conversion& conversion) {
    try {
        ModelConverter converter(conversion);
        converter.Convert();
        return converter.TemplateSource();
    } catch (const ModelMistake&) {
        return std::nullopt;  // named where the model itself is converted
    }
}
