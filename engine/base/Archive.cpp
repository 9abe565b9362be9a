#include "engine/base/Archive.h"

#include "engine/base/Log.h"

#include <fstream>
#include <zip.h>

namespace engine {

namespace {

namespace fs = std::filesystem;

bool StaysInside(const fs::path& name) {
    return name.is_relative() &&
           std::none_of(name.begin(), name.end(), [](const fs::path& part) { return part == ".."; });
}

void UnpackEntry(zip_t* archive, zip_uint64_t index, const fs::path& target, std::uint64_t& sizeLeft) {
    std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> entry(zip_fopen_index(archive, index, 0), zip_fclose);
    if (!entry) throw std::runtime_error(zip_strerror(archive));
    fs::create_directories(target.parent_path());
    std::ofstream out(target, std::ios::binary | std::ios::trunc);
    char buffer[1 << 14];
    zip_int64_t size;
    while ((size = zip_fread(entry.get(), buffer, sizeof buffer)) > 0) {
        if (std::uint64_t(size) > sizeLeft) throw std::runtime_error("the files are too large");
        sizeLeft -= std::uint64_t(size);
        out.write(buffer, size);
    }
    if (size < 0) throw std::runtime_error(zip_file_strerror(entry.get()));
    out.close();
    if (!out) throw std::runtime_error("can't write " + target.string());
}

}

bool Unzip(const fs::path& file, const fs::path& folder, const UnzipOptions& options) {
    try {
        if (!fs::exists(file)) return false;
        fs::create_directories(folder);
        int code = 0;
        std::unique_ptr<zip_t, void (*)(zip_t*)> archive(zip_open(file.c_str(), ZIP_RDONLY, &code),
                                                         zip_discard);
        if (!archive) throw std::runtime_error("not a zip file");
        zip_set_default_password(archive.get(),
                                 options.password.empty() ? nullptr : options.password.c_str());
        const zip_int64_t count = zip_get_num_entries(archive.get(), 0);
        LogInfo("Unzip file ", file.string(), " file count ", count);
        std::uint64_t sizeLeft = options.sizeLimit;
        for (zip_int64_t i = 0; i < count; i++) {
            const char* name = zip_get_name(archive.get(), zip_uint64_t(i), 0);
            if (!name) throw std::runtime_error(zip_strerror(archive.get()));
            if (!*name) continue;
            if (!StaysInside(name))
                throw std::runtime_error(Concat("the entry ", name, " lies outside the folder"));
            fs::path target = folder / name;
            LogInfo("File ", target.string());
            if (target.has_filename()) {
                UnpackEntry(archive.get(), zip_uint64_t(i), target, sizeLeft);
            } else {
                fs::create_directories(target);
            }
            if (options.progress) options.progress(float(i + 1) / float(count));
        }
        return true;
    } catch (const std::exception& error) {
        LogError("Can't unzip ", file.string(), ": ", error.what());
        return false;
    }
}

}
