// A picture on the graphics card. Pixels wait in memory until the first use, so textures may be made on any
// thread, and without graphics they only know their size.
#pragma once
#include "engine/render/BlockImage.h"

#include <cstdint>
#include <vector>

namespace engine {

class Texture {
public:
    enum class Format : std::uint8_t {
        Color, // RGBA, premultiplied
        Field  // one byte a pixel: distance fields, coverage
    };
    struct Options {
        bool repeat = false, smooth = true, mipmaps = false;
    };

    // v = 0 is the top row, here and for the pictures of render targets.
    explicit Texture(ImageData image) : Texture(std::move(image), Options{}) {}
    Texture(ImageData image, Options options);
    Texture(Format format, int width, int height, Options options); // blank, for Update
    ~Texture();
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    int Width() const { return width; }
    int Height() const { return height; }
    // Replaces a rectangle; rows are packed.
    void Update(int x, int y, int width, int height, const std::uint8_t* pixels);

    // Another picture of any size, for all who show this one.
    void SetImage(ImageData image);
    void SetImage(BlockImage image); // where PackedPictures::Format says so

    // For the renderer, on the main thread: uploads what is new and answers the GL name.
    std::uint32_t Bind();

private:
    friend class RenderTarget;
    Texture(std::uint32_t name, int width, int height) : width(width), height(height), name(name) {}
    void Upload();
    void UploadPixels();
    void UploadBlocks();
    void Forget();
    int PixelBytes() const { return format == Format::Color ? 4 : 1; }

    int width, height;
    Format format = Format::Color;
    Options options;
    std::vector<std::uint8_t> pending;
    BlockImage pendingBlocks;
    std::uint32_t name = 0;
    std::int64_t cardBytes = 0;
    bool changed = false;
};

}
