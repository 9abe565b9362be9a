/*
 * Checks that TellLoadedLength raises LoadResourceLength with the size in megabytes of a folder or
 * a single file, downloads included.
 */
#include "game/data/Preparations.h"

#include "engine/assets/Assets.h"
#include "engine/assets/Downloads.h"
#include "engine/base/Files.h"
#include "game/core/signal/SignalMgr.h"
#include "tests/game/ui/framework/GameWindowTest.h"

namespace game {

class PreparationsTest : public GameWindowTest {};

TEST_F(PreparationsTest, TellHowMuchWasLoaded) {
    float told = -1;
    const auto listening =
        SignalMgr::Subscribe<EGameEvent::LoadResourceLength>([&](float megabytes) { told = megabytes; });
    const std::filesystem::path sent = engine::Assets::WritableFolder() / "sent";
    // 2 << 20 is 2,097,152 bytes, two megabytes of 1024 * 1024.
    const std::string twoMegabytes(2 << 20, ' ');
    TellLoadedLength("Json");
    // The package's own tables count as well, so only the growth by the downloaded file can be
    // checked.
    const float before = told;
    for (const char* file : {"Json/SevenReward.json", "Localization.txt"})
        engine::WriteFile(sent / file, twoMegabytes);
    engine::Assets::SetDownloads(sent);
    engine::Assets::UseDownloads(true);
    TellLoadedLength("Json");
    EXPECT_NEAR(told - before, 2, 0.001f);
    TellLoadedLength("Localization.txt");
    EXPECT_FLOAT_EQ(told, 2);
}

}
