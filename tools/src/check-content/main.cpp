// Names whatever doesn't fit together in tables, levels, texts and art. Exits with 1 when there is any.
#include "engine/assets/Assets.h"
#include "engine/base/Log.h"
#include "game/data/check/ContentCheck.h"

#include <filesystem>
#include <iostream>
#include <unistd.h>

int main() {
    std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("check-content-" + std::to_string(getpid()));
    engine::Assets::SetFolders({}, folder);
    engine::SetLogSink([](auto, auto&) {}); // the faults say it all
    std::vector<std::string> faults = game::FindContentFaults();
    std::filesystem::remove_all(folder);
    for (const std::string& fault : faults) std::cout << fault << '\n';
    if (faults.empty()) std::cout << "All content fits together.\n";
    return faults.empty() ? 0 : 1;
}
