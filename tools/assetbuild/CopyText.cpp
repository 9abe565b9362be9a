// copy-text SOURCE OUTPUT: copies a text file of the game. XML or JSON that can't be read ends the build.
#include "tools/assetbuild/Program.h"

#include <iterator>
#include <nlohmann/json.hpp>
#include <pugixml.hpp>

namespace {

[[noreturn]] void FailAt(const std::string& text, std::size_t offset, const std::string& what) {
    const auto end = text.begin() + std::ptrdiff_t(std::min(offset, text.size()));
    throw std::runtime_error("line " + std::to_string(1 + std::count(text.begin(), end, '\n')) + ": " + what);
}

void CheckXml(const std::string& text) {
    pugi::xml_document document;
    const pugi::xml_parse_result result = document.load_buffer(text.data(), text.size());
    if (!result) FailAt(text, std::size_t(result.offset), result.description());
}

void CheckJson(const std::string& text) {
    try {
        [[maybe_unused]] const auto value = nlohmann::json::parse(text);
    } catch (const nlohmann::json::parse_error& error) {
        FailAt(text, error.byte, error.what());
    }
}

}

int main(int count, char** arguments) {
    return RunProgram("copy-text SOURCE OUTPUT", count, arguments, [&] {
        const std::filesystem::path source = arguments[1];
        std::ifstream in(source, std::ios::binary);
        if (!in) throw std::runtime_error("cannot be read");
        const std::string text((std::istreambuf_iterator<char>(in)), {});
        if (source.extension() == ".xml") CheckXml(text);
        if (source.extension() == ".json") CheckJson(text);
        WriteOutput(arguments[2], text);
    });
}
