// An exception ends the callback that threw it, not the game.
#pragma once
#include <stdexcept>
#include <string>

namespace engine {

// A programming error, not an expected failure: thrown, caught at the nearest callback boundary, logged.
class Fault : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// Logs the exception being handled. Call inside a catch block.
void LogCaught(const char* where) noexcept;

// Runs one callback; false when it threw. `where` names the callback for the log.
template <class F> bool RunGuarded(const char* where, F&& callback) noexcept {
    try {
        callback();
        return true;
    } catch (...) {
        LogCaught(where);
        return false;
    }
}

}
