// What the launcher shows: the bar, a line of text and the version.

#include <cmath>

#include "core/upper_rooms.h"
#include "data/static_data_manager.h"
#include "engine/base/format.h"
#include "engine/base/time.h"
#include "engine/gfx/camera.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "launcher/launcher_update.h"
#include "launcher/mini_package_progress.h"
#include "launcher/slider_show.h"

namespace TarnGame::Launcher {

void LauncherUpdate::Describe(engine::TypeBuilder<LauncherUpdate>& type) {
    using T = LauncherUpdate;
    constexpr int runtime = engine::fieldRuntime;
    type.Fields<&T::progressBar, &T::infoText, &T::versionText, &T::normalPanelImage,
                &T::miniPackLoadingMovie, &T::permission, &T::permissionDes, &T::debug_gid, &T::debug_pid,
                &T::depth>();

    type.Fields<&T::m_packageConfig, &T::m_updDataPath, &T::sdkConfig, &T::whiteList, &T::packFileData,
                &T::canvas, &T::progress, &T::loginProgress, &T::loginSceneOk, &T::addonProgress,
                &T::isInitGame, &T::IsArraign, &T::isWhite>(runtime);
    type.Field("IsVersionUpdate", &T::isVersionUpdate, runtime)
        .Fields<&T::onSdkInit, &T::assetSyncState, &T::abUrl, &T::check_permission, &T::wait_permission,
                &T::downAllSize, &T::downNowSize, &T::progressUpdateAddon, &T::sizeUpdateAddon>(runtime);
}

void LauncherUpdate::PrepareScreen() {
    if (const engine::SceneObject* object = engine::World::Get().FindObject("LauncherCanvas")) {
        canvas = object->GetComponent<engine::Canvas>();
    }
    if (normalPanelImage) {
        if (engine::SceneObject* age = normalPanelImage->Owner()->Find("age")) age->SetActive(false);
    }
    if (progressBar) ProgressImg = progressBar->Find("ProgressImg");
    SetBar(0);
    if (ProgressImg) {
        ProgressRoot = ProgressImg->Root();
        if (auto* camera = ProgressRoot->GetComponentInChildren<engine::Camera>()) camera->depth = depth;
        ProgressRoot->SurviveSceneChanges();
    }
    loginSceneOk = false;
    ShowInfo("正在进入游戏世界...");
    if (versionText) versionText->SetText("");
}

void LauncherUpdate::ShowInfo(std::string_view text) {
    if (infoText) infoText->SetText(text);
}

void LauncherUpdate::SetBar(float share) {
    if (share == bar_) return;
    bar_ = share;
    if (ProgressImg) ProgressImg->GetTransform()->SetLocalScale({share, 1, 1});
}

void LauncherUpdate::Update() {
    if (isDownLoadUpdate) {
        UpdateDownload();
    } else if (isInitGame) {
        ShowStartUp();
    } else {
        ShowLogin();
    }
}

void LauncherUpdate::ShowDownload() {
    AsyncData& data = *m_asyncData;
    const float percent = data.fpercent;
    progressUpdateAddon = percent;
    sizeUpdateAddon = data.allLength;
    if (data.nstate == UPDATE_STATE_MD5_DOWNLOADED) return ShowInfo("校验中");
    if (percent <= 0 || percent >= 100 || data.nFileIndex == 0) return;
    int started = UPDATE_STATE_START_DOWNLOAD;
    data.nstate.compare_exchange_strong(started, UPDATE_STATE_DOWNLOADING);
    SetBar(percent / 100);
    showUpdateCount = std::max<int>(showUpdateCount, data.nFileIndex);
    const size_t files = std::max<size_t>(m_vfilelist.size(), 1);
    ShowInfo(engine::Format("下载中({0}%)", static_cast<size_t>(showUpdateCount) * 100 / files));
}

void LauncherUpdate::ShowStartUp() {
    const float reached = upper_rooms::StartUpProgress();
    progress = std::min(progress < reached ? reached : progress + 0.002f, 1.0f);
    SetBar(progress * 0.75f);
}

// The log-in scene takes the last quarter, and its end is the launcher's.
void LauncherUpdate::ShowLogin() {
    if (isLoginShown_) return;
    if (loginSceneOk) {
        isLoginShown_ = true;
        if (ProgressRoot) ProgressRoot->Destroy();
        StaticDataManager::Instance()->InitAllConfig();
        return;
    }
    const float target = std::min(progress * 0.75f + loginProgress * 0.25f, 1.0f);
    SetBar(bar_ > target ? target : bar_ + (target - bar_) * engine::Time::Delta() * 0.1f);
}

}  // namespace TarnGame::Launcher
