// Lets random players loose on the servers, in one world after the other: for so many seconds, or in a few
// short ones. Each runs in a process of its own, which tells its parent what happens, so that a crash is a
// fault like others. Of each fault, this prints the fewest steps that lead there.
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "tests/fuzz/players/RandomPlayers.h"

#include <chrono>
#include <numeric>
#include <set>
#include <sys/wait.h>
#include <unistd.h>

using namespace game::server;

namespace {

constexpr int kSteps = 1500, kShortSteps = 600, kShortWorlds = 3;
constexpr const char* kHelp = "usage: PlayersFuzz [SECONDS [FIRST_WORLD]]\n";
constexpr std::string_view kFault = "fault: ", kCount = "count: ";

using Steps = std::vector<int>; // the numbers of those that are done
using Counts = std::map<std::string, RandomPlayers::Count>;

struct Result {
    std::string fault; // empty: all went well
    std::vector<std::string> told;
    Counts answered;
};

// ---- in the world's process

// `write` gets each line for the parent.
void Play(std::uint64_t world, const Steps& steps, const std::function<void(std::string)>& write) {
    engine::SetLogSink([](auto, auto&) {}); // errors are faults
    RandomPlayers players(world);
    players.tell = write;
    std::string fault;
    for (const int step : steps)
        if (fault.empty()) fault = players.Step(step);
    if (fault.empty()) fault = players.End();
    for (const auto& [name, count] : players.answered)
        write(engine::Concat(kCount, name, ' ', count.all, ' ', count.well));
    if (!fault.empty()) write(engine::Concat(kFault, fault));
}

void WriteAll(int file, std::string_view text) {
    while (!text.empty()) {
        const ssize_t part = write(file, text.data(), text.size());
        if (part > 0) text.remove_prefix(std::size_t(part));
    }
}

// ---- in the parent

// All that the world's process says. `status` is how it ended.
std::string Listen(std::uint64_t world, const Steps& steps, int& status) {
    int ends[2];
    if (pipe(ends) != 0) throw std::runtime_error("no pipe");
    std::fflush(nullptr); // else both would print what waits
    const pid_t child = fork();
    if (child == 0) {
        close(ends[0]);
        Play(world, steps, [&](const std::string& line) { WriteAll(ends[1], line + '\n'); });
        _exit(0);
    }
    close(ends[1]);
    std::string text;
    std::array<char, 1 << 16> part;
    while (true) {
        const ssize_t size = read(ends[0], part.data(), part.size());
        if (size <= 0) break;
        text.append(part.data(), std::size_t(size));
    }
    close(ends[0]);
    waitpid(child, &status, 0);
    return text;
}

Result Run(std::uint64_t world, const Steps& steps) {
    Result result;
    int status = 0;
    for (const std::string& line : engine::Split(Listen(world, steps, status), "\n")) {
        if (line.starts_with(kFault)) {
            result.fault = line.substr(kFault.size());
        } else if (line.starts_with(kCount)) {
            const auto words = engine::Split(line.substr(kCount.size()), " ");
            result.answered[words.at(0)] = {std::stoi(words.at(1)), std::stoi(words.at(2))};
        } else if (!line.empty()) {
            result.told.push_back(line);
        }
    }
    if (status != 0) result.fault = "The server has crashed";
    return result;
}

// Equal for faults that only differ in their numbers, such as that of a player.
std::string KindOf(std::string fault) {
    std::erase_if(fault, [](char c) { return c >= '0' && c <= '9'; });
    return fault;
}

// The same fault without the steps that it doesn't need: leaves out half of them, if it can, then smaller
// parts.
Result Shrink(std::uint64_t world, Steps steps, Result found) {
    for (std::size_t size = steps.size() / 2; size > 0; size /= 2)
        for (std::size_t begin = 0; begin < steps.size();) {
            Steps fewer = steps;
            const auto from = fewer.begin() + std::ptrdiff_t(begin);
            fewer.erase(from, from + std::ptrdiff_t(std::min(size, fewer.size() - begin)));
            Result result = Run(world, fewer);
            if (KindOf(result.fault) == KindOf(found.fault)) {
                found = std::move(result);
                steps = std::move(fewer);
            } else {
                begin += size;
            }
        }
    return found;
}

// The fault comes first, since it takes long to find the fewest steps.
void Print(std::uint64_t world, const Steps& steps, Result found) {
    std::printf("World %d: %s\n", int(world), found.fault.c_str());
    std::fflush(stdout);
    const Result shortest = Shrink(world, steps, std::move(found));
    for (const std::string& line : shortest.told) std::printf("    %s\n", line.c_str());
    std::printf("    %s\n", shortest.fault.c_str());
    std::fflush(stdout);
}

// Plays worlds from this one on, as long as `goesOn` says so after each. Gives how many kinds of faults there
// were.
std::size_t PlayWorlds(std::uint64_t world, const Steps& steps, Counts& answered,
                       const std::function<bool(int played)>& goesOn) {
    std::set<std::string> faults;
    int played = 0;
    do {
        Result result = Run(world, steps);
        for (const auto& [name, count] : result.answered) {
            answered[name].all += count.all;
            answered[name].well += count.well;
        }
        const bool isNewFault = !result.fault.empty() && faults.insert(KindOf(result.fault)).second;
        if (isNewFault) Print(world, steps, std::move(result));
        world++;
        played++;
    } while (goesOn(played));
    return faults.size();
}

Steps FirstSteps(int count) {
    Steps steps(static_cast<std::size_t>(count));
    std::iota(steps.begin(), steps.end(), 1);
    return steps;
}

}

int main(int count, char** words) {
    if (count > 3 || (count > 1 && !engine::ParseNumber<int>(words[1]))) {
        std::fputs(kHelp, stdout);
        return 2;
    }
    Counts answered;
    if (count == 1) {
        const auto areFew = [](int played) { return played < kShortWorlds; };
        return PlayWorlds(1, FirstSteps(kShortSteps), answered, areFew) > 0;
    }
    using Clock = std::chrono::steady_clock;
    const auto end = Clock::now() + std::chrono::seconds(engine::ParseNumber<int>(words[1]).value());
    const std::uint64_t first = count > 2 ? std::stoull(words[2]) : 1;
    const std::size_t faults =
        PlayWorlds(first, FirstSteps(kSteps), answered, [&](int) { return Clock::now() < end; });
    for (const auto& [name, counts] : answered)
        std::printf("%-28s %7d asked %7d well\n", name.c_str(), counts.all, counts.well);
    return faults > 0;
}
