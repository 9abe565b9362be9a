#include "engine/render/RenderTarget.h"
#include "engine/base/Guard.h"
#include "engine/render/Cost.h"
#include "engine/render/Gl.h"
#include "engine/render/Window.h"

namespace engine {

namespace {

struct PixelFormat {
    GLenum format; // on the card
    GLenum type;   // of a colour's parts
    int bytes;
};
constexpr PixelFormat kOrdinary{GL_RGBA8, GL_UNSIGNED_BYTE, 4};
constexpr PixelFormat kLight{GL_RGBA16F, GL_HALF_FLOAT, 8};
constexpr PixelFormat kOpaqueLight{GL_RGB10_A2, GL_UNSIGNED_INT_2_10_10_10_REV, 4};

const PixelFormat& FormatFor(const RenderTarget::Options& options) {
    if (!options.light) return kOrdinary;
    return options.opaque ? kOpaqueLight : kLight;
}

int SamplesFor(int wanted) {
    GLint most = 0;
    glGetIntegerv(GL_MAX_SAMPLES, &most);
    return wanted > 1 ? std::min<int>(wanted, most) : 0;
}

void FillTexture(GLuint texture, const PixelFormat& pixel, int width, int height, bool hasMipmaps) {
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexImage2D(GL_TEXTURE_2D, 0, pixel.format, width, height, 0, GL_RGBA, pixel.type, nullptr);
    gl::SetSampling(GL_CLAMP_TO_EDGE, GL_LINEAR, hasMipmaps ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
    if (hasMipmaps) glGenerateMipmap(GL_TEXTURE_2D);
}

// Attached to the bound framebuffer.
GLuint NewBuffer(GLenum format, GLenum attachment, int width, int height, int samples) {
    GLuint buffer;
    glGenRenderbuffers(1, &buffer);
    glBindRenderbuffer(GL_RENDERBUFFER, buffer);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, buffer);
    return buffer;
}

std::int64_t BytesOnCard(const RenderTarget::Options& options, int pixelBytes, int width, int height) {
    constexpr int kDepthBytes = 4;
    const std::int64_t pixels = std::int64_t(width) * height;
    const std::int64_t picture = pixels * pixelBytes;
    const int samples = std::max(options.samples, 1);
    std::int64_t bytes = picture;
    if (options.mipmaps) bytes += picture / 3;
    if (options.samples) bytes += picture * samples;
    if (options.depth) bytes += pixels * kDepthBytes * samples;
    return bytes;
}

}

RenderTarget::RenderTarget(int width, int height, Options wanted)
    : options(wanted), texture(std::uint32_t(0), std::max(width, 1), std::max(height, 1)) {
    if (!HasGraphics()) throw Fault("a render target needs graphics");
    width = Width();
    height = Height();
    options.light = options.light && gl::CanDrawLight();
    options.samples = SamplesFor(options.samples);
    const PixelFormat& pixel = FormatFor(options);

    glGenTextures(1, &texture.name);
    FillTexture(texture.name, pixel, width, height, options.mipmaps);
    glGenFramebuffers(1, &frame);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture.name, 0);
    if (options.samples) {
        glGenFramebuffers(1, &sampledFrame);
        glBindFramebuffer(GL_FRAMEBUFFER, sampledFrame);
        sampledColors = NewBuffer(pixel.format, GL_COLOR_ATTACHMENT0, width, height, options.samples);
    }
    if (options.depth)
        depth = NewBuffer(GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL_ATTACHMENT, width, height, options.samples);

    // Of the frame to draw into: with samples, `frame` only gets a copy.
    const bool isComplete = glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
    if (!isComplete) {
        DeleteFrames();
        throw Fault("the graphics refused a render target");
    }
    cardBytes = BytesOnCard(options, pixel.bytes, width, height);
    renderCost.targetBytes += cardBytes;
}

RenderTarget::~RenderTarget() {
    renderCost.targetBytes -= cardBytes;
    if (HasGraphics()) DeleteFrames();
}

void RenderTarget::DeleteFrames() {
    glDeleteFramebuffers(1, &frame);
    glDeleteFramebuffers(1, &sampledFrame);
    glDeleteRenderbuffers(1, &sampledColors);
    glDeleteRenderbuffers(1, &depth);
}

void RenderTarget::Begin() {
    glBindFramebuffer(GL_FRAMEBUFFER, sampledFrame ? sampledFrame : frame);
    glViewport(0, 0, Width(), Height());
}

void RenderTarget::Clear(const Color& color) {
    Begin();
    glClearColor(color.r * color.a, color.g * color.a, color.b * color.a, color.a);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

void RenderTarget::ClearDepth() {
    Begin();
    glClear(GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

void RenderTarget::Finish() {
    if (sampledFrame) {
        glBindFramebuffer(GL_READ_FRAMEBUFFER, sampledFrame);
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
