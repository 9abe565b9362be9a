#include "tools/assetbuild/TableText.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"

#include <fstream>
#include <iterator>
#include <sstream>

using engine::Concat;

namespace {

std::vector<std::string> WordsBeforeRemark(const std::string& line) {
    std::istringstream words(line.substr(0, line.find('#')));
    return {std::istream_iterator<std::string>(words), {}};
}

// Visits the fields of a record, and gives each the cell of its name. What is left over has no field.
class CellReader final : public engine::FieldVisitor {
public:
    explicit CellReader(const TextRow& row) : cells(row.cells) {}
    using FieldVisitor::operator();

    void operator()(const char* name, bool& value) override {
        std::optional<std::string> cell = Take(name);
        if (!cell) return;
        if (*cell != "yes" && *cell != "no") throw std::runtime_error(Wrong(*cell, "yes or no"));
        value = *cell == "yes";
    }
    void operator()(const char* name, std::int32_t& value) override { Number(name, value); }
    void operator()(const char* name, std::int64_t& value) override { Number(name, value); }
    void operator()(const char* name, float& value) override { Number(name, value); }
    void operator()(const char* name, double& value) override { Number(name, value); }
    void operator()(const char* name, std::string& value) override {
        if (std::optional<std::string> cell = Take(name)) value = *cell;
    }

    std::map<std::string, std::string> cells; // not yet given to a field

private:
    // The cell for this field, or nothing if that stays as it is. A list's items have no name: the next one.
    std::optional<std::string> Take(const char* name) {
        if (!name) return items.at(nextItem++);
        column = name;
        auto cell = cells.extract(name);
        return cell.empty() || cell.mapped() == "-" ? std::nullopt : std::optional(cell.mapped());
    }
    template <class T> void Number(const char* name, T& value) {
        std::optional<std::string> cell = Take(name);
        if (!cell) return;
        std::optional<T> number = engine::ParseNumber<T>(*cell);
        if (!number) throw std::runtime_error(Wrong(*cell, "a number"));
        value = *number;
    }
    std::string Wrong(const std::string& cell, const char* wanted) const {
        return Concat(column, ": \"", cell, "\" is not ", wanted);
    }
    bool Enter(const char*) override { return false; } // records within a row have no text form
    bool EnterMap(const char*, std::vector<std::string>&) override { return false; }
    bool EnterList(const char* name, std::size_t& size) override {
        std::optional<std::string> cell = Take(name);
        if (!cell) return false;
        items = engine::Split(*cell, ",");
        nextItem = 0;
        size = items.size();
        return true;
    }
    void Leave() override {}
    bool Presence(const char*, bool&) override { return false; }

    std::string column;             // the last one taken, to name faults by
    std::vector<std::string> items; // of the list being read
    std::size_t nextItem = 0;
};

}

std::vector<TextRow> ReadTextRows(const std::filesystem::path& file) {
    std::ifstream in(file);
    if (!in) throw std::runtime_error(file.string() + ": cannot be read");
    std::vector<std::string> columns;
    std::vector<TextRow> rows;
    std::string line;
    for (int number = 1; std::getline(in, line); number++) {
        const std::vector<std::string> words = WordsBeforeRemark(line);
        if (line.find_first_not_of(" \t\r") == line.npos) columns.clear();
        if (words.empty()) continue;
        if (columns.empty()) {
            columns = words;
            continue;
        }
        if (words.size() != columns.size())
            throw std::runtime_error(Concat(file.string(), ":", number, ": ", words.size(), " words for ",
                                            columns.size(), " columns"));
        const bool standsOnEnd = columns == std::vector<std::string>{"field", "value"};
        if (standsOnEnd) {
            if (rows.empty()) rows.push_back({number, {}});
            rows[0].cells[words[0]] = words[1];
        } else {
            TextRow& row = rows.emplace_back(TextRow{number, {}});
            for (std::size_t i = 0; i < words.size(); i++) row.cells[columns[i]] = words[i];
        }
    }
    return rows;
}

void FillRecord(const std::filesystem::path& file, const TextRow& row, engine::RecordRef record) {
    std::string where = Concat(file.string(), ":", row.line, ": ");
    CellReader reader(row);
    try {
        record.visit(record.record, reader);
    } catch (const std::exception& error) {
        throw std::runtime_error(where + error.what());
    }
    if (!reader.cells.empty())
        throw std::runtime_error(where + "no field is called " + reader.cells.begin()->first);
}
