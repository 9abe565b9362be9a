// A picture on the graphics card. Its pixels wait in memory until it is first drawn, so textures can be made
// on any thread, and also without graphics. One that was drawn belongs to the main thread and its window.
#pragma once
#include "engine/render/BlockImage.h"

#include <cstdint>
#include <variant>
#include <vector>

namespace engine {

class Texture {
public:
    enum class Format : std::uint8_t {
        Color, // RGBA, premultiplied
        Field  // one byte a pixel: distance fields, coverage
    };
    struct Options {
        bool repeat = false;  // beyond its edges it begins again
        bool smooth = true;   // between its pixels
        bool mipmaps = false; // smaller copies too, for where it is seen from afar
    };

    // v = 0 is the top row, here and for the pictures of render targets.
    explicit Texture(ImageData image) : Texture(std::move(image), Options{}) {}
    Texture(ImageData image, Options options);
    Texture(Format format, int width, int height, Options options); // empty, for Update
    ~Texture();
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    int Width() const { return width; }
    int Height() const { return height; }
    // For one made empty: replaces the pixels of a rectangle, which follow each other row by row.
    void Update(int x, int y, int width, int height, const std::uint8_t* pixels);

    // For one made of an image: from now on it is another picture of any size, wherever it is shown.
    void SetImage(ImageData image);
    void SetImage(BlockImage image); // of the format that PackedPictures::Format tells

    // For the renderer, on the main thread: what is drawn next uses it. First brings to the card what is new.
    void Bind();

private:
    using Pixels = std::vector<std::uint8_t>;
    friend class RenderTarget; // hands over a texture of OpenGL's
    Texture(std::uint32_t name, int width, int height) : width(width), height(height), name(name) {}
    void Upload();
    void UploadPixels(const Pixels& pixels);
    void UploadBlocks(const BlockImage& image);
    void DeleteFromCard();
    int PixelBytes() const { return format == Format::Color ? 4 : 1; }

    int width, height;
    Format format = Format::Color;
    Options options;
    std::variant<Pixels, BlockImage> pending; // until it is on the card
    std::uint32_t name = 0;                   // OpenGL's; 0 until it is there
    std::int64_t cardBytes = 0;               // that it takes there
    bool needsMipmaps = false;                // they are made anew when it is bound
};

}
