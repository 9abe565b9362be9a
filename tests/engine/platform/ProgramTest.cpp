#include "engine/platform/Program.h"

#include "engine/canvas/InputField.h"
#include "engine/canvas/Text.h"
#include "engine/platform/OtherProgram.h"
#include "tests/engine/base/ChangedVariable.h"
#include "tests/engine/canvas/CanvasTest.h"
#include "tests/engine/platform/OverSdl3.h"

#include <SDL.h>
#include <csignal>
#include <poll.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace engine;

namespace {

// Runs programs whose window nobody sees, and types into them through SDL.
class TypingTest : public CanvasTest {
protected:
    // For the start of a program: its only control, which has the focus.
    InputField& BuildFocusedField() {
        root = &Canvas::Main().Owner(); // the last program's has gone
        auto& field = Build("<input/>").Need<InputField>();
        field.Focus();
        return field;
    }

    const ChangedVariable screen{"SDL_VIDEODRIVER", "offscreen"};
};

struct Letter {
    SDL_Scancode place;
    SDL_Keycode key;
    const char* text; // that X11 sends after it, also with Ctrl; empty for none
};

void PressWithControl(const Letter& letter) {
    SDL_Event press{};
    press.type = SDL_KEYDOWN;
    press.key.keysym = {letter.place, letter.key, KMOD_LCTRL, 0};
    SDL_PushEvent(&press);
    if (!*letter.text || IsOverSdl3()) return; // SDL 3 crashes when a program sends itself text
    SDL_Event text{};
    text.type = SDL_TEXTINPUT;
    std::ranges::copy(std::string_view(letter.text), text.text.text);
    SDL_PushEvent(&text);
}

TEST_F(TypingTest, ShortcutsWorkOnAnyKeyboard) {
    const struct {
        const char* name;
        Letter all, copy, paste;
    } keyboards[] = {
        {"French", {SDL_SCANCODE_Q, SDLK_a, ""}, {SDL_SCANCODE_C, SDLK_c, ""}, {SDL_SCANCODE_V, SDLK_v, ""}},
        {"Russian", {SDL_SCANCODE_A, 0x444, "ф"}, {SDL_SCANCODE_C, 0x441, "с"}, {SDL_SCANCODE_V, 0x43c, "м"}},
    };
    for (const auto& keyboard : keyboards) {
        std::string written;
        const auto type = [&] {
            InputField& field = BuildFocusedField();
            field.Set("Ann");
            field.changed.Connect(&field, [&](const std::string& text) { written = text; });
            for (const Letter& letter : {keyboard.all, keyboard.copy, keyboard.paste, keyboard.paste})
                PressWithControl(letter);
            SDL_Event end{};
            end.type = SDL_QUIT;
            SDL_PushEvent(&end);
        };
        EXPECT_EQ(RunProgram({"test"}, type), 0);
        EXPECT_EQ(written, "AnnAnn") << keyboard.name;
    }
}

TEST_F(TypingTest, LongWordsAreSeenWholeWhileTheyAreComposed) {
    if (IsOverSdl3()) GTEST_SKIP() << "It loses text that a program sends itself.";
    const std::string sentence = "我喜欢打保龄球和你一起玩的很开心";
    std::string seen;
    const auto compose = [&] {
        Object& field = BuildFocusedField().Owner();
        EXPECT_TRUE(SDL_GetHintBoolean(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, SDL_FALSE)) << "else SDL cuts it";
        SDL_Event event{};
        event.type = SDL_TEXTEDITING_EXT;
        event.editExt.text = SDL_strdup(sentence.c_str()); // who reads the event frees it
        SDL_PushEvent(&event);
        CallAfter(field, 0.1, [&] {
            seen = PartOf(field, "label").Need<Text>().Shown();
            QuitProgram();
        });
    };
    EXPECT_EQ(RunProgram({"test"}, compose), 0);
    EXPECT_EQ(seen, sentence);
}

// What another program does whose SDL waits for its display, on Wayland: each signal lets the wait begin
// anew, so that it can only answer once it has waited for a while without one.
[[noreturn]] void WaitForDisplay() {
    constexpr int kTenFrames = 333; // milliseconds, of a slow screen
    static volatile std::sig_atomic_t askedBy = 0;
    struct sigaction show{};
    show.sa_flags = SA_SIGINFO;
    show.sa_sigaction = [](int, siginfo_t* about, void*) { askedBy = about->si_pid; };
    sigaction(SIGURG, &show, nullptr);
    alarm(60); // whatever becomes of the test
    while (true) {
        bool isInterrupted = true;
        while (isInterrupted) isInterrupted = poll(nullptr, 0, kTenFrames) != 0;
        if (askedBy) kill(askedBy, SIGURG);
    }
}

TEST(ProgramTest, ShowsAnotherOneThatWaitsForItsDisplay) {
    const pid_t other = fork();
    ASSERT_GE(other, 0);
    if (other == 0) WaitForDisplay();
    EXPECT_TRUE(ShowOtherProgram([=] { return other; }));
    kill(other, SIGKILL);
    waitpid(other, nullptr, 0);
}

}
