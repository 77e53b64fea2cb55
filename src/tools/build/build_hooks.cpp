/*
 * Edits the manifest of an exported Android project, prepares scenes of the editor and lets
 * scripts make a TestAccount. EditorStart clears upper_rooms::isGameMode in Created and makes an
 * AppEngine with an empty list of modules in Started.
 */
#include "tools/build/build_hooks.h"

#include "core/game_const.h"
#include "core/log.h"
#include "core/upper_rooms.h"
#include "engine/base/file.h"
#include "engine/script/binder.h"
#include "start/app_engine.h"

namespace {

// Takes every occurrence out of a file of the exported project.
void TakeOut(const std::string& path, std::string_view text) {
    std::optional<std::string> content = engine::ReadFile(path);
    if (!content) {
        engine::LogError("{0} can't be read", path);
        return;
    }
    size_t found = 0;
    // The position stays after an erase, since the text behind has moved up to it. What joins
    // across the gap isn't taken: "aabb" without "ab" becomes "ab". The text mustn't be empty, or
    // the loop never ends.
    for (size_t at = 0; (at = content->find(text, at)) != std::string::npos; ++found)
        content->erase(at, text.size());
    if (found == 0) {
        // A second run over the same project ends here and leaves the file as it is.
        engine::LogWarning("{0} doesn't have {1}", path, text);
    } else {
        engine::ReplaceFile(path, *content);
    }
}

}  // namespace

void XCodePostProcess::EditorAndroidCode(std::string_view filePath) {
    TakeOut(std::string(filePath) + "/" + std::string(GameConst::GameAppName) + "/AndroidManifest.xml",
            "android:debuggable=\"false\"");
}

void XCodePostProcess::Log(std::string_view message) {
    engine::Log("PostProcess: {0}", message);
}

void EditorStart::Created() {
    upper_rooms::isGameMode = false;
}

void EditorStart::Started() {
    Corvel::AppEngine::New(Owner(), {});
}

void TestAccount::Describe(engine::TypeBuilder<TestAccount>& type) {
    type.Fields<&TestAccount::id, &TestAccount::name, &TestAccount::sex>();
}

void BindTestAccount(engine::script::Binder& binder) {
    // The plus turns the lambda into a plain function pointer.
    binder.Class<TestAccount>().Factory(+[](int32_t id, std::string name, int32_t sex) {
        return TestAccount{id, std::move(name), sex};
    });
}
