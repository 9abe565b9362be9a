// Names whatever doesn't fit together in tables, levels, texts and art. Exits with 1 when there is any.
#include "engine/assets/Assets.h"
#include "engine/base/Log.h"
#include "engine/base/TempFolder.h"
#include "game/data/check/ContentCheck.h"

#include <iostream>

int main() {
    engine::TempFolder folder;
    engine::Assets::SetFolders({}, folder.path);
    engine::SetLogSink([](auto, auto&) {}); // the faults say it all
    std::vector<std::string> faults = game::FindContentFaults();
    for (const std::string& fault : faults) std::cout << fault << '\n';
    if (faults.empty()) std::cout << "All content fits together.\n";
    return faults.empty() ? 0 : 1;
}
