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
    changed = true;
    if (width <= 0 || height <= 0 || pending.size() != std::size_t(width) * height * 4)
        throw Fault("a texture needs as many pixels as its size says");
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
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    bool color = format == Format::Color;
    glTexImage2D(GL_TEXTURE_2D, 0, color ? GL_RGBA8 : GL_R8, width, height, 0, color ? GL_RGBA : GL_RED,
                 GL_UNSIGNED_BYTE, pending.data());
    std::vector<std::uint8_t>().swap(pending);
    cardBytes = std::int64_t(width) * height * PixelBytes();
    if (options.mipmaps) cardBytes += cardBytes / 3;
    renderCost.textureBytes += cardBytes;
    GLint wrap = options.repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
    GLint filter = options.smooth ? GL_LINEAR : GL_NEAREST;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, options.mipmaps ? GL_LINEAR_MIPMAP_LINEAR : filter);
    // Only surfaces are seen at an angle. Flat pictures would get steps from it on software renderers.
    bool sharpSlopes = options.repeat && epoxy_has_gl_extension("GL_EXT_texture_filter_anisotropic");
    if (options.mipmaps && sharpSlopes) glTexParameterf(GL_TEXTURE_2D, GL_TEXTURE_MAX_ANISOTROPY_EXT, 8);
}

}
