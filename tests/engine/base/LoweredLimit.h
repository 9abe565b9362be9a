// A lower limit of what this process may use, for as long as this lives: as on a full disk, or with too many
// open files.
#pragma once
#include <csignal>
#include <sys/resource.h>

class LoweredLimit {
public:
    using Kind = decltype(RLIMIT_FSIZE); // how large a file can grow, and others

    LoweredLimit(Kind kind, rlim_t most) : kind(kind) {
        getrlimit(kind, &before);
        const rlimit lowered{most, before.rlim_max};
        setrlimit(kind, &lowered);
    }
    ~LoweredLimit() { setrlimit(kind, &before); }
    LoweredLimit(const LoweredLimit&) = delete;

private:
    const Kind kind;
    rlimit before{};
};

// Whoever writes beyond RLIMIT_FSIZE gets SIGXFSZ. That would end the program before it hears of the fault.
class IgnoredSignal {
public:
    explicit IgnoredSignal(int signal) : signal(signal), before(std::signal(signal, SIG_IGN)) {}
    ~IgnoredSignal() { std::signal(signal, before); }
    IgnoredSignal(const IgnoredSignal&) = delete;

private:
    const int signal;
    void (*const before)(int);
};
