#include "engine/engine_types.h"

#include "engine/animation/animator.h"
#include "engine/animation/look_at_ik.h"
#include "engine/animation/skin_binding.h"
#include "engine/asset/asset_bundle.h"
#include "engine/asset/asset_bundle_manifest.h"
#include "engine/asset/object_compiler.h"
#include "engine/audio/audio_source.h"
#include "engine/behavior/behavior_tree.h"
#include "engine/gfx/camera.h"
#include "engine/gfx/image_effect.h"
#include "engine/gfx/light.h"
#include "engine/gfx/lod_group.h"
#include "engine/gfx/renderer.h"
#include "engine/gfx/shader_variants.h"
#include "engine/gfx/skinned_renderer.h"
#include "engine/navigation/navigation_agent.h"
#include "engine/navigation/navigation_surface.h"
#include "engine/particles/particle_system.h"
#include "engine/particles/trail_renderer.h"
#include "engine/scene/spawn_pool.h"
#include "engine/scene/template.h"
#include "engine/text/picture_font.h"
#include "engine/text/text_mesh.h"
#include "engine/ui/canvas.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/image.h"
#include "engine/ui/input_field.h"
#include "engine/ui/loop_list_view.h"
#include "engine/ui/mask.h"
#include "engine/ui/scroll_rect.h"
#include "engine/ui/shadow.h"
#include "engine/ui/table_view.h"
#include "engine/ui/text.h"
#include "engine/ui/toggle.h"

namespace engine {

void RegisterEngineTypes() {
    RegisterAssetKind({"Texture", Texture::Load, &TypeOf<Texture>()});
    RegisterAssetKind({"Shader", Shader::Load, &TypeOf<Shader>()});
    RegisterAssetKind({"Mesh", Mesh::Load, &TypeOf<Mesh>()});
    RegisterAssetKind({"Clip", AnimationClip::Load, &TypeOf<AnimationClip>()});
    RegisterAssetKind({"Font", Font::Load, &TypeOf<Font>()});
    RegisterAssetKind({"Sound", AudioClip::Load, &TypeOf<AudioClip>()});
    RegisterAssetKind({"Navigation", NavigationMesh::Load, &TypeOf<NavigationMesh>()});
    RegisterAssetForm(TypeOf<Texture>(), TypeOf<Sprite>(), [](const auto& texture) -> std::shared_ptr<Asset> {
        return Sprite::Create(std::static_pointer_cast<Texture>(texture));
    });
    RegisterStandIn(Texture::Missing());
    RegisterObjectKey("pos", TypeOf<RectTransform>(), {"anchoredPosition"});
    RegisterObjectKey("size", TypeOf<RectTransform>(), {"sizeDelta"});
    RegisterObjectKey("anchor", TypeOf<RectTransform>(), {"anchorMin", "anchorMax"});
    RegisterObjectKey("pivot", TypeOf<RectTransform>(), {"pivot"});
    RegisterTypes<SceneObject, Transform>();
    RegisterTypes<TextAsset, Template, AssetBundle, AssetBundleManifest>();
    RegisterTypes<Texture, RenderTexture, Shader, Material, Mesh, Camera, Light, Renderer, MeshFilter,
                  MeshRenderer, SkinnedRenderer, SceneSettings, ImageEffect, MaterialEffect, LodGroup>();
    RegisterTypes<Skeleton, Skin, AnimationClip, AnimatorController, StateBehaviour, Animator, BoneSocket,
                  SkinBinding, LookAtIK>();
    RegisterTypes<RectTransform, Canvas, CanvasScaler, CanvasGroup, GraphicRaycaster, RectMask, Mask>();
    RegisterTypes<Graphic, Image, RawImage, Sprite, Text, Font, PictureFont, TextMesh, Shadow, Outline>();
    RegisterTypes<LayoutElement, HorizontalLayoutGroup, VerticalLayoutGroup, GridLayoutGroup,
                  ContentSizeFitter>();
    RegisterTypes<EventSystem, EventTrigger, Selectable, Button, Toggle, ToggleGroup, Slider, Scrollbar,
                  ScrollRect, Dropdown, InputField, TableView, LoopListView, LoopListItem>();
    RegisterTypes<ShaderVariants, SpawnPool>();
    RegisterTypes<ParticleSystem, TrailRenderer>();
    RegisterTypes<ExternalBehavior, BehaviorSequence, BehaviorSelector, BehaviorRepeater, BehaviorInverter,
                  BehaviorTree>();
    RegisterTypes<AudioClip, AudioSource, AudioListener>();
    RegisterTypes<NavigationMesh, NavigationSurface, NavigationSource, NavigationVolume, NavigationAgent>();
}

}  // namespace engine
