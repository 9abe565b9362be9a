// draw-sprites OUTPUT LIST WIDTHxHEIGHT DEPENDENCIES: packs drawings into OUTPUT.qoi, and writes their places
// to OUTPUT.index. CMake writes LIST, a line "name file" for each; 0x0 draws each at its own size.
//
// A drawing with a file NAME.variants beside it is drawn for each row of that table, with the row's values in
// place of ${column}; "name" names the sprite. Cells may be quoted and have a #, unlike TableText's.
#include "tools/assetbuild/Atlas.h"
#include "tools/assetbuild/Drawing.h"
#include "tools/assetbuild/Program.h"

#include <cstdio>
#include <iomanip>
#include <regex>
#include <sstream>

namespace {

// A drawing's root may say data-slice="top right bottom left".
Slice SliceOf(const std::string& svg) {
    static const std::regex rule("data-slice=\"([0-9]+) +([0-9]+) +([0-9]+) +([0-9]+)\"");
    std::smatch match;
    if (!std::regex_search(svg, match, rule)) return {};
    return {std::stoi(match[1]), std::stoi(match[2]), std::stoi(match[3]), std::stoi(match[4])};
}

struct Area {
    int left, right, top, bottom;
};

// Whether each pixel of the area is much like the one that lies `distance` behind it.
bool IsEven(const engine::ImageData& image, const Area& area, int distance) {
    constexpr int kMostDifference = 48; // of 255
    const std::uint8_t* values = image.pixels.data();
    for (int y = area.top; y < area.bottom; y++) {
        const int row = y * image.width;
        for (int i = (row + area.left) * 4; i < (row + area.right) * 4; i++)
            if (std::abs(values[i] - values[i + distance * 4]) > kMostDifference) return false;
    }
    return true;
}

// What is stretched between the edges smears unless it changes gradually.
void CheckStretching(const Sprite& sprite) {
    const auto& [name, slice, image] = sprite;
    const Area across{slice.left, image.width - slice.right - 1, 0, image.height};
    const Area down{0, image.width, slice.top, image.height - slice.bottom - 1};
    const bool stretchesAcross = slice.left + slice.right > 0, stretchesDown = slice.top + slice.bottom > 0;
    if ((stretchesAcross && !IsEven(image, across, 1)) ||
        (stretchesDown && !IsEven(image, down, image.width)))
        throw std::runtime_error("what stretches between the edges of data-slice isn't even");
}

using Values = std::map<std::string, std::string>; // by column

std::vector<Values> ReadVariants(const std::filesystem::path& table) {
    std::vector<Values> rows;
    std::vector<std::string> columns;
    std::istringstream lines(ReadText(table));
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        std::vector<std::string> cells;
        for (std::string cell; words >> std::quoted(cell);) cells.push_back(cell);
        const bool isRemark = !cells.empty() && cells[0].starts_with('#');
        if (cells.empty() || isRemark) continue;
        if (columns.empty()) {
            columns = cells;
            if (!std::ranges::count(columns, "name"))
                throw std::runtime_error(table.string() + " has no column name");
            continue;
        }
        if (cells.size() != columns.size())
            throw std::runtime_error(table.string() + ": wrong length: " + line);
        Values& row = rows.emplace_back();
        for (std::size_t i = 0; i < cells.size(); i++) row[columns[i]] = cells[i];
    }
    return rows;
}

struct Size {
    int width = 0, height = 0; // 0: as the drawing says
};

Size ReadSize(const std::string& text) {
    Size size;
    if (std::sscanf(text.c_str(), "%dx%d", &size.width, &size.height) != 2)
        throw std::runtime_error("a size is WIDTHxHEIGHT, not " + text);
    return size;
}

Sprite MakeSprite(const std::string& name, const std::string& file, const Values& values, Size size) {
    const std::string svg = ReadDrawing(file, values);
    Sprite sprite{name, SliceOf(svg), Draw(svg, size.width, size.height)};
    CheckStretching(sprite);
    return sprite;
}

void AddSprites(std::vector<Sprite>& sprites, const std::string& name, const std::string& file, Size size) {
    const auto variants = std::filesystem::path(file).replace_extension(".variants");
    if (!std::filesystem::exists(variants)) {
        sprites.push_back(MakeSprite(name, file, {}, size));
        return;
    }
    for (const Values& row : ReadVariants(variants))
        sprites.push_back(MakeSprite(row.at("name"), file, row, size));
}

}

int main(int count, char** arguments) {
    return RunProgram("draw-sprites OUTPUT LIST WIDTHxHEIGHT DEPENDENCIES", count, arguments, [&] {
        const std::string output = arguments[1], dependencies = arguments[4];
        const Size size = ReadSize(arguments[3]);
        std::vector<Sprite> sprites;
        std::istringstream lines(ReadText(arguments[2]));
        for (std::string name, file; lines >> name && std::getline(lines >> std::ws, file);) {
            try {
                AddSprites(sprites, name, file, size);
            } catch (const std::exception& error) {
                throw std::runtime_error(file + ": " + error.what());
            }
        }
        WriteAtlas(output, sprites);
        WriteDependencies(dependencies, output + ".qoi");
    });
}
