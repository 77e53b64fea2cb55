/*
 * Packs the CSV tables of a conversion into one asset. The texts are checked, parsed together into
 * one set of data, and then their rows are compared with each other; `conversion.mistakes` decides
 * after parsing and after comparing whether it goes on. Asset paths found on the way go out as
 * references that name their place in the tables, and the data is encoded last.
 */
#include "data/csv_tables.h"
#include "data/static_data_asset.h"
#include "data/table_codec.h"
#include "engine/base/bytes.h"
#include "engine/base/format.h"
#include "pack/conversion.h"
#include "pack/source_checks.h"
#include "pack/table_checks.h"

void ConvertTables(Conversion& conversion) {
    std::vector<CsvFile> tables;
    for (const SourceFile& file : conversion.files) {
        const auto check = [](const engine::FileView& view) { return FindTextFault(view.Text()); };
        if (const auto view = conversion.ReadChecked(file, check)) {
            tables.push_back({file.disk.substr(file.disk.rfind('/') + 1), std::string(view->Text())});
        }
    }
    StaticDataAsset data;
    std::vector<CsvAsset> assets;
    const std::string& first = conversion.files[0].disk;
    // Taken from the first file for all mistakes, so the tables must lie in one folder.
    const std::string folder = first.substr(0, first.rfind('/') + 1);
    for (const CsvProblem& problem : ReadCsvTables(tables, data, &assets)) {
        conversion.mistakes.push_back(folder + problem.Text());
    }
    if (!conversion.mistakes.empty()) return;  // what the rows say of each other isn't whole yet
    const RowFindings rows = CheckRows(data);
    for (const std::string& fault : rows.faults) conversion.mistakes.push_back(folder + fault);
    if (!conversion.mistakes.empty()) return;
    // References name the source's path, while mistakes name the place on the disk.
    const std::string source = conversion.files[0].path.substr(0, conversion.files[0].path.rfind('/') + 1);
    for (const CsvAsset& asset : assets) {
        conversion.references.push_back({engine::Format("{0}{1}:{2}", source, asset.file, asset.line),
                                         asset.column, asset.path, "", asset.isPath});
    }
    for (const auto& [row, column, path] : rows.assets) {
        conversion.references.push_back({source + row, std::string(column), path, "", true});
    }
    const std::string bytes = EncodeStaticData(data);
    const std::span<const uint8_t> packed = engine::AsBytes(bytes);
    conversion.Add(conversion.path, StaticDataAsset::kind, {packed.begin(), packed.end()});
}
