// Gives each test a process of its own, as CTest does: the client's managers live as long as the program, and some
// tests play the whole game.

#include <cstdio>
#include <gtest/gtest.h>
#include <iostream>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/base/text.h"

// What the filter lets through. Only a run that lists the tests can tell.
static std::vector<std::string> SelectedTests() {
    const std::string command = "/proc/" + std::to_string(getpid()) +
                                "/exe --gtest_list_tests '--gtest_filter=" + GTEST_FLAG_GET(filter) + "'";
    std::vector<std::string> tests;
    std::string suite;
    FILE* list = popen(command.c_str(), "r");
    for (char line[500]; list && std::fgets(line, sizeof(line), list);) {
        const std::string_view name =
            engine::Trim(std::string_view(line).substr(0, std::string_view(line).find('#')));
        if (line[0] == ' ') {
            tests.push_back(suite + std::string(name));
        } else if (name.ends_with('.')) {
            suite = name;
        }
    }
    if (list) pclose(list);
    return tests;
}

int main(int argc, char** argv) {
    std::vector<char*> arguments(argv, argv + argc);
    testing::InitGoogleTest(&argc, argv);
    const bool isOne = GTEST_FLAG_GET(filter).find_first_of("*?:-") == std::string::npos;
    if (isOne || GTEST_FLAG_GET(list_tests) || !GTEST_FLAG_GET(output).empty()) return RUN_ALL_TESTS();

    std::vector<std::string> failed;
    const std::vector<std::string> tests = SelectedTests();
    for (const std::string& test : tests) {
        std::cout << test << std::endl;
        const pid_t child = fork();
        if (child == 0) {
            std::string filter = "--gtest_filter=" + test;
            arguments.insert(arguments.end(), {filter.data(), nullptr});
            execv("/proc/self/exe", arguments.data());
            _exit(1);
        }
        int status = 0;
        if (waitpid(child, &status, 0) != child || status != 0) failed.push_back(test);
    }
    std::cout << tests.size() - failed.size() << " passed, " << failed.size() << " failed\n";
    for (const std::string& test : failed) std::cout << "    " << test << "\n";
    return failed.empty() ? 0 : 1;
}
