/*
 * Puts sprites on images by path, places pop-ups beside a target, changes the looks of UI objects
 * and creates prefabs listed in the UI table, for C++ and, through the binder at the end, for
 * scripts. Sprites arrive by callback, so loadSpriteRecord keeps, per image instance, how many
 * loads are under way and which path was asked for last; a result for any other path is dropped.
 * Both ways of placing a pop-up work in shares of the UI camera's picture and turn them into a
 * local position at the end.
 */
#include "ui/widgets/ui_helper.h"

#include <algorithm>
#include <cmath>

#include "core/game_const.h"
#include "core/log.h"
#include "data/schema/windows.h"
#include "engine/particles/particle_system.h"
#include "engine/platform/window.h"
#include "engine/script/binder.h"
#include "engine/ui/screen_points.h"
#include "resources/loaders/sprite_loader.h"
#include "resources/pool_asset_manager.h"
#include "script/lua_manager.h"
#include "ui/ui_manager.h"
#include "ui/widgets/ui_image_container.h"
#include "ui/window/ui_tables.h"
#include "world/game.h"

using engine::Image;
using engine::RectTransform;
using engine::SceneObject;
using engine::Transform;
using engine::Vec2;

// --- Pictures by their paths

void UIHelper::SetSpriteByName(RectTransform* obj, Path path, const Function& luaFunc) {
    if (!obj) {
        LogMgr::ErrorParam(LogMgr::UI, "UIHelper SetSpriteByName failed, obj is nill assetPath is {0}", path);
        return;
    }
    auto* image = obj->GetComponent<Image>();
    // An empty path cancels what is still loading but leaves the image as it is, and luaFunc is
    // not called. This comes before the check for a missing image, which ForgetRequests accepts.
    if (path.empty()) {
        ForgetRequests(image);
        LogMgr::ErrorParam(LogMgr::UI,
                           "UIHelper SetSpriteByName failed, obj {0} is null or assetPath {1} is empty ",
                           obj->Owner()->name, path);
        return;
    }
    if (!image) {
        LogMgr::ErrorParam(LogMgr::UI, "UIHelper SetSpriteByName failed, no Image Component found for {0}",
                           obj->Owner()->name);
        return;
    }
    // The first colon parts the asset from the sprite in it: "ui/icons:coin" loads "ui/icons" and
    // takes "coin". Without a colon, substr keeps the whole path and the sprite's name is derived
    // from it.
    const size_t colon = path.find(':');
    const std::string assetPath = path.substr(0, colon);
    const std::string spriteName(colon == std::string::npos ? Corvel::SpriteLoader::NameOf(assetPath)
                                                            : std::string_view(path).substr(colon + 1));
    // Hidden until the sprite is there, so the old picture does not show meanwhile. OnSpriteLoaded
    // enables it again only when a sprite came; after a failed load it stays hidden.
    image->SetEnabled(false);
    const int32_t id = image->InstanceId();
    // Counted before the load starts, because the callback counts down again. Asking for A, then
    // B, gives times 2 and latestPath B; A's end makes it 1 and is ignored, B's end makes it 0,
    // removes the record and shows B.
    LoadSpriteRecord& record = loadSpriteRecord[id];
    ++record.times;
    record.latestPath = path;
    const auto loader = Corvel::SpriteLoader::Load(assetPath, spriteName);
    if (loader && !AddImageLoader(image, loader)) {
        LogMgr::WarningParam(LogMgr::UI,
                             "SetSpriteByName warnning: {0}--{1} 父节点中没有 "
                             "UIImageContainer，TextureLoader加载出来，但失去管理",
                             obj->Owner()->name, assetPath);
        // No container took the loader, so it is released by a callback of its own load.
        loader->AddCallback([loader](bool, const Corvel::LoadedObject&) { loader->Release(); });
    }
    // The id is captured beside the reference because the record must be counted down even when
    // the image is gone by then. The path is copied, as the caller's string may not live that
    // long.
    const auto loaded = [image = engine::Ref<Image>(image), id, path = std::string(path), luaFunc](
                            bool, const std::shared_ptr<engine::Sprite>& sprite) {
        OnSpriteLoaded(image, id, path, sprite, luaFunc);
    };
    // Without a loader the callback runs at once as a failure, so the count is taken back and
    // luaFunc still gets false.
    loader ? loader->AddSpriteCallback(loaded) : loaded(false, nullptr);
}

// Nothing is to be shown any more, so what was asked for before must not turn up late.
void UIHelper::ForgetRequests(const Image* image) {
    // The path is cleared and the record kept, since its count still belongs to loads under way.
    // Their paths are never empty, so none of them matches any more.
    const auto record = image ? loadSpriteRecord.find(image->InstanceId()) : loadSpriteRecord.end();
    if (record != loadSpriteRecord.end()) record->second.latestPath.clear();
}

// The path is compared before the count goes down, because the last countdown erases the record.
// The countdown comes before the early return, or records of destroyed images would stay. luaFunc
// hears nothing of a request that was overtaken or whose image is gone; asking twice for the same
// path calls it twice.
void UIHelper::OnSpriteLoaded(const engine::Ref<Image>& image, int32_t id, Path path,
                              const std::shared_ptr<engine::Sprite>& sprite, const Function& luaFunc) {
    const auto record = loadSpriteRecord.find(id);
    const bool isLatest = record != loadSpriteRecord.end() && record->second.latestPath == path;
    if (record != loadSpriteRecord.end() && --record->second.times < 1) loadSpriteRecord.erase(record);
    if (!image || !isLatest) return;
    if (sprite) {
        image->SetSprite(sprite);
        image->SetEnabled(true);
    }
    luaFunc.Call(sprite != nullptr);
}

void UIHelper::SetIconImage(Transform* obj, Path path, const Function& luaFunc) {
    SetSpriteByName(engine::As<RectTransform>(obj), path, luaFunc);
}

// An id without a row or without a path only cancels earlier requests: the image keeps its sprite
// and its enabled state, and luaFunc is not called.
void UIHelper::SetGuiImage(Transform* obj, Path id, const Function& luaFunc) {
    const auto* row = game::Row(&VoskStaticDataCenter::imageTable, id);
    if (!obj) return;
    if (row && !row->imagePath.View().empty()) {
        SetSpriteByName(engine::As<RectTransform>(obj), std::string(row->imagePath.View()), luaFunc);
    } else {
        ForgetRequests(obj->GetComponent<Image>());
    }
}

// False means that nobody took the loader, and releasing it is left to the caller, as in
// SetSpriteByName.
bool UIHelper::AddImageLoader(Image* image, std::shared_ptr<Corvel::AbstractResourceLoader> loader) {
    auto* container = image ? image->Owner()->GetComponentInParent<UIImageContainer>(true) : nullptr;
    if (container) container->AddImageLoader(image->InstanceId(), std::move(loader));
    return container != nullptr;
}

// --- Pop-ups beside their target

namespace {

// The canvas as the UI camera sees it; none, with a line in the log, when something is missing.
struct View {
    const engine::Camera* camera = nullptr;
    // Set last, so it also tells whether the view can be used: callers check it before they touch
    // the camera or call Place.
    const RectTransform* canvas = nullptr;
    Vec2 target{0, 0};  // in shares of the picture

    View(const Transform* targetTransform, const RectTransform* rootRect) {
        if (!targetTransform || !rootRect) {
            LogMgr::ErrorParam(LogMgr::UI, "SetPopViewPosition params is null !!!");
        } else if (camera = UIManager::Instance()->UICamera(); !camera) {
            LogMgr::ErrorParam(LogMgr::UI, "SetPopViewPosition uiCamera is null !!!");
        } else {
            canvas = engine::RectOf(camera->Owner()->Parent());
            // Shares run from 0 to 1 across the picture, with (0.5, 0.5) in the middle; the depth
            // is dropped.
            target = Vec2(camera->WorldToViewportPoint(targetTransform->Position()));
        }
    }

    // Puts the rectangle's pivot at a point in shares of the picture.
    void Place(RectTransform& rect, const Vec2& share) const {
        // The local position is relative to the parent, so the point is converted into the
        // parent's space; without a parent rectangle nothing moves. In a 1920 by 1080 picture at
        // (0, 0), the share (0.5, 0.25) is pixel (960, 270).
        const RectTransform* parent = engine::RectOf(rect.Owner()->Parent());
        if (!parent) return;
        const engine::Rect picture = camera->PixelRect();
        const Vec2 point = Vec2(picture.x, picture.y) + share * Vec2(picture.width, picture.height);
        rect.SetLocalPosition(
            engine::Vec3(UIHelper::ScreenPointToLocalPointInRectangle(parent, point, camera), 0));
    }
};

// Counts only the object's own scale, not that of its parents: 200 by 100 at scale 0.5 gives 100
// by 50. Without a rectangle the size is zero.
Vec2 ScaledSize(const Transform& transform) {
    const RectTransform* rect = engine::RectOf(transform.Owner());
    return rect ? rect->Size() * Vec2(rect->LocalScale()) : Vec2(0);
}

}  // namespace

void UIHelper::SetPopViewPosition(Transform* target, RectTransform* rootRect, RectTransform* rect,
                                  float xCoefficient, float yCoefficient) {
    const View view(target, rootRect);
    if (!view.canvas) return;
    constexpr float lowestGap = 25;
    const Vec2 canvas = view.canvas->Size(), at = canvas * view.target;
    // `rect` lends only its size, for when the visible part differs from the root; it is always
    // rootRect that moves.
    const Vec2 half = ScaledSize(rect ? *rect : *rootRect) * 0.5f, targetHalf = ScaledSize(*target) * 0.5f;
    const float leftmost = half.x, rightmost = canvas.x - half.x;
    // An xCoefficient of 1 puts the pop-up edge to edge on the target's right, -1 on its left, 0
    // over it. With the target at 300, half widths of 100 and 50 and a coefficient of 1, that is
    // 450.
    const float wanted = at.x + (half.x + targetHalf.x) * xCoefficient;
    // For a target in the left half, the pop-up's left edge does not go left of the target's
    // centre unless the canvas's right edge forces it: in the example, -1 wants 150 but gets 400.
    // For one in the right half, only the canvas's left edge limits it.
    const float x = view.target.x >= 0.5f ? std::max(wanted, leftmost)
                                          : std::min(std::max(wanted, at.x + half.x), rightmost);
    // Unlike xCoefficient, yCoefficient is a distance: at 0 the tops of pop-up and target are
    // level. The pop-up's bottom stays at least lowestGap above the canvas's: with the target at
    // 100 and half heights of 150 and 30, -20 becomes 175.
    const float y = std::max(at.y + yCoefficient - half.y + targetHalf.y, half.y + lowestGap);
    view.Place(*rootRect, Vec2(x, y) / canvas);

    const engine::Rect safe = engine::Window::SafeArea();
    const float screenWidth = engine::Window::Size().x;
    if (safe.width >= screenWidth) return;
    Vec2 place = rootRect->AnchoredPosition();
    // Comparing floats for equality works here, because max and min hand back the limit itself.
    // Only a pop-up stopped at an edge is moved in: with a screen of 2400 and a safe area of 2240
    // from 80, by 80 on either side.
    if (x == leftmost) {
        place.x += std::trunc(safe.x);
    } else if (x == rightmost) {
        place.x -= screenWidth - safe.width - safe.x;
    }
    rootRect->SetAnchoredPosition(place);
}

void UIHelper::SetPopViewPosition(Transform* target, RectTransform* rootRect) {
    const View view(target, rootRect);
    if (!view.canvas) return;
    const bool isCentred = view.target.x == 0.5f || view.target.y == 0.5f;
    // The pivot takes the corner on the target's side, so the pop-up opens towards the middle: a
    // target at (0.8, 0.3) gives (1, 0), and the pop-up reaches left and up from it. The pivot
    // must be set before Place, which puts it on the target.
    const Vec2 corner =
        isCentred ? Vec2(0.5f) : Vec2(view.target.x > 0.5f ? 1 : 0, view.target.y > 0.5f ? 1 : 0);
    rootRect->SetAnchors(corner, corner);
    rootRect->SetPivot(corner);
    view.Place(*rootRect, view.target);
}

Vec2 UIHelper::ScreenPointToLocalPointInRectangle(const RectTransform* rect, const Vec2& point,
                                                  const engine::Camera* camera) {
    // A point that cannot be converted gives (0, 0), which the caller cannot tell from a real hit
    // there.
    return rect ? engine::ScreenToLocalPoint(*rect, point, camera).value_or(Vec2(0)) : Vec2(0);
}

bool UIHelper::IsNull(const engine::script::Value& object) {
    engine::script::State* state = TarnGame::LuaManager::Instance()->GetState();
    // Values other than nil are judged by the script's own IsNull function; without a script state
    // they count as not null.
    return object.IsNil() || (state && state->FindFunction("IsNull").Call<bool>(object));
}

// --- Looks

void UIHelper::SetImageAlpha(Transform* target, float alpha) {
    auto* image = target ? target->GetComponent<Image>() : nullptr;
    if (!image) {
        LogMgr::ErrorParam(LogMgr::UI, "Target:{0} is not an image!!!", target ? target->Owner()->name : "");
        return;
    }
    engine::Color color = image->GetColor();
    color.a = alpha;
    image->SetColor(color);
}

void UIHelper::SetImageColor(Transform* target, float r, float g, float b, float a) {
    engine::Graphic* picture = target ? target->GetComponent<Image>() : nullptr;
    // A RawImage is looked for only when there is no Image, so an object with both has its Image
    // coloured.
    if (target && !picture) picture = target->GetComponent<engine::RawImage>();
    if (picture) {
        picture->SetColor({r, g, b, a});
    } else {
        LogMgr::ErrorParam(LogMgr::UI, "Target:{0} is not an image or an rawimage!!!",
                           target ? target->Owner()->name : "");
    }
}

void UIHelper::SetSpriteGray(RectTransform* rect, bool flag) {
    auto* image = rect ? rect->GetComponent<Image>() : nullptr;
    if (!image) return;
    // Turning gray off leaves no material set; one that the image had before is not brought back.
    image->SetMaterial(flag ? game::Env().grayMaterial : nullptr);
}

void UIHelper::SetShaderValue(Image* image, Path name, float value) {
    if (image && image->GetMaterial()) image->GetMaterial()->SetFloat(engine::PropertyId(name), value);
}

void UIHelper::SetParticleSystemSortingOrder(SceneObject* object, int order) {
    if (!object) return;
    // All particle systems reached get the same order, whatever they had among themselves.
    object->ForEachComponent<engine::ParticleSystem>(
        [order](engine::ParticleSystem* particles) { particles->sortingOrder = order; }, true);
}

// --- From the UI table

void UIHelper::CreatePerformUIPrefab(Path name, const engine::script::Table& table, const Function& func) {
    const VoskStaticDataUIEle* row = ui_tables::FindWindow(name);
    if (!row) {
        LogMgr::ErrorParam(LogMgr::UI, "CreatePerformUIPrefab resource is null, name {0}", name);
        return;
    }
    const Transform* root = UIManager::Instance()->GetRootTransform(std::string(row->canvasRoot.View()), true,
                                                                    GameConst::Layers::Hud);
    if (!root) {
        LogMgr::ErrorParam(LogMgr::UI, "CreatePerformUIPrefab canvasRoot is null, name {0}", name);
        return;
    }
    const std::string path(row->prefabPath.View());
    PoolAssetManager::Instance()->Load(
        path,
        [path, table, func, parent = engine::Ref<SceneObject>(root->Owner())](bool, SceneObject* instance) {
            PoolAssetManager* pools = PoolAssetManager::Instance();
            if (!instance) return;
            if (!parent) {
                // With nowhere to go, the instance is handed back under the path it was loaded by,
                // and func is not called.
                pools->Unload(path, instance);
                return;
            }
            // Attached first, since the zero position is meant relative to the new parent.
            pools->AttachToParent(instance, parent.Get());
            instance->GetTransform()->SetLocalPosition(engine::Vec3(0));
            func.Call(table, instance);
        });
}

void BindUIHelper(engine::script::Binder& binder) {
    using engine::script::Overload;
    using T = UIHelper;
    // Stands in for luaFunc when a script leaves it out. SetSpriteByName is not bound; scripts
    // reach it through SetIconImage and SetGuiImage.
    const T::Function none;
    binder.Class<T>("UIHelper")
        .StaticMethod("SetIconImage", &T::SetIconImage, none)
        .StaticMethod("SetGuiImage", &T::SetGuiImage, none)
        .Methods<&T::AddImageLoader>()
        .StaticMethod(
            "SetPopViewPosition",
            Overload<Transform*, RectTransform*, RectTransform*, float, float>(&T::SetPopViewPosition))
        .StaticMethod("SetPopViewPosition", Overload<Transform*, RectTransform*>(&T::SetPopViewPosition))
        .Methods<&T::SetImageAlpha, &T::SetImageColor, &T::SetSpriteGray, &T::SetShaderValue,
                 &T::SetParticleSystemSortingOrder, &T::CreatePerformUIPrefab,
                 &T::ScreenPointToLocalPointInRectangle, &T::IsNull>()
        .TakesNil();
}
