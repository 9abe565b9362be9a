// copy-text SOURCE OUTPUT: copies a text file of the game. XML and JSON that can't be read end the build
// instead, with file and line.
#include <nlohmann/json.hpp>
#include <pugixml.hpp>

#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>

namespace {

std::string FaultAt(const std::string& text, std::size_t offset, const std::string& what) {
    const auto end = text.begin() + std::ptrdiff_t(std::min(offset, text.size()));
    return std::to_string(1 + std::count(text.begin(), end, '\n')) + ": " + what;
}

std::string FindXmlFault(const std::string& text) {
    pugi::xml_document document;
    const pugi::xml_parse_result result = document.load_buffer(text.data(), text.size());
    return result ? "" : FaultAt(text, std::size_t(result.offset), result.description());
}

std::string FindJsonFault(const std::string& text) {
    try {
        [[maybe_unused]] const auto value = nlohmann::json::parse(text);
        return "";
    } catch (const nlohmann::json::parse_error& error) {
        return FaultAt(text, error.byte, error.what());
    }
}

// As "LINE: what is wrong"; empty if nothing is.
std::string FindFault(const std::filesystem::path& path, const std::string& text) {
    if (path.extension() == ".xml") return FindXmlFault(text);
    if (path.extension() == ".json") return FindJsonFault(text);
    return "";
}

}

int main(int count, char** arguments) {
    if (count != 3) {
        std::cerr << "copy-text SOURCE OUTPUT\n";
        return 2;
    }
    const std::string source = arguments[1], output = arguments[2];
    std::ifstream in(source, std::ios::binary);
    const std::string text((std::istreambuf_iterator<char>(in)), {});
    const std::string fault = in ? FindFault(source, text) : " cannot be read";
    if (!fault.empty()) {
        std::cerr << source << ':' << fault << '\n';
        return 1;
    }
    std::ofstream out(output, std::ios::binary);
    out << text << std::flush;
    return out ? 0 : 1;
}
