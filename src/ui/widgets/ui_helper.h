#pragma once
// What scripts and widgets do with the parts of a window: pictures by their paths, colours, and where a pop-up stands
// beside what has opened it.

#include <map>
#include <memory>
#include <string>

#include "engine/script/handles.h"
#include "engine/ui/image.h"

namespace Corvel {
class AbstractResourceLoader;
}
namespace engine {
class Camera;
}

class UIHelper {
  public:
    using Function = engine::script::Function;
    using Path = const std::string&;

    // "Assets/UI/Icons.sheet:sword", or a picture's path alone. The image is hidden until the picture is there;
    // the last request for it counts. `luaFunc` hears whether it has come, unless another one took its place.
    static void SetSpriteByName(engine::RectTransform* obj, Path path, const Function& luaFunc = {});
    static void SetIconImage(engine::Transform* obj, Path path, const Function& luaFunc = {});
    static void SetGuiImage(engine::Transform* obj, Path id,
                            const Function& luaFunc = {});  // of the image table
    // Leaves the loader to the window above the image; false when there is none.
    static bool AddImageLoader(engine::Image* image, std::shared_ptr<Corvel::AbstractResourceLoader> loader);

    // Beside the target, whole on the screen. The coefficients are -1 to 1: left or right of it, and units up.
    // `rect` is what must not be cut off, when that is only a part of the pop-up.
    static void SetPopViewPosition(engine::Transform* target, engine::RectTransform* rootRect,
                                   engine::RectTransform* rect, float xCoefficient, float yCoefficient);
    // From the target towards the middle of the screen.
    static void SetPopViewPosition(engine::Transform* target, engine::RectTransform* rootRect);

    static void SetImageAlpha(engine::Transform* target, float alpha);
    static void SetImageColor(engine::Transform* target, float r, float g, float b, float a);
    static void SetSpriteGray(engine::RectTransform* rect, bool flag);
    static void SetShaderValue(engine::Image* image, Path name, float value);  // for all with that material
    static void SetParticleSystemSortingOrder(engine::SceneObject* object, int order);

    // What the UI table names, from the pools: func(table, instance).
    static void CreatePerformUIPrefab(Path name, const engine::script::Table& table, const Function& func);

    // Nothing, or an engine object that has been destroyed.
    static bool IsNull(const engine::script::Value& object);
    static engine::Vec2 ScreenPointToLocalPointInRectangle(const engine::RectTransform* rect,
                                                           const engine::Vec2& point,
                                                           const engine::Camera* camera);

  private:
    struct LoadSpriteRecord {
        int32_t times = 0;  // requests on their way
        std::string latestPath;
    };
    static inline std::map<int32_t, LoadSpriteRecord> loadSpriteRecord;  // by the image's instance id
    static void ForgetRequests(const engine::Image* image);
    static void OnSpriteLoaded(const engine::Ref<engine::Image>& image, int32_t id, Path path,
                               const std::shared_ptr<engine::Sprite>& sprite, const Function& luaFunc);
};
