// encode-sheet SOURCE OUTPUT: the table of texts in the encoding in which the game and its server exchange
// it.
#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "engine/base/Text.h"

#include <iostream>

int main(int, char** arguments) {
    std::optional<std::string> sheet = engine::ReadFile(arguments[1]);
    std::string fault = sheet ? engine::Localization::Import(*sheet) : "cannot be read";
    if (!fault.empty()) std::cerr << arguments[1] << ": " << fault << '\n';
    return fault.empty() && engine::WriteFile(arguments[2], engine::EncodeText(*sheet, "UTF-32LE")) ? 0 : 1;
}
