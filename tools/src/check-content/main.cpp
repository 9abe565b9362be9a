// Names whatever doesn't fit together in the package's tables, levels, texts and art. Ends with 1 when there
// is anything.
#include "engine/assets/Assets.h"
#include "engine/base/Log.h"
#include "engine/base/TempFolder.h"
#include "game/data/check/ContentCheck.h"

#include <iostream>

int main() {
    const engine::TempFolder empty;
    engine::Assets::SetFolders({}, empty.path); // so that nothing counts that the player's folder has
    engine::SetLogSink([](auto, auto&) {});     // the faults say it all
    const std::vector<std::string> faults = game::FindContentFaults();
    for (const std::string& fault : faults) std::cout << fault << '\n';
    if (faults.empty()) std::cout << "All content fits together.\n";
    return faults.empty() ? 0 : 1;
}
