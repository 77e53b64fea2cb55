#include "core/bind_singleton.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "facade/framework_managers.h"
#include "launcher/crash_manager.h"
#include "launcher/launcher_update.h"
#include "launcher/mini_package_progress.h"
#include "launcher/sdk_manager.h"
#include "launcher/util.h"
#include "launcher/version_manager.h"
#include "resources/bundle_catalogue.h"

using engine::script::Binder;

namespace {

void BindLauncherUpdate(Binder& binder) {
    using namespace TarnGame::Launcher;
    using T = LauncherUpdate;
    binder.Class<GameConfig>().Constructor<>();
    binder.Class<SdkConfig>().Constructor<>();
    binder.Class<WhiteListConfig>().Constructor<>();
    binder.Class<PackFileData>().Constructor<>();
    binder.Class<T>()
        .Methods<&T::GetInstance>()
        .Properties<&T::IsMainThread>()
        .Fields<&T::loginIp, &T::mainThreadId>()
        .Methods<&T::JavaLog, &T::PermissionResult, &T::onRequestPermissionsResult, &T::AddonIsComplete,
                 &T::UpdateAssetSyncState, &T::PackageLevelUp, &T::PackageLevelDown, &T::CheckUpdate,
                 &T::isNeedAddonPrompt, &T::AddUpdateAddonResource, &T::AddDownloadFile, &T::StartDownload,
                 &T::StartUnCompress, &T::DeleteFile>()
        .TakesNil()
        .Method("StopMiniMovie", [](T&) {})
        .Property(
            "m_packageFilesList", [](T& self) { return self.m_packageFilesList; },
            [](T& self, std::shared_ptr<BundleFileGroup> list) { self.m_packageFilesList = list; })
        .Property(
            "m_updFilesList", [](T& self) { return self.m_updFilesList; },
            [](T& self, std::shared_ptr<BundleFileGroup> list) { self.m_updFilesList = list; });
}

void BindDevice(Binder& binder) {
    using T = SDKManager;
    BindSingleton<T>(binder)
        .Method("Init", [](T& self) { self.StartRoutine(self.Init()); })
        .Methods<&T::InitProgress, &T::ToSDK>()
        .Method("FromSDK", engine::script::Overload<const std::string&>(&T::FromSDK))
        .Method("FromSDK", engine::script::Overload<const std::string&, const std::string&>(&T::FromSDK))
        .Methods<&T::CallFromSDK, &T::GetSafeArea, &T::CheckSwitchScreen>()
        .Fields<&T::OffsetX>()
        .Properties<&T::OffSetRate>();
}

void BindCrashManager(Binder& binder) {
    using engine::script::Overload;
    using Text = std::string_view;
    using T = CrashManager;
    binder.Class<T>()
        .Methods<&T::Init, &T::SetVersion, &T::SetDumpSaveDir, &T::SetDebugMode>()
        .Method("ReportException", Overload<Text, Text>(&T::ReportException))
        .Method("ReportException", Overload<Text, Text, Text>(&T::ReportException))
        .Methods<&T::SetLogFileName, &T::SetLogPath, &T::SetLogOn>();
}

void BindVersions(Binder& binder) {
    using namespace Vosk::Model;
    using T = Vosk::Manager::VersionManager;
    binder.Class<GameZone>().Constructor<>();
    binder.Class<VoskGameZoneCfg>()
        .Constructor<>()
        .Methods<&VoskGameZoneCfg::ProvideData, &VoskGameZoneCfg::SerializeToString,
                 &VoskGameZoneCfg::SerializeFromString>();
    BindSingleton<T>(binder)
        .Methods<&T::GetFileUrl, &T::StartLoadList, &T::provideZones, &T::EnterZone, &T::SelectedZone,
                 &T::ReadCurrentVersion, &T::WriteCurrentVersion, &T::VersionInfo, &T::NeedUpdateResource,
                 &T::UpdateResourceBaseUrl, &T::CurrentVersionName, &T::ReadPlayerConfig,
                 &T::WritePlayerConfig, &T::ReadConfig, &T::WriteConfig>()
        .Method("ReadRoleModuleConfig", &T::ReadConfig)
        .Method("WriteRoleModuleConfig", &T::WriteConfig)
        .Method("ReadReadonlyConfig", &T::ReadConfig)
        .Methods<&T::DownloadTextWithUrl>();
}

void BindUtil(Binder& binder) {
    using T = Velder::Util;
    binder.Class<T>("Velder.Util")
        .Properties<&T::DataPath, &T::UpdPath>()
        .Methods<&T::AppContentPath, &T::GetRelativePath, &T::md5, &T::md5file, &T::GetFileText>()
        .Method<&T::CallMethod>(engine::script::Arguments())
        .Methods<&T::ClearMemory, &T::CheckEnvironment>();
    binder.Class<Velder::GameManager>()
        .Methods<&Velder::GameManager::BeginDownload, &Velder::GameManager::IsDownOK>();
}

}  // namespace

void BindLauncher(Binder& binder) {
    BindLauncherUpdate(binder);
    BindDevice(binder);
    BindCrashManager(binder);
    BindVersions(binder);
    BindUtil(binder);
}
