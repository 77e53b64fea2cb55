#pragma once
// Design tables as people edit them: one .csv file for each table, named after the field of the static data
// centre that takes it ("moneyTable.csv"), or after its class where no field does ("VoskStaticDataSound.csv"), with the
// names of the fields in its first line. Tables without a file stay empty.
//
// An empty cell keeps the field's fresh value. The entries of a list and the parts of a vector stand in one
// cell, separated by "|"; "\|" is a "|" inside an entry. An enumeration is written by name or number, a bool
// as true, false, 1 or 0. The fields of a record inside a row have a column each ("ride.socket"), also in a
// list of records ("QuestToDo.QuestType"). What a table keeps beside its rows follows from them; more about it
// can stand in a file of its own ("dialogueTable.dialoguesList.csv").

#include <string>
#include <string_view>
#include <vector>

class StaticDataAsset;

struct CsvFile {
    std::string name;  // without folders
    std::string text;
};

struct CsvProblem {
    std::string file;
    size_t line = 0;     // as an editor counts; 0 for the file as a whole
    std::string column;  // empty for the line as a whole
    std::string cause;

    std::string Text() const;  // "moneyTable.csv:7: iconEffect: ..."
};

// An asset that a cell names.
struct CsvAsset {
    std::string file;
    size_t line;
    std::string column;
    std::string path;
    bool isPath;  // a text: whoever reads it loads the asset later
};

// Fills the fresh `data` and answers everything that is wrong: names, cells, repeated ids, and ids that refer
// to rows which another table doesn't have. With problems, `data` is of no use.
std::vector<CsvProblem> ReadCsvTables(const std::vector<CsvFile>& files, StaticDataAsset& data,
                                      std::vector<CsvAsset>* assets = nullptr);
