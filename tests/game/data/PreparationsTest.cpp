#include "game/data/Preparations.h"

#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "game/core/signal/SignalMgr.h"
#include "tests/game/ui/framework/GameWindowTest.h"

namespace game {

class PreparationsTest : public GameWindowTest {};

TEST_F(PreparationsTest, TellHowMuchWasLoaded) {
    float told = -1;
    const auto listening =
        SignalMgr::Subscribe<EGameEvent::LoadResourceLength>([&](float megabytes) { told = megabytes; });
    TellLoadedLength("Json");
    const float before = told;
    const std::string megabyte(1 << 20, ' ');
    engine::WriteFile(engine::Assets::WritableFolder() / "Json/More.json", megabyte);
    TellLoadedLength("Json");
    EXPECT_NEAR(told - before, 1, 0.001f);
    engine::WriteFile(engine::Assets::WritableFolder() / "Localization.txt", megabyte + megabyte);
    TellLoadedLength("Localization.txt");
    EXPECT_FLOAT_EQ(told, 2);
}

}
