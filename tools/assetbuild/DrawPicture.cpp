// draw-picture SVG OUTPUT DEPENDENCIES: one drawing as one image.
#include "tools/assetbuild/Drawing.h"

#include <exception>
#include <iostream>

int main(int, char** arguments) try {
    WriteImage(arguments[2], Draw(ReadDrawing(arguments[1])));
    WriteDependencies(arguments[3], arguments[2]);
} catch (const std::exception& error) {
    std::cerr << arguments[1] << ": " << error.what() << '\n';
    return 1;
}
