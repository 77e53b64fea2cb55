/*
 * Decodes the input as a whole table file and, from 64 bytes on, once more as the content of a
 * file built around it. Append and AppendPacked write the parts of that file, each behind its
 * size. ReadRows takes either file and turns the fields of all rows into JSON, so that the values
 * are really read and not just loaded.
 */
#include <cstring>
#include <lz4.h>

#include "data/static_data_asset.h"
#include "data/table_codec.h"
#include "engine/reflect/json.h"

namespace {

void Append(std::string& file, std::string_view text) {
    const uint32_t size = static_cast<uint32_t>(text.size());
    file.append(reinterpret_cast<const char*>(&size), sizeof size).append(text);
}

// Writes the unpacked size, the packed size and the packed bytes. LZ4_compressBound leaves room
// for content that doesn't shrink, and the second resize cuts the buffer to what was used.
void AppendPacked(std::string& file, std::string_view content) {
    const uint32_t size = static_cast<uint32_t>(content.size());
    std::string packed(static_cast<size_t>(LZ4_compressBound(static_cast<int>(size))), 0);
    packed.resize(static_cast<size_t>(LZ4_compress_default(
        content.data(), packed.data(), static_cast<int>(size), static_cast<int>(packed.size()))));
    file.append(reinterpret_cast<const char*>(&size), sizeof size);
    Append(file, packed);
}

void ReadRows(std::string_view bytes) {
    StaticDataAsset data;
    if (!DecodeStaticData(bytes, data).empty()) return;
    for (const auto& [name, object] : data.objects) {
        auto* table = engine::As<voskStaticDataTableBase>(object.get());
        // An object of another type counts as a table without rows.
        const auto rows = table ? table->AllRows() : voskStaticDataTableBase::Rows();
        for (size_t i = 0; i < rows.count; ++i) {
            for (const engine::FieldInfo* field : rows.type->AllFields()) {
                engine::ToJson(*field->type, field->In(rows.At(i)));
            }
        }
    }
}

}  // namespace

// A file of packed tables, and the unpacked content of one table behind 64 bytes of texts, since what breaks
// rarely survives its decompression.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::string_view input(reinterpret_cast<const char*>(data), size);
    ReadRows(input);
    if (size < 64) return 0;
    std::string file = "TSD1";
    // With the zero these are 64 bytes, and the last text ends inside them whatever the input
    // holds.
    AppendPacked(file, std::string(input.substr(0, 63)) + '\0');
    // The length is needed since the literal has zeros in it: without it just the first byte would
    // be appended.
    file.append("\1\0\0\0", 4);
    Append(file, "equipTable");
    AppendPacked(file, input.substr(64));
    ReadRows(file);
    return 0;
}
