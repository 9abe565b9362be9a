// Design tables as people write them: a line of column names, then a line for each row, in words apart by
// blanks. A list has commas between its items, "-" leaves a field as it is, and "#" begins a remark. An
// empty line begins a part with columns of its own. A table of one row may stand on end: below the columns
// "field value", each line is a column.
#pragma once
#include "engine/base/Fields.h"

#include <filesystem>

struct TextRow {
    int line = 0;
    std::map<std::string, std::string> cells; // by column
};
std::vector<TextRow> ReadTextRows(const std::filesystem::path& file);
void FillRecord(const std::filesystem::path& file, const TextRow& row, engine::RecordRef record);

// Throws what is wrong, with file and line.
template <class T> std::vector<T> ReadTable(const std::filesystem::path& file) {
    std::vector<T> rows;
    for (const TextRow& row : ReadTextRows(file)) FillRecord(file, row, engine::RefTo(rows.emplace_back()));
    return rows;
}
