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
    Forget();
    width = image.width;
    height = image.height;
    pending = std::move(image.pixels);
    pendingBlocks = {};
    changed = true;
    if (width <= 0 || height <= 0 || pending.size() != std::size_t(width) * height * 4)
        throw Fault("a texture needs as many pixels as its size says");
}

void Texture::SetImage(BlockImage image) {
    Forget();
    width = image.width;
    height = image.height;
    pending.clear();
    pendingBlocks = std::move(image);
    changed = false; // it brings its smaller copies
}

Texture::Texture(Format format, int width, int height, Options options)
    : width(width), height(height), format(format), options(options),
      pending(std::size_t(width) * height * PixelBytes()), changed(true) {}

Texture::~Texture() { Forget(); }

void Texture::Forget() {
    if (!name) return;
    renderCost.textureBytes -= std::exchange(cardBytes, 0);
    if (HasGraphics()) glDeleteTextures(1, &name);
    name = 0;
}

void Texture::Update(int x, int y, int w, int h, const std::uint8_t* pixels) {
    if (x < 0 || y < 0 || w < 0 || h < 0 || x + w > width || y + h > height)
        throw Fault("texture update outside of the picture");
    if (name) {
        glBindTexture(GL_TEXTURE_2D, name);
        glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
        glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, w, h, format == Format::Color ? GL_RGBA : GL_RED,
                        GL_UNSIGNED_BYTE, pixels);
        changed = options.mipmaps;
    } else {
        std::size_t row = std::size_t(w) * PixelBytes();
        for (int i = 0; i < h; i++)
            std::memcpy(&pending[(std::size_t(y + i) * width + x) * PixelBytes()], pixels + i * row, row);
    }
}

std::uint32_t Texture::Bind() {
    if (!name) Upload();
    glBindTexture(GL_TEXTURE_2D, name);
    if (changed) {
        if (options.mipmaps) glGenerateMipmap(GL_TEXTURE_2D);
        changed = false;
    }
    return name;
}

void Texture::Upload() {
    glGenTextures(1, &name);
    glBindTexture(GL_TEXTURE_2D, name);
    pendingBlocks.IsEmpty() ? UploadPixels() : UploadBlocks();
    renderCost.textureBytes += cardBytes;
    GLint wrap = options.repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
    GLint filter = options.smooth ? GL_LINEAR : GL_NEAREST;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, options.mipmaps ? GL_LINEAR_MIPMAP_LINEAR : filter);
    // Only surfaces are seen at an angle. Where the processor draws, it would take seconds.
    bool sharpSlopes =
        options.repeat && HasFastGraphics() && epoxy_has_gl_extension("GL_EXT_texture_filter_anisotropic");
    if (options.mipmaps && sharpSlopes) glTexParameterf(GL_TEXTURE_2D, GL_TEXTURE_MAX_ANISOTROPY_EXT, 8);
}

void Texture::UploadPixels() {
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    bool color = format == Format::Color;
    glTexImage2D(GL_TEXTURE_2D, 0, color ? GL_RGBA8 : GL_R8, width, height, 0, color ? GL_RGBA : GL_RED,
                 GL_UNSIGNED_BYTE, pending.data());
    std::vector<std::uint8_t>().swap(pending);
    cardBytes = std::int64_t(width) * height * PixelBytes();
    if (options.mipmaps) cardBytes += cardBytes / 3;
}

void Texture::UploadBlocks() {
    const GLenum kind = pendingBlocks.format == BlockFormat::Bptc ? GL_COMPRESSED_RGBA_BPTC_UNORM
                                                                  : GL_COMPRESSED_RGBA_ASTC_4x4_KHR;
    int w = width, h = height, level = 0;
    for (const auto& blocks : pendingBlocks.levels) {
        glCompressedTexImage2D(GL_TEXTURE_2D, level++, kind, w, h, 0, GLsizei(blocks.size()), blocks.data());
        cardBytes += std::int64_t(blocks.size());
        w = std::max(1, w / 2);
        h = std::max(1, h / 2);
    }
    pendingBlocks = {};
}

}
