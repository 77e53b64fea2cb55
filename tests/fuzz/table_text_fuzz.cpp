#include <cstdlib>
#include <sstream>

#include "messages/records/nice_table.h"

// A table's text, read in several encodings. What was loaded is saved and loads again with as many rows.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::string text(reinterpret_cast<const char*>(data), size);
    for (int codePage : {65001, 1200, 936}) {
        const engine::TextEncoding encoding = *engine::TextEncoding::OfCodePage(codePage);
        auto table = std::make_shared<NiceTable>(), copy = std::make_shared<NiceTable>();
        std::stringstream source(text), saved;
        if (!table->LoadTable(source, encoding, false)) continue;
        if (!table->SaveTable(saved, engine::TextEncoding(), false)) std::abort();
        copy->LoadTable(saved, engine::TextEncoding(), false);
        if (copy->GetField()->Count() != table->GetField()->Count()) std::abort();
    }
    std::vector<std::string> cells(3);
    NiceTable::_SplitCsvLine(text, cells);
    return 0;
}
