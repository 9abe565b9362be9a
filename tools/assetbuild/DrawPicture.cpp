// draw-picture SVG OUTPUT [SIZE] DEPENDENCIES: makes a picture of a drawing, SIZE by SIZE pixels or as drawn.
#include "tools/assetbuild/Drawing.h"
#include "tools/assetbuild/Program.h"

#include <cstdlib>

int main(int count, char** arguments) {
    const bool hasSize = count == 5;
    const char* usage = // RunProgram counts its words
        hasSize ? "draw-picture SVG OUTPUT SIZE DEPENDENCIES" : "draw-picture SVG OUTPUT DEPENDENCIES";
    return RunProgram(usage, count, arguments, [&] {
        const std::string drawing = arguments[1], output = arguments[2], dependencies = arguments[count - 1];
        const int size = hasSize ? std::atoi(arguments[3]) : 0;
        if (hasSize && size < 1) throw std::runtime_error("wrong SIZE");
        WriteImage(output, Draw(ReadDrawing(drawing), size, size));
        WriteDependencies(dependencies, output);
    });
}
