/*
 * Fills the popup at each opening with the badge and name of the player's current league, and
 * plays two sounds, one after the other. It ignores the data it is opened with, so OwnLeague must
 * already give the new league by then.
 */
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/core/audio/AudioManager.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/Halls.h"
#include "game/ui/framework/WindowBase.h"

using namespace engine;

namespace game {

namespace {

// Celebrates that the player has reached a higher league.
class EloChangeWindow final : public WindowBase {
private:
    void OnEnterBegin(const std::any&) override {
        // Must follow the layout if the badge's entrance there gets longer or shorter.
        constexpr double kSecondsUntilName = 0.7; // in which the layout brings in the badge
        const int reached = OwnLeague();
        // Without a row, the text stays as it was.
        if (const auto* row = FindRow<EloData>(reached)) league->SetKey(row->nameKey);
        badge->SetSprite(GameResManager::GetEloIconById(reached));
        AudioManager::Instance().PlayEffect(AudioEnum::commonReward);
        CallAfter(*this, kSecondsUntilName,
                  [] { AudioManager::Instance().PlayEffect(AudioEnum::singleVictory); });
    }

    Part<Image> badge{this, "badge"};
    Part<Text> league{this, "league"};
    Part<Button> ok{this, "ok", &EloChangeWindow::Close};
};

REGISTER_WINDOW(EloChange, EloChangeWindow, Popup, "Popup/EloChange", "新段位开启界面")

}

}
