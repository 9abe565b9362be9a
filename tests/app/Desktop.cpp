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

// As the system's functions take lists of texts, which have to live as long.
std::vector<char*> PointersTo(const std::vector<std::string>& texts) {
    std::vector<char*> pointers;
    for (const std::string& text : texts) pointers.push_back(const_cast<char*>(text.c_str()));
    pointers.push_back(nullptr);
    return pointers;
}

// Starts a program with these arguments, its own name first. `prepare` runs in its process before that.
pid_t Spawn(const std::vector<std::string>& words, const std::vector<std::string>& environment,
            const std::function<void()>& prepare) {
    const std::vector<char*> arguments = PointersTo(words), variables = PointersTo(environment);
    const pid_t child = fork();
    if (child != 0) return child;
    prctl(PR_SET_PDEATHSIG, SIGKILL); // nobody else would end it
    prepare();
    execvpe(arguments[0], arguments.data(), variables.data());
    _exit(127);
}

void End(pid_t child, int signal) {
    if (child <= 0) return;
    kill(child, signal);
    waitpid(child, nullptr, 0);
}

// What a process says goes there.
void SayInto(const char* path) {
    const int file = open(path, O_WRONLY | O_CREAT | O_TRUNC, 0600);
    dup2(file, STDOUT_FILENO);
    dup2(file, STDERR_FILENO);
}

std::string PathVariable() {
    const char* path = std::getenv("PATH");
    return std::string("PATH=") + (path ? path : "");
}

}

struct Desktop::Screen {
    pid_t server = 0, program = 0; // 0: none runs
    std::string name;              // ":1"
    Display* display = nullptr;
    std::function<pid_t(const std::vector<std::string>& variables)> start; // the program, with these besides

    ~Screen() {
        End(program, SIGKILL);
        if (display) XCloseDisplay(display);
        End(server, SIGTERM); // it removes its files
    }

    void StartServer(int width, int height) {
        int ends[2]; // of a pipe by which it tells its number
        if (pipe(ends) != 0) throw std::runtime_error("no pipe");
        const std::string size = std::to_string(width) + "x" + std::to_string(height) + "x24";
        server = Spawn({"Xvfb", "-displayfd", std::to_string(ends[1]), "-screen", "0", size, "-nolisten",
                        "tcp", "-noreset"},
                       {PathVariable()}, [&] {
                           close(ends[0]);
                           SayInto("/dev/null");
                       });
        close(ends[1]);
        name = ":";
        for (char digit; read(ends[0], &digit, 1) == 1 && digit != '\n';) name += digit;
        close(ends[0]);
    }

    // The one on top that can be seen; 0 when there is none.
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
    screen->StartServer(width, height);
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
                                 PathVariable()};
    all.insert(all.end(), environment.begin(), environment.end());
    screen->start = [=](const std::vector<std::string>& more) {
        std::vector<std::string> variables = all;
        variables.insert(variables.end(), more.begin(), more.end());
        return Spawn({program.string()}, variables, [&] { SayInto(output.c_str()); });
    };
    screen->program = screen->start({});
}

std::optional<int> Desktop::StartAgain(double seconds, const std::vector<std::string>& environment) {
    const pid_t first = screen->program;
    screen->program = screen->start(environment);
    const std::optional<int> code = WaitForEnd(seconds);
    End(screen->program, SIGKILL);
    screen->program = first;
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
            for (const int shift : {16, 8, 0}) picture.pixels.push_back(std::uint8_t(colour >> shift));
            picture.pixels.push_back(255);
        }
    XDestroyImage(image);
    return picture;
}

void Desktop::Click(engine::Vec2 pixels) {
    constexpr double kTouch = 0.15; // seconds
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
    constexpr double kToTakeNote = 1.5; // that the time is over
    Display* display = screen->display;
    XSetScreenSaver(display, int(seconds), 0, DontPreferBlanking, DontAllowExposures);
    XResetScreenSaver(display);
    XFlush(display);
    Wait(seconds + kToTakeNote);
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
    constexpr double kBetweenLooks = 0.05;
    while (true) {
        int status = 0;
        if (screen->program > 0 && waitpid(screen->program, &status, WNOHANG) == screen->program) {
            screen->program = 0;
            return WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
        }
        if (seconds <= 0) return std::nullopt;
        Wait(kBetweenLooks);
        seconds -= kBetweenLooks;
    }
}
