#pragma once
// What runs after a project for a phone has been exported, and in the scenes of the content's editor.

#include <string>
#include <string_view>

#include "engine/scene/component.h"

class XCodePostProcess {
  public:
    static void BuildForAndroid(std::string_view path) {}
    static void BuildForIOS(std::string_view pathToBuiltProject) {}
    static void EditorCode(std::string_view filePath) {}
    // The folder of the exported project. Its manifest no longer says whether the program can be debugged, since that
    // is for the build to decide.
    static void EditorAndroidCode(std::string_view filePath);
    static void Log(std::string_view message);
};

// Makes a scene of the editor work without the game: no module is initialised.
class EditorStart : public engine::Component {
    TARN_TYPE(EditorStart, engine::Component, "EditorStart")
  public:
    void Created() override;
    void Started() override;
};

class ControlPanel : public engine::Component {
    TARN_TYPE(ControlPanel, engine::Component, "ControlPanel")
};

// The name under which the editor shows an enumeration's field.
struct EnumNameAttribute {
    explicit EnumNameAttribute(std::string shown) : name(std::move(shown)) {}
    std::string name;
};

// For trying how functions take enumerations.
struct TestEnum {
    static void Test(int32_t value) {}
};

// For trying how scripts get at records.
struct TestAccount {
    static void Describe(engine::TypeBuilder<TestAccount>& type);
    int32_t id = 0;
    std::string name;
    int32_t sex = 0;
};
