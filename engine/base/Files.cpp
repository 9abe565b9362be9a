#include "engine/base/Files.h"

#include "engine/base/Log.h"
#include "engine/base/Worker.h"

#include <cstring>
#include <fcntl.h>
#include <fstream>
#include <unistd.h>

namespace engine {

namespace fs = std::filesystem;

std::optional<std::string> ReadFile(const fs::path& path, std::size_t limit) {
    std::error_code error;
    std::uintmax_t size = fs::file_size(path, error);
    std::ifstream in(path, std::ios::binary);
    if (error || !in || size > limit) return std::nullopt;
    std::string data(size, '\0');
    in.read(data.data(), std::streamsize(size));
    if (std::uintmax_t(in.gcount()) != size) return std::nullopt;
    return data;
}

bool WriteFile(const fs::path& path, std::string_view data) {
    fs::path fresh = path;
    fresh += ".new";
    std::error_code error;
    if (path.has_parent_path()) fs::create_directories(path.parent_path(), error);
    std::ofstream out(fresh, std::ios::binary | std::ios::trunc);
    out.write(data.data(), std::streamsize(data.size()));
    out.close();
    if (!out) {
        LogError("Can't write ", fresh.string(), ": ", std::strerror(errno));
        fs::remove(fresh, error);
        return false;
    }
    fs::rename(fresh, path, error);
    if (error) {
        LogError("Can't replace ", path.string(), ": ", error.message());
        return false;
    }
    // The disk may take its time, the frame may not.
    Worker::Run([path] {
        int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
        if (file < 0) return;
        fsync(file);
        close(file);
    });
    return true;
}

}
