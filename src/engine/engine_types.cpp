/*
 * Fills the registries that content is read through: kinds of assets with their loaders, the
 * sprite form of a texture, short keys for RectTransform and the engine's classes. It runs once,
 * before content is read, since a name can only be found after its registration.
 */
#include "engine/engine_types.h"

#include "engine/animation/animation_clip.h"
#include "engine/asset/object_compiler.h"
#include "engine/audio/audio_source.h"
#include "engine/gfx/mesh.h"
#include "engine/gfx/shader.h"
#include "engine/gfx/texture.h"
#include "engine/navigation/navigation_mesh.h"
#include "engine/text/font.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/sprite.h"

namespace engine {

void RegisterEngineTypes() {
    RegisterAssetKind({"Texture", Texture::Load, &TypeOf<Texture>()});
    RegisterAssetKind({"Shader", Shader::Load, &TypeOf<Shader>()});
    RegisterAssetKind({"Mesh", Mesh::Load, &TypeOf<Mesh>()});
    RegisterAssetKind({"Clip", AnimationClip::Load, &TypeOf<AnimationClip>()});
    RegisterAssetKind({"Font", Font::Load, &TypeOf<Font>()});
    RegisterAssetKind({"Sound", AudioClip::Load, &TypeOf<AudioClip>()});
    RegisterAssetKind({"Navigation", NavigationMesh::Load, &TypeOf<NavigationMesh>()});
    // Lets a texture serve where a sprite is wanted. The cast is unchecked and relies on the form
    // being registered for Texture as its source.
    RegisterAssetForm(TypeOf<Texture>(), TypeOf<Sprite>(), [](const auto& texture) -> std::shared_ptr<Asset> {
        return Sprite::Create(std::static_pointer_cast<Texture>(texture));
    });
    RegisterStandIn(Texture::Missing());
    RegisterObjectKey("pos", TypeOf<RectTransform>(), {"anchoredPosition"});
    RegisterObjectKey("size", TypeOf<RectTransform>(), {"sizeDelta"});
    // One key stands for two fields here, while the other three name one each.
    RegisterObjectKey("anchor", TypeOf<RectTransform>(), {"anchorMin", "anchorMax"});
    RegisterObjectKey("pivot", TypeOf<RectTransform>(), {"pivot"});
    RegisterTypes(EngineClasses());
}

}  // namespace engine
