#pragma once
// Helps developers to find out which resources each scene needs: the scripts note them while `isOpen` says so, and post
// what they have gathered. It keeps a record file for each scene, lines of a key and a value between tabs, and the sizes of
// the bundles.

#include <string>
#include <vector>

#include "engine/base/clock.h"
#include "engine/base/ordered_map.h"
#include "engine/scene/component.h"
#include "engine/web/http.h"

class CollectingData : public engine::Component {
    TARN_TYPE(CollectingData, engine::Component, "CollectingData")
  public:
    static void Describe(engine::TypeBuilder<CollectingData>& type);
    static CollectingData* Instance() { return instance.Get(); }

    bool isOpen = false;
    std::string url;         // where the scripts post to; its host is the setting "collectHost"
    std::string identifier;  // of the device, from Init on
    std::string userId;
    std::string initTime;  // as GetTimeStamp gives it
    std::string version = "unknown";
    bool isInit = false;
    int levelId = 0;

    void SetUserId(std::string id) { userId = std::move(id); }
    void SetLevelId(int id) { levelId = id; }  // of each level that is loaded

    // Goes over to the scene's record file, which is made if there is none. A key that stands in it twice is an exception.
    void OnChangeScene(const std::string& sceneName);
    const engine::OrderedMap<std::string, std::string>& SceneRecord() const { return collectSceneRecord; }
    void CollectResLoad(const std::string& bundlePath, const std::vector<std::string>& allAssetNames,
                        const std::vector<std::string>& allDependencies) {
    }  // each load, for whoever needs them

    void Request(const std::string& address, const engine::WebForm& form) {
        StartRoutine(Send(address, form));
    }
    engine::Routine Send(std::string address, engine::WebForm form);

    // Takes the bundles' sizes from a catalogue, and begins. Nothing happens without one.
    engine::Routine LoadFile(std::string bundlefilesPath);
    const engine::HashMap<std::string, int32_t>& BundleSizes() const {
        return bundleFileSizeDic;
    }  // by file name
    void Init();

    static std::string AppContentPath();
    // Whole seconds since the begin of 1970; a half goes to the even one.
    static std::string GetTimeStamp(int64_t utcTicks = engine::UtcTicks());

    void Created() override;

  private:
    std::string collectFileName = "startup.txt";
    std::string collectSceneConnect;  // the text of that file
    engine::OrderedMap<std::string, std::string> collectSceneRecord;
    engine::HashMap<std::string, int32_t> bundleFileSizeDic;
    static inline engine::Ref<CollectingData> instance;
};
