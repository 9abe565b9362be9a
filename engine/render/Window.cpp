#include "engine/render/Window.h"
#include "engine/base/Log.h"
#include "engine/render/Gl.h"
#include "engine/render/RenderTarget.h"

#include <SDL.h>

namespace engine {

static bool open = false;

bool HasGraphics() { return open; }

bool HasFastGraphics() {
    if (!open) return false;
    std::string_view name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return name.find("llvmpipe") == name.npos && name.find("softpipe") == name.npos &&
           name.find("SwiftShader") == name.npos;
}

static bool StartVideo(bool hidden) {
    const bool isChosen = std::getenv("SDL_VIDEODRIVER");
    if (hidden && !isChosen) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return false;
    // Where no display answers, this one still would, and the player would see nothing.
    if (hidden || isChosen || std::string_view(SDL_GetCurrentVideoDriver()) != "offscreen") return true;
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    SDL_SetError("only an invisible one");
    return false;
}

// Less than 1 where the screen has no room for such a window and its frame.
static float FittingScale(int width, int height) {
    constexpr float kWithoutFrame = 0.92f;
    SDL_Rect room;
    if (SDL_GetDisplayUsableBounds(0, &room) != 0) return 1;
    return std::min({1.f, float(room.w) / float(width), float(room.h) * kWithoutFrame / float(height)});
}

std::unique_ptr<Window> Window::Open(const Options& options, std::string& error) {
    if (open) {
        error = "a window is open already";
        return nullptr;
    }
    SDL_SetMainReady();
    if (!StartVideo(options.hidden)) {
        error = Concat("No display was found (", SDL_GetError(), ").");
        return nullptr;
    }
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, options.embedded ? 0 : 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK,
                        options.embedded ? SDL_GL_CONTEXT_PROFILE_ES : SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    SDL_GL_SetAttribute(SDL_GL_DOUBLEBUFFER, 1);
    std::unique_ptr<Window> result(new Window);
    Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_ALLOW_HIGHDPI |
                   (options.hidden ? SDL_WINDOW_HIDDEN : SDL_WINDOW_RESIZABLE);
    const float scale = options.hidden ? 1 : FittingScale(options.width, options.height);
    result->window =
        SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                         int(float(options.width) * scale), int(float(options.height) * scale), flags);
    if (result->window) result->context = SDL_GL_CreateContext(result->window);
    if (!result->context) {
        error = Concat("This machine's graphics can't run the game: OpenGL 3.3 is needed (", SDL_GetError(),
                       ").");
        return nullptr;
    }
    SDL_GL_SetSwapInterval(options.hidden ? 0 : 1);
    open = true;
    LogInfo("graphics: ", reinterpret_cast<const char*>(glGetString(GL_RENDERER)), ", ",
            reinterpret_cast<const char*>(glGetString(GL_VERSION)));
    return result;
}

Window::~Window() {
    if (context) {
        gl::EndContext();
        SDL_GL_DeleteContext(context);
        open = false;
    }
    if (window) SDL_DestroyWindow(window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

int Window::Width() const {
    int width = 0;
    SDL_GL_GetDrawableSize(window, &width, nullptr);
    return width;
}

int Window::Height() const {
    int height = 0;
    SDL_GL_GetDrawableSize(window, nullptr, &height);
    return height;
}

void Window::Present(RenderTarget& picture) {
    picture.BindForReading();
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    // Pictures start with the top row, the window with the bottom one.
    glBlitFramebuffer(0, 0, picture.Width(), picture.Height(), 0, Height(), Width(), 0, GL_COLOR_BUFFER_BIT,
                      GL_LINEAR);
    SDL_GL_SwapWindow(window);
}

}
