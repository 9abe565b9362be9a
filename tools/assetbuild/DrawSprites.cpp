// draw-sprites OUTPUT LIST WIDTHxHEIGHT DEPENDENCIES: packs drawings into OUTPUT.qoi and writes their places
// to OUTPUT.index. LIST has a line "name file" for each; 0x0 draws each at its own size.
#include "tools/assetbuild/Atlas.h"
#include "tools/assetbuild/Drawing.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <iomanip>
#include <iostream>
#include <regex>
#include <sstream>

namespace {

std::string SliceOf(const std::string& svg) {
    static const std::regex rule("data-slice=\"([0-9 ]+)\"");
    std::smatch match;
    return std::regex_search(svg, match, rule) ? match[1].str() : "0 0 0 0";
}

using Values = std::map<std::string, std::string>;

std::vector<Values> ReadVariants(const std::filesystem::path& table) {
    std::vector<Values> rows;
    std::vector<std::string> columns;
    std::istringstream lines(ReadText(table));
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        std::vector<std::string> cells;
        for (std::string cell; words >> std::quoted(cell);) cells.push_back(cell);
        if (cells.empty() || cells[0][0] == '#') continue;
        if (columns.empty()) {
            columns = cells;
            continue;
        }
        if (cells.size() != columns.size())
            throw std::runtime_error(table.string() + ": wrong length: " + line);
        Values& row = rows.emplace_back();
        for (std::size_t i = 0; i < cells.size(); i++) row[columns[i]] = cells[i];
    }
    return rows;
}

}

int main(int, char** arguments) {
    std::string current = arguments[2];
    try {
        std::string output = arguments[1];
        int width = 0, height = 0;
        std::sscanf(arguments[3], "%dx%d", &width, &height);
        std::vector<Sprite> sprites;
        std::istringstream list(ReadText(arguments[2]));
        for (std::string name, file; list >> name && std::getline(list >> std::ws, file);) {
            current = file;
            auto add = [&](const std::string& spriteName, const Values& values) {
                std::string svg = ReadDrawing(file, values);
                sprites.push_back({spriteName, SliceOf(svg), Draw(svg, width, height)});
            };
            std::filesystem::path table = std::filesystem::path(file).replace_extension(".variants");
            if (!std::filesystem::exists(table))
                add(name, {});
            else
                for (const Values& row : ReadVariants(table)) add(row.at("name"), row);
        }
        current = output;
        WriteAtlas(output, sprites);
        WriteDependencies(arguments[4], output + ".qoi");
    } catch (const std::exception& error) {
        std::cerr << current << ": " << error.what() << '\n';
        return 1;
    }
}
