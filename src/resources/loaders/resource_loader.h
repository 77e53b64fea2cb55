#pragma once
// Every kind of load has the same life. Users of one path share one loader: each calls the loader's Load,
// which adds a reference, and later Release. At most three queued loaders of a kind run at once. A loader
// that nobody holds is kept for five seconds of game time, so that a path asked for again soon isn't loaded
// twice. A load always ends: callbacks run once, with false and no object when it failed. Main thread only.
// A routine waits for one with `co_await loader;`.

#include <memory>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

#include "engine/base/callback.h"
#include "engine/base/ordered_map.h"
#include "engine/reflect/object.h"
#include "engine/scene/routine.h"

namespace Corvel {

using engine::operator co_await;  // found wherever a loader is awaited

// What a load gives: an asset, a bundle, or a component that stands for something in the scene.
using LoadedObject = std::shared_ptr<engine::Object>;
using LoaderDelgate = engine::Callback<void(bool, const LoadedObject&)>;

// How a loader starts: at once, or through one of the queues.
enum class CoroutionName { ForceSync = -2, None = -1, Bundle = 0, AssetFile = 1, Pool = 2, Count = 3 };

TARN_ENUM(LoaderMode, int, Async = 0, Sync = 1)

enum class AssetType { One = -1, Sprite = 0 };  // Sprite: every asset of the bundle

// What a loader needs to start, beside the path.
struct LoaderArgs {
    LoaderMode mode = LoaderMode::Async;
    AssetType type = AssetType::One;
    bool withDependencies = false;
};

// All the assets of a bundle as one result.
class AssetList : public engine::Asset {
    TARN_TYPE(AssetList, engine::Asset, "Corvel.AssetList")
  public:
    std::vector<std::shared_ptr<engine::Asset>> assets;
};

class AbstractResourceLoader : public std::enable_shared_from_this<AbstractResourceLoader> {
  public:
    static constexpr float LoaderDisposeTime = 5;  // seconds of game time, as the next one
    static constexpr float GcIntervalTime = 1;
    static constexpr int maxGCObjCount = 20;

    virtual ~AbstractResourceLoader() = default;

    // The shared loader of that kind for the path, with one more reference and the callback registered; none
    // for an empty path. With forceCreateNew it is a loader of the caller's own.
    template <class T>
    static std::shared_ptr<T> AutoNew(std::string_view url, LoaderDelgate callback = {},
                                      bool forceCreateNew = false, const LoaderArgs& args = {}) {
        return std::static_pointer_cast<T>(AutoNew(
            typeid(T), T::typeName,
            [] { return std::shared_ptr<AbstractResourceLoader>(std::make_shared<T>()); }, url,
            std::move(callback), forceCreateNew, args));
    }

    void Release();
    void Release(bool gcNow);  // gcNow: the next collection takes it, however fresh it is
    void ForceDispose();       // for whoever holds the only reference

    const LoadedObject& ResultObject() const { return resultObject_; }
    bool IsCompleted() const { return isCompleted_; }
    bool Done() const { return isCompleted_; }
    bool IsError() const { return isError_; }
    bool IsSuccess() const { return !isError_ && resultObject_ && !isReadyDisposed_; }
    bool IsReadyDisposed() const { return isReadyDisposed_; }  // nobody holds it
    bool IsBeenReleaseNow() const { return isBeenReleaseNow_; }
    bool IsForceNew() const { return isForceNew_; }
    int RefCount() const { return refCount_; }
    const std::string& Url() const { return url_; }
    double FinishUsedTime() const { return isCompleted_ ? finishTiming_ - initTiming_ : -1; }  // real seconds
    virtual float Progress() const { return progress_; }
    const std::string& Desc() const { return desc_; }
    void SetDesc(std::string desc);

    void AddCallback(const LoaderDelgate& callback);
    engine::Event<> DisposeEvent;
    engine::Event<const std::string&> SetDescEvent;

    // While an add-on bundle is being downloaded for it, a loader takes no place from others.
    virtual bool IsWaitingForAddon() const { return isWaitingForAddon_; }
    void SetWaitingForAddon(bool isWaiting) { isWaitingForAddon_ = isWaiting; }

    virtual CoroutionName StartKind(const LoaderArgs&) const { return CoroutionName::None; }
    void InitByQueue() { Init(url_, args_); }
    // For the queue: ends a loader that nobody wants any more before it has begun.
    void FinishUnstarted() { OnFinish(nullptr); }

    static void CheckGcCollect();  // once a frame
    static void ForceGcCollect();  // all that is idle, at once
    static void Reset();           // forgets every loader; for tests and the end of the program
    static int Count();            // shared loaders there are
    static int IdleCount();

  protected:
    // Concrete loaders call the base, then begin; they end with OnFinish, with or without a result.
    virtual void Init(const std::string& url, const LoaderArgs& args);
    virtual void OnFinish(LoadedObject result);
    virtual void Revive();
    virtual void OnReadyDisposed() {}
    virtual void DoDispose() {}  // gives back what a finished loader holds
    virtual std::string_view TypeName() const = 0;
    void SetProgress(float progress) { progress_ = progress; }

  private:
    using Maker = std::shared_ptr<AbstractResourceLoader> (*)();
    static std::shared_ptr<AbstractResourceLoader> AutoNew(std::type_index type, std::string_view typeName,
                                                           Maker make, std::string_view url,
                                                           LoaderDelgate callback, bool forceCreateNew,
                                                           const LoaderArgs& args);
    static void DoGarbageCollect(bool forceAll);
    void DoCallback(bool isOk, const LoadedObject& result);
    void Dispose();

    std::vector<LoaderDelgate> afterFinishedCallbacks_;
    LoadedObject resultObject_;
    std::string url_, desc_;
    LoaderArgs args_;
    double initTiming_ = -1, finishTiming_ = -1;
    float progress_ = 0;
    int refCount_ = 0;
    bool isCompleted_ = false, isError_ = false, isForceNew_ = false;
    bool isReadyDisposed_ = false, isBeenReleaseNow_ = false, isDisposed_ = false;
    bool isWaitingForAddon_ = false;
};

}  // namespace Corvel
