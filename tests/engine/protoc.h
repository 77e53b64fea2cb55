/*
 * Writes both texts into the test folder, runs protoc there and returns the bytes of the
 * descriptor set, imports included.
 */
#pragma once

#include <cstdlib>
#include <gtest/gtest.h>
#include <string>

#include "engine/base/file.h"

// What the protobuf compiler makes of a file, which may import "other.proto".
inline std::string DescriptorSet(std::string_view text, std::string_view other = "syntax = \"proto3\";") {
    const std::string folder = testing::TempDir();
    engine::ReplaceFile(folder + "other.proto", other);
    engine::ReplaceFile(folder + "main.proto", text);
    const std::string command =
        "cd " + folder + " && protoc --include_imports --descriptor_set_out=set main.proto";
    EXPECT_EQ(std::system(command.c_str()), 0);
    // A set that can't be read gives an empty string.
    return engine::ReadFile(folder + "set").value_or("");
}
