#include "engine/base/Files.h"

#include "engine/base/Log.h"

#include <atomic>
#include <cerrno>
#include <fcntl.h>
#include <fstream>
#include <unistd.h>

namespace engine {

namespace fs = std::filesystem;

std::optional<std::string> ReadFile(const fs::path& path, std::size_t limit) {
    std::error_code fault;
    return ReadSavedFile(path, fault, limit);
}

std::optional<std::string> ReadSavedFile(const fs::path& path, std::error_code& fault, std::size_t limit) {
    const std::uintmax_t size = fs::file_size(path, fault);
    if (fault == std::errc::no_such_file_or_directory || fault == std::errc::is_a_directory) {
        fault.clear();
        return std::nullopt;
    }
    if (fault || size > limit) return std::nullopt;
    std::string data(size, '\0');
    errno = 0; // streams don't tell why they fail, but the system calls below them do
    std::ifstream in(path, std::ios::binary);
    if (in.read(data.data(), std::streamsize(size))) return data;
    fault.assign(errno ? errno : EIO, std::generic_category());
    return std::nullopt;
}

namespace {

constexpr const char* kUnfinished = ".unfinished";

// Another name for each write, also of other processes.
fs::path UnfinishedName(const fs::path& path) {
    static std::atomic<int> count = 0;
    fs::path name = path;
    name += Concat('.', getpid(), '-', ++count, kUnfinished);
    return name;
}

bool WriteAll(int file, std::string_view data) {
    while (!data.empty()) {
        const ssize_t size = write(file, data.data(), data.size());
        if (size < 0 && errno != EINTR) return false;
        if (size > 0) data.remove_prefix(std::size_t(size));
    }
    return true;
}

// Gives the number of the system's error, or 0.
int Create(const fs::path& path, std::string_view data, Sync sync, mode_t rights) {
    const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, rights);
    if (file < 0) return errno;
    const bool isWritten = WriteAll(file, data) && (sync == Sync::Later || fsync(file) == 0);
    const int fault = isWritten ? 0 : errno;
    const bool isClosed = close(file) == 0; // some disks say only now that they are full
    return fault == 0 && !isClosed ? errno : fault;
}

void SyncFolder(const fs::path& folder) {
    const int file = open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (file < 0) return;
    fsync(file);
    close(file);
}

bool Replace(const fs::path& path, std::string_view data, Sync sync, mode_t rights, std::error_code* why) {
    const fs::path fresh = UnfinishedName(path);
    std::error_code error;
    if (path.has_parent_path()) fs::create_directories(path.parent_path(), error);
    error = {Create(fresh, data, sync, rights), std::generic_category()};
    if (!error) fs::rename(fresh, path, error);
    if (why) *why = error;
    if (error) {
        LogError("Can't write ", path.string(), ": ", error.message());
        std::error_code ignored; // it may never have been made
        fs::remove(fresh, ignored);
        return false;
    }
    if (sync == Sync::Now) SyncFolder(path.parent_path());
    return true;
}

}

bool WriteFile(const fs::path& path, std::string_view data, Sync sync, std::error_code* why) {
    return Replace(path, data, sync, 0666, why);
}

bool WriteSecretFile(const fs::path& path, std::string_view data) {
    return Replace(path, data, Sync::Now, 0600, nullptr);
}

bool IsDiskFull(std::error_code why) {
    return why == std::errc::no_space_on_device || why == std::error_code(EDQUOT, std::generic_category());
}

void RemoveUnfinished(const fs::path& folder) {
    std::error_code error;
    std::vector<fs::path> left;
    for (fs::recursive_directory_iterator file(folder, error), end; !error && file != end;
         file.increment(error))
        if (file->path().extension() == kUnfinished) left.push_back(file->path());
    for (const fs::path& file : left) fs::remove(file, error);
}

}
