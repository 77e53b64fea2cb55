/*
 * Keeps what is known about the resources of scenes. OnChangeScene opens the record file of a
 * scene and reads it into an ordered map. Apart from that, LoadFile fetches the bundle catalogue,
 * notes the sizes and only then calls Init, so isInit also tells that a catalogue was read.
 * Request starts Send as a routine, which posts a form and logs a failure.
 */
#include "tools/collecting_data.h"

#include <cmath>
#include <stdexcept>

#include "engine/application.h"
#include "engine/base/console.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"
#include "engine/base/format.h"
#include "engine/base/settings.h"
#include "engine/script/binder.h"
#include "launcher/util.h"
#include "resources/bundle_catalogue.h"

namespace {

std::string CollectFilePath() {
    return engine::Application::PersistentDataPath() + "/collect";
}

}  // namespace

void CollectingData::Describe(engine::TypeBuilder<CollectingData>& type) {
    using T = CollectingData;
    type.Fields<&T::isOpen, &T::url, &T::identifier, &T::userId>(engine::fieldRuntime);
}

void CollectingData::Created() {
    instance = this;
    url = engine::Format("http://{0}/api/syc_files", engine::Settings::Text("collectHost", "127.0.0.1"));
}

void CollectingData::OnChangeScene(const std::string& sceneName) {
    const std::string fileName = sceneName + ".txt";
    // The name is checked before any member changes, so a refused scene leaves the former scene's
    // file name and records in place.
    const auto path = engine::JoinInside(CollectFilePath(), fileName);
    if (!path) return engine::LogError("No scene's records can be kept in {0}", fileName);
    collectFileName = fileName;
    collectSceneRecord.Clear();
    collectSceneConnect.clear();
    if (!engine::FileExists(*path)) {
        engine::ReplaceFile(*path, std::string_view());
        return;
    }
    collectSceneConnect = Velder::Util::GetFileText(*path);
    // The end of the text closes a line too, even an empty one: "a", a tab, "1" and a line break
    // give the key "a" and then an empty key.
    for (size_t begin = 0; begin <= collectSceneConnect.size();) {
        const size_t end = std::min(collectSceneConnect.find('\n', begin), collectSceneConnect.size());
        const std::string line = collectSceneConnect.substr(begin, end - begin);
        begin = end + 1;
        const size_t tab = line.find('\t');
        const std::string key = line.substr(0, tab);
        // For "hero", "3" and "x" between tabs, the key is "hero" and the value "3"; what follows
        // the second tab is ignored. Without a second tab the value runs to the end of the line,
        // and without any tab the whole line is both key and value.
        const std::string value =
            tab == std::string::npos ? line : line.substr(tab + 1, line.find('\t', tab + 1) - tab - 1);
        if (!collectSceneRecord.Add(key, value))
            throw std::invalid_argument(engine::Format("\"{0}\" stands twice in {1}", key, fileName));
    }
}

// Address and form are taken by value because the routine outlives the call that started it:
// references to the arguments of Request could dangle once the post is awaited.
engine::Routine CollectingData::Send(std::string address, engine::WebForm form) {
    const engine::WebRequest answer = co_await engine::WebRequest::Post(address, std::move(form));
    if (answer.Error().empty()) co_return;
    engine::LogWarning("What was collected hasn't arrived at {0}: {1}", engine::WithoutQuery(address),
                       answer.Error());
    co_await engine::NextFrame();
}

engine::Routine CollectingData::LoadFile(std::string bundlefilesPath) {
    const bool isAddress = bundlefilesPath.find("://") != std::string::npos;
    const std::string address = isAddress ? bundlefilesPath : "file://" + bundlefilesPath;
    const engine::WebRequest file = co_await engine::WebRequest::Get(address);
    const auto catalogue = file.Error().empty() ? BundleFileGroup::FromString(file.Text()) : nullptr;
    // A failed request and a text that gives no catalogue both end here, before Init, and leave
    // the sizes as they were.
    if (!catalogue) co_return;
    for (const auto& [name, bundle] : catalogue->bundleMD5) {
        bundleFileSizeDic[bundle.MakeFileNameWithMD5()] = static_cast<int32_t>(bundle.fileSize);
    }
    Init();
}

void CollectingData::Init() {
    identifier = engine::Application::DeviceId();
    initTime = GetTimeStamp();
    version = engine::Application::Version();
    isInit = true;
}

std::string CollectingData::AppContentPath() {
    return Velder::Util::AppContentPath();
}

std::string CollectingData::GetTimeStamp(int64_t utcTicks) {
    // A tick is a ten-millionth of a second. 15000000 ticks are 1.5 seconds and give "2", and
    // 25000000 are 2.5 and give "2" as well.
    constexpr double ticksPerSecond = 1e7;
    return std::to_string(std::llrint(static_cast<double>(utcTicks) / ticksPerSecond));
}

void BindCollectingData(engine::script::Binder& binder) {
    using T = CollectingData;
    binder.Class<T>()
        .StaticProperty("instance", &T::Instance)
        .Methods<&T::SetUserId, &T::SetLevelId, &T::OnChangeScene, &T::CollectResLoad, &T::Request,
                 &T::AppContentPath>();
}
