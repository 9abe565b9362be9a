/*
 * Keeps a picture as bytes in `pending` until the first Bind moves it to the card and sets `name`.
 * SetImage goes back to the first state, and Update writes to whichever place holds the picture.
 * Smaller copies of plain pixels are only marked as due in `needsMipmaps` and made by the next
 * Bind, so several updates in a row cost one making. Upload adds the memory taken to renderCost,
 * and DeleteFromCard takes it off.
 */
#include "engine/render/Texture.h"
#include "engine/base/Guard.h"
#include "engine/render/Cost.h"
#include "engine/render/Gl.h"
#include "engine/render/Window.h"

#include <cstring>

namespace engine {

Texture::Texture(ImageData image, Options options) : width(0), height(0), options(options) {
    SetImage(std::move(image));
}

void Texture::SetImage(ImageData image) {
    const bool isSound = image.width > 0 && image.height > 0 &&
                         image.pixels.size() == std::size_t(image.width) * image.height * 4;
    // Checked before anything changes, so a refused image leaves the old picture in place. 2 by 3
    // pixels need 24 bytes.
    if (!isSound) throw Fault("a texture needs as many pixels as its size says");
    DeleteFromCard();
    width = image.width;
    height = image.height;
    format = Format::Color;
    pending = std::move(image.pixels);
    needsMipmaps = options.mipmaps;
}

void Texture::SetImage(BlockImage image) {
    if (image.IsEmpty()) throw Fault("a texture needs an image");
    DeleteFromCard();
    width = image.width;
    height = image.height;
    format = Format::Color;
    pending = std::move(image);
    needsMipmaps = false; // it brings its smaller copies
}

// Starts filled with zeros. PixelBytes reads `format`, so that member has to be declared, and
// thereby set, before `pending`.
Texture::Texture(Format format, int width, int height, Options options)
    : width(width), height(height), format(format), options(options),
      pending(Pixels(std::size_t(width) * height * PixelBytes())), needsMipmaps(options.mipmaps) {}

Texture::~Texture() { DeleteFromCard(); }

void Texture::DeleteFromCard() {
    if (!name) return;
    renderCost.textureBytes -= cardBytes;
    cardBytes = 0;
    if (HasGraphics()) glDeleteTextures(1, &name);
    // With 0 here, the next Bind uploads again.
    name = 0;
}

void Texture::Update(int x, int y, int w, int h, const std::uint8_t* pixels) {
    if (x < 0 || y < 0 || w < 0 || h < 0 || x + w > width || y + h > height)
        throw Fault("texture update outside of the picture");
    if (name) {
        glBindTexture(GL_TEXTURE_2D, name);
        // Rows follow each other without gaps. By default OpenGL expects each to start at a
        // multiple of 4 bytes, which is wrong for rows of 3 Field pixels.
        glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
        glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, w, h, format == Format::Color ? GL_RGBA : GL_RED,
                        GL_UNSIGNED_BYTE, pixels);
        needsMipmaps = options.mipmaps;
    } else {
        // Throws if a BlockImage is waiting, which has no single pixels to replace.
        Pixels& all = std::get<Pixels>(pending);
        const std::size_t rowBytes = std::size_t(w) * PixelBytes();
        // Goes row by row, as the picture may be wider than the rectangle: at x = 2, y = 1 in a
        // Field 8 wide, the first row goes to byte 10.
        for (int i = 0; i < h; i++)
            std::memcpy(&all[(std::size_t(y + i) * width + x) * PixelBytes()], pixels + i * rowBytes,
                        rowBytes);
    }
}

void Texture::Bind() {
    if (!name) Upload();
    glBindTexture(GL_TEXTURE_2D, name);
    if (needsMipmaps) glGenerateMipmap(GL_TEXTURE_2D);
    needsMipmaps = false;
}

void Texture::Upload() {
    glGenTextures(1, &name);
    glBindTexture(GL_TEXTURE_2D, name);
    if (const auto* blocks = std::get_if<BlockImage>(&pending))
        UploadBlocks(*blocks);
    else
        UploadPixels(std::get<Pixels>(pending));
    pending = Pixels(); // gives its memory back
    renderCost.textureBytes += cardBytes;
    const GLint filter = options.smooth ? GL_LINEAR : GL_NEAREST;
    // Only shrinking can use the smaller copies; OpenGL has no such filter for enlarging.
    gl::SetSampling(options.repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE, filter,
                    options.mipmaps ? GL_LINEAR_MIPMAP_LINEAR : filter);
    // Sharp also where it is seen at an angle, as surfaces are. It would take the processor seconds.
    const bool isSurface = options.repeat && options.mipmaps;
    const bool canBeSharp = HasFastGraphics() && epoxy_has_gl_extension("GL_EXT_texture_filter_anisotropic");
    if (isSurface && canBeSharp) glTexParameterf(GL_TEXTURE_2D, GL_TEXTURE_MAX_ANISOTROPY_EXT, 8);
}

void Texture::UploadPixels(const Pixels& pixels) {
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    const bool isColor = format == Format::Color;
    glTexImage2D(GL_TEXTURE_2D, 0, isColor ? GL_RGBA8 : GL_R8, width, height, 0, isColor ? GL_RGBA : GL_RED,
                 GL_UNSIGNED_BYTE, pixels.data());
    cardBytes = std::int64_t(width) * height * PixelBytes();
    // A quarter, a sixteenth and so on add up to about a third.
    if (options.mipmaps) cardBytes += cardBytes / 3;
}

void Texture::UploadBlocks(const BlockImage& image) {
    const GLenum kind =
        image.format == BlockFormat::Bptc ? GL_COMPRESSED_RGBA_BPTC_UNORM : GL_COMPRESSED_RGBA_ASTC_4x4_KHR;
    int w = width, h = height;
    for (int level = 0; level < int(image.levels.size()); level++) {
        const auto& blocks = image.levels[std::size_t(level)];
        glCompressedTexImage2D(GL_TEXTURE_2D, level, kind, w, h, 0, GLsizei(blocks.size()), blocks.data());
        // Adds up from 0, to which DeleteFromCard sets it before another image can be uploaded.
        cardBytes += std::int64_t(blocks.size());
        w = HalfSide(w);
        h = HalfSide(h);
    }
}

}
