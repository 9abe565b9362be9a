// Reads the design tables as people write them, in assets/tables/ and assets/levels/:
//
//     id  name     price  colours    # a remark
//     1   Pebble   200    red,blue
//     2   Cobble   -      red
//
// Blanks separate words, commas the items of a list, and "-" leaves a field as it is. After an empty line,
// other columns may follow. A table's only row may stand on end: below "field value", each line is a column.
#pragma once
#include "engine/base/Fields.h"

#include <filesystem>

struct TextRow {
    int line = 0;                             // in the file, to name faults by
    std::map<std::string, std::string> cells; // by column
};

// These throw std::runtime_error, with file and line.
std::vector<TextRow> ReadTextRows(const std::filesystem::path& file);
// Puts each cell into the record's field of that name.
void FillRecord(const std::filesystem::path& file, const TextRow& row, engine::RecordRef record);
template <class T> std::vector<T> ReadTable(const std::filesystem::path& file) {
    std::vector<T> rows;
    for (const TextRow& row : ReadTextRows(file)) FillRecord(file, row, engine::RefTo(rows.emplace_back()));
    return rows;
}
