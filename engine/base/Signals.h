#pragma once
#include <csignal>

namespace engine {

// Whether this signal would end the program. It doesn't when whoever started it has switched the signal off,
// as nohup does, and then the program must not handle it either.
inline bool EndsProgram(int signal) {
    struct sigaction now{};
    return sigaction(signal, nullptr, &now) == 0 && now.sa_handler == SIG_DFL;
}

}
