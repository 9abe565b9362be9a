// SVG drawings as pixels.
#pragma once
#include "engine/render/ImageData.h"

#include <map>
#include <string>

// Throws std::runtime_error naming what is wrong. Size 0: as the drawing says.
// Drawings with one colour only (currentColor) come out white.
engine::ImageData Draw(const std::string& svg, int width = 0, int height = 0);

std::string ReadText(const std::string& path);
// A drawing with its ${name} replaced by values and its @{file} by that file, a path from the drawing's
// folder.
std::string ReadDrawing(const std::string& path, const std::map<std::string, std::string>& values = {});
void WriteImage(const std::string& path, const engine::ImageData& image);
// Tells the build which files were read for this output.
void WriteDependencies(const std::string& file, const std::string& output);
