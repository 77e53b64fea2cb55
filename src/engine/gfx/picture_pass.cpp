/*
 * Turns a sorted draw list into calls and draws them for one view, be it in colour or for depth
 * alone. Begin has to come first: it settles the keywords of the pass, joins neighbouring entries
 * that look alike into calls with several instances, and uploads instances, bones and quads. Draw
 * then walks a range of these calls, binding a material where it changes and setting the values of
 * the view once for each program. Calls point at the entries of the list, which therefore has to
 * stay unchanged until the drawing is done.
 */
#include "engine/gfx/picture_pass.h"

#include "engine/base/time.h"
#include "engine/gfx/ground_shade.h"
#include "engine/gfx/light.h"
#include "engine/gfx/material.h"
#include "engine/gfx/render_settings.h"
#include "engine/gfx/shader_globals.h"
#include "engine/gfx/shadow_map.h"
#include "engine/gfx/ui_renderer.h"
#include "engine/scene/transform.h"

namespace engine {

namespace {

// Begin asserts the 64 bytes of an Instance. A block of 16384 bytes, for example, would hold 256
// of them.
constexpr size_t instancesInBlock = GpuBlocks::blockSize / 64;

// Null for an index outside the list and for a lightmap with neither colour nor shadow mask.
// AddCall sets the Lightmap keyword only when this finds something, and BindTextures relies on it,
// so the lightmaps mustn't change in between.
const Lightmap* LightmapOf(int index) {
    const std::vector<Lightmap>& maps = RenderSettings::Get().lightmaps;
    if (index < 0 || static_cast<size_t>(index) >= maps.size()) return nullptr;
    const Lightmap& map = maps[static_cast<size_t>(index)];
    return map.color || map.shadowMask ? &map : nullptr;
}

// The sign of the determinant: a scale of (-1, 1, 1) gives -1 and turns the triangles' winding
// round, while two negative axes cancel out.
bool IsMirrored(const Matrix& matrix) {
    return glm::dot(Vec3(matrix[0]), glm::cross(Vec3(matrix[1]), Vec3(matrix[2]))) < 0;
}

Vec4 Times(const Color& a, const Color& b) {
    return {a.r * b.r, a.g * b.g, a.b * b.b, 1};
}

// Begin, inverse length, metres more, weight of heights. The last two are the level's, so a stage goes without.
Vec4 FogRange(const Surroundings& surroundings) {
    static const PropertyId height = "FogHeight", horizontal = "FogHorizontal";
    // At least a centimetre, so that equal or swapped ends don't divide by zero or less. Fog from
    // 10 to 60 gives 1 / 50 = 0.02.
    const float length = std::max(surroundings.fogEnd - surroundings.fogStart, 0.01f);
    const bool isStage = &surroundings != &RenderSettings::Get();
    const Vec4* weight = isStage ? nullptr : ShaderGlobals::FindVector(height);
    return {surroundings.fogStart, 1 / length, isStage ? 0 : ShaderGlobals::GetFloat(horizontal),
            weight ? weight->x : 1};
}

}  // namespace

void PicturePass::Begin(DrawList& list, const PassView& view) {
    static_assert(sizeof(Instance) == 64);
    static uint64_t numbers = 0;
    view_ = view;
    eye_ = list.View().eye;
    // A new number for each pass, by which SetView tells whether a program has its values already.
    number_ = ++numbers;
    keywords_ = shadowKeyword_ = 0;
    if (view.isDepthOnly) {
        keywords_ = Bit(DrawKeyword::DepthOnly);
    } else {
        if (view.surroundings && view.surroundings->fog) keywords_ = Bit(DrawKeyword::Fog);
        if (view.shadows && view.shadows->IsThere()) shadowKeyword_ = Bit(DrawKeyword::Shadows);
    }
    calls_.clear();
    instances_.clear();
    AddCalls(list.SortedOpaque());
    // Opaque calls come before this place, transparent ones from here on.
    firstTransparent_ = calls_.size();
    AddCalls(list.SortedTransparent());
    list.UploadQuads();
    BonePalettes::Upload();
    // Only after both lists, since AddCall adds to instances_ all the time.
    blocks_.Upload(std::as_bytes(std::span(instances_)));
}

// Entries and their matrices lie all over the memory, so they are called in ahead.
void PicturePass::AddCalls(std::span<const DrawList::Item> items) {
    constexpr size_t ahead = 8;
    for (size_t i = 0; i < items.size(); ++i) {
        // The entry is fetched 16 items ahead and its matrix 8 ahead. By then the entry should
        // have arrived, so reading its pointer to the matrix doesn't have to wait.
        if (i + 2 * ahead < items.size()) __builtin_prefetch(items[i + 2 * ahead].entry);
        if (i + ahead < items.size()) __builtin_prefetch(items[i + ahead].entry->toWorld);
        AddCall(*items[i].entry);
    }
}

void PicturePass::AddCall(const DrawEntry& entry) {
    if (entry.canvas) {
        // A canvas takes no instance and can't be repeated, so it stays a call of its own and
        // keeps its place among the others.
        calls_.push_back({&entry, nullptr, 0, 0, 1, 0, false, false});
        return;
    }
    const Material* material = entry.material ? entry.material : Material::Default().get();
    const Shader* shader = material->GetShader().get();
    const bool isOnBones = entry.palette != DrawEntry::noPalette;
    DrawKeywords keywords = keywords_ | (isOnBones ? Bit(DrawKeyword::Skinned) : 0);
    uint64_t lights = 0;
    if (view_.isDepthOnly) {
        // A shader without a variant for depth alone is replaced by the default material, in this
        // pass only.
        if (!shader || !shader->Knows(DrawKeyword::DepthOnly)) material = Material::Default().get();
    } else {
        if (entry.lightmap >= 0 && LightmapOf(entry.lightmap)) keywords |= Bit(DrawKeyword::Lightmap);
        if (entry.receivesShadows) keywords |= shadowKeyword_;
        if (view_.lights) lights = view_.lights->Choose(entry.layer, entry.place);
    }
    const bool isMirrored = entry.toWorld && IsMirrored(*entry.toWorld);
    // Only the last call is looked at, so the order of the list decides how much is joined. All
    // that Draw sets once for a call has to be equal here.
    if (!calls_.empty()) {
        Call& last = calls_.back();
        const DrawEntry& known = *last.entry;
        if (last.canRepeat && last.material == material && known.shape.mesh == entry.shape.mesh &&
            known.shape.firstIndex == entry.shape.firstIndex && last.keywords == keywords &&
            last.lights == lights && last.isMirrored == isMirrored && known.lightmap == entry.lightmap &&
            instances_.size() % instancesInBlock != 0 &&
            (!isOnBones ||
             known.palette / BonePalettes::mostBones == entry.palette / BonePalettes::mostBones)) {
            ++last.instances;
            return Append(entry);
        }
    }
    // Knowing the Skinned keyword stands for taking instances. Other shaders get their matrix from
    // a uniform, which holds for one entry, so each entry needs its own call.
    const bool canRepeat = !material->GetShader() || material->GetShader()->Knows(DrawKeyword::Skinned);
    calls_.push_back({&entry, material, keywords, static_cast<uint32_t>(instances_.size()), 1, lights,
                      isMirrored, canRepeat});
    Append(entry);
}

// Each entry that isn't a canvas adds exactly one instance, also when its program won't read it;
// so firstInstance and the count of a call stay in step with the list.
void PicturePass::Append(const DrawEntry& entry) {
    Instance& instance = instances_.emplace_back();
    if (entry.palette != DrawEntry::noPalette) {
        // On bones there is no matrix, just the place of the palette within the block that Draw
        // binds.
        instance.rows[0].x = static_cast<float>(entry.palette % BonePalettes::mostBones);
    } else if (entry.toWorld) {
        const Matrix& m = *entry.toWorld;
        // The matrix is stored by columns and the instance by rows, without the last row (0, 0, 0,
        // 1). A move by (5, 0, 2) gives (1,0,0,5), (0,1,0,0) and (0,0,1,2).
        for (int row = 0; row < 3; ++row) instance.rows[row] = {m[0][row], m[1][row], m[2][row], m[3][row]};
    } else {
        for (int row = 0; row < 3; ++row) instance.rows[row] = {row == 0, row == 1, row == 2, 0};
    }
    instance.lightmap = entry.lightmapScaleOffset;
}

void PicturePass::SetView(const ShaderProgram& program) const {
    static const PropertyId viewProjection = "u_viewProjection", cameraPosition = "u_cameraPosition",
                            ambient = "u_ambient", ambientSky = "u_ambientSky",
                            ambientGround = "u_ambientGround", time = "u_time", fogColor = "u_fogColor",
                            fogRange = "u_fogRange", fogGlow = "u_fogGlow", sunWay = "u_sunWay",
                            sunColor = "u_sunColor", toShadow = "u_toShadow", shadow = "u_shadow",
                            shadowEye = "u_shadowEye", shadowSlope = "u_shadowSlope",
                            groundShadePlace = "u_groundShadePlace";
    // Uniforms stay with their program, so once in a pass is enough however often Draw comes back
    // to it.
    if (program.view == number_) return;
    program.view = number_;
    program.Set(viewProjection, view_.viewProjection);
    program.Set(cameraPosition, Vec4(eye_, 1));
    program.Set(time, Time::Now());
    if (!view_.surroundings) return;
    const Surroundings& settings = *view_.surroundings;
    program.Set(ambient, Times(settings.ambientColor, {}));
    program.Set(ambientSky, Times(settings.ambientColor, settings.ambientSkyTint));
    program.Set(ambientGround, Times(settings.ambientColor, settings.ambientGroundTint));
    program.Set(fogColor, Times(settings.fogColor, {}));
    program.Set(fogRange, FogRange(settings));
    const Light* sun = view_.lights ? view_.lights->MainLight() : nullptr;
    // Points from the ground towards the light, against the way it shines. Without a main light
    // the direction is up and the colour black, which also overwrites the sun of an earlier pass.
    const Vec3 way = sun ? -sun->GetTransform()->Forward() : up3;
    const Vec3 color = sun ? Vec3(sun->color.r, sun->color.g, sun->color.b) * sun->intensity : zero3;
    program.Set(sunWay, Vec4(way, 0));
    program.Set(sunColor, Vec4(color, 1));
    program.Set(fogGlow, Vec4(color * 0.25f, 1));
    if (view_.ground) program.Set(groundShadePlace, view_.ground->Place());
    if (view_.shadows && view_.shadows->IsThere()) {
        // Shadows fade over the last fifth of their reach: with 50 the fade takes 10, so the
        // shader gets 40 as its begin and 0.1 as the inverse length.
        const float reach = view_.shadows->Reach(), fade = reach * 0.2f;
        program.Set(toShadow, view_.shadows->ToShadow());
        program.Set(shadowEye, Vec4(eye_, view_.shadows->Texel()));
        program.Set(shadowSlope, Vec4(view_.shadows->GroundSlope(), 0, 0));
        program.Set(shadow,
                    Vec4(settings.shadowStrength, 1 / static_cast<float>(view_.shadows->Depth().Width()),
                         reach - fade, 1 / fade));
    }
}

void PicturePass::BindTextures(const ShaderProgram& program, const Call& call) const {
    static const PropertyId shadowMap = "u_shadowMap", color = "u_lightmap",
                            direction = "u_lightmapDirection", mask = "u_shadowMask",
                            parts = "u_lightmapParts", groundShade = "u_groundShade";
    // Begin allows this keyword only when the view has shadows, so they are used here without
    // another check.
    if (call.keywords & Bit(DrawKeyword::Shadows)) {
        const ShaderProgram::Uniform* uniform = program.Find(shadowMap);
        if (uniform && uniform->unit >= 0) {
            view_.shadows->Depth().Bind(uniform->unit, Texture::Use::Shadow);
        }
    }
    if (!(call.keywords & Bit(DrawKeyword::Lightmap))) {
        const ShaderProgram::Uniform* uniform = program.Find(groundShade);
        const Texture* shade = view_.ground ? view_.ground->Mask() : nullptr;
        // White stands in where there is no ground shade, so that no texture of an earlier call is
        // left in the unit.
        if (uniform && uniform->unit >= 0) (shade ? *shade : *Texture::White()).Bind(uniform->unit);
        return;
    }
    const Lightmap* map = LightmapOf(call.entry->lightmap);
    const bool hasDirection =
        map->direction && RenderSettings::Get().lightmapMode == LightmapMode::ColorAndDirection;
    const auto bind = [&program](PropertyId id, const Texture* texture) {
        const ShaderProgram::Uniform* uniform = program.Find(id);
        if (uniform && uniform->unit >= 0) (texture ? *texture : *Texture::White()).Bind(uniform->unit);
    };
    bind(color, map->color.get());
    bind(direction, hasDirection ? map->direction.get() : nullptr);
    bind(mask, map->shadowMask.get());
    program.Set(parts, Vec4(hasDirection, map->shadowMask != nullptr, map->color != nullptr, 0));
}

void PicturePass::Draw(size_t begin, size_t end) {
    static const PropertyId toWorld = "u_toWorld";
    static const Matrix inWorld(1);
    const Call* last = nullptr;
    const ShaderProgram* program = nullptr;
    for (size_t i = begin; i < end; ++i) {
        const Call& call = calls_[i];
        const DrawEntry& entry = *call.entry;
        if (entry.canvas) {
            DrawCanvasEntry(entry, view_.viewProjection);
            // Drawing a canvas may change program and state, so the next call has to bind its
            // material again.
            last = nullptr;
            continue;
        }
        const bool isOther = !last || last->material != call.material || last->keywords != call.keywords ||
                             last->isMirrored != call.isMirrored;
        if (isOther) {
            RenderState state = call.material->State();
            // Changed in a copy, as the material's own state is shared by whatever else uses it.
            // Mirroring belongs to the state, which is why a change of it counts as another
            // material above.
            state.isMirrored = call.isMirrored;
            if (view_.isDepthOnly) {
                state.blend = BlendMode::Off;
                state.colorWrite = false;
            }
            program = call.material->Bind(call.keywords, &state);
            if (program) SetView(*program);
        }
        if (!program) continue;
        // A new lightmap needs new textures even when the material stays the same.
        if (isOther || last->entry->lightmap != entry.lightmap) BindTextures(*program, call);
        last = &call;
        // For each call, since neighbours with the same material can have chosen different lights.
        if (view_.lights) view_.lights->Apply(*program, call.lights);
        if (program->TakesInstances()) {
            // The first instance is split into block and place: with 256 to a block, 300 is block
            // 1, place 44.
            blocks_.Bind(GpuBlocks::Slot::Instances, call.firstInstance / instancesInBlock);
            if (entry.palette != DrawEntry::noPalette) BonePalettes::Bind(entry.palette);
            program->SetFirstInstance(call.firstInstance % instancesInBlock);
        } else {
            program->Set(toWorld, entry.toWorld ? *entry.toWorld : inWorld);
        }
        entry.shape.mesh->Draw(entry.shape.firstIndex, entry.shape.indexCount, call.instances);
    }
}

}  // namespace engine
