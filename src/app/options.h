#pragma once
// The program's options. A mistake in them is told in one line.

#include <cstdint>
#include <span>
#include <string>

struct Options {
    std::string content;  // empty: looked for
    std::string data;
    bool isHeadless = false;
    bool draws = true;
    int width = 1280, height = 720;  // of the picture, in pixels
    double fixedStep = 0;            // seconds; 0: as long as the frame takes
    int64_t frames = 0;              // 0: no end
    double seconds = 0;
    std::string screenshot;
    std::string script;
};

// Stores settings and what to log at once, the rest in `options`. False when the program has to end with
// `exitCode`.
bool ReadOptions(std::span<char*> arguments, Options& options, int& exitCode);

// For mistakes in how the program was called: exit code 2, after a line on standard error.
int Refuse(std::string_view reason);
