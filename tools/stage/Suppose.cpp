#include "tools/stage/Suppose.h"

#include "engine/assets/Assets.h"
#include "engine/audio/Audio.h"
#include "engine/base/Clock.h"
#include "engine/base/Files.h"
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

bool isPrepared = false;

// ---- files

// What a file holds now. Remembered until the next frame, since many things are tried from one moment.
const std::string& ContentOf(const fs::path& path) {
    static std::map<fs::path, std::string> contents;
    static std::int64_t frame = -1;
    if (frame != Clock::FrameCount()) contents.clear();
    frame = Clock::FrameCount();
    const auto known = contents.find(path);
    if (known != contents.end()) return known->second;
    std::optional<std::string> content = ReadFile(path);
    if (!content) throw Fault("can't read " + path.string());
    return contents[path] = std::move(*content);
}

// Remembers the files of a folder, and puts them back when it is destroyed. The game and the server have some
// of them open. So they must stay the same files, not new ones of the same name: a hard link keeps each.
class KeptFolder {
public:
    explicit KeptFolder(const fs::path& folder) : folder(folder) {
        if (folder.empty()) return; // no server runs
        for (const fs::path& path : FilesIn(folder)) {
            const fs::path link = links / std::to_string(files.size());
            fs::create_hard_link(path, link);
            files.push_back({path, link, ContentOf(path)});
        }
    }
    ~KeptFolder() {
        std::error_code error; // of the last step: where a file couldn't be removed, none can take its place
        for (const fs::path& path : FilesIn(folder)) fs::remove(path, error);
        for (const File& file : files) {
            std::ofstream(file.link, std::ios::binary | std::ios::trunc) << file.content;
            fs::create_hard_link(file.link, file.path, error);
            if (error) LogWarning("can't put back ", file.path.string());
        }
    }

private:
    struct File {
        fs::path path, link;
        const std::string& content; // remembered by ContentOf: no frame runs as long as this folder is kept
    };
    static std::vector<fs::path> FilesIn(const fs::path& folder) {
        std::vector<fs::path> found;
        std::error_code ignored; // a folder that isn't there has no files
        for (const auto& entry : fs::recursive_directory_iterator(folder, ignored))
            if (entry.is_regular_file()) found.push_back(entry.path());
        return found;
    }

    const fs::path folder;
    TempFolder links;
    std::vector<File> files;
};

// ---- the copy of the process

void LimitTime() {
    constexpr rlim_t kProcessorSeconds = 30;
    constexpr unsigned kSeconds = 180; // in case it waits for a thread that the copy doesn't have
    const rlimit most{kProcessorSeconds, kProcessorSeconds};
    setrlimit(RLIMIT_CPU, &most);
    alarm(kSeconds);
}

void WriteAll(int pipe, std::string_view text) {
    while (!text.empty()) {
        const ssize_t written = write(pipe, text.data(), text.size());
        if (written < 0) _exit(1);
        text.remove_prefix(std::size_t(written));
    }
}

// It ends by _exit, which cleans nothing up: files and servers belong to the first process.
[[noreturn]] void PlayInCopy(const std::function<std::string()>& play, int pipe) {
    LimitTime();
    SetLogWatch({});
    close(STDOUT_FILENO);
    close(STDERR_FILENO);
    // Replies that a test has the server lose or delay are for the first process.
    if (StageServers* servers = StageServers::Running()) servers->transport.SpoilNoMore();
    std::string result;
    if (!RunGuarded("supposed", [&] { result = play(); })) _exit(1);
    WriteAll(pipe, result);
    _exit(0);
}

// ---- the first process, which waits for it

std::string ReadAll(int pipe) {
    std::string text;
    char part[4096];
    while (true) {
        const ssize_t count = read(pipe, part, sizeof part);
        if (count <= 0) return text;
        text.append(part, std::size_t(count));
    }
}

bool HasSucceeded(pid_t process) {
    int status = 0;
    return waitpid(process, &status, 0) == process && WIFEXITED(status) && WEXITSTATUS(status) == 0;
}

}

void PrepareToSuppose() {
    isPrepared = true;
    setenv("LP_NUM_THREADS", "0", 1); // for the software that draws in place of a graphics card
    LeaveOutAudio();
}

std::string Suppose(const std::function<std::string()>& play) {
    if (!isPrepared) return "";
    const KeptFolder saved(Assets::WritableFolder()), records(StageServers::folder);
    int ends[2]; // what is written to the second can be read from the first
    if (pipe(ends) != 0) throw Fault("no pipe");
    const pid_t copy = fork(); // 0 in the copy itself
    if (copy == 0) PlayInCopy(play, ends[1]);
    close(ends[1]); // now only the copy has it, and reading ends when the copy does
    const std::string result = ReadAll(ends[0]);
    close(ends[0]);
    const bool hasPlayed = copy > 0 && HasSucceeded(copy);
    return hasPlayed ? result : "";
}

bool SupposeWhether(const std::function<bool()>& play) {
    return !Suppose([&] { return play() ? "yes" : ""; }).empty();
}
