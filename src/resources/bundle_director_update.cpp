// The two routines that bring bundles onto the device's own storage.

#include "core/game_const.h"
#include "engine/application.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"
#include "engine/base/format.h"
#include "engine/web/http.h"
#include "facade/facade.h"
#include "launcher/util.h"
#include "resources/bundle_director.h"
#include "resources/loaders/z_http_downloader.h"
#include "resources/vosk_bundle_center.h"

namespace {

constexpr int patienceSeconds = 10;

void Tell(const std::string& text) {
    AppFacade::Instance()->SendMessageCommand(NotiConst::UPDATE_MESSAGE, text);
}

}  // namespace

// An unpacking that was broken off leaves no version file under its final name, so the next start
// comes here and does the whole work again.
void BundleDirector::CheckExtractResource(InitResourceCallback successCall, InitResourceCallback failCall) {
    const bool isPresent =
        engine::FileExists(Velder::Util::DataPath() + std::string(GameConst::versionFileName));
    Tell(engine::Format("检查是否已有解包资源:{0}", isPresent ? "是" : "否"));
    if (isPresent) {
        successCall({});
    } else {
        // The routine goes on over several frames and uses this object's localBundleGroup, so the
        // director must outlive it.
        VoskBundleCenter::Instance()->StartRoutine(
            OnExtractResource(std::move(successCall), std::move(failCall)));
    }
}

// "version.txt" gets its name last: its presence is what tells that all the rest is there.
engine::Routine BundleDirector::OnExtractResource(InitResourceCallback successCall,
                                                  InitResourceCallback failCall) {
    const std::string folder = Velder::Util::DataPath(), content = Velder::Util::AppContentPath();
    const bool mustSucceed = engine::Application::GetPlatform() == engine::Platform::Android;
    const std::string unfinished = folder + std::string(GameConst::versionFileName) + ".new";
    // Clears what a broken run left behind, so old and new files don't mix. Whatever else lies in
    // this folder is lost as well.
    engine::DeletePath(folder);
    engine::MakeFolder(folder);

    struct File {
        // shownTarget is what the message names: the version file is written under its ".new" name
        // but shown under its final one.
        std::string source, target, shownTarget;
    };
    std::vector<File> files;
    const std::string version = folder + std::string(GameConst::versionFileName);
    files.push_back({content + std::string(GameConst::versionFileName), unfinished, version});
    // The script bundles are known from the packaged catalogue, so it has to be loaded before;
    // without it the version file alone is unpacked.
    if (localBundleGroup) {
        for (const std::string& name : localBundleGroup->GetLuaBundleNamesWithMD5()) {
            files.push_back({content + name, folder + name, folder + name});
        }
    }
    // One file per turn with a wait after it, so that a long list doesn't hold up a single frame.
    // The version file is first in the list, which the test for 0 below relies on.
    for (size_t i = 0; i < files.size(); ++i) {
        const File& file = files[i];
        Tell(engine::Format("正在解包文件:{0} => {1}", file.source, file.shownTarget));
        // A source that isn't there is passed over, except where everything must come out of the package.
        const bool isWanted = mustSucceed || engine::FileExists(file.source);
        // On Android the copy is tried without looking first, so a missing source ends the routine
        // through failCall; elsewhere it is skipped.
        if (isWanted && !engine::CopyFileTo(file.source, file.target)) {
            failCall(engine::Format("{0} can't be unpacked", file.source));
            co_return;
        }
        if (i == 0) {
            co_await engine::NextFrame();
            Tell("准备执行localBundleGroup.GetLuaBundleNamesWithMD5");
        } else {
            co_await GameConst::WaitFrame;
        }
    }
    // The ".new" file can be missing where absent sources are passed over. Then no version file
    // appears, and the next start unpacks again although this run succeeds.
    if (engine::FileExists(unfinished) && !engine::MoveFileTo(unfinished, version)) {
        failCall(engine::Format("{0} can't be written", version));
        co_return;
    }
    Tell("解包完成!!!");
    co_await GameConst::WaitFrame;
    successCall({});
}

void BundleDirector::UpdateResources(std::string_view resourceBaseUrl, std::string_view version,
                                     InitResourceCallback successCall, InitResourceCallback failCall) {
    // The texts are copied because the routine outlives this call, and the caller's views may not.
    VoskBundleCenter::Instance()->StartRoutine(OnUpdateResource(
        std::string(resourceBaseUrl), std::string(version), std::move(successCall), std::move(failCall)));
}

engine::Routine BundleDirector::OnUpdateResource(std::string resourceBaseUrl, std::string version,
                                                 InitResourceCallback successCall,
                                                 InitResourceCallback failCall) {
    if (!GameConst::UpdateMode) {
        OnResourceInited(successCall, failCall);
        co_return;
    }
    // resourceBaseUrl must end in its own slash: "base/" and version "7" give
    // "base/7/StreamingAssets". The bundles further down are fetched from directly under the base,
    // without the version.
    const engine::WebRequest request = co_await engine::WebRequest::Get(
        engine::Format("{0}{1}/{2}", resourceBaseUrl, version, manifestBundle));
    if (!request.Error().empty()) {
        failCall(request.Error());
        co_return;
    }
    // The catalogue in use stays until the new one is known to be sound.
    const std::string manifestPath = GetUpdatedABFileInstantPath(manifestBundle),
                      fetched = manifestPath + ".new";
    // LoadManifest replaces the manifest that all catalogues share, so the present one is kept
    // here to be put back.
    const std::shared_ptr<engine::AssetBundleManifest> before = BundleFileGroup::manifest;
    auto updated = std::make_unique<BundleFileGroup>();
    const bool isSound = engine::ReplaceFile(fetched, request.Bytes()) &&
                         updated->LoadManifest(fetched, GameConst::ManifestAssetName);
    // Puts the old manifest back and takes the new one out in one step, whether or not loading
    // went well. The downloads take many frames, and meanwhile dependencies must still be answered
    // from the catalogue in use.
    const std::shared_ptr<engine::AssetBundleManifest> manifest =
        std::exchange(BundleFileGroup::manifest, before);
    if (!isSound) {
        engine::DeletePath(fetched);
        failCall(engine::Format("The catalogue of {0} can't be used", version));
        co_return;
    }

    for (const std::string& fileName : updated->ReportAllFullNames()) {
        const std::string target = GetUpdatedABFileInstantPath(fileName);
        const bool isPackaged = localBundleGroup && localBundleGroup->ContainsBundleWithMD5(fileName);
        // The file name carries the hash, so a changed bundle has a new name and an existing file
        // needn't be fetched again. A run after a failure thus goes on with what is still lacking.
        if (isPackaged || engine::FileExists(target)) continue;
        const std::string address = resourceBaseUrl + engine::EscapePath(fileName);
        // Taken from the new manifest held here; the shared one is still the old one and may not
        // know this bundle.
        const std::string hash = manifest->GetAssetBundleHash(fileName).Text();
        if (co_await Corvel::FetchFile(address, target, 0, hash, patienceSeconds)) continue;
        // Only the new manifest is dropped. Bundles already fetched stay for the next try, and the
        // old catalogue remains in use.
        engine::DeletePath(fetched);
        failCall(engine::Format("{0} can't be fetched", fileName));
        co_return;
    }
    // Done once every bundle is there, and on disk before in memory, so a failure here leaves the
    // old catalogue in both places.
    if (!engine::MoveFileTo(fetched, manifestPath)) {
        failCall(engine::Format("{0} can't be written", manifestPath));
        co_return;
    }
    // No wait may come between these two lines, or other code could see the new manifest beside
    // the old group.
    BundleFileGroup::manifest = manifest;
    updatedBundleGroup = std::move(updated);
    co_await GameConst::WaitFrame;
    Tell("更新完成!!");
    OnResourceInited(successCall, failCall);
}
