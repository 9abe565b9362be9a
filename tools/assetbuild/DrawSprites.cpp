// draw-sprites OUTPUT LIST WIDTHxHEIGHT: packs drawings into OUTPUT.qoi and writes their places to
// OUTPUT.index. LIST has a line "name file" for each; 0x0 draws each at its own size.
#include "tools/assetbuild/Drawing.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iomanip>
#include <iostream>
#include <regex>
#include <sstream>

#define STB_RECT_PACK_IMPLEMENTATION
#include <stb/stb_rect_pack.h>

namespace {

struct Sprite {
    std::string name, slice;
    engine::ImageData image;
};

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

// The smallest page that holds all, up to the size that every device takes.
engine::ImageData Pack(const std::vector<Sprite>& sprites, std::vector<stbrp_rect>& places) {
    for (auto [width, height] : {std::pair{256, 256},
                                 {512, 256},
                                 {512, 512},
                                 {1024, 512},
                                 {1024, 1024},
                                 {2048, 1024},
                                 {2048, 2048}}) {
        places.clear();
        for (const Sprite& sprite : sprites)
            places.push_back({int(places.size()), sprite.image.width + 2, sprite.image.height + 2});
        std::vector<stbrp_node> nodes(width);
        stbrp_context context;
        stbrp_init_target(&context, width, height, nodes.data(), width);
        if (stbrp_pack_rects(&context, places.data(), int(places.size())))
            return {width, height, std::vector<std::uint8_t>(std::size_t(width) * height * 4)};
    }
    throw std::runtime_error("the atlas is full: move some of its drawings into a folder of their own");
}

// With the border pixel repeated, so that filtering takes nothing from the neighbours.
void Place(engine::ImageData& page, const engine::ImageData& image, int left, int top) {
    for (int y = -1; y <= image.height; y++) {
        for (int x = -1; x <= image.width; x++) {
            int fromX = std::clamp(x, 0, image.width - 1), fromY = std::clamp(y, 0, image.height - 1);
            std::copy_n(&image.pixels[(std::size_t(fromY) * image.width + fromX) * 4], 4,
                        &page.pixels[(std::size_t(top + y) * page.width + left + x) * 4]);
        }
    }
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
        std::vector<stbrp_rect> places;
        engine::ImageData page = Pack(sprites, places);
        std::ofstream index(output + ".index");
        index << page.width << ' ' << page.height << '\n';
        for (const stbrp_rect& place : places) {
            const Sprite& sprite = sprites[place.id];
            Place(page, sprite.image, place.x + 1, place.y + 1);
            index << sprite.name << ' ' << place.x + 1 << ' ' << place.y + 1 << ' ' << sprite.image.width
                  << ' ' << sprite.image.height << ' ' << sprite.slice << '\n';
        }
        WriteImage(output + ".qoi", page);
    } catch (const std::exception& error) {
        std::cerr << current << ": " << error.what() << '\n';
        return 1;
    }
}
