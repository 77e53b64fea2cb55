#pragma once
// A static data centre made of a few .csv texts, for tests of whatever reads the tables.

#include <gtest/gtest.h>

#include "core/game_const.h"
#include "core/log.h"
#include "data/csv_tables.h"
#include "data/static_data_asset.h"
#include "data/static_data_center.h"
#include "engine/base/console.h"

struct TestTables {
    // TestTables tables{{"moneyTable", "Id,macroName\n1,gold\n"}, ...};
    TestTables(std::initializer_list<CsvFile> sources) {
        std::vector<CsvFile> files = sources;
        for (CsvFile& file : files) file.name += ".csv";
        for (const CsvProblem& problem : ReadCsvTables(files, data)) ADD_FAILURE() << problem.Text();
        center.TakeTables(data);
    }

    StaticDataAsset data;
    VoskStaticDataCenter center;
};

// What is logged while it lives.
class LogLines {
  public:
    LogLines()
        : subscription_(engine::console::Subscribe(
              [this](const engine::LogMessage& message) { lines.emplace_back(message.text); })) {}
    ~LogLines() { engine::console::Unsubscribe(subscription_); }

    std::vector<std::string> lines;

  private:
    int subscription_;
};

// Alerts are written while it lives.
struct ShownAlerts {
    ShownAlerts() { GameConst::IsDebug = true, LogMgr::mute = false; }
    ~ShownAlerts() { GameConst::IsDebug = false, LogMgr::mute = true; }
};
