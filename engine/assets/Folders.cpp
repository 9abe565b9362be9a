#include "engine/assets/Folders.h"

#include "engine/base/Log.h"

#include <SDL.h>
#include <cstdlib>
#include <memory>
#include <mutex>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

namespace engine::Assets {

namespace {

namespace fs = std::filesystem;

// Each is empty until it is known. No global, since those of other files may ask before it was made.
struct Folders {
    fs::path package, writable, unwritable;
};
Folders& Known() {
    static Folders folders;
    return folders;
}

// Of an environment variable; null when it is missing or empty.
const char* ValueOf(const char* variable) {
    const char* value = std::getenv(variable);
    return value && *value ? value : nullptr;
}

bool HoldsAssets(const fs::path& folder) { return fs::exists(folder / "sprites/ui.index"); }

fs::path FindPackage() {
    if (const char* folder = ValueOf("LANECREST_ASSETS")) return folder;
    const std::unique_ptr<char, void (*)(void*)> base(SDL_GetBasePath(), SDL_free);
    const fs::path program = base ? base.get() : "./";
    for (const char* place : {"assets", "../assets", "../../assets", "../share/games/lanecrest"})
        if (HoldsAssets(program / place)) return (program / place).lexically_normal();
    LogError("The game's files are missing: no assets near ", program.string());
    return program / "assets";
}

fs::path HomeFolder() {
    if (const char* home = ValueOf("HOME")) return home;
    const passwd* user = getpwuid(getuid());
    return user ? user->pw_dir : "/";
}

// SDL makes the player's folder, and names none that can't be made.
fs::path UsualFolder() {
    const std::unique_ptr<char, void (*)(void*)> made(SDL_GetPrefPath("", "lanecrest"), SDL_free);
    if (made) return made.get();
    if (const char* data = ValueOf("XDG_DATA_HOME")) return fs::path(data) / "lanecrest";
    return HomeFolder() / ".local/share/lanecrest";
}

// Makes a folder that only this user can read. Where everybody can write, somebody else may have made it:
// then this one gets another name. Empty, for the working folder, when none can be made.
fs::path MakeOwnFolder(std::string path) {
    mkdir(path.c_str(), 0700);
    struct stat found{};
    const bool isOwn =
        lstat(path.c_str(), &found) == 0 && S_ISDIR(found.st_mode) && found.st_uid == geteuid();
    if (isOwn && chmod(path.c_str(), 0700) == 0) return path;
    path += "-XXXXXX";
    return mkdtemp(path.data()) ? path : "";
}

void FindWritable(Folders& folders) {
    const char* chosen = ValueOf("LANECREST_DATA");
    const fs::path folder = chosen ? chosen : UsualFolder();
    std::error_code error;
    fs::create_directories(folder, error);
    if (fs::is_directory(folder, error) && access(folder.c_str(), W_OK) == 0) {
        folders.writable = folder;
        return;
    }
    folders.unwritable = folder;
    folders.writable = MakeOwnFolder(fs::temp_directory_path(error) / Concat("lanecrest-", getuid()));
    LogError("Nothing can be saved in ", folder.string());
}

}

const fs::path& PackageFolder() {
    static std::once_flag once;
    std::call_once(once, [] {
        if (Known().package.empty()) Known().package = FindPackage();
    });
    return Known().package;
}

static const Folders& WithWritable() {
    static std::once_flag once;
    std::call_once(once, [] {
        if (Known().writable.empty()) FindWritable(Known());
    });
    return Known();
}

const fs::path& WritableFolder() {
    std::error_code ignored; // whoever writes there hears of it
    fs::create_directories(WithWritable().writable, ignored);
    return Known().writable;
}

const fs::path& UnwritableFolder() { return WithWritable().unwritable; }

void UseFolders(const fs::path& package, const fs::path& writable) {
    if (!package.empty()) Known().package = package;
    if (writable.empty()) return;
    Known().writable = writable;
    Known().unwritable.clear();
}

}
