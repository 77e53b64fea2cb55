#pragma once
// What the tools for models, materials and pictures are told by folder. The running game reads none of it.

#include "engine/gfx/light.h"
#include "engine/gfx/material.h"
#include "engine/gfx/renderer.h"
#include "engine/reflect/enum.h"
#include "engine/scene/scene_object.h"
#include "tools/art/named_records.h"
#include "tools/art/proto_setting.h"

// A material by the end of its name.
struct MaterialCfg {
    static void Describe(engine::TypeBuilder<MaterialCfg>& type);
    std::string surfix;
    std::shared_ptr<engine::Material> prototype;
};

class MaterialSetting : public NamedRecords<MaterialCfg, &MaterialCfg::surfix> {
  public:
    const MaterialCfg* FindMaterialConifg(std::string_view surfix) const { return mapping.Find(surfix); }
};

// The materials that a model has at lower levels of detail.
struct ShaderConfig {
    struct TextureProperty {
        static void Describe(engine::TypeBuilder<TextureProperty>& type);
        std::string propertyName;
        std::string surfix;
    };
    struct MaterialProperty {
        static void Describe(engine::TypeBuilder<MaterialProperty>& type);
        std::string surfix;
        std::shared_ptr<engine::Material> proto;
        std::vector<TextureProperty> texproperties;
    };
    static void Describe(engine::TypeBuilder<ShaderConfig>& type);
    std::vector<MaterialProperty> lodMaterials;
};

struct UIImageQuality {
    TARN_CLASS_ENUM(TextureCompression, int32_t, Uncompressed, Compressed, CompressedHQ, CompressedLQ)
    static void Describe(engine::TypeBuilder<UIImageQuality>& type);
    bool useCompression = true;
    TextureCompression textureCompression = TextureCompression::Uncompressed;
    bool useAtlas = true;
};

// A form of a shader that must be packed although no material asks for it.
struct ShaderViriantConfig {
    static void Describe(engine::TypeBuilder<ShaderViriantConfig>& type);
    std::string path;
    std::vector<int> viriantPasses;  // the shader's passes by number
    std::vector<std::string> keyWords;
};

// How head, eyes and spine of a model are found among its bones.
struct IKConfig {
    static void Describe(engine::TypeBuilder<IKConfig>& type);
    std::string headSurfix;
    std::string eyePrefix;
    std::vector<std::string> spineContains;
};

struct LODConfig {
    struct LODLevel {
        static void Describe(engine::TypeBuilder<LODLevel>& type);
        std::string surfix;
        float relativeHeight = 0;  // share of the screen's height from which it shows
        int skinQuality = 0;       // bones for each vertex; 0: all
    };
    struct TemplateBehaviour {
        static void Describe(engine::TypeBuilder<TemplateBehaviour>& type);
        engine::Ref<engine::SceneObject> templateObject;
        std::string templateBehaviour;  // a component's class
    };
    static void Describe(engine::TypeBuilder<LODConfig>& type);
    std::vector<LODLevel> levels;
    std::string selfSurfix;  // of the player's own model
    std::vector<LODLevel> selfLevels;
    std::string nakeSurfix;
    std::vector<LODLevel> nakeLevels;
    std::vector<TemplateBehaviour> templateBehaviours;
};

using SpecificProtoAnimator = SpecificProto<std::shared_ptr<engine::Asset>>;
using SpecificProtoIK = SpecificProto<IKConfig>;
using SpecificProtoLOD = SpecificProto<LODConfig>;
using SpecificProtoShader = SpecificProto<ShaderConfig>;
using SpecificUIImageQuality = SpecificProto<UIImageQuality>;

// What the tools have found below an object.
class RendererGroup : public engine::Component {
    TARN_TYPE(RendererGroup, engine::Component, "RendererGroup")
  public:
    static void Describe(engine::TypeBuilder<RendererGroup>& type);
    std::vector<engine::Ref<engine::Renderer>> allRenderersInChildren;
    std::vector<engine::Ref<engine::Light>> allLightsInChildren;
};
