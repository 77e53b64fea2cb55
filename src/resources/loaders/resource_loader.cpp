/*
 * Shares loaders between their users by kind and path and counts the references. AutoNew finds a
 * loader in the pool or makes one, then starts or queues it. The last Release puts it among the
 * unused while the pool still has it, so AutoNew can bring it back through Revive; otherwise a
 * collection disposes of it. Whoever disposes of a loader first removes it from the unused table.
 */
#include "resources/loaders/resource_loader.h"

#include "engine/base/time.h"
#include "resources/loaders/log.h"
#include "resources/loaders/resource_module.h"

namespace Corvel {

namespace {

using LoaderPtr = std::shared_ptr<AbstractResourceLoader>;

// Both tables own their loaders; the second keeps a forced new one, which the pool never holds,
// alive while it idles.
struct Tables {
    std::unordered_map<std::type_index, engine::HashMap<std::string, LoaderPtr>> pool;  // by kind and path
    engine::OrderedMap<const AbstractResourceLoader*, std::pair<LoaderPtr, double>>
        unused;  // and idle since when
    double lastGcTime = -1;
};

Tables& TheTables() {
    // Never deleted, so a loader released while statics are destroyed still finds its tables.
    static auto* tables = new Tables;
    return *tables;
}

}  // namespace

LoaderPtr AbstractResourceLoader::AutoNew(std::type_index type, std::string_view typeName, Maker make,
                                          std::string_view url, LoaderDelgate callback, bool forceCreateNew,
                                          const LoaderArgs& args) {
    if (url.empty()) {
        Log::Error("[{0}:AutoNew]url为空", typeName);
        return nullptr;
    }
    auto& loaders = TheTables().pool[type];
    const auto known = forceCreateNew ? loaders.end() : loaders.find(url);
    LoaderPtr loader = known != loaders.end() ? known->second : nullptr;
    const bool isNew = !loader;
    if (isNew) {
        loader = make();
        loader->url_ = url;
        loader->args_ = args;
        loader->isForceNew_ = forceCreateNew;
        // In the pool before it starts, it is found by a request for the same path made during
        // Init.
        if (!forceCreateNew) loaders.emplace(url, loader);
        // Its first user counts before it starts: a load that is over at once must not find itself unwanted.
        ++loader->refCount_;
        // None (-1) and ForceSync (-2) start here; Bundle (0), AssetFile (1) and Pool (2) wait in
        // a queue.
        if (loader->StartKind(args) < CoroutionName::Bundle) {
            loader->Init(loader->url_, args);
        } else {
            ZResourceModule::Instance()->PushToWaiting(loader);
        }
    } else {
        ++loader->refCount_;
    }
    if (TheTables().unused.Remove(loader.get())) loader->Revive();
    // Comes last, because a finished loader calls it right here, before Load returns, and Revive
    // must have settled the state.
    loader->AddCallback(callback);
    return loader;
}

void AbstractResourceLoader::Init(const std::string&, const LoaderArgs&) {
    initTiming_ = engine::Time::RealNow();
    resultObject_ = nullptr;
    isReadyDisposed_ = isError_ = isCompleted_ = false;
    progress_ = 0;
}

void AbstractResourceLoader::SetDesc(std::string desc) {
    desc_ = std::move(desc);
    SetDescEvent(desc_);
}

void AbstractResourceLoader::AddCallback(const LoaderDelgate& callback) {
    if (!callback) return;
    if (!isCompleted_) {
        afterFinishedCallbacks_.push_back(callback);
        return;
    }
    if (!resultObject_) Log::Warning("Null ResultAsset {0}", url_);
    engine::CallGuarded(url_, [&] { callback(resultObject_ != nullptr, resultObject_); });
}

void AbstractResourceLoader::OnFinish(LoadedObject result) {
    // A callback or Dispose may drop the last other reference, and the members are still needed
    // below.
    const LoaderPtr keep = shared_from_this();
    const bool wasReleased = isReadyDisposed_;
    resultObject_ = std::move(result);
    // Users who have let go get null, yet resultObject_ keeps the object for DoDispose or for a
    // callback that takes the loader again.
    const LoadedObject handedOn = wasReleased || isDisposed_ ? nullptr : resultObject_;
    finishTiming_ = engine::Time::RealNow();
    progress_ = 1;
    isError_ = !handedOn;
    // Set before the callbacks run, so that one which adds another gets it called directly and not
    // left waiting in the list.
    isCompleted_ = true;
    DoCallback(handedOn != nullptr, handedOn);
    if (isDisposed_) {  // by force while it was loading, when it had nothing to give back yet
        DoDispose();
        resultObject_ = nullptr;
        return;
    }
    // A callback may have taken it again, or have released what was sound until then.
    if (!wasReleased || !isReadyDisposed_) return;
    Log::Trace("[BaseResourceLoader:OnFinish]时，准备Disposed {0}", url_);
    // Released while it was loading, it has nothing worth keeping: the next request loads anew.
    if (TheTables().unused.Remove(this)) Dispose();
}

void AbstractResourceLoader::DoCallback(bool isOk, const LoadedObject& result) {
    const std::vector<LoaderDelgate> callbacks = std::move(afterFinishedCallbacks_);
    afterFinishedCallbacks_.clear();
    for (const LoaderDelgate& callback : callbacks) {
        engine::CallGuarded(url_, [&] { callback(isOk, result); });
    }
}

void AbstractResourceLoader::Revive() {
    isReadyDisposed_ = isBeenReleaseNow_ = false;
    // A loader released during its load finished as an error; if it did get an object, it counts
    // as a success again.
    if (isCompleted_) isError_ = !resultObject_;
}

void AbstractResourceLoader::Release() {
    if (isReadyDisposed_) {
        Log::Warning("[{0}]Too many dipose! {1}, Count: {2}", TypeName(), url_, refCount_);
    }
    if (--refCount_ > 0) return;
    if (refCount_ < 0) {
        Log::Error("[{3}]RefCount< 0, {0} : {1}, NowRefCount: {2}, Will be fix to 0", TypeName(), url_,
                   refCount_, TypeName());
        // An extra Release takes 0 to -1; left there, the next user's reference would only bring
        // it to 0.
        refCount_ = 0;
    }
    if (isDisposed_) return;
    if (TheTables().unused.Contains(this)) Log::Error("[{1}]UnUsesLoader exists: {0}", url_, TypeName());
    TheTables().unused.Set(this, {shared_from_this(), engine::Time::NowExact()});
    isReadyDisposed_ = true;
    OnReadyDisposed();
}

void AbstractResourceLoader::Release(bool gcNow) {
    Release();
    if (gcNow && refCount_ == 0) isBeenReleaseNow_ = true;
}

void AbstractResourceLoader::Dispose() {
    if (isDisposed_) return;
    isDisposed_ = true;
    DisposeEvent();
    if (!isForceNew_) {
        auto& loaders = TheTables().pool[typeid(*this)];
        const auto own = loaders.find(url_);
        // After Reset the path may belong to a newer loader, whose entry must stay.
        if (own != loaders.end() && own->second.get() == this) {
            loaders.erase(own);
        } else {
            Log::Warning("[{0}:Dispose]No Url: {1}, Cur RefCount: {2}", TypeName(), url_, refCount_);
        }
    }
    // While it still loads there is nothing to give back; OnFinish calls DoDispose later.
    if (isCompleted_) DoDispose();
    resultObject_ = nullptr;
}

void AbstractResourceLoader::ForceDispose() {
    if (ZBehaviour::IsApplicationQuited()) return;
    const LoaderPtr keep = shared_from_this();
    if (refCount_ != 1) {
        Log::Warning("[ForceDisose]Use force dispose to dispose loader, recommend this loader RefCount == 1");
    }
    TheTables().unused.Remove(this);
    Dispose();
}

void AbstractResourceLoader::CheckGcCollect() {
    double& last = TheTables().lastGcTime;
    // With the last pass at 10.0, a call at 10.6 returns and one at 11.0 collects.
    if (last >= 0 && engine::Time::NowExact() - last < GcIntervalTime) return;
    DoGarbageCollect(false);
    last = engine::Time::NowExact();
}

void AbstractResourceLoader::ForceGcCollect() {
    DoGarbageCollect(true);
}

void AbstractResourceLoader::DoGarbageCollect(bool forceAll) {
    auto& unused = TheTables().unused;
    if (unused.IsEmpty()) return;
    std::vector<LoaderPtr> picked;
    for (const auto& [loader, idle] : unused) {
        // Fifty old loaders take three passes, of 20, 20 and 10, which spreads the work.
        if (!forceAll && picked.size() >= maxGCObjCount) break;
        // One that still loads goes when it has finished.
        if (!loader->isCompleted_) continue;
        const bool isOld = engine::Time::NowExact() - idle.second >= LoaderDisposeTime;
        if (forceAll || loader->isBeenReleaseNow_ || isOld) picked.push_back(idle.first);
    }
    // Disposal waits until the walk is over, since it may release other loaders and so change the
    // table.
    for (size_t i = picked.size(); i-- > 0;) {
        // Disposing one may have brought another back into use.
        if (unused.Remove(picked[i].get())) picked[i]->Dispose();
    }
}

void AbstractResourceLoader::Reset() {
    TheTables() = {};
}

int AbstractResourceLoader::Count() {
    // Idle loaders count too, as they stay in the pool until Dispose; forced new ones don't.
    size_t count = 0;
    for (const auto& [type, loaders] : TheTables().pool) count += loaders.size();
    return static_cast<int>(count);
}

int AbstractResourceLoader::IdleCount() {
    return static_cast<int>(TheTables().unused.Size());
}

}  // namespace Corvel
