/*
 * Checks how web addresses are built from a command with its keys and values, and how
 * LuaHelper::HttpSK signs them with the key and vector from the settings. Time is part of each
 * signed address, so the first test cuts that part off, and the second compares signatures only
 * when both carry the same time.
 */
#include "core/app_const.h"

#include <gtest/gtest.h>

#include "engine/base/clock.h"
#include "engine/base/settings.h"
#include "engine/scene/world.h"
#include "launcher/launcher_update.h"
#include "script/lua_helper.h"

namespace {

using Velder::AppConst;

// Without a time in the address find gives npos, and the whole address comes back.
std::string BeforeSigning(const std::string& url) {
    return url.substr(0, url.find("&reqTime="));
}

TEST(WebUrl, NamesPartnerGameAndCommand) {
    EXPECT_EQ(BeforeSigning(AppConst::getWebUrl("whitelist", {"a", "1", "b"})),
              "http://127.0.0.1:6688/tarn/api?pid_gid=-1_-100&cmd=whitelist&a=1");
    // Arguments are taken in pairs. A key without a value is left out, but here the separator
    // before it stays.
    EXPECT_EQ(BeforeSigning(AppConst::getWebUrl("x", {"a"})),
              "http://127.0.0.1:6688/tarn/api?pid_gid=-1_-100&cmd=x&");

    // With equal versions a second minus sign appears before the 100.
    auto* launcher = engine::SceneObject::Create("l")->AddComponent<TarnGame::Launcher::LauncherUpdate>();
    launcher->m_packageConfig.version = launcher->whiteList.arraign = "v1.0";
    EXPECT_EQ(BeforeSigning(AppConst::getWebUrl("setserver")),
              "http://127.0.0.1:6688/tarn/api?pid_gid=-1_--100&cmd=setserver");
    EXPECT_TRUE(launcher->IsArraign);
    engine::World::Get().Clear();
}

TEST(WebUrl, IsSignedOverItsSortedQuery) {
    engine::Settings::Set("webKey", "0123456789abcdef");
    engine::Settings::Set("webVector", "fedcba9876543210");
    std::string url, other;
    // The unsigned address has 23 characters, and the 19 after it are "&reqTime=" with ten digits.
    // The loop repeats if the second changed between the calls.
    do {  // both within one second
        url = LuaHelper::HttpSK("http://h/p?cmd=a&Zone=1");
        other = LuaHelper::HttpSK("http://h/p?Zone=1&cmd=a");
    } while (url.substr(23, 19) != other.substr(23, 19));
    const size_t sign = url.find("&sign=");
    ASSERT_EQ(url.size() - sign, 6u + 32u);
    EXPECT_EQ(url.substr(sign), other.substr(sign));
    engine::Settings::Set("webKey", "another");
    EXPECT_NE(LuaHelper::HttpSK("http://h/p?cmd=a&Zone=1").substr(sign), url.substr(sign));
    engine::Settings::Set("webKey", "");
    EXPECT_EQ(LuaHelper::HttpSK("http://h/p?cmd=a").find("sign="), url.npos);
}

}  // namespace
