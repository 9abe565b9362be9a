// Reads drawings (SVG) and writes pictures.
#pragma once
#include "engine/render/ImageData.h"

#include <map>
#include <string>

// Draws an SVG text at this size, or with 0 as large as it says itself. What has no colour (currentColor)
// comes out white, so that the game can tint it. Throws std::runtime_error.
engine::ImageData Draw(const std::string& svg, int width = 0, int height = 0);

std::string ReadText(const std::string& path); // throws std::runtime_error if it can't
// Reads a drawing with values in place of ${name}, and other drawings in place of @{path from its folder}.
std::string ReadDrawing(const std::string& path, const std::map<std::string, std::string>& values = {});

// As JPEG, PNG or QOI, by the path's end.
void WriteImage(const std::string& path, const engine::ImageData& image);

// Tells the build which files this program has read for `output` so far: a change to one makes it anew.
void WriteDependencies(const std::string& file, const std::string& output);
