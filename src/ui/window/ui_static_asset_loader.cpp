#include "ui/window/ui_static_asset_loader.h"

#include "core/game_const.h"
#include "engine/scene/template.h"
#include "resources/loaders/log.h"
#include "ui/ui_manager.h"

using Corvel::AssetFileLoader;
using Corvel::LoadedObject;

namespace {

// Whatever has a canvas of its own is culled by its own layer, and the camera of the windows sees theirs only. Templates
// needn't say so for each part; one that names another layer keeps it.
void PutOnWindowsLayer(engine::SceneObject& object) {
    if (object.Layer() == GameConst::Layers::Default) object.SetLayer(GameConst::Layers::UI);
    for (engine::SceneObject* child : object.Children()) PutOnWindowsLayer(*child);
}

}  // namespace

std::shared_ptr<UIStaticAssetLoader> UIStaticAssetLoader::Load(std::string_view url,
                                                               Corvel::LoaderDelgate callback,
                                                               LoaderMode mode) {
    if (url.empty()) {
        Corvel::Log::Error("StaticAssetLoader 空资源路径!");
        return nullptr;
    }
    return AutoNew<UIStaticAssetLoader>(url, std::move(callback), false, {.mode = mode});
}

void UIStaticAssetLoader::Init(const std::string& url, const Corvel::LoaderArgs& args) {
    AbstractResourceLoader::Init(url, args);
    const std::weak_ptr<AbstractResourceLoader> self = weak_from_this();
    _assetFileLoader =
        AssetFileLoader::Load(url, Corvel::LoaderDelgate([self, this](bool, const LoadedObject& asset) {
                                  if (const auto alive = self.lock()) OnFinish(asset);
                              }),
                              args.mode);
}

void UIStaticAssetLoader::OnFinish(LoadedObject result) {
    const auto* windowTemplate = engine::As<engine::Template>(result.get());
    if (!windowTemplate) {
        AbstractResourceLoader::OnFinish(nullptr);
        return;
    }
    const engine::Transform* root = UIManager::Instance()->CanvasRoot();
    engine::SceneObject* instance = windowTemplate->Instantiate(root ? root->Owner() : nullptr);
    if (!instance) {
        AbstractResourceLoader::OnFinish(nullptr);
        return;
    }
    constexpr float outOfSight = -2000;
    const engine::Vec3& place = instance->GetTransform()->LocalPosition();
    instance->GetTransform()->SetLocalPosition({place.x, place.y, outOfSight});
    PutOnWindowsLayer(*instance);
    instance_ = instance;
    AbstractResourceLoader::OnFinish(LoadedObject(LoadedObject(), instance));  // the scene owns it
}

// The object may have gone with a scene while nobody used it.
void UIStaticAssetLoader::Revive() {
    AbstractResourceLoader::Revive();
    if (IsCompleted() && ResultObject() && !instance_) OnFinish(_assetFileLoader->ResultObject());
}

void UIStaticAssetLoader::DoDispose() {
    AbstractResourceLoader::DoDispose();
    if (const auto loader = std::exchange(_assetFileLoader, nullptr)) loader->Release(IsBeenReleaseNow());
    if (!instance_) return;
    instance_->SetActive(false);  // what comes in its place may show in this very frame
    if (instance_) instance_->Destroy();
}
