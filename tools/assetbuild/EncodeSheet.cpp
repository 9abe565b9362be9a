// encode-sheet SOURCE OUTPUT: writes the game's table of texts as game and server exchange it.
#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "engine/base/Text.h"
#include "tools/assetbuild/Program.h"

int main(int count, char** arguments) {
    return RunProgram("encode-sheet SOURCE OUTPUT", count, arguments, [&] {
        const std::optional<std::string> sheet = engine::ReadFile(arguments[1]);
        const std::string fault = sheet ? engine::Localization::Import(*sheet) : "cannot be read";
        if (!fault.empty()) throw std::runtime_error(fault);
        WriteOutput(arguments[2], engine::EncodeText(*sheet, "UTF-32LE"));
    });
}
