/*
 * Makes the programs of the sample game's shaders for each set of draw keywords, and again with a
 * keyword of the shader's own added, inside a small headless window that is opened first.
 */
#include <filesystem>
#include <gtest/gtest.h>
#include <regex>

#include "engine/base/file.h"
#include "engine/gfx/shader.h"
#include "engine/platform/window.h"
#include "paths.h"

using engine::Shader;

// A shader is compiled when it is first drawn, and one that is broken shows only there.
TEST(SampleShadersTest, EachCompilesForWhateverItMayDraw) {
    ASSERT_TRUE(engine::Window::Open({.width = 16, .height = 16, .isHeadless = true}));
    int count = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator(SourcePath("sample/content"))) {
        if (file.path().extension() != ".shader") continue;
        const std::string name = file.path().filename();
        const std::string source = engine::ReadFile(file.path().string()).value();
        const auto shader = Shader::Create(name, source);
        std::smatch own;
        std::regex_search(source, own, std::regex("#pragma keywords (\\w*)"));
        const uint32_t ownMask = shader->KeywordMask(std::vector{own[1].str()});
        // Counting up passes through each combination of flags; three keywords would give the
        // values 0 to 7.
        for (engine::DrawKeywords keywords = 0; keywords < Bit(engine::DrawKeyword::Count); ++keywords) {
            const uint32_t mask = shader->KeywordMask(keywords);
            EXPECT_TRUE(shader->Program(mask) && shader->Program(mask | ownMask)) << name << ' ' << mask;
        }
        ++count;
    }
    // A folder without shaders would otherwise pass.
    EXPECT_GT(count, 0);
    engine::Window::Close();
}
