// Lets random players loose on the servers: for so many seconds, or in a few short worlds. Each is a process
// of its own, so that a crash is a fault like others. Of each fault it names the fewest steps that lead
// there.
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

using Steps = std::vector<int>;

struct Result {
    std::string fault; // empty: all went well
    std::vector<std::string> told;
    std::map<std::string, std::array<int, 2>> answered;
};

void Play(std::uint64_t world, const Steps& steps, const std::function<void(std::string)>& write) {
    engine::SetLogSink([](auto, auto&) {}); // errors are faults
    RandomPlayers players(world);
    players.tell = write;
    std::string fault;
    for (const int step : steps)
        if (fault.empty()) fault = players.Step(step);
    if (fault.empty()) fault = players.End();
    for (const auto& [name, counts] : players.answered)
        write(engine::Concat(kCount, name, ' ', counts[0], ' ', counts[1]));
    if (!fault.empty()) write(engine::Concat(kFault, fault));
}

Result Run(std::uint64_t world, const Steps& steps) {
    int ends[2];
    if (pipe(ends) != 0) throw std::runtime_error("no pipe");
    std::fflush(nullptr);
    const pid_t child = fork();
    if (child == 0) {
        close(ends[0]);
        Play(world, steps, [&](std::string line) {
            line += '\n';
            for (std::size_t done = 0; done < line.size();)
                if (const ssize_t part = write(ends[1], line.data() + done, line.size() - done); part > 0)
                    done += std::size_t(part);
        });
        _exit(0);
    }
    close(ends[1]);
    std::string text;
    std::array<char, 1 << 16> buffer;
    for (ssize_t size; (size = read(ends[0], buffer.data(), buffer.size())) > 0;)
        text.append(buffer.data(), std::size_t(size));
    close(ends[0]);
    int status = 0;
    waitpid(child, &status, 0);
    Result result;
    for (const std::string& line : engine::Split(text, "\n")) {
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

std::string KindOf(std::string fault) {
    std::erase_if(fault, [](char c) { return c >= '0' && c <= '9'; });
    return fault;
}

// Leaves out whatever the fault doesn't need.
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

double Seconds() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

}

int main(int count, char** words) {
    if (count > 3 || (count > 1 && !engine::ParseNumber<int>(words[1]))) return std::fputs(kHelp, stdout), 2;
    const double ends = Seconds() + (count > 1 ? std::stod(words[1]) : 0);
    std::uint64_t world = count > 2 ? std::stoull(words[2]) : 1;
    Steps steps(count > 1 ? kSteps : kShortSteps);
    std::iota(steps.begin(), steps.end(), 1);
    std::set<std::string> faults;
    std::map<std::string, std::array<int, 2>> answered;
    for (int played = 0; count > 1 ? played == 0 || Seconds() < ends : played < kShortWorlds;
         played++, world++) {
        Result result = Run(world, steps);
        for (const auto& [name, counts] : result.answered)
            for (std::size_t i : {0, 1}) answered[name][i] += counts[i];
        if (result.fault.empty() || !faults.insert(KindOf(result.fault)).second) continue;
        std::printf("World %d: %s\n", int(world), result.fault.c_str());
        std::fflush(stdout);
        result = Shrink(world, steps, std::move(result));
        for (const std::string& line : result.told) std::printf("    %s\n", line.c_str());
        std::printf("    %s\n", result.fault.c_str());
        std::fflush(stdout);
    }
    if (count > 1)
        for (const auto& [name, counts] : answered)
            std::printf("%-28s %7d asked %7d well\n", name.c_str(), counts[0], counts[1]);
    return !faults.empty();
}
