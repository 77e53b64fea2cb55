#pragma once
// Cuts comma-separated text into cells. A cell in double quotes may hold commas, line ends and doubled
// quotes.

#include <string>
#include <string_view>
#include <vector>

struct CsvLine {
    size_t number;  // of its first line in the file, from 1
    std::vector<std::string> cells;
};

// Blank lines are left out. False when a quote doesn't end; `lines` then ends with the line it began in.
bool ParseCsv(std::string_view text, std::vector<CsvLine>& lines);
