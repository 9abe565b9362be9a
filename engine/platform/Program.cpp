#include "engine/platform/Program.h"

#include "engine/assets/Assets.h"
#include "engine/base/Clock.h"
#include "engine/base/Guard.h"
#include "engine/base/Signals.h"
#include "engine/base/Worker.h"
#include "engine/platform/EventTimes.h"
#include "engine/platform/Input.h"
#include "engine/platform/Screen.h"
#include "engine/platform/ScreenSaver.h"
#include "engine/platform/WindowFront.h"
#include "engine/platform/WindowPlaces.h"
#include "engine/render/Library.h"
#include "engine/render/RenderTarget.h"
#include "engine/render/Window.h"
#include "engine/scene/World.h"

#include <SDL.h>

namespace engine {

namespace {

constexpr double kFrameSeconds = 1 / 60., kLookForScreens = 0.5;
constexpr double kLastWords = 3, kForEver = 1e9; // seconds
constexpr double kPlays = 180; // seconds after the last touch; a throw or an opponent's turn takes less
constexpr int kShow = SIGURG;  // harmless to programs that don't know it
bool quitting = false, failed = false;
volatile std::sig_atomic_t showAskedBy = 0, isCloseAsked = 0;
SDL_Window* shown = nullptr;
std::string programTitle;

Vec2 FromWindow(Window& window, float x, float y) {
    int width = 1, height = 1;
    SDL_GetWindowSize(window.Native(), &width, &height);
    return {x / float(width) * float(window.Width()), (1 - y / float(height)) * float(window.Height())};
}

Key ToKey(SDL_Keycode code) {
    switch (code) {
    case SDLK_ESCAPE:
    case SDLK_AC_BACK:
        return Key::Back;
    case SDLK_RETURN:
    case SDLK_KP_ENTER:
        return Key::Enter;
    case SDLK_TAB:
        return Key::Tab;
    case SDLK_BACKSPACE:
        return Key::Backspace;
    case SDLK_DELETE:
        return Key::Delete;
    case SDLK_LEFT:
        return Key::Left;
    case SDLK_RIGHT:
        return Key::Right;
    case SDLK_UP:
        return Key::Up;
    case SDLK_DOWN:
        return Key::Down;
    case SDLK_HOME:
        return Key::Home;
    case SDLK_END:
        return Key::End;
    case SDLK_a:
        return Key::A;
    case SDLK_c:
        return Key::C;
    case SDLK_v:
        return Key::V;
    case SDLK_x:
        return Key::X;
    default:
        return Key::Other;
    }
}

// On keyboards of another script, the Latin letter in the same place: shortcuts are the same there.
SDL_Keycode ToLatin(const SDL_Keysym& key) {
    constexpr SDL_Keycode kOtherScripts = 0x370;
    const bool isLetter = key.scancode >= SDL_SCANCODE_A && key.scancode <= SDL_SCANCODE_Z;
    const bool isOther = key.sym >= kOtherScripts && !(key.sym & SDLK_SCANCODE_MASK);
    return isLetter && isOther ? SDLK_a + int(key.scancode - SDL_SCANCODE_A) : key.sym;
}

char ToLetter(SDL_Keycode code) { return code >= SDLK_a && code <= SDLK_z ? char(code) : char(0); }

// With Ctrl a key writes nothing, though some displays send its letter after it.
bool IsCommand(const SDL_Event& event) {
    const SDL_Keysym& key = event.key.keysym;
    return event.type == SDL_KEYDOWN && (key.mod & KMOD_CTRL) && !(key.mod & (KMOD_ALT | KMOD_MODE)) &&
           key.sym != SDLK_LCTRL && key.sym != SDLK_RCTRL;
}

void HandleWindow(const SDL_WindowEvent& event, bool& visible) {
    switch (event.event) {
    case SDL_WINDOWEVENT_MINIMIZED:
    case SDL_WINDOWEVENT_HIDDEN:
        visible = false;
        break;
    case SDL_WINDOWEVENT_RESTORED:
    case SDL_WINDOWEVENT_SHOWN:
        visible = true;
        break;
    case SDL_WINDOWEVENT_FOCUS_LOST:
        Input::CancelAll();
        World::Focus(false);
        break;
    case SDL_WINDOWEVENT_FOCUS_GAINED:
        World::Focus(true);
        break;
    }
}

bool HasFocus() { return SDL_GetWindowFlags(shown) & SDL_WINDOW_INPUT_FOCUS; }

void Close(const ProgramOptions& options, bool byPlayer) {
    bool closes = true; // also when it can't be asked
    RunGuarded("close", [&] { closes = options.mayClose(byPlayer); });
    if (closes) return QuitProgram();
    if (byPlayer) BringToFront(shown);
}

bool IsTouch(const SDL_Event& event) {
    return event.type == SDL_MOUSEBUTTONDOWN || event.type == SDL_FINGERDOWN || event.type == SDL_KEYDOWN;
}

bool SwitchesFullScreen(const SDL_Keysym& key) {
    const bool isAlt = key.mod & KMOD_ALT;
    return isAlt ? key.sym == SDLK_RETURN : key.sym == SDLK_F11;
}

// SDL leaves it to the window manager, and believes that it's done.
void SwitchFullScreenAlone(Window& window) {
    static std::optional<Window::Place> before;
    SDL_Rect screen{};
    if (const auto place = window.Where();
        place && SDL_GetDisplayBounds(SDL_GetWindowDisplayIndex(window.Native()), &screen) == 0) {
        before = place;
        window.Put({screen.x, screen.y, screen.w, screen.h});
    } else if (before) {
        window.Put(*std::exchange(before, {}));
    }
}

void SwitchFullScreen(Window& window) {
    static bool wasMaximized = false; // which SDL forgets
    SDL_Window* const native = window.Native();
    if (!HasWindowManager(native)) return SwitchFullScreenAlone(window);
    const Uint32 flags = SDL_GetWindowFlags(native);
    if (!(flags & SDL_WINDOW_FULLSCREEN)) {
        wasMaximized = flags & SDL_WINDOW_MAXIMIZED;
        SDL_SetWindowFullscreen(native, SDL_WINDOW_FULLSCREEN_DESKTOP);
        return;
    }
    SDL_SetWindowFullscreen(native, 0);
    if (wasMaximized) SDL_MaximizeWindow(native);
}

void HandleEvent(const SDL_Event& event, double at, Window& window, bool& visible) {
    static bool isCommand = false;
    const bool followsCommand = std::exchange(isCommand, IsCommand(event));
    // Mouse events that stand for touches would come twice.
    auto isMouse = [](Uint32 which) { return which != SDL_TOUCH_MOUSEID; };
    auto finger = [&](const SDL_TouchFingerEvent& touch) {
        return Vec2{touch.x * float(window.Width()), (1 - touch.y) * float(window.Height())};
    };
    switch (event.type) {
    case SDL_WINDOWEVENT:
        HandleWindow(event.window, visible);
        break;
    case SDL_MOUSEBUTTONDOWN:
        if (event.button.button == SDL_BUTTON_LEFT && isMouse(event.button.which))
            Input::Press(0, FromWindow(window, float(event.button.x), float(event.button.y)), at);
        break;
    case SDL_MOUSEBUTTONUP:
        if (event.button.button == SDL_BUTTON_LEFT && isMouse(event.button.which))
            Input::Release(0, FromWindow(window, float(event.button.x), float(event.button.y)), at);
        break;
    case SDL_MOUSEMOTION: {
        if (!isMouse(event.motion.which)) break;
        const Vec2 place = FromWindow(window, float(event.motion.x), float(event.motion.y));
        Input::Hover(place, at);
        if (event.motion.state & SDL_BUTTON_LMASK) Input::Move(0, place, at);
        break;
    }
    case SDL_MOUSEWHEEL:
        Input::Scroll(event.wheel.preciseY, at);
        break;
    case SDL_FINGERDOWN:
        Input::Press(int(event.tfinger.fingerId), finger(event.tfinger), at);
        break;
    case SDL_FINGERMOTION:
        Input::Move(int(event.tfinger.fingerId), finger(event.tfinger), at);
        break;
    case SDL_FINGERUP:
        Input::Release(int(event.tfinger.fingerId), finger(event.tfinger), at);
        break;
    case SDL_KEYDOWN:
        if (SwitchesFullScreen(event.key.keysym)) {
            if (!event.key.repeat) SwitchFullScreen(window);
            break;
        }
        if (event.key.keysym.mod & (KMOD_ALT | KMOD_GUI)) break; // the desktop's own
        Input::PressKey({ToKey(ToLatin(event.key.keysym)), (event.key.keysym.mod & KMOD_SHIFT) != 0,
                         (event.key.keysym.mod & KMOD_CTRL) != 0, event.key.repeat != 0,
                         ToLetter(ToLatin(event.key.keysym))},
                        at);
        break;
    case SDL_TEXTINPUT:
        if (followsCommand) break;
        Input::Compose({}, at);
        Input::Type(event.text.text, at);
        break;
    case SDL_TEXTEDITING:
        Input::Compose(event.edit.text, at);
        break;
    case SDL_TEXTEDITING_EXT: // a long one
        Input::Compose(event.editExt.text, at);
        SDL_free(event.editExt.text);
        break;
    }
}

bool IsOffscreen() {
    const char* driver = SDL_GetCurrentVideoDriver();
    return driver && std::string_view(driver) == "offscreen";
}

// On the terminal, and where there is a display in a box of its own, which needs no graphics.
void Tell(const std::string& title, const std::string& text) {
    std::fprintf(stderr, "%s: %s\n", title.c_str(), text.c_str());
    if (!IsOffscreen()) SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, title.c_str(), text.c_str(), nullptr);
}

}

void RunFrames(float realSeconds, bool draw) {
    constexpr float kShortest = 0.001f;
    double from = Clock::RealTime() - double(realSeconds);
    for (Input::NextFrame(); Input::IsBehind(); Input::NextFrame()) {
        const float step =
            std::clamp(float(Input::Reached() - from), kShortest, std::max(realSeconds, kShortest));
        World::RunFrame(step, false);
        from += double(step);
        realSeconds -= step;
    }
    World::RunFrame(std::max(realSeconds, kShortest), draw);
}

int RunProgram(const ProgramOptions& options, const std::function<void()>& start) {
    SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0"); // it may ask first
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");  // else the pull that fetches the window is lost
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1"); // else long ones come in pieces
    if (EndsProgram(SIGINT)) std::signal(SIGINT, [](int) { isCloseAsked = 1; }); // before SDL takes it
    std::string error;
    WindowPlaces places(options.placeFile);
    std::unique_ptr<Window> window = Window::Open({.title = options.title,
                                                   .leastWidth = 400, // smaller ones can't be read
                                                   .leastHeight = 600,
                                                   .findPlace = [&] { return places.Begin(); },
                                                   .icon = Assets::LoadImage("pictures/icon")},
                                                  error);
    if (!window) {
        Tell(options.title, "The game can't start. " + error);
        return 1;
    }
    // SDL tells of SIGTERM. The same follows when the terminal was closed.
    if (EndsProgram(SIGHUP)) std::signal(SIGHUP, [](int) { std::raise(SIGTERM); });
    struct sigaction show{};
    show.sa_flags = SA_SIGINFO | SA_RESTART;
    show.sa_sigaction = [](int, siginfo_t* about, void*) { showAskedBy = about->si_pid; };
    sigaction(kShow, &show, nullptr);
    shown = window->Native();
    Input::StopTyping();
    EventTimes times;
    quitting = failed = false;
    programTitle = options.title;
    bool visible = true, isRunning = true;
    Screen::SetSize(window->Width(), window->Height());
    RunGuarded("start", start);
    LoadInBackground({"sprites/ui", "sprites/glyph"}); // in every window
    double last = Clock::RealTime(), looked = last, touched = last, end = last + kForEver;
    while (!quitting && last < end) {
        for (const auto& [event, at] : times.Poll()) {
            HandleEvent(event, at, *window, visible);
            if (IsTouch(event)) touched = at;
            if (event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_CLOSE)
                isCloseAsked = 1;
            if (event.type != SDL_QUIT) continue;
            end = std::min(end, last + kLastWords); // whoever ends the desktop's session waits for it
            Close(options, false);
        }
        if (std::exchange(isCloseAsked, 0)) Close(options, true);
        if (const int process = quitting ? 0 : std::exchange(showAskedBy, 0)) {
            BringToFront(shown);
            kill(process, kShow);
        }
        double now = Clock::RealTime();
        AllowScreenSaver(shown, !visible || !HasFocus() || now > touched + kPlays);
        Screen::SetSize(window->Width(), window->Height());
        if (now > looked + kLookForScreens) {
            looked = now;
            places.Follow(*window);
        }
        const bool runs = visible || options.goesOnUnseen();
        if (std::exchange(isRunning, runs) != runs) World::Pause(!runs);
        if (runs)
            RunFrames(float(now - last), visible);
        else
            Input::NextFrame();
        last = now;
        if (RenderTarget* picture = visible ? Screen::Picture() : nullptr) window->Present(*picture);
        // Where the screen doesn't set the pace.
        double rest = kFrameSeconds - (Clock::RealTime() - now);
        if (rest > 0.001) SDL_Delay(Uint32((visible ? rest : 0.1) * 1000));
    }
    places.End(*window);
    World::Quit();
    Worker::Finish();
    Screen::Close();
    shown = nullptr;
    return failed ? 1 : 0;
}

void CallPlayer() {
    if (shown && !HasFocus()) SDL_FlashWindow(shown, SDL_FLASH_UNTIL_FOCUSED);
}

bool ShowOtherProgram(const std::function<int()>& find) {
    constexpr int kTries = 100, kAsks = 10; // one of so many
    constexpr timespec kEach{0, 100'000'000};
    sigset_t answer;
    sigemptyset(&answer);
    sigaddset(&answer, kShow);
    pthread_sigmask(SIG_BLOCK, &answer, nullptr);
    bool hasCome = false;
    for (int i = 0; i < kTries && !hasCome; i++) {
        const int process = find();
        if (process <= 0) break;
        // Ctrl+Z in its terminal may have stopped it. On Wayland, a hidden one waits for its display, up to
        // ten of the screen's frames, and each signal lets it begin anew.
        if (i % kAsks == 0 && (kill(process, SIGCONT) != 0 || kill(process, kShow) != 0)) break;
        hasCome = sigtimedwait(&answer, nullptr, &kEach) == kShow;
    }
    pthread_sigmask(SIG_UNBLOCK, &answer, nullptr);
    return hasCome;
}

bool OpenInBrowser(const std::string& url) {
    bool isWeb = url.starts_with("https://") || url.starts_with("http://");
    return isWeb && !IsOffscreen() && SDL_OpenURL(url.c_str()) == 0;
}

void EndWhateverHangs(int exitCode) {
    constexpr std::chrono::seconds kPatience{5};
    std::thread([=] {
        std::this_thread::sleep_for(kPatience);
        std::_Exit(exitCode);
    }).detach();
}

void QuitProgram(bool quit) { quitting = quit; }
bool IsProgramQuitting() { return quitting; }

void FailProgram(const std::string& why) {
    if (!std::exchange(failed, true)) Tell(programTitle, why);
    quitting = true;
}

}
