/*
 * Starts waiting loaders and triggers the collection of idle ones on each Update. AutoNew pushes a
 * loader to the queue of its kind; UpdateQueue clears finished ones from the running list, then
 * moves waiting ones over while places are free. Instance finds or makes the component that does
 * this, and Created registers it.
 */
#include "resources/loaders/resource_module.h"

#include <algorithm>

#include "engine/application.h"
#include "engine/base/time.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/world.h"
#include "resources/loaders/log.h"

namespace Corvel {

namespace {

constexpr std::string_view objectName = "_ResourceModule_";
engine::Ref<ZResourceModule> instance;

}  // namespace

ZResourceModule* ZResourceModule::Instance() {
    if (instance) return instance.Get();
    engine::SceneObject* object = engine::World::Get().FindObject(objectName);
    if (!object) {
        object = engine::SceneObject::Create(objectName);
        object->SurviveSceneChanges();
    }
    auto* module = object->GetComponent<ZResourceModule>();
    return module ? module : object->AddComponent<ZResourceModule>();
}

void ZResourceModule::Created() {
    if (instance) Log::Error("There are two resource modules");
    instance = this;
    Log::Info("ResourceManager ApplicationPath: {0}", engine::Application::ContentPath());
}

void ZResourceModule::PushToWaiting(const std::shared_ptr<AbstractResourceLoader>& loader) {
    // The kind is the index, so it must be 0 to 2; AutoNew starts None and ForceSync itself.
    waitingQueue_[static_cast<size_t>(loader->StartKind({}))].push_back(loader);
}

void ZResourceModule::Update() {
    UpdateQueue();
    AbstractResourceLoader::CheckGcCollect();
}

void ZResourceModule::UpdateQueue() {
    DebugQueueSize = DebugListSize = 0;
    for (size_t kind = 0; kind < listCount; ++kind) {
        auto& waiting = waitingQueue_[kind];
        auto& running = runningList_[kind];
        std::erase_if(running, [](const auto& loader) { return loader->IsCompleted(); });
        // With three running, one of them waiting for an add-on, two count and another may start.
        size_t working = static_cast<size_t>(std::count_if(
            running.begin(), running.end(), [](const auto& loader) { return !loader->IsWaitingForAddon(); }));
        while (working < MAX_RUNNING_NUM && !waiting.empty()) {
            // Taken out of the queue before Init, which may itself push loaders to it.
            const std::shared_ptr<AbstractResourceLoader> loader = std::move(waiting.front());
            waiting.pop_front();
            // Released while it waited: it ends with null for its callbacks and takes no place.
            if (loader->RefCount() <= 0) {
                loader->FinishUnstarted();
                continue;
            }
            running.push_back(loader);
            ++working;
            loader->InitByQueue();
        }
        DebugQueueSize += static_cast<int>(waiting.size());
        DebugListSize += static_cast<int>(running.size());
    }
}

void ZResourceModule::LogLoadTime(std::string_view type, std::string_view path, double beginTime) {
    // Log's own level must also be Info or lower, or nothing shows.
    if (LogLevel > LoadingLogLevel::None) {
        Log::Info("[Load] {0}, {1}, {2}s", type, path, engine::Time::RealNow() - beginTime);
    }
}

void ZResourceModule::LogRequest(std::string_view type, std::string_view url) {
    if (LogLevel >= LoadingLogLevel::ShowDetail) Log::Info("[Request] {0}, {1}", type, url);
}

}  // namespace Corvel
