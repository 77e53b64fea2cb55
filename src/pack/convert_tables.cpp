#include "data/csv_tables.h"
#include "data/static_data_asset.h"
#include "data/table_codec.h"
#include "engine/base/bytes.h"
#include "pack/conversion.h"
#include "pack/source_checks.h"

void ConvertTables(Conversion& conversion) {
    std::vector<CsvFile> tables;
    for (const SourceFile& file : conversion.files) {
        const auto check = [](const engine::FileView& view) { return FindTextFault(view.Text()); };
        if (const auto view = conversion.ReadChecked(file, check)) {
            tables.push_back({file.disk.substr(file.disk.rfind('/') + 1), std::string(view->Text())});
        }
    }
    StaticDataAsset data;
    const std::string& first = conversion.files[0].disk;
    const std::string folder = first.substr(0, first.rfind('/') + 1);
    for (const CsvProblem& problem : ReadCsvTables(tables, data)) {
        conversion.mistakes.push_back(folder + problem.Text());
    }
    if (!conversion.mistakes.empty()) return;
    for (const auto& [path, slot] : data.memory->Assets()) {
        conversion.references.push_back({conversion.files[0].path, "a cell of these tables", path, ""});
    }
    const std::string bytes = EncodeStaticData(data);
    const std::span<const uint8_t> packed = engine::AsBytes(bytes);
    conversion.Add(conversion.path, StaticDataAsset::kind, {packed.begin(), packed.end()});
}
