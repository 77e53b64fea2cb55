/*
 * Walks once over the bytes; `quoted` holds inside quotes, `wasQuoted` from the opening quote
 * until the cell ends.
 */
#include "data/csv_parser.h"

bool ParseCsv(std::string_view text, std::vector<CsvLine>& lines) {
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);  // spreadsheets put a mark before UTF-8
    size_t number = 1;
    CsvLine line{number, {}};
    std::string cell;
    bool quoted = false, wasQuoted = false;
    const auto endCell = [&] {
        line.cells.push_back(std::move(cell));
        cell.clear();
        wasQuoted = false;
    };
    const auto endLine = [&] {
        // A line with only "" isn't blank, thanks to wasQuoted.
        const bool blank = line.cells.empty() && cell.empty() && !wasQuoted;
        endCell();
        if (!blank) lines.push_back(std::move(line));
        line = {number, {}};
    };
    for (size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        // Counts line ends inside quotes too, and before endLine, which gives the next line its
        // number.
        number += c == '\n';
        if (quoted) {
            if (c != '"') {
                cell += c;
            } else if (i + 1 < text.size() && text[i + 1] == '"') {
                cell += text[++i];
            } else {
                quoted = false;
            }
        } else if (c == '"' && cell.empty() && !wasQuoted) {
            quoted = wasQuoted = true;
        } else if (c == ',') {
            endCell();
        } else if (c == '\n') {
            endLine();
        } else if (c != '\r' || (i + 1 < text.size() && text[i + 1] != '\n')) {
            // A carriage return is kept only when something other than a line feed follows.
            cell += c;
        }
    }
    endLine();
    return !quoted;
}
