// draw-picture SVG OUTPUT: one drawing as one image.
#include "tools/assetbuild/Drawing.h"

#include <exception>
#include <iostream>

int main(int, char** arguments) try {
    WriteImage(arguments[2], Draw(ReadDrawing(arguments[1])));
} catch (const std::exception& error) {
    std::cerr << arguments[1] << ": " << error.what() << '\n';
    return 1;
}
