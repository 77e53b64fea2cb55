#pragma once
// What rows ask of each other beyond the links in the schemas, which know only fields that always name a row
// of the same table.

#include <string>
#include <vector>

class StaticDataAsset;

// One line for each mistake, beginning with the table's file.
std::vector<std::string> FindRowFaults(const StaticDataAsset& data);
