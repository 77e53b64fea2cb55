#include "launcher/launcher_update.h"

#include <pugixml.hpp>

#include "core/app_const.h"
#include "core/game_const.h"
#include "core/upper_rooms.h"
#include "engine/application.h"
#include "engine/asset/damage.h"
#include "engine/base/console.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"
#include "engine/base/settings.h"
#include "engine/base/text.h"
#include "engine/platform/window.h"
#include "engine/reflect/json.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "engine/web/http.h"
#include "launcher/alert_window.h"
#include "launcher/mini_package_progress.h"
#include "launcher/platform/sdk_adapters.h"
#include "launcher/util.h"

namespace TarnGame::Launcher {

namespace {

using Velder::AppConst;

void SendToDevice(std::string_view command, std::string_view parameter) {
    try {
        AndroidSDK::GetAndoidObject().FromGame(command, parameter);
    } catch (const std::exception& error) {
        engine::LogError("{0}", error.what());
    }
}

// The digits of an address that stand at `at`, without zeros in front: 0 to 255. Before a point they must be
// all there are; the last ones may go on.
size_t CountOctet(std::string_view text, size_t at, bool isLast) {
    for (size_t length = 3; length > 0; --length) {
        const std::string_view digits = text.substr(std::min(at, text.size()), length);
        if (digits.size() < length || digits.find_first_not_of("0123456789") != digits.npos) continue;
        if ((length > 1 && digits[0] == '0') || *engine::ParseNumber<int>(digits) > 255) continue;
        if (isLast || text.substr(at + length).starts_with('.')) return length;
    }
    return 0;
}

// The first address in dotted decimal form; "0:0:0:0" when there is none.
std::string FindAddress(std::string_view text) {
    for (size_t begin = 0; begin < text.size(); ++begin) {
        size_t at = begin;
        for (int octet = 0; octet < 4; ++octet) {
            const size_t length = CountOctet(text, at, octet == 3);
            if (length == 0) break;
            at += length;
            if (octet == 3) return std::string(text.substr(begin, at - begin));
            ++at;
        }
    }
    return "0:0:0:0";
}

// As a whole, not as a part of a longer one.
bool ListsAddress(std::string_view list, std::string_view address) {
    const auto isPart = [&](size_t at) {
        return at < list.size() && (list[at] == '.' || (list[at] >= '0' && list[at] <= '9'));
    };
    if (address.empty()) return false;
    for (size_t at = 0; (at = list.find(address, at)) != list.npos; ++at) {
        if (!isPart(at - 1) && !isPart(at + address.size())) return true;
    }
    return false;
}

// A page that shows whoever asks for it his own address.
std::string EchoAddress() {
    return engine::Settings::Text("ipEchoUrl", engine::Format("http://{0}/tarn/ip", AppConst::webUrl));
}

std::string VersionAt(const WhiteListConfig& list, size_t place) {
    const std::vector<std::string_view> versions = engine::Split(list.version, ',');
    return place < versions.size() ? std::string(engine::Trim(versions[place])) : std::string();
}

// The test version for those who get it first, else everybody's; the other one where that isn't set.
std::string OfferedVersion(const WhiteListConfig& list, bool isWhite) {
    const std::string own = VersionAt(list, isWhite ? 0 : 1);
    return own.empty() ? VersionAt(list, isWhite ? 1 : 0) : own;
}

bool IsWhite(const WhiteListConfig& list) {
    return list.status == "0" && ListsAddress(list.whiteList, LauncherUpdate::loginIp);
}

}  // namespace

LauncherUpdate::LauncherUpdate() = default;
LauncherUpdate::~LauncherUpdate() = default;

bool LauncherUpdate::IsMainThread() {
    return engine::IsMainThread();
}

std::optional<std::string> LauncherUpdate::ReadPackagedFile(std::string_view name) {
    return engine::ReadFile(Velder::Util::AppContentPath() + std::string(name));
}

void LauncherUpdate::Created() {
    mainThreadId = 1;
    m_instance = this;
    upper_rooms::errorsCarryTrace = [] { return m_instance && !m_instance->isInitGame; };
    engine::onBundleDamage.Add(this, &LauncherUpdate::NoteDamage);
    m_miniPackageProgress = std::make_unique<MiniPackageProgress>(this);
}

void LauncherUpdate::Destroyed() {
    engine::onBundleDamage.Remove(this, &LauncherUpdate::NoteDamage);
    pass_ = nullptr;
}

void LauncherUpdate::Started() {
    onSdkInit = true;
    SendToDevice("Init", "");
    PrepareScreen();
    LauncherUpdateStart();
}

void LauncherUpdate::Go(engine::Routine step) {
    step_.Stop();
    StartRoutine(step_, std::move(step));
}

// --- Configuration

void LauncherUpdate::LauncherUpdateStart() {
    const auto text = ReadPackagedFile("ip_config.json");
    if (!text) return;  // the settings hold
    IPConfig addresses;
    std::string error;
    if (!engine::FromJson(*text, addresses, error)) {
        engine::LogError("ip_config.json: {0}", error);
        return;
    }
    if (engine::Application::GetPlatform() == engine::Platform::Android) {  // the rest are keys
        engine::Log("LauncherUpdateStart>>>>{0} {1} {2} {3}", addresses.webUrl, addresses.dataCheckUrl,
                    addresses.cdkUrl, addresses.loginServerUrl);
    }
    // A setting of the same name holds over the file.
    const auto take = [](std::string_view name, std::string& address, const std::string& written) {
        if (engine::Settings::Text(name).empty()) address = written;
    };
    take("webUrl", AppConst::webUrl, addresses.webUrl);
    take("dataCheckUrl", AppConst::dataCheckUrl, addresses.dataCheckUrl);
    take("cdkUrl", AppConst::cdkUrl, addresses.cdkUrl);
    take("loginServerUrl", AppConst::loginServerUrl, addresses.loginServerUrl);
    // What signs the requests to these addresses.
    for (const auto& [name, value] :
         {std::pair("webKey", addresses.webKey), std::pair("webVector", addresses.webVector),
          std::pair("dataCheckSalt", addresses.dataCheckSalt)}) {
        if (engine::Settings::Text(name).empty()) engine::Settings::Set(name, value);
    }
}

void LauncherUpdate::SDKInitOk(const std::string& typ) {
    Go(ReadSDKConfig(typ));
}

engine::Routine LauncherUpdate::ReadSDKConfig(std::string typ) {
    std::string text = typ;
    if (typ == "debug") {
        text =
            engine::Format("<config><gameid>{0}</gameid><partner>{1}</partner><referer>-1</referer></config>",
                           debug_gid, debug_pid);
        engine::Log("调试模式 ");
    } else if (typ.empty()) {
        text = ReadPackagedFile("zelko_config.xml").value_or("");
        engine::Log("获取原始包中的配置表 ");
    } else {
        engine::Log("使用sdk配置 ");
    }
    engine::Log("config_zelko = {0}", text);
    pugi::xml_document document;
    const pugi::xml_parse_result result = document.load_buffer(text.data(), text.size());
    const pugi::xml_node config = document.child("config");
    if (!config) engine::LogError("The publisher's configuration can't be read: {0}", result.description());
    sdkConfig = {config.child_value("gameid"), config.child_value("partner"), config.child_value("referer")};
    AppConst::pid = sdkConfig.sdk_partner;
    AppConst::gid = sdkConfig.sdk_gameid;
    engine::Log("{0}Velder.AppConst.pid", AppConst::pid);
    onSdkInit = false;

    co_await AskForPermissions();
    m_updDataPath = Velder::Util::UpdPath();
    folder_ = UpdateFolder(m_updDataPath);
    folder_.Prepare();
    engine::Window::KeepScreenOn(true);
    co_await LoadPackageConfig();
}

engine::Routine LauncherUpdate::AskForPermissions() {
    for (size_t i = 0; i < permission.size();) {
        const std::string name = permission[i];
        check_permission = 0;
        SendToDevice("CheckPermission", name);
        co_await engine::WaitUntil([&] { return check_permission != 0; });
        if (check_permission == 1) {
            ++i;
            continue;
        }
        wait_permission = name;
        const std::string words = i < permissionDes.size() ? permissionDes[i] : name;
        co_await Ask("缺少权限", "请同意权限：" + words, "申请权限");
        SendToDevice("RequestPermission", name);
        co_await engine::WaitUntil([&] { return wait_permission != name; });
    }
}

void LauncherUpdate::PermissionResult(const std::string& msg) {
    check_permission = engine::ParseNumber<int32_t>(msg).value_or(-1);
}

void LauncherUpdate::onRequestPermissionsResult(const std::string& per) {
    if (wait_permission == per) wait_permission.clear();
}

engine::Routine LauncherUpdate::LoadPackageConfig() {
    const auto text = ReadPackagedFile(UpdateFolder::configName);
    std::string error = "its version has another form than \"v1.0\"";
    if (!text || !engine::FromJson(*text, m_packageConfig, error) || !m_packageConfig.GetVersion()) {
        if (text) engine::LogError("{0} of the content: {1}", UpdateFolder::configName, error);
        co_await GameStart();
        co_return;
    }

    m_updConfig = folder_.ReadConfig();
    if (!m_updConfig) co_await ConfigInit();
    for (;;) {
        if (m_packageConfig.pack.empty()) {
            assetSyncState = 0;
        } else {
            packFileData.url = m_updConfig->resurl + "pack/";
            PackageLevelDown();
        }
        if (m_updConfig->versionFirstNum >= m_packageConfig.versionFirstNum &&
            m_updConfig->versionSecondNum >= m_packageConfig.versionSecondNum)
            break;
        co_await ConfigInit();  // the program is newer than its updates
    }
    co_await CheckVersions();
}

// The configuration is written last: without it, the next start begins anew.
engine::Routine LauncherUpdate::ConfigInit() {
    co_await folder_.Build();
    m_updConfig = m_packageConfig;
    folder_.WriteConfig(*m_updConfig);
    moveConfig = true;
}

// --- Which version is out

void LauncherUpdate::CheckUpdate() {
    EndDownload();
    Go(CheckVersions());
}

engine::Routine LauncherUpdate::CheckVersions() {
    isInitGame = false;
    ShowInfo("正在检查版本更新...");
    if (!m_updConfig) {
        co_await GameStart();
        co_return;
    }
    if (versionText) versionText->SetText(m_updConfig->version + "_" + m_updConfig->pf);

    engine::Log("GetAddressIP url:{0}", EchoAddress());
    co_await Fetch(EchoAddress, "网络错误，请检查网络状况",
                   [](std::string_view text) { loginIp = FindAddress(text); });
    engine::Log("ip = {0}", loginIp);
    co_await Fetch([] { return AppConst::getWebUrl("whitelist"); }, "获取版本失败，请检查网络状况",
                   [this](std::string_view text) { TakeWhiteList(text); });

    isWhite = IsWhite(whiteList);
    const bool isUnderReview = whiteList.arraign == m_packageConfig.version;
    engine::Log("是否提审：{0}  tisheng={1}  packageConfig={2}", isUnderReview, whiteList.arraign,
                m_packageConfig.version);
    if (isUnderReview) {
        SetServerVersion(m_updConfig->version);
        co_await GameStart();
        co_return;
    }
    if (isWhite) {
        const auto shown = [this](size_t place) {
            const std::string version = VersionAt(whiteList, place);
            return version.empty() ? std::string("没有设置版本") : version;
        };
        co_await Ask("提示",
                     engine::Format("你是白名单用户:{0}\n最新测试版本：{1}\n最新正式版本：{2}", loginIp,
                                    shown(0), shown(1)),
                     "继续");
    }
    co_await RequestVersionCheck();
}

void LauncherUpdate::TakeWhiteList(std::string_view text) {
    WhiteListConfig answer;
    std::string error;
    if (!engine::FromJson(text, answer, error)) throw std::runtime_error(error);
    GameConfig offered;
    offered.version = OfferedVersion(answer, IsWhite(answer));
    if (answer.arraign != m_packageConfig.version && !offered.GetVersion()) {
        throw std::runtime_error(engine::Format("the server offers the version \"{0}\"", offered.version));
    }
    whiteList = std::move(answer);
}

void LauncherUpdate::SetServerVersion(const std::string& version) {
    serverVersion = version;
    abUrl = engine::Format("{0}{1}/{2}/", m_updConfig->resurl, m_updConfig->pf, version);
}

engine::Routine LauncherUpdate::RequestVersionCheck() {
    SetServerVersion(OfferedVersion(whiteList, isWhite));
    engine::Log("{0}\t新版本:{1}\t当前版本:{2}", whiteList.version, serverVersion, m_updConfig->version);

    GameConfig server;
    server.version = serverVersion;
    server.GetVersion();
    if (server.versionFirstNum != m_updConfig->versionFirstNum ||
        server.versionSecondNum != m_updConfig->versionSecondNum) {
        if (hasStartedGame_) {  // nothing could be shown now, and the next start tells the player
            engine::LogWarning("{0} is out, which needs another program", serverVersion);
            co_await GameStart();
            co_return;
        }
        co_await Ask("提示", "大版本更新，请前往应用商店下载最新版本！", "退出");
        engine::Application::Quit();
        co_return;
    }
    const bool isSound = co_await folder_.Check(hasStartedGame_);
    const bool isUnfinished = !isSound || folder_.IsUnfinished();
    const bool isOutdated = m_updConfig->version != serverVersion;
    if (isOutdated && !isUnfinished && installedVersion_ == serverVersion) {
        engine::LogError("The server's {0} says that it is {1}", serverVersion, m_updConfig->version);
        co_await GameStart();
    } else if (isUnfinished || isOutdated || (!m_packageConfig.pack.empty() && !hasCompared_)) {
        isVersionUpdate |= isOutdated;
        co_await DownloadFiles();
    } else {
        co_await GameStart();
    }
}

// --- Hand-over

engine::Routine LauncherUpdate::GameStart() {
    ShowInfo("正在初始化（不消耗网络流量）...");
    SetBar(0);
    if (moveConfig) folder_.CopyMissing();
    isInitGame = !hasStartedGame_;  // the scripts may ask for updates in the running game
    SetBar(1);
    co_await engine::NextFrame{};
    if (!std::exchange(hasStartedGame_, true)) {
        CallLaterRealTime(0.02f, [this] { upper_rooms::StartGame(*Owner()); });
    }
    if (addons_.IsRunning()) {
        m_miniPackageProgress->Prepare();
    } else {
        StartRoutine(addons_, m_miniPackageProgress->StartDownloadExPack());
    }
}

// --- Services

engine::Routine LauncherUpdate::Ask(std::string title, std::string text, std::string button) {
    engine::Log("{0}: {1}", title, text);
    const auto isPressed = std::make_shared<bool>(false);
    if (AlertWindow* box = AlertWindow::Show(1, title, text)) {
        box->SetOKBtnText(button);
        box->onClickDelegateEvent.Add([=, box = engine::Ref(box)](int) {
            *isPressed = true;
            if (box) box->Close();
        });
        co_await engine::WaitUntil([&] { return *isPressed; });
    } else {
        co_await engine::WaitSeconds{1};  // nobody can press anything
    }
}

engine::Routine LauncherUpdate::Fetch(std::function<std::string()> address, std::string failure,
                                      std::function<void(std::string_view)> take) {
    for (;;) {
        const std::string target = address();
        const engine::WebRequest request =
            co_await engine::WebRequest::Get(target, engine::WebRequest::shortText);
        std::string error = request.Error();
        std::string_view mark = "！";
        if (error.empty()) {
            try {
                take(engine::Trim(request.Text()));
                co_return;
            } catch (const std::exception& problem) {
                error = problem.what();
                mark = "。";
                engine::LogError("{0} error : {1}", engine::WithoutQuery(target), error);
            }
        }
        co_await Ask("网络异常", engine::Format("{0}{1}\n{2}", failure, mark, error), "重试");
    }
}

void LauncherUpdate::PackageLevelDown() {
    if (!m_updConfig) return;
    engine::Log("包体降级");
    assetSyncState = 1;
    m_updConfig->pack = m_packageConfig.pack;
    m_updConfig->miniState = m_packageConfig.miniState;
    folder_.WriteConfig(*m_updConfig);
}

void LauncherUpdate::PackageLevelUp() {
    if (!m_updConfig || m_updConfig->pack.empty()) return;
    engine::Log("包体升级");
    assetSyncState = 0;
    m_updConfig->pack.clear();
    m_updConfig->miniState = 0;
    folder_.WriteConfig(*m_updConfig);
}

void LauncherUpdate::UpdateAssetSyncState() {
    assetSyncState = 0;
    PackageLevelUp();
}

bool LauncherUpdate::isNeedAddonPrompt() const {
    if (engine::SavedSettings::Get().GetInt("UpdateAllowed") == 1) return false;
    return engine::Application::GetNetworkKind() != engine::NetworkKind::LocalArea && assetSyncState == 1;
}

void LauncherUpdate::AddUpdateAddonResource(std::string_view bundleName, AddonAnswer successCall,
                                            AddonAnswer failCall) {
    if (!m_miniPackageProgress) return failCall("资源不存在");  // its object has never been active
    m_miniPackageProgress->AddUpdateAddonResource(bundleName, std::move(successCall), std::move(failCall));
}

}  // namespace TarnGame::Launcher
