#include "engine/render/RenderTarget.h"
#include "engine/base/Guard.h"
#include "engine/math/Vectors.h"
#include "engine/render/Cost.h"
#include "engine/render/Gl.h"
#include "engine/render/Window.h"

namespace engine {

static GLuint NewBuffer(GLenum format, GLenum attachment, int width, int height, int samples) {
    GLuint buffer;
    glGenRenderbuffers(1, &buffer);
    glBindRenderbuffer(GL_RENDERBUFFER, buffer);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, buffer);
    return buffer;
}

RenderTarget::RenderTarget(int width, int height, Options wanted)
    : options(wanted), texture(std::uint32_t(0), std::max(width, 1), std::max(height, 1)) {
    if (!HasGraphics()) throw Fault("a render target needs graphics");
    width = Width();
    height = Height();
    options.light = options.light && gl::CanDrawLight();
    const bool wide = options.light && !options.opaque;
    GLenum format = wide ? GL_RGBA16F : options.light ? GL_RGB10_A2 : GL_RGBA8;
    GLint most = 0;
    glGetIntegerv(GL_MAX_SAMPLES, &most);
    options.samples = options.samples > 1 ? std::min<int>(options.samples, most) : 0;

    glGenTextures(1, &texture.name);
    glBindTexture(GL_TEXTURE_2D, texture.name);
    glTexImage2D(GL_TEXTURE_2D, 0, format, width, height, 0, GL_RGBA,
                 wide            ? GL_HALF_FLOAT
                 : options.light ? GL_UNSIGNED_INT_2_10_10_10_REV
                                 : GL_UNSIGNED_BYTE,
                 nullptr);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER,
                    options.mipmaps ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
    if (options.mipmaps) glGenerateMipmap(GL_TEXTURE_2D);

    glGenFramebuffers(1, &frame);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture.name, 0);
    if (options.samples) {
        glGenFramebuffers(1, &sampled);
        glBindFramebuffer(GL_FRAMEBUFFER, sampled);
        buffers[0] = NewBuffer(format, GL_COLOR_ATTACHMENT0, width, height, options.samples);
    }
    if (options.depth)
        buffers[1] =
            NewBuffer(GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL_ATTACHMENT, width, height, options.samples);
    const std::int64_t pixels = std::int64_t(width) * height, colorBytes = wide ? 8 : 4;
    const int samples = std::max(options.samples, 1);
    cardBytes = pixels * colorBytes;
    if (options.mipmaps) cardBytes += cardBytes / 3;
    if (options.samples) cardBytes += pixels * colorBytes * samples;
    if (options.depth) cardBytes += pixels * 4 * samples;
    renderCost.targetBytes += cardBytes;
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
        throw Fault("the graphics refused a render target");
}

RenderTarget::~RenderTarget() {
    renderCost.targetBytes -= cardBytes;
    if (!HasGraphics()) return;
    glDeleteFramebuffers(1, &frame);
    glDeleteFramebuffers(1, &sampled);
    glDeleteRenderbuffers(2, buffers);
}

void RenderTarget::Begin() {
    glBindFramebuffer(GL_FRAMEBUFFER, sampled ? sampled : frame);
    glViewport(0, 0, Width(), Height());
}

void RenderTarget::Clear(const Color& c) {
    Begin();
    glClearColor(c.r * c.a, c.g * c.a, c.b * c.a, c.a);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

void RenderTarget::ClearDepth() {
    Begin();
    glClear(GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

void RenderTarget::Finish() {
    if (sampled) {
        glBindFramebuffer(GL_READ_FRAMEBUFFER, sampled);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, frame);
        glBlitFramebuffer(0, 0, Width(), Height(), 0, 0, Width(), Height(), GL_COLOR_BUFFER_BIT, GL_NEAREST);
    }
    if (options.mipmaps) {
        glBindTexture(GL_TEXTURE_2D, texture.name);
        glGenerateMipmap(GL_TEXTURE_2D);
    }
}

void RenderTarget::BindForReading() {
    Finish();
    glBindFramebuffer(GL_READ_FRAMEBUFFER, frame);
}

ImageData RenderTarget::Read() {
    if (options.light) throw Fault("only ordinary pictures can be read back");
    BindForReading();
    ImageData image{Width(), Height(), std::vector<std::uint8_t>(std::size_t(Width()) * Height() * 4)};
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, Width(), Height(), GL_RGBA, GL_UNSIGNED_BYTE, image.pixels.data());
    return image;
}

}
