#pragma once
#include <csignal>

namespace engine {

// Not one that was switched off by whoever started the program, as nohup does.
inline bool EndsProgram(int signal) {
    struct sigaction now{};
    return sigaction(signal, nullptr, &now) == 0 && now.sa_handler == SIG_DFL;
}

}
