#include "tests/app/Desktop.h"

#include <X11/Xatom.h>
#include <X11/Xlib.h>
#include <X11/Xutil.h>
#include <X11/extensions/XTest.h>
#include <X11/extensions/scrnsaver.h>
#include <chrono>
#include <csignal>
#include <fcntl.h>
#include <functional>
#include <stdexcept>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace {

void Wait(double seconds) { std::this_thread::sleep_for(std::chrono::duration<double>(seconds)); }

pid_t Spawn(std::vector<std::string> words, const std::vector<std::string>& environment,
            const std::function<void()>& prepare) {
    std::vector<char*> arguments, variables;
    for (const std::string& word : words) arguments.push_back(const_cast<char*>(word.c_str()));
    for (const std::string& variable : environment) variables.push_back(const_cast<char*>(variable.c_str()));
    arguments.push_back(nullptr);
    variables.push_back(nullptr);
    const pid_t child = fork();
    if (child != 0) return child;
    prctl(PR_SET_PDEATHSIG, SIGKILL); // nobody else would end it
    prepare();
    execvpe(arguments[0], arguments.data(), variables.data());
    _exit(127);
}

void End(pid_t child) {
    if (child <= 0) return;
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
}

}

struct Desktop::Screen {
    pid_t server = 0, program = 0;
    std::string name;
    std::function<pid_t(const std::vector<std::string>&)> start; // with more variables
    Display* display = nullptr;

    ~Screen() {
        End(program);
        if (display) XCloseDisplay(display);
        if (server > 0) kill(server, SIGTERM); // it removes its files
        if (server > 0) waitpid(server, nullptr, 0);
    }

    Window FindWindow() const {
        Window root = 0, parent = 0, found = 0, *children = nullptr;
        unsigned count = 0;
        XQueryTree(display, DefaultRootWindow(display), &root, &parent, &children, &count);
        for (unsigned i = 0; i < count; i++) {
            XWindowAttributes about;
            XGetWindowAttributes(display, children[i], &about);
            if (about.map_state == IsViewable && about.c_class == InputOutput) found = children[i];
        }
        if (children) XFree(children);
        return found;
    }
};

Desktop::Desktop(int width, int height) : screen(std::make_unique<Screen>()) {
    XSetErrorHandler([](Display*, XErrorEvent*) { return 0; }); // windows may close while they are looked at
    int numbers[2];
    if (pipe(numbers) != 0) throw std::runtime_error("no pipe");
    const std::string size = std::to_string(width) + "x" + std::to_string(height) + "x24";
    screen->server = Spawn({"Xvfb", "-displayfd", std::to_string(numbers[1]), "-screen", "0", size,
                            "-nolisten", "tcp", "-noreset"},
                           {"PATH=" + std::string(std::getenv("PATH"))}, [&] {
                               close(numbers[0]);
                               const int nowhere = open("/dev/null", O_WRONLY);
                               dup2(nowhere, 1);
                               dup2(nowhere, 2);
                           });
    close(numbers[1]);
    screen->name = ":";
    for (char digit; read(numbers[0], &digit, 1) == 1 && digit != '\n';) screen->name += digit;
    close(numbers[0]);
    screen->display = XOpenDisplay(screen->name.c_str());
    if (!screen->display) throw std::runtime_error("Xvfb doesn't start");
}

Desktop::~Desktop() = default;

void Desktop::Start(const std::filesystem::path& program, const std::filesystem::path& home,
                    const std::filesystem::path& output, const std::vector<std::string>& environment) {
    std::vector<std::string> all{"DISPLAY=" + screen->name,
                                 "HOME=" + home.string(),
                                 "XDG_RUNTIME_DIR=" + home.string(),
                                 "LANG=en_US.UTF-8",
                                 "SDL_AUDIODRIVER=dummy", // it has no loudspeakers
                                 "PATH=" + std::string(std::getenv("PATH"))};
    all.insert(all.end(), environment.begin(), environment.end());
    screen->start = [=](const std::vector<std::string>& more) {
        std::vector<std::string> variables = all;
        variables.insert(variables.end(), more.begin(), more.end());
        return Spawn({program.string()}, variables, [&] {
            const int file = open(output.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0600);
            dup2(file, 1);
            dup2(file, 2);
        });
    };
    screen->program = screen->start({});
}

std::optional<int> Desktop::StartAgain(double seconds, const std::vector<std::string>& environment) {
    const pid_t first = std::exchange(screen->program, screen->start(environment));
    const std::optional<int> code = WaitForEnd(seconds);
    End(std::exchange(screen->program, first));
    return code;
}

engine::ImageData Desktop::Picture() {
    const Window window = screen->FindWindow();
    XWindowAttributes about;
    if (!window || !XGetWindowAttributes(screen->display, window, &about)) return {};
    XImage* image = XGetImage(screen->display, window, 0, 0, unsigned(about.width), unsigned(about.height),
                              AllPlanes, ZPixmap);
    if (!image) return {};
    engine::ImageData picture{about.width, about.height, {}};
    for (int y = 0; y < about.height; y++)
        for (int x = 0; x < about.width; x++) {
            const unsigned long colour = XGetPixel(image, x, y);
            for (int shift : {16, 8, 0}) picture.pixels.push_back(std::uint8_t(colour >> shift));
            picture.pixels.push_back(255);
        }
    XDestroyImage(image);
    return picture;
}

void Desktop::Click(engine::Vec2 pixels) {
    constexpr double kTouch = 0.15;
    Display* display = screen->display;
    const Window window = screen->FindWindow();
    XWindowAttributes about;
    if (!window || !XGetWindowAttributes(display, window, &about)) return;
    XTestFakeMotionEvent(display, -1, about.x + int(pixels.x), about.y + about.height - int(pixels.y),
                         CurrentTime);
    XSetInputFocus(display, window, RevertToParent, CurrentTime);
    for (const bool isDown : {true, false}) {
        XTestFakeButtonEvent(display, Button1, isDown, CurrentTime);
        XFlush(display);
        Wait(kTouch);
    }
}

void Desktop::LookAway() {
    XSetInputFocus(screen->display, None, RevertToNone, CurrentTime);
    XFlush(screen->display);
}

void Desktop::PressKey(unsigned long key) {
    Display* display = screen->display;
    XSetInputFocus(display, screen->FindWindow(), RevertToParent, CurrentTime);
    for (const bool isDown : {true, false})
        XTestFakeKeyEvent(display, XKeysymToKeycode(display, key), isDown, CurrentTime);
    XFlush(display);
}

void Desktop::MoveWindow(const engine::Window::Area& place) {
    XMoveResizeWindow(screen->display, screen->FindWindow(), place.x, place.y, unsigned(place.width),
                      unsigned(place.height));
    XFlush(screen->display);
}

engine::Window::Area Desktop::WindowPlace() const {
    XWindowAttributes about{};
    if (const Window window = screen->FindWindow()) XGetWindowAttributes(screen->display, window, &about);
    return {about.x, about.y, about.width, about.height};
}

bool Desktop::HasWindow() const { return screen->FindWindow() != 0; }

void Desktop::Minimise() {
    XUnmapWindow(screen->display, screen->FindWindow());
    XFlush(screen->display);
}

void Desktop::SetPanel(int height) {
    Display* display = screen->display;
    const long free[] = {0, height, DisplayWidth(display, 0), DisplayHeight(display, 0) - height};
    XChangeProperty(display, DefaultRootWindow(display), XInternAtom(display, "_NET_WORKAREA", False),
                    XA_CARDINAL, 32, PropModeReplace, reinterpret_cast<const unsigned char*>(free), 4);
    XFlush(display);
}

bool Desktop::IsLocked(double seconds) {
    Display* display = screen->display;
    XSetScreenSaver(display, int(seconds), 0, DontPreferBlanking, DontAllowExposures);
    XResetScreenSaver(display);
    XFlush(display);
    Wait(seconds + 1.5);
    XScreenSaverInfo about{};
    XScreenSaverQueryInfo(display, DefaultRootWindow(display), &about);
    return about.state == ScreenSaverOn;
}

void Desktop::CloseWindow() {
    Display* display = screen->display;
    XEvent event{};
    event.xclient.type = ClientMessage;
    event.xclient.window = screen->FindWindow();
    event.xclient.message_type = XInternAtom(display, "WM_PROTOCOLS", False);
    event.xclient.format = 32;
    event.xclient.data.l[0] = long(XInternAtom(display, "WM_DELETE_WINDOW", False));
    XSendEvent(display, event.xclient.window, False, NoEventMask, &event);
    XFlush(display);
}

void Desktop::CloseTerminal() { kill(screen->program, SIGHUP); }
void Desktop::StopInTerminal() { kill(screen->program, SIGSTOP); }

std::optional<int> Desktop::WaitForEnd(double seconds) {
    constexpr double kLook = 0.05;
    for (;; seconds -= kLook) {
        int status = 0;
        if (screen->program > 0 && waitpid(screen->program, &status, WNOHANG) == screen->program) {
            screen->program = 0;
            return WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
        }
        if (seconds <= 0) return std::nullopt;
        Wait(kLook);
    }
}
