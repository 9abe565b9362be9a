// draw-picture SVG OUTPUT [SIZE] DEPENDENCIES: one drawing as one image, as large as it says or with sides of
// that size.
#include "tools/assetbuild/Drawing.h"

#include <cstdlib>
#include <exception>
#include <iostream>

int main(int count, char** arguments) try {
    const int size = count > 4 ? std::atoi(arguments[3]) : 0;
    WriteImage(arguments[2], Draw(ReadDrawing(arguments[1]), size, size));
    WriteDependencies(arguments[count - 1], arguments[2]);
} catch (const std::exception& error) {
    std::cerr << arguments[1] << ": " << error.what() << '\n';
    return 1;
}
