#pragma once
// Design tables as large as those of the real game: every table of the centre, 150,000 rows, about 25 MB
// packed. The same ones each time.

#include <string>

constexpr size_t productionRows = 150000;

std::string PackProductionTables();
