/*
 * Answers where the program's files lie and what device it runs on. The two folders are plain
 * strings without a lock, so SetFolders has to be done before another thread reads them. The
 * platform isn't stored: each question about it goes through GetPlatform, which asks the settings
 * again. The network and the device's model and id come from the system unless a setting overrules
 * them.
 */
#include "engine/application.h"

#include <filesystem>
#include <fstream>
#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/in.h>
#include <sys/utsname.h>

#include "engine/base/console.h"
#include "engine/base/crypto.h"
#include "engine/base/file.h"
#include "engine/base/settings.h"
#include "engine/base/text.h"

namespace engine {

namespace {

std::string contentPath, persistentDataPath;

constexpr std::pair<std::string_view, Platform> platforms[] = {
    {"Linux", Platform::Linux},
    {"Android", Platform::Android},
    {"IPhone", Platform::IPhone},
    {"Windows", Platform::Windows},
    {"WindowsEditor", Platform::WindowsEditor},
    {"MacEditor", Platform::MacEditor},
};

// Paths are joined with a "/" of their own, so "/data//" becomes "/data". A lone "/" stays, as an
// empty path would no longer mean the root.
std::string WithoutEnd(std::string path) {
    while (path.size() > 1 && path.back() == '/') path.pop_back();
    return path;
}

}  // namespace

void Application::SetFolders(std::string content, std::string persistentData) {
    contentPath = WithoutEnd(std::move(content));
    persistentDataPath = WithoutEnd(std::move(persistentData));
}

const std::string& Application::ContentPath() {
    return contentPath;
}

const std::string& Application::PersistentDataPath() {
    return persistentDataPath;
}

std::string Application::TemporaryPath() {
    // With an error code the call reports a missing folder instead of throwing.
    std::error_code error;
    const std::filesystem::path path = std::filesystem::temp_directory_path(error);
    return error ? persistentDataPath : WithoutEnd(path.string());
}

std::string Application::PackagePath() {
    // A relative setting counts from the working directory, and ".." is resolved in the text
    // alone: "/games/a/../b" becomes "/games/b", whether or not these folders exist.
    const std::string path = Settings::Text("packagePath");
    // Threads read it, too, and they follow no way out of a folder (file_limits.h).
    return path.empty() ? contentPath : std::filesystem::absolute(path).lexically_normal().string();
}

std::optional<std::string> Application::TextResource(std::string_view name) {
    return ReadFile(Format("{0}/Resources/{1}.txt", contentPath, name));
}

Platform Application::GetPlatform() {
    // Case is ignored; an unset or unknown name ends as Linux.
    const std::string wanted = Settings::Text("platform");
    for (const auto& [name, platform] : platforms) {
        if (EqualsIgnoringCase(name, wanted)) return platform;
    }
    return Platform::Linux;
}

std::string_view Application::PlatformName() {
    const Platform present = GetPlatform();
    for (const auto& [name, platform] : platforms) {
        if (platform == present) return name;
    }
    return {};
}

bool Application::IsMobile() {
    const Platform platform = GetPlatform();
    // The platform only gives the default, so the setting can make a desktop count as mobile.
    return Settings::Bool("isMobile", platform == Platform::Android || platform == Platform::IPhone);
}

bool Application::IsEditor() {
    const Platform platform = GetPlatform();
    return platform == Platform::WindowsEditor || platform == Platform::MacEditor;
}

bool Application::IsDebugBuild() {
#ifdef NDEBUG
    return false;
#else
    return true;
#endif
}

// A phone's interface to its mobile network has a name of its own; any other that is up counts as local.
NetworkKind Application::GetNetworkKind() {
    const std::string wanted = Settings::Text("network");
    if (wanted == "none") return NetworkKind::None;
    if (wanted == "mobile") return NetworkKind::Mobile;
    if (wanted == "local") return NetworkKind::LocalArea;
    // Any other setting, also none, leaves the answer to the interfaces.
    NetworkKind kind = NetworkKind::None;
    ifaddrs* interfaces = nullptr;
    if (getifaddrs(&interfaces) != 0) return kind;
    for (const ifaddrs* at = interfaces; at; at = at->ifa_next) {
        // The list has an entry for each address of an interface, and an entry may have no address
        // at all.
        const bool isInternet =
            at->ifa_addr && (at->ifa_addr->sa_family == AF_INET || at->ifa_addr->sa_family == AF_INET6);
        if (!isInternet || !(at->ifa_flags & IFF_RUNNING) || at->ifa_flags & IFF_LOOPBACK) continue;
        const std::string_view name = at->ifa_name;
        const bool isMobile =
            name.starts_with("rmnet") || name.starts_with("wwan") || name.starts_with("ppp");
        // Relies on the order None, Mobile, LocalArea in the enum: with rmnet0 and wlan0 both
        // running the answer is LocalArea, whichever is listed first.
        kind = std::max(kind, isMobile ? NetworkKind::Mobile : NetworkKind::LocalArea);
    }
    freeifaddrs(interfaces);
    return kind;
}

std::string Application::Version() {
    return "1.0";
}

std::string Application::DeviceModel() {
    utsname system{};
    uname(&system);
    return Settings::Text("deviceModel", Format("{0} {1}", system.sysname, system.machine));
}

std::string Application::DeviceId() {
    std::ifstream file("/etc/machine-id");  // lies outside of the folders
    // The file goes into the hash whole, with its line end. Trimming it or changing the prefix
    // below would give every device a new id.
    const std::string machine = file ? std::string(std::istreambuf_iterator<char>(file), {}) : DeviceModel();
    return Settings::Text("deviceId", Md5Hex("tarn " + machine));
}

}  // namespace engine
