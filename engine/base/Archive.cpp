#include "engine/base/Archive.h"

#include "engine/base/Log.h"

#include <fstream>
#include <zip.h>

namespace engine {

namespace {

namespace fs = std::filesystem;

using ZipFile = std::unique_ptr<zip_t, void (*)(zip_t*)>;

ZipFile OpenZip(const fs::path& file, const std::string& password) {
    int error = 0;
    ZipFile zip(zip_open(file.c_str(), ZIP_RDONLY, &error), zip_discard);
    if (!zip) throw std::runtime_error("not a zip file");
    zip_set_default_password(zip.get(), password.empty() ? nullptr : password.c_str());
    return zip;
}

bool StaysInside(const fs::path& name) {
    return name.is_relative() &&
           std::none_of(name.begin(), name.end(), [](const fs::path& part) { return part == ".."; });
}

// Takes what it writes off `sizeLeft`.
void UnpackFile(zip_t* zip, zip_uint64_t index, const fs::path& target, std::uint64_t& sizeLeft) {
    const std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> entry(zip_fopen_index(zip, index, 0), zip_fclose);
    if (!entry) throw std::runtime_error(zip_strerror(zip));
    fs::create_directories(target.parent_path());
    std::ofstream out(target, std::ios::binary | std::ios::trunc);
    char buffer[1 << 14];
    while (true) {
        const zip_int64_t size = zip_fread(entry.get(), buffer, sizeof buffer);
        if (size < 0) throw std::runtime_error(zip_file_strerror(entry.get()));
        if (size == 0) break;
        if (std::uint64_t(size) > sizeLeft) throw std::runtime_error("the files are too large");
        sizeLeft -= std::uint64_t(size);
        out.write(buffer, size);
    }
    out.close();
    if (!out) throw std::runtime_error("can't write " + target.string());
}

void UnpackAll(zip_t* zip, zip_int64_t count, const fs::path& folder, const UnzipOptions& options) {
    std::uint64_t sizeLeft = options.sizeLimit;
    for (zip_int64_t i = 0; i < count; i++) {
        const char* name = zip_get_name(zip, zip_uint64_t(i), 0);
        if (!name) throw std::runtime_error(zip_strerror(zip));
        if (!*name) continue;
        if (!StaysInside(name))
            throw std::runtime_error(Concat("the entry ", name, " lies outside the folder"));
        const fs::path target = folder / name;
        LogInfo("File ", target.string());
        const bool isFolder = !target.has_filename(); // its name ends in a slash
        if (isFolder)
            fs::create_directories(target);
        else
            UnpackFile(zip, zip_uint64_t(i), target, sizeLeft);
        if (options.progress) options.progress(float(i + 1) / float(count));
    }
}

}

bool Unzip(const fs::path& file, const fs::path& folder, const UnzipOptions& options) {
    try {
        if (!fs::exists(file)) return false;
        fs::create_directories(folder);
        const ZipFile zip = OpenZip(file, options.password);
        const zip_int64_t count = zip_get_num_entries(zip.get(), 0);
        LogInfo("Unzip file ", file.string(), " file count ", count);
        UnpackAll(zip.get(), count, folder, options);
        return true;
    } catch (const std::exception& error) {
        LogError("Can't unzip ", file.string(), ": ", error.what());
        return false;
    }
}

}
