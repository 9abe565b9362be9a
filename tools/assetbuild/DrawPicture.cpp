// draw-picture SVG OUTPUT [SIZE] DEPENDENCIES: makes a picture of a drawing, as large as the drawing says, or
// SIZE by SIZE pixels.
#include "tools/assetbuild/Drawing.h"

#include <cstdlib>
#include <exception>
#include <iostream>

int main(int count, char** arguments) {
    if (count != 4 && count != 5) {
        std::cerr << "draw-picture SVG OUTPUT [SIZE] DEPENDENCIES\n";
        return 2;
    }
    const std::string drawing = arguments[1], output = arguments[2], dependencies = arguments[count - 1];
    const int size = count == 5 ? std::atoi(arguments[3]) : 0;
    try {
        WriteImage(output, Draw(ReadDrawing(drawing), size, size));
        WriteDependencies(dependencies, output);
    } catch (const std::exception& error) {
        std::cerr << drawing << ": " << error.what() << '\n';
        return 1;
    }
}
