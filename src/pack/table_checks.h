#pragma once
// What rows ask of each other beyond the links in the schemas, which know only fields that always name a row
// of the same table.

#include <string>
#include <vector>

class StaticDataAsset;

struct RowFindings {
    struct Asset {
        std::string row;
        std::string_view column;
        std::string path;
    };
    std::vector<std::string> faults;  // one line each, beginning with the table's file
    std::vector<Asset> assets;        // that rows name by less than their paths, or only sometimes
};

RowFindings CheckRows(const StaticDataAsset& data);
