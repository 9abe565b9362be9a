#include "engine/platform/Program.h"

#include "engine/canvas/InputField.h"
#include "engine/canvas/Text.h"
#include "tests/engine/canvas/CanvasTest.h"
#include "tests/engine/platform/OverSdl3.h"

#include <SDL.h>
#include <csignal>
#include <poll.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace engine;

namespace {

struct Letter {
    SDL_Scancode place;
    SDL_Keycode key;
    const char* text; // that X11 sends after it, also with Ctrl
};

void PressWithControl(const Letter& letter) {
    SDL_Event event{};
    event.type = SDL_KEYDOWN;
    event.key.keysym = {letter.place, letter.key, KMOD_LCTRL, 0};
    SDL_PushEvent(&event);
    if (!*letter.text || IsOverSdl3()) return; // which crashes when a program sends itself text
    event = {};
    event.type = SDL_TEXTINPUT;
    std::ranges::copy(std::string_view(letter.text), event.text.text);
    SDL_PushEvent(&event);
}

}

TEST_F(CanvasTest, ShortcutsWorkOnAnyKeyboard) {
    const struct {
        const char* name;
        Letter all, copy, paste;
    } keyboards[] = {
        {"French", {SDL_SCANCODE_Q, SDLK_a, ""}, {SDL_SCANCODE_C, SDLK_c, ""}, {SDL_SCANCODE_V, SDLK_v, ""}},
        {"Russian",
         {SDL_SCANCODE_A, 0x444, "\xD1\x84"},
         {SDL_SCANCODE_C, 0x441, "\xD1\x81"},
         {SDL_SCANCODE_V, 0x43c, "\xD0\xBC"}},
    };
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    for (const auto& keyboard : keyboards) {
        std::string written;
        const auto write = [&] {
            root = &Canvas::Main().Owner(); // the last program's has gone
            auto& field = Build("<input/>").Need<InputField>();
            field.Set("Ann");
            field.changed.Connect(&field, [&](const std::string& text) { written = text; });
            field.Focus();
            for (const Letter& letter : {keyboard.all, keyboard.copy, keyboard.paste, keyboard.paste})
                PressWithControl(letter);
            SDL_Event end{};
            end.type = SDL_QUIT;
            SDL_PushEvent(&end);
        };
        EXPECT_EQ(RunProgram({"test"}, write), 0);
        EXPECT_EQ(written, "AnnAnn") << keyboard.name;
    }
    unsetenv("SDL_VIDEODRIVER");
}

TEST_F(CanvasTest, LongWordsAreSeenWholeWhileTheyAreComposed) {
    if (IsOverSdl3()) GTEST_SKIP() << "It loses text that a program sends itself.";
    const std::string sentence = "我喜欢打保龄球和你一起玩的很开心";
    std::string seen;
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    const auto write = [&] {
        root = &Canvas::Main().Owner();
        Object& field = Build("<input/>");
        field.Need<InputField>().Focus();
        EXPECT_TRUE(SDL_GetHintBoolean(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, SDL_FALSE)) << "else SDL cuts it";
        SDL_Event event{};
        event.type = SDL_TEXTEDITING_EXT;
        event.editExt.text = SDL_strdup(sentence.c_str());
        SDL_PushEvent(&event);
        CallAfter(field, 0.1, [&] {
            seen = field.Find("window/label")->Need<Text>().Shown();
            QuitProgram();
        });
    };
    EXPECT_EQ(RunProgram({"test"}, write), 0);
    EXPECT_EQ(seen, sentence);
    unsetenv("SDL_VIDEODRIVER");
}

// As SDL does on Wayland: a signal lets its wait for the display begin anew.
TEST(ProgramTest, ShowsAnotherOneThatWaitsForItsDisplay) {
    constexpr int kTenFrames = 333; // milliseconds, of a slow screen
    const pid_t other = fork();
    if (other == 0) {
        static volatile std::sig_atomic_t askedBy = 0;
        struct sigaction show{};
        show.sa_flags = SA_SIGINFO;
        show.sa_sigaction = [](int, siginfo_t* about, void*) { askedBy = about->si_pid; };
        sigaction(SIGURG, &show, nullptr);
        alarm(60); // whatever becomes of the test
        for (;;) {
            while (poll(nullptr, 0, kTenFrames) != 0) {
            }
            if (askedBy) kill(askedBy, SIGURG);
        }
    }
    EXPECT_TRUE(ShowOtherProgram([=] { return other; }));
    kill(other, SIGKILL);
    waitpid(other, nullptr, 0);
}
