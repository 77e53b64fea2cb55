#pragma once
// The packed form of the design tables. Each table is stored column by column, so that it packs small and
// loads in long simple loops; all texts stand once in one pool, which the rows then point into. Columns go by
// their names and kinds: one that the program doesn't know, or knows differently, refuses the whole file. A
// column whose cells are all fresh isn't stored.

#include <string>
#include <string_view>

class StaticDataAsset;

std::string EncodeStaticData(const StaticDataAsset& data);

// Fills the fresh `data`. On a damaged file it answers what is wrong and `data` is of no use; empty when all
// is well. May run on any thread.
std::string DecodeStaticData(std::string_view bytes, StaticDataAsset& data);
