#include "tools/stage/Suppose.h"

#include "engine/assets/Assets.h"
#include "engine/audio/Audio.h"
#include "engine/base/Clock.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/base/TempFolder.h"
#include "tools/stage/StageServers.h"

#include <fstream>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace engine;
namespace fs = std::filesystem;

namespace {

// Puts the files of a folder back as they were. The same files, since some are open.
class KeptFolder {
public:
    // `isKnown`: nothing has changed since the last one.
    KeptFolder(const fs::path& folder, bool isKnown) : folder(folder) {
        if (folder.empty()) return; // no servers
        for (const auto& entry : fs::recursive_directory_iterator(folder)) {
            if (!entry.is_regular_file()) continue;
            links.emplace_back(entry.path(), copies / std::to_string(links.size()));
            fs::create_hard_link(entry.path(), links.back().second);
            if (!isKnown) Read(entry.path(), contents[entry.path()]);
        }
    }
    ~KeptFolder() {
        std::error_code error;
        std::vector<fs::path> found;
        for (const auto& entry : fs::recursive_directory_iterator(folder, error))
            if (entry.is_regular_file()) found.push_back(entry.path());
        for (const fs::path& path : found) fs::remove(path, error);
        for (const auto& [path, link] : links) {
            std::ofstream(link, std::ios::binary | std::ios::trunc) << contents[path];
            fs::create_hard_link(link, path, error);
        }
    }

private:
    static void Read(const fs::path& path, std::string& content) {
        content.resize(fs::file_size(path));
        std::ifstream(path, std::ios::binary).read(content.data(), std::streamsize(content.size()));
    }

    static inline std::map<fs::path, std::string> contents; // as long as no time passes
    const fs::path folder;
    TempFolder copies;
    std::vector<std::pair<fs::path, fs::path>> links; // to each file
};

bool isPrepared = false;

[[noreturn]] void PlayAlone(const std::function<std::string()>& play, int answer) {
    constexpr rlim_t kMostWork = 30;    // seconds of the processor
    constexpr unsigned kPatience = 180; // if it waits for a thread that isn't there
    const rlimit most{kMostWork, kMostWork};
    setrlimit(RLIMIT_CPU, &most);
    alarm(kPatience);
    SetLogWatch({});
    for (int output : {STDOUT_FILENO, STDERR_FILENO}) close(output);
    if (StageServers* servers = StageServers::Running()) servers->transport.SpoilNoMore();
    std::string told;
    if (!RunGuarded("supposed", [&] { told = play(); })) _exit(1);
    for (std::string_view left = told; !left.empty();) {
        const ssize_t written = write(answer, left.data(), left.size());
        if (written < 0) _exit(1);
        left.remove_prefix(std::size_t(written));
    }
    _exit(0); // nothing is cleaned up: it belongs to the other one
}

}

void PrepareToSuppose() {
    isPrepared = true;
    setenv("LP_NUM_THREADS", "0", 1);
    LeaveOutAudio();
}

std::optional<std::string> Suppose(const std::function<std::string()>& play) {
    if (!isPrepared) return {};
    static std::int64_t lastFrame = -1;
    const bool isKnown = std::exchange(lastFrame, Clock::FrameCount()) == Clock::FrameCount();
    const KeptFolder saved(Assets::WritableFolder(), isKnown), records(StageServers::folder, isKnown);
    int ends[2];
    if (pipe(ends) != 0) throw Fault("no pipe");
    const pid_t child = fork();
    if (child == 0) PlayAlone(play, ends[1]);
    close(ends[1]);
    std::string told;
    char part[4096];
    for (ssize_t count; (count = read(ends[0], part, sizeof part)) > 0;)
        told.append(part, std::size_t(count));
    close(ends[0]);
    int status = 0;
    const bool hasEnded = child > 0 && waitpid(child, &status, 0) == child;
    return hasEnded && WIFEXITED(status) && WEXITSTATUS(status) == 0 ? std::optional(told) : std::nullopt;
}
