// A file that only one process can hold, until that process ends at the latest: so only one game runs in a
// folder, and one server. It contains a short text, which the user's other processes may read.
#pragma once
#include <filesystem>
#include <string>
#include <utility>

namespace engine {

class FileLock {
public:
    explicit FileLock(const std::filesystem::path& file); // made where it is missing
    ~FileLock();
    FileLock(FileLock&& other) noexcept
        : file(std::move(other.file)), written(std::move(other.written)),
          handle(std::exchange(other.handle, -1)), state(std::exchange(other.state, State::Unopened)),
          holder(other.holder) {}

    explicit operator bool() const { return state == State::Held; }
    // Why it isn't held: another process does, or this disk locks nothing; else it can't be opened.
    bool IsTaken() const { return state == State::Taken; }
    bool IsRefused() const { return state == State::Refused; }
    int Holder() const { return holder; } // the other process; 0 where it isn't known

    // ---- while it is held
    std::string Read() const;
    void Write(const std::string& text);
    // On some network drives, other machines don't meet the lock: whether one has written here since Write.
    bool IsOverwritten() const;

private:
    enum class State { Held, Taken, Refused, Unopened };

    std::filesystem::path file;
    std::string written; // what the file held after the last Write
    int handle = -1;     // open while it is held
    State state = State::Unopened;
    int holder = 0;
};

}
