#include "engine/platform/Program.h"

#include "engine/assets/Assets.h"
#include "engine/base/Clock.h"
#include "engine/base/Guard.h"
#include "engine/base/Signals.h"
#include "engine/base/Worker.h"
#include "engine/platform/Desktop.h"
#include "engine/platform/EventTimes.h"
#include "engine/platform/Input.h"
#include "engine/platform/OtherProgram.h"
#include "engine/platform/Screen.h"
#include "engine/platform/WindowInput.h"
#include "engine/platform/WindowPlaces.h"
#include "engine/render/Library.h"
#include "engine/render/RenderTarget.h"
#include "engine/render/Window.h"
#include "engine/scene/World.h"

#include <SDL.h>
#include <limits>

namespace engine {

namespace {

constexpr double kFrameSeconds = 1 / 60., kSecondsWithoutPicture = 0.1;
constexpr double kSecondsBetweenLooks = 0.5; // at the screens that there are
constexpr double kSecondsToEnd = 3;          // for what has to be sent, when the desktop's session ends
constexpr double kSecondsOfPlay = 180;       // after the last touch; a throw or an opponent's turn takes less

struct {
    std::string title;
    SDL_Window* window = nullptr; // while it runs
    bool isQuitting = false, hasFailed = false;
} program;
volatile std::sig_atomic_t isCloseAsked = 0; // by a signal or the window, until the main loop has seen it

bool HasFocus() { return SDL_GetWindowFlags(program.window) & SDL_WINDOW_INPUT_FOCUS; }

bool IsOffscreen() {
    const char* driver = SDL_GetCurrentVideoDriver();
    return driver && std::string_view(driver) == "offscreen";
}

// On the terminal, and where there is a display in a box of its own, which needs no graphics.
void ShowMessage(const std::string& title, const std::string& text) {
    std::fprintf(stderr, "%s: %s\n", title.c_str(), text.c_str());
    if (!IsOffscreen()) SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, title.c_str(), text.c_str(), nullptr);
}

class MainLoop {
public:
    MainLoop(const ProgramOptions& options, Window& window, WindowPlaces& places)
        : options(options), window(window), places(places) {}

    void Run() {
        lastFrame = Clock::RealTime();
        lastLook = lastFrame;
        lastTouch = lastFrame;
        while (!program.isQuitting && lastFrame < latestEnd) {
            TakeEvents();
            TakeSignals();
            const double now = Clock::RealTime();
            const bool isInUse = isVisible && HasFocus() && now <= lastTouch + kSecondsOfPlay;
            AllowScreenSaver(program.window, !isInUse);
            FollowWindow(now);
            RunFrame(now);
            RenderTarget* picture = isVisible ? Screen::Picture() : nullptr;
            if (picture) window.Present(*picture);
            Rest(now);
        }
    }

private:
    void TakeEvents() {
        for (const auto& [event, at] : times.Poll()) {
            TellInput(event, at, window);
            switch (event.type) {
            case SDL_MOUSEBUTTONDOWN:
            case SDL_FINGERDOWN:
                lastTouch = at;
                break;
            case SDL_KEYDOWN:
                lastTouch = at;
                if (IsForFullScreen(event.key.keysym) && !event.key.repeat) SwitchFullScreen(window);
                break;
            case SDL_WINDOWEVENT:
                TakeWindowEvent(event.window);
                break;
            case SDL_QUIT: // whoever ends the desktop's session waits for it
                latestEnd = std::min(latestEnd, lastFrame + kSecondsToEnd);
                Close(false);
                break;
            }
        }
    }

    void TakeWindowEvent(const SDL_WindowEvent& event) {
        switch (event.event) {
        case SDL_WINDOWEVENT_MINIMIZED:
        case SDL_WINDOWEVENT_HIDDEN:
            isVisible = false;
            break;
        case SDL_WINDOWEVENT_RESTORED:
        case SDL_WINDOWEVENT_SHOWN:
            isVisible = true;
            break;
        case SDL_WINDOWEVENT_FOCUS_LOST:
            Input::CancelAll();
            World::Focus(false);
            break;
        case SDL_WINDOWEVENT_FOCUS_GAINED:
            World::Focus(true);
            break;
        case SDL_WINDOWEVENT_CLOSE:
            isCloseAsked = 1;
            break;
        }
    }

    void TakeSignals() {
        if (isCloseAsked) {
            isCloseAsked = 0;
            Close(true);
        }
        if (!program.isQuitting) AnswerOtherProgram([] { BringToFront(program.window); });
    }

    void Close(bool byPlayer) {
        bool mayClose = true; // also when it can't be asked
        RunGuarded("close", [&] { mayClose = options.mayClose(byPlayer); });
        if (mayClose)
            QuitProgram();
        else if (byPlayer)
            BringToFront(program.window); // there is a question now
    }

    void FollowWindow(double now) {
        Screen::SetSize(window.Width(), window.Height());
        if (now <= lastLook + kSecondsBetweenLooks) return;
        lastLook = now;
        places.Follow(window);
    }

    void RunFrame(double now) {
        const bool wasRunning = isRunning;
        isRunning = isVisible || options.goesOnUnseen();
        if (isRunning != wasRunning) World::Pause(!isRunning);
        if (isRunning)
            RunFrames(float(now - lastFrame), isVisible);
        else
            Input::NextFrame();
        lastFrame = now;
    }

    // Where the screen doesn't set the pace.
    void Rest(double now) {
        const double rest = kFrameSeconds - (Clock::RealTime() - now);
        if (rest > 0.001) SDL_Delay(Uint32((isVisible ? rest : kSecondsWithoutPicture) * 1000));
    }

    const ProgramOptions& options;
    Window& window;
    WindowPlaces& places;
    EventTimes times;
    bool isVisible = true, isRunning = true;
    double lastFrame = 0, lastLook = 0, lastTouch = 0;          // Clock::RealTime
    double latestEnd = std::numeric_limits<double>::infinity(); // the game can't put it off for longer
};

std::unique_ptr<Window> OpenWindow(const ProgramOptions& options, WindowPlaces& places, std::string& error) {
    SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0"); // it may ask first
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");  // else the pull that fetches the window is lost
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1"); // else long ones come in pieces
    if (EndsProgram(SIGINT)) std::signal(SIGINT, [](int) { isCloseAsked = 1; }); // before SDL takes it
    return Window::Open({.title = options.title,
                         .leastWidth = 400, // smaller ones can't be read
                         .leastHeight = 600,
                         .findPlace = [&] { return places.Begin(); },
                         .icon = Assets::LoadImage("pictures/icon")},
                        error);
}

}

void RunFrames(float realSeconds, bool draw) {
    constexpr float kShortest = 0.001f; // seconds, also of steps whose hands moved at the same time
    double reached = Clock::RealTime() - double(realSeconds);
    float left = realSeconds;
    Input::NextFrame();
    while (Input::IsBehind()) {
        const float step =
            std::clamp(float(Input::Reached() - reached), kShortest, std::max(left, kShortest));
        World::RunFrame(step, false);
        reached += double(step);
        left -= step;
        Input::NextFrame();
    }
    World::RunFrame(std::max(left, kShortest), draw);
}

int RunProgram(const ProgramOptions& options, const std::function<void()>& start) {
    std::string error;
    WindowPlaces places(options.placeFile);
    const auto window = OpenWindow(options, places, error);
    if (!window) {
        ShowMessage(options.title, "The game can't start. " + error);
        return 1;
    }
    // SDL tells of SIGTERM. The same follows when the terminal was closed.
    if (EndsProgram(SIGHUP)) std::signal(SIGHUP, [](int) { std::raise(SIGTERM); });
    ListenToOtherPrograms();
    program = {.title = options.title, .window = window->Native()};
    Input::PrepareTyping();
    MainLoop loop(options, *window, places); // notes the times of events from here on
    Screen::SetSize(window->Width(), window->Height());
    RunGuarded("start", start);
    LoadInBackground({"sprites/ui", "sprites/glyph"}); // which all dialogs show
    loop.Run();
    places.End(*window);
    World::Quit();
    Worker::Finish(); // nothing starts jobs any more
    Screen::Close();
    program.window = nullptr;
    return program.hasFailed ? 1 : 0;
}

void CallPlayer() {
    if (program.window && !HasFocus()) SDL_FlashWindow(program.window, SDL_FLASH_UNTIL_FOCUSED);
}

bool OpenInBrowser(const std::string& url) {
    const bool isWeb = url.starts_with("https://") || url.starts_with("http://");
    return isWeb && !IsOffscreen() && SDL_OpenURL(url.c_str()) == 0;
}

void EndWhateverHangs(int exitCode) {
    std::thread([exitCode] {
        std::this_thread::sleep_for(std::chrono::seconds(5));
        std::_Exit(exitCode);
    }).detach();
}

void QuitProgram(bool quit) { program.isQuitting = quit; }
bool IsProgramQuitting() { return program.isQuitting; }

void FailProgram(const std::string& why) {
    const bool isFirst = !program.hasFailed;
    program.hasFailed = true;
    if (isFirst) ShowMessage(program.title, why);
    program.isQuitting = true;
}

}
