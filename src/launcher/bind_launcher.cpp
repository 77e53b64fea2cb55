#include "core/bind_singleton.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "facade/framework_managers.h"
#include "launcher/launcher_update.h"
#include "launcher/mini_package_progress.h"
#include "launcher/sdk_manager.h"
#include "launcher/util.h"
#include "launcher/version_manager.h"
#include "resources/bundle_catalogue.h"
#include "start/game_start.h"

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
        .StaticMethod("GetInstance", &T::GetInstance)
        .StaticProperty("IsMainThread", &T::IsMainThread)
        .StaticField("loginIp", &T::loginIp)
        .StaticField("mainThreadId", &T::mainThreadId)
        .Method("JavaLog", &T::JavaLog)
        .Method("PermissionResult", &T::PermissionResult)
        .Method("onRequestPermissionsResult", &T::onRequestPermissionsResult)
        .Method("AddonIsComplete", &T::AddonIsComplete)
        .Method("UpdateAssetSyncState", &T::UpdateAssetSyncState)
        .Method("PackageLevelUp", &T::PackageLevelUp)
        .Method("PackageLevelDown", &T::PackageLevelDown)
        .Method("CheckUpdate", &T::CheckUpdate)
        .Method("isNeedAddonPrompt", &T::isNeedAddonPrompt)
        .Method("AddUpdateAddonResource", &T::AddUpdateAddonResource)
        .Method("AddDownloadFile", &T::AddDownloadFile)
        .Method("StartDownload", &T::StartDownload)
        .Method("StartUnCompress", &T::StartUnCompress)
        .Method("DeleteFile", &T::DeleteFile)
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
        .Method("InitProgress", &T::InitProgress)
        .Method("ToSDK", &T::ToSDK)
        .Method("FromSDK", engine::script::Overload<const std::string&>(&T::FromSDK))
        .Method("FromSDK", engine::script::Overload<const std::string&, const std::string&>(&T::FromSDK))
        .Method("CallFromSDK", &T::CallFromSDK)
        .Method("GetSafeArea", &T::GetSafeArea)
        .Method("CheckSwitchScreen", &T::CheckSwitchScreen)
        .Field("OffsetX", &T::OffsetX)
        .Property("OffSetRate", &T::OffSetRate);
}

void BindVersions(Binder& binder) {
    using namespace Vosk::Model;
    using T = Vosk::Manager::VersionManager;
    binder.Class<GameZone>().Constructor<>();
    binder.Class<VoskGameZoneCfg>()
        .Constructor<>()
        .Method("ProvideData", &VoskGameZoneCfg::ProvideData)
        .Method("SerializeToString", &VoskGameZoneCfg::SerializeToString)
        .StaticMethod("SerializeFromString", &VoskGameZoneCfg::SerializeFromString);
    BindSingleton<T>(binder)
        .StaticMethod("GetFileUrl", &T::GetFileUrl)
        .Method("StartLoadList", &T::StartLoadList)
        .Method("provideZones", &T::provideZones)
        .Method("EnterZone", &T::EnterZone)
        .Method("SelectedZone", &T::SelectedZone)
        .Method("ReadCurrentVersion", &T::ReadCurrentVersion)
        .Method("WriteCurrentVersion", &T::WriteCurrentVersion)
        .Method("VersionInfo", &T::VersionInfo)
        .Method("NeedUpdateResource", &T::NeedUpdateResource)
        .Method("UpdateResourceBaseUrl", &T::UpdateResourceBaseUrl)
        .Method("CurrentVersionName", &T::CurrentVersionName)
        .Method("ReadPlayerConfig", &T::ReadPlayerConfig)
        .Method("WritePlayerConfig", &T::WritePlayerConfig)
        .Method("ReadConfig", &T::ReadConfig)
        .Method("WriteConfig", &T::WriteConfig)
        .Method("ReadRoleModuleConfig", &T::ReadConfig)
        .Method("WriteRoleModuleConfig", &T::WriteConfig)
        .Method("ReadReadonlyConfig", &T::ReadConfig)
        .Method("DownloadTextWithUrl", &T::DownloadTextWithUrl);
}

void BindUtil(Binder& binder) {
    using T = Velder::Util;
    binder.Class<T>("Velder.Util")
        .StaticProperty("DataPath", &T::DataPath)
        .StaticProperty("UpdPath", &T::UpdPath)
        .StaticMethod("AppContentPath", &T::AppContentPath)
        .StaticMethod("GetRelativePath", &T::GetRelativePath)
        .StaticMethod("md5", &T::md5)
        .StaticMethod("md5file", &T::md5file)
        .StaticMethod("GetFileText", &T::GetFileText)
        .StaticMethod("CallMethod", &T::CallMethod, engine::script::Arguments())
        .StaticMethod("ClearMemory", &T::ClearMemory)
        .StaticMethod("CheckEnvironment", &T::CheckEnvironment);
    binder.Class<Velder::GameManager>()
        .Method("BeginDownload", &Velder::GameManager::BeginDownload)
        .Method("IsDownOK", &Velder::GameManager::IsDownOK);
}

}  // namespace

void BindLauncher(Binder& binder) {
    BindLauncherUpdate(binder);
    BindDevice(binder);
    BindVersions(binder);
    BindUtil(binder);
}
