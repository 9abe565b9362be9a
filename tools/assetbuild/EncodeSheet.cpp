// encode-sheet SOURCE OUTPUT: writes the table of the game's texts in the encoding in which the game and its
// server exchange it. A table that can't be read ends the build.
#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "engine/base/Text.h"

#include <iostream>

int main(int count, char** arguments) {
    if (count != 3) {
        std::cerr << "encode-sheet SOURCE OUTPUT\n";
        return 2;
    }
    const std::optional<std::string> sheet = engine::ReadFile(arguments[1]);
    const std::string fault = sheet ? engine::Localization::Import(*sheet) : "cannot be read";
    if (!fault.empty()) {
        std::cerr << arguments[1] << ": " << fault << '\n';
        return 1;
    }
    return engine::WriteFile(arguments[2], engine::EncodeText(*sheet, "UTF-32LE")) ? 0 : 1;
}
