// The text form of NiceTable.
#include <cerrno>
#include <cstring>
#include <fstream>
#include <iterator>
#include <sstream>

#include "core/log.h"
#include "engine/base/file.h"
#include "engine/base/text.h"
#include "messages/data_buffer.h"
#include "messages/records/nice_table.h"
#include "messages/records/static_define.h"

namespace {

char SeparatorOf(bool bTabDelimited) {
    return bTabDelimited ? '\t' : ',';
}

// The lines of a text, however they end. A line end that ends the text begins no further line.
class Lines {
  public:
    explicit Lines(std::string_view text) : rest_(text) {}

    // The text "a\r\n\r\nb" gives "a", an empty line and "b". The lines are views into the text,
    // which must outlive them.
    bool Next(std::string_view& line) {
        if (rest_.empty()) return false;
        // The last line may have no end; find_first_of then gives npos, which min cuts down to the
        // length.
        const size_t end = std::min(rest_.find_first_of("\r\n"), rest_.size());
        line = rest_.substr(0, end);
        rest_.remove_prefix(end);
        // "\r\n" goes as one line end, a lone '\r' or '\n' as one character. After an unended last
        // line nothing is left to remove.
        rest_.remove_prefix(rest_.starts_with("\r\n") ? 2 : rest_.empty() ? 0 : 1);
        return true;
    }

  private:
    std::string_view rest_;
};

}  // namespace

bool NiceTable::LoadTable(const std::string& path, bool bTabDelimited) {
    return LoadTable(path, fileEncoding, bTabDelimited);
}

bool NiceTable::LoadTable(const std::string& path, const engine::TextEncoding& encoding, bool bTabDelimited) {
    // Cleared so that the message below can't report an error left over from an earlier call.
    errno = 0;
    const std::optional<std::string> file = engine::ReadFile(path);  // others may write it meanwhile
    if (!file) {
        LOG::Write(ERROR, "Open table file fail >" + path + ", Error>" + std::strerror(errno));
        return false;
    }
    return LoadText(encoding.DecodeFile(*file), SeparatorOf(bTabDelimited));
}

bool NiceTable::LoadTable(std::istream& stream, const engine::TextEncoding& encoding, bool bTabDelimited) {
    std::string bytes;
    // The iterators read the stream's buffer directly, and what that throws arrives here. The
    // table is still untouched then, as LoadText hasn't begun.
    try {
        bytes.assign(std::istreambuf_iterator<char>(stream), {});
    } catch (const std::exception& error) {
        LOG::Write(ERROR, "Read table stream fail >" + mTableIndex + ", Error>" + error.what());
        return false;
    }
    return LoadText(encoding.DecodeFile(bytes), SeparatorOf(bTabDelimited));
}

bool NiceTable::LoadTable(const DataBuffer& buffer, const engine::TextEncoding& encoding,
                          bool bTabDelimited) {
    std::string text = encoding.DecodeFile(engine::AsText(buffer.getData()));
    // For "ab" and two zero bytes the last other character is at 1, so 2 characters stay. With
    // nothing but zeros npos + 1 wraps to 0 and the text becomes empty.
    text.resize(text.find_last_not_of('\0') + 1);  // the storage may be longer than what was written
    return LoadText(text, SeparatorOf(bTabDelimited));
}

bool NiceTable::LoadText(std::string_view text, char separator) {
    // From here on the old rows and columns are gone, even if the loading fails. The table's name
    // stays.
    ResetField();
    Lines lines(text);
    std::string_view types, names, line;
    // A text of fewer than two lines counts as loaded and leaves a table without columns.
    if (!lines.Next(types) || !lines.Next(names)) return true;
    if (!LoadColumns(types, names, separator)) return false;
    while (lines.Next(line)) {
        const std::vector<std::string_view> cells = engine::Split(line, separator);
        if (cells.size() != static_cast<size_t>(mFieldIndex->Count())) {
            LOG::log("WARN: data record col count is not same with type count at table >" + mTableIndex +
                     "\r\n" + std::string(line));
            // Still true, so only the log tells that the remaining lines were not read.
            return true;
        }
        if (!LoadRow(cells)) {
            LOG::log(" record set data fail");
            return false;
        }
    }
    return true;
}

bool NiceTable::LoadColumns(std::string_view types, std::string_view names, char separator) {
    const std::vector<std::string_view> typeEntries = engine::Split(types, separator),
                                        nameEntries = engine::Split(names, separator);
    // Types and names are paired by position, so both lines need the same number of entries.
    if (typeEntries.size() != nameEntries.size()) return false;
    for (size_t col = 0; col < typeEntries.size(); ++col) {
        // Only the part before the first space names the type. Without a space find gives npos,
        // and substr takes the whole entry.
        const std::string_view entry = typeEntries[col], typeName = entry.substr(0, entry.find(' '));
        if (mFieldIndex->SetField(nameEntries[col], typeName, static_cast<int>(col))) continue;
        LOG::log(engine::Format("ERROR: load field type and name fail > {0} > Type>{1}at table >{2}",
                                nameEntries[col], entry, mTableIndex));
        return false;
    }
    return true;
}

// Relies on LoadText having compared the number of cells with the schema.
bool NiceTable::LoadRow(const std::vector<std::string_view>& cells) {
    const auto keyCol = static_cast<size_t>(mIndexCol);
    // A line without a key is skipped and doesn't stop the loading.
    if (cells[keyCol].empty()) return true;
    // The row is in the table before its other cells are set, so it stays there, partly filled,
    // when one of them is refused. CreateRecord has dealt with the key cell, which the loop
    // therefore passes over.
    const std::shared_ptr<DataRecord> record = CreateRecord(cells[keyCol]);
    for (size_t col = 0; col < cells.size(); ++col) {
        if (col != keyCol && !record->set(static_cast<int>(col), cells[col])) return false;
    }
    return true;
}

// Builds what LoadText reads: types, names, then the rows. Both header lines are filled in one
// pass over the fields, so their columns match. A schema that isn't ready gives an empty text.
std::string NiceTable::SaveText(char separator, std::string_view lineEnd) const {
    if (!mFieldIndex->Ready()) return {};
    std::string text, names;
    auto end = [&](std::string& line) {
        // Turns "1,2," into "1,2" plus the line end; the line must have at least one entry.
        line.pop_back();  // the separator after the last entry
        line += lineEnd;
    };
    for (const auto& field : mFieldIndex->GetFieldList()) {
        text.append(StaticDefine::ToStringType(field->getType())) += separator;
        names.append(field->getName()) += separator;
    }
    end(text);
    end(names);
    text += names;
    for (const auto& [key, record] : mRecordMap) {
        // Such a row adds no separator, so end would cut a character off the line before it.
        if (record->GetDataList().empty()) continue;
        for (const Data& cell : record->GetDataList()) text.append(cell.Text()) += separator;
        end(text);
    }
    return text;
}

bool NiceTable::SaveTable(const std::string& path, bool bTabDelimited) const {
    return SaveTable(path, fileEncoding, bTabDelimited);
}

bool NiceTable::SaveTable(const std::string& path, const engine::TextEncoding& encoding,
                          bool bTabDelimited) const {
    // The whole text is made in memory first, and the file is replaced in one call.
    std::ostringstream bytes;
    SaveTable(bytes, encoding, bTabDelimited);
    errno = 0;
    if (engine::ReplaceFile(path, bytes.view())) return true;
    LOG::Write(ERROR, "Create table file fail >" + path + ", Error>" + std::strerror(errno));
    return false;
}

bool NiceTable::SaveTable(std::ostream& stream, const engine::TextEncoding& encoding,
                          bool bTabDelimited) const {
    const std::string text = SaveText(SeparatorOf(bTabDelimited), "\r\n");
    // An empty text gets no file mark either, so nothing at all is written.
    if (!text.empty()) stream << encoding.FileMark() << encoding.Encode(text);
    if (stream) return true;
    LOG::log("the table's text can't be written");
    return false;
}

bool NiceTable::SaveTable(DataBuffer& buffer, const engine::TextEncoding&, bool bTabDelimited) const {
    // Lines end in "\n" here and in "\r\n" in streams and files; LoadText takes both.
    return buffer._writeString(SaveText(SeparatorOf(bTabDelimited), "\n"));
}

// With two cells the line "a,b",c,d gives a,b and c,d: the quotes protect the first comma, and the
// last cell isn't split. On false the cells filled so far keep their new values.
bool NiceTable::_SplitCsvLine(std::string_view line, std::vector<std::string>& cells) {
    for (size_t i = 0; i < cells.size(); ++i) {
        const bool isLast = i + 1 == cells.size(), isQuoted = line.starts_with('"');
        if (isQuoted) line.remove_prefix(1);
        const size_t end = isQuoted ? line.find('"') : isLast ? line.size() : line.find(',');
        // A quote that isn't closed, or too few commas for the cells wanted.
        if (end == std::string_view::npos) return false;
        cells[i] = line.substr(0, end);
        // isQuoted adds 1 to step over the closing quote.
        line.remove_prefix(end + isQuoted);
        if (isLast) break;
        // Matters after a quoted cell, which may be followed by something else; an unquoted one
        // ended at its comma.
        if (!line.starts_with(',')) return false;
        line.remove_prefix(1);
    }
    return true;
}
