// copy-text SOURCE OUTPUT: copies a table, a layout or a word list after checking that it can be read.
#include <nlohmann/json.hpp>
#include <pugixml.hpp>

#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>

namespace {

// The fault as "line N: what", or nothing.
std::string FaultOf(const std::filesystem::path& path, const std::string& text) {
    if (path.extension() == ".xml") {
        pugi::xml_document document;
        pugi::xml_parse_result result = document.load_buffer(text.data(), text.size());
        if (result) return {};
        auto line = 1 + std::count(text.begin(), text.begin() + result.offset, '\n');
        return std::to_string(line) + ": " + result.description();
    }
    if (path.extension() == ".json") {
        try {
            [[maybe_unused]] auto table = nlohmann::json::parse(text);
        } catch (const nlohmann::json::parse_error& error) {
            auto line = 1 + std::count(text.begin(), text.begin() + std::min(error.byte, text.size()), '\n');
            return std::to_string(line) + ": " + error.what();
        }
    }
    return {};
}

}

int main(int, char** arguments) {
    std::ifstream in(arguments[1], std::ios::binary);
    std::string text((std::istreambuf_iterator<char>(in)), {});
    if (std::string fault = FaultOf(arguments[1], text); !fault.empty()) {
        std::cerr << arguments[1] << ':' << fault << '\n';
        return 1;
    }
    std::ofstream out(arguments[2], std::ios::binary);
    return out << text && out.flush() ? 0 : 1;
}
