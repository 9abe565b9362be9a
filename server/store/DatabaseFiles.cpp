#include "server/store/DatabaseFiles.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"

#include <ranges>

namespace game::server {

namespace fs = std::filesystem;

fs::path Beside(fs::path file, std::string_view ending) { return file += ending; }
fs::path LogOf(const fs::path& file) { return Beside(file, kLogEnding); }
bool HoldsSomething(const fs::path& file) { return fs::is_regular_file(file) && fs::file_size(file) > 0; }

// ---- put aside

static fs::path Aside(const fs::path& file, int number) {
    return Beside(file, engine::Concat(".damaged", number > 1 ? std::to_string(number) : ""));
}

bool IsAside(const fs::path& file) { return file.filename().string().find(".damaged") != std::string::npos; }

std::vector<fs::path> AllAside(const fs::path& file) {
    std::map<int, fs::path> found; // numbers are missing where only a log was put aside
    const std::string start = Aside(file, 1).filename().string();
    for (const auto& each : fs::directory_iterator(file.parent_path())) {
        const std::string name = each.path().filename().string();
        if (!name.starts_with(start)) continue;
        const std::string digits = name.substr(start.size());
        const auto number = digits.empty() ? std::optional(1) : engine::ParseNumber<int>(digits);
        if (number) found[*number] = each.path();
    }
    const auto files = found | std::views::values;
    return {files.begin(), files.end()};
}

// The first number under which nothing is there with any of these endings.
static int FreeNumber(const fs::path& file, const std::vector<const char*>& endings) {
    int number = 1;
    const auto isTaken = [&](const char* ending) {
        return fs::exists(fs::symlink_status(Beside(Aside(file, number), ending)));
    };
    while (std::ranges::any_of(endings, isTaken)) number++;
    return number;
}

fs::path PutAside(const fs::path& file, const std::vector<const char*>& endings) {
    const int number = FreeNumber(file, endings);
    for (const char* ending : endings) {
        const fs::path from = Beside(file, ending);
        if (fs::is_regular_file(from) && fs::file_size(from) == 0)
            fs::remove(from);
        else if (fs::exists(fs::symlink_status(from)))
            fs::rename(from, Beside(Aside(file, number), ending));
    }
    return Aside(file, number);
}

void CopyAside(const fs::path& database) {
    const std::vector<const char*> endings{"", kLogEnding};
    const fs::path aside = Aside(database, FreeNumber(database, endings));
    std::error_code error, none;
    for (const char* ending : endings)
        if (!error && HoldsSomething(Beside(database, ending)))
            fs::copy_file(Beside(database, ending), Beside(aside, ending), error);
    if (!error) return;
    engine::LogWarning(aside.string(), " can't be kept: ", error.message());
    for (const char* ending : endings) fs::remove(Beside(aside, ending), none); // a part only takes room
}

}
