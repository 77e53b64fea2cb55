#pragma once
// What rows ask of each other beyond the links in the schemas, which know only fields that always name a row
// of the same table.

#include <string>
#include <vector>

class StaticDataAsset;

struct RowFindings {
    struct Scene {
        std::string row, path;
    };
    std::vector<std::string> faults;  // one line each, beginning with the table's file
    std::vector<Scene> scenes;        // that levels need
};

RowFindings CheckRows(const StaticDataAsset& data);
