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

// What stretches between the edges may only change gradually on the way, or it smears.
void CheckStretching(const engine::ImageData& image, const std::string& slice) {
    int top = 0, right = 0, bottom = 0, left = 0;
    std::sscanf(slice.c_str(), "%d %d %d %d", &top, &right, &bottom, &left);
    const auto smears = [&](int fromX, int toX, int fromY, int toY, int stepX, int stepY) {
        constexpr int kGradual = 48;
        for (int y = fromY; y < toY; y++)
            for (int x = fromX; x < toX; x++)
                for (int part = 0; part < 4; part++) {
                    const auto at = [&](int px, int py) {
                        return int(image.pixels[std::size_t((py * image.width + px) * 4 + part)]);
                    };
                    if (std::abs(at(x, y) - at(x + stepX, y + stepY)) > kGradual) return true;
                }
        return false;
    };
    if ((left + right > 0 && smears(left, image.width - right - 1, 0, image.height, 1, 0)) ||
        (top + bottom > 0 && smears(0, image.width, top, image.height - bottom - 1, 0, 1)))
        throw std::runtime_error("what stretches between the edges of data-slice isn't even");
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
                CheckStretching(sprites.back().image, sprites.back().slice);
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
