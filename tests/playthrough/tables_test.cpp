/*
 * Lets a client run the sample's script about tables on packed content and compares everything it
 * prints, word for word, with the texts, prices and filtered chat lines expected here.
 */
#include <gtest/gtest.h>

#include "../process.h"
#include "../sample_content.h"

TEST(Tables, TheSampleScriptReadsThemFromPackedContent) {
    const Process client({BuiltPath("src/tarn"), "--no-render", "--content", PackedSampleContent(), "--data",
                          testing::TempDir() + "tables", "--run", SourcePath("sample/scripts/tables.lua")},
                         testing::TempDir() + "tables.txt");
    const std::string lastLine = "Baaad word, 外 挂\ttrue\tBaaad word, ***\t*, *\n";
    // Waits for the last line first, so that the whole is compared only when all of it has been
    // printed.
    EXPECT_TRUE(Eventually([&] { return client.Output().ends_with(lastLine); }));
    EXPECT_EQ(client.Output(),
              "小型生命药水\t恢复 200 点生命。\t10\n"
              "奥多的杂货\t回城卷轴\t25\n奥多的杂货\t小型生命药水\t10\n奥多的杂货\t大型生命药水\t60\n"
              "奥多的兵器\t见习剑\t40\n奥多的兵器\t皮甲\t75\n奥多的兵器\t血爪\t45\n"
              "1002\t灰狼\t6\n1002\t雨冻\t3\n"
              "歡迎來到石橋鎮\t消滅森林裡的狼\tno such text\n欢迎来到石桥镇\t消灭森林里的狼\tno such text\n"
              "大家好\tfalse\t大家好\t大家好\n"
              "卖 金币 b a d w o r d!\ttrue\t**** *************!\t卖 金币 b a d w o r d!\n" +
                  lastLine)
        << client.Log();
}
