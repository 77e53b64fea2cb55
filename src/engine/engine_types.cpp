#include "engine/engine_types.h"

#include "engine/asset/asset_bundle.h"
#include "engine/asset/asset_bundle_manifest.h"
#include "engine/gfx/renderer.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/image.h"
#include "engine/ui/input_field.h"
#include "engine/ui/mask.h"
#include "engine/ui/scroll_rect.h"
#include "engine/ui/text.h"
#include "engine/ui/toggle.h"

namespace engine {

void RegisterEngineTypes() {
    RegisterTypes<SceneObject, Transform>();
    RegisterTypes<TextAsset, Template, AssetBundle, AssetBundleManifest>();
    RegisterTypes<Texture, RenderTexture, Shader, Material, Mesh, Camera, Light, Renderer, MeshRenderer>();
    RegisterTypes<RectTransform, Canvas, CanvasScaler, CanvasGroup, GraphicRaycaster, RectMask, Mask>();
    RegisterTypes<Graphic, Image, RawImage, Sprite, Text, Font>();
    RegisterTypes<LayoutElement, HorizontalLayoutGroup, VerticalLayoutGroup, GridLayoutGroup,
                  ContentSizeFitter>();
    RegisterTypes<EventSystem, EventTrigger, Selectable, Button, Toggle, ToggleGroup, Slider, Scrollbar,
                  ScrollRect, Dropdown, InputField>();
}

}  // namespace engine
