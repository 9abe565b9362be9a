// What the programs that make assets share. They throw what is wrong with a source, which ends the build.
#pragma once
#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <stdexcept>
#include <string>
#include <string_view>

// A main function. `usage` is as "make-mesh SOURCE OUTPUT". What `work` throws is printed after SOURCE.
int RunProgram(std::string_view usage, int count, char** arguments, auto&& work) {
    if (count != 1 + std::ranges::count(usage, ' ')) {
        std::cerr << usage << '\n';
        return 2;
    }
    try {
        work();
        return 0;
    } catch (const std::exception& error) {
        std::cerr << arguments[1] << ": " << error.what() << '\n';
        return 1;
    }
}

// Calls `take` with each line of a file's text. What that throws gets file and line in front.
void ForEachLine(const std::filesystem::path& file, std::istream& text, auto&& take) {
    int number = 0;
    for (std::string line; std::getline(text, line);) {
        number++;
        try {
            take(line);
        } catch (const std::exception& error) {
            throw std::runtime_error(file.filename().string() + ':' + std::to_string(number) + ": " +
                                     error.what());
        }
    }
}
void ForEachLine(const std::filesystem::path& file, auto&& take) {
    std::ifstream text(file);
    if (!text) throw std::runtime_error(file.string() + " cannot be read");
    ForEachLine(file, text, take);
}

inline void WriteOutput(const std::filesystem::path& file, std::string_view content) {
    std::ofstream out(file, std::ios::binary);
    out << content << std::flush;
    if (!out) throw std::runtime_error(file.string() + " cannot be written");
}
