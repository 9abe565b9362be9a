#include "engine/platform/OtherProgram.h"

#include <csignal>

namespace engine {

static constexpr int kShow = SIGURG; // asks to show the window; harmless to programs that don't know it

bool ShowOtherProgram(const std::function<int()>& find) {
    constexpr timespec kTry{0, 100'000'000}; // a tenth of a second
    // A signal interrupts the other's wait for its display, which then starts over; on Wayland it lasts up to
    // ten of the screen's frames. So there is one signal a second.
    constexpr int kTries = 100, kTriesForEachSignal = 10;
    sigset_t answer; // on Linux, a blocked signal waits, though it would be ignored otherwise
    sigemptyset(&answer);
    sigaddset(&answer, kShow);
    pthread_sigmask(SIG_BLOCK, &answer, nullptr);
    bool hasCome = false;
    for (int i = 0; i < kTries && !hasCome; i++) {
        const int process = find();
        if (process <= 0) break;
        const bool isAsked = i % kTriesForEachSignal == 0;
        // Ctrl+Z in its terminal may have stopped it.
        if (isAsked && (kill(process, SIGCONT) != 0 || kill(process, kShow) != 0)) break;
        hasCome = sigtimedwait(&answer, nullptr, &kTry) == kShow;
    }
    pthread_sigmask(SIG_UNBLOCK, &answer, nullptr);
    return hasCome;
}

static volatile std::sig_atomic_t askingProcess = 0; // it waits in ShowOtherProgram

void ListenToOtherPrograms() {
    struct sigaction show{};
    show.sa_flags = SA_SIGINFO | SA_RESTART;
    show.sa_sigaction = [](int, siginfo_t* about, void*) { askingProcess = about->si_pid; };
    sigaction(kShow, &show, nullptr);
}

void AnswerOtherProgram(const std::function<void()>& show) {
    const int process = askingProcess;
    if (process == 0) return;
    askingProcess = 0;
    show();
    kill(process, kShow);
}

}
