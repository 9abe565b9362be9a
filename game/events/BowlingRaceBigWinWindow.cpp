// The bet: the player chooses how many coins to put into the next match, and its winner takes what both
// players have put in. The last bet is remembered.
#include "engine/base/Settings.h"
#include "engine/base/Text.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "engine/scene/Layout.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/cells/TopBar.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/UICostButton.h"

using namespace engine;

namespace game {

namespace {
std::string KeyOfBet() { return PlayerMark() + "UserBet"; } // in Settings
constexpr std::int64_t kSteps[] = {500, 1000, 10'000, 50'000};
constexpr int kChangesToNextStep = 10;
constexpr float kSecondsUntilRepeat = 0.5f, kSecondsBetweenRepeats = 0.15f;
}

class BowlingRaceBigWinWindow final : public WindowBase {
public:
    void OnCreate() override {
        plus->pressed.Connect(this, [this] { OnDown(true); });
        mus->pressed.Connect(this, [this] { OnDown(false); });
        plus->released.Connect(this, &BowlingRaceBigWinWindow::ResetLevel);
        mus->released.Connect(this, &BowlingRaceBigWinWindow::ResetLevel);
    }
    // As long as "plus" or "minus" is held, it changes the bet again and again, in steps that grow.
    void OnUpdate() override {
        if (!hold.isHeld) return;
        const Button& held = hold.isAdd ? *plus : *mus;
        if (!held.IsInteractable()) return ResetLevel();
        hold.seconds += Clock::FrameDelta();
        if (hold.seconds < kSecondsUntilRepeat + kSecondsBetweenRepeats) return;
        hold.seconds -= kSecondsBetweenRepeats;
        if (!ChangeBet()) return ResetLevel();
        continusBetCount++;
        if (continusBetCount % kChangesToNextStep == 0)
            hold.currentBetStepLevel = std::min(hold.currentBetStepLevel + 1, int(std::size(kSteps)) - 1);
    }

private:
    static std::int64_t Coins() { return Player().coin; }

    void OnEnterBegin(const std::any&) override {
        subscriptions.Clear();
        subscriptions.Add<EGameEvent::SwitchToBackground>(this, &BowlingRaceBigWinWindow::ResetLevel);
        subscriptions.Add<EGameEvent::CoinChanged>(this, &BowlingRaceBigWinWindow::OnCoinChanged);
        ResetLevel();
        background->SetSprite(Module<GameResManager>::Instance()->BackgroundTexture());
        const auto* match = FindRow<MatchConfigData>(0); // the row for bets
        enterFee = match ? match->enterFee : kSteps[0];
        const auto lastBet = ParseNumber<std::int64_t>(Settings::GetString(KeyOfBet(), ""));
        currentBet = WithinPurse(lastBet.value_or(enterFee));
        RefreshBetText();
        topBar->SetupPlayerInfo();
        topBar->UpdateAchievementDot();
        topBar->UpdateMailDot();
    }
    void OnLeaveBegin() override {
        subscriptions.Clear();
        ResetLevel();
    }
    void OnCoinChanged(bool) {
        currentBet = WithinPurse(currentBet);
        RefreshBetText();
    }
    // The bet that is nearest to this amount: between the least one and all that the player has.
    std::int64_t WithinPurse(std::int64_t amount) const {
        return std::clamp(amount, enterFee, std::max(enterFee, Coins()));
    }

    void RefreshBetText() {
        ApplyStyle(bet->Owner(), Coins() < currentBet ? "bet-beyond" : "bet-fair");
        bet->SetText(GameUtil::FormatCurrency(currentBet));
        play->Sell({.type = CostType::Coin, .num = currentBet}, LocalizeKey::Get("lobby_play"),
                   [this, amount = currentBet] { OnPlay(amount); });
        RefreshButtons();
    }
    void RefreshButtons() {
        const bool isPoor = Coins() < enterFee; // then a touch of any button says so
        mus->SetInteractable(isPoor || currentBet > enterFee);
        plus->SetInteractable(isPoor || currentBet < Coins());
        allIn->SetInteractable(plus->IsInteractable());
    }
    bool CanPlay() { // tells the player what is missing
        if (Coins() >= enterFee) return true;
        UIManager::Instance().ShowLackCoinPopup();
        return false;
    }
    void SetBet(std::int64_t amount) {
        currentBet = WithinPurse(amount);
        Settings::SetString(KeyOfBet(), std::to_string(currentBet));
        RefreshBetText();
    }

    // By one step, up or down. False if the player can't bet at all.
    bool ChangeBet() {
        if (!CanPlay()) return false;
        AudioManager::Instance().PlayEffect(AudioEnum::click);
        const std::int64_t step = kSteps[hold.currentBetStepLevel];
        SetBet(hold.isAdd ? currentBet + step : currentBet - step);
        return true;
    }
    void OnDown(bool adds) {
        hold.isAdd = adds;
        hold.seconds = 0;
        hold.isHeld = ChangeBet();
    }
    void ResetLevel() { hold = {}; } // the button was let go, or can't go on

    void OnAllIn() {
        if (CanPlay()) SetBet(Coins());
    }
    void OnPlay(std::int64_t amount) {
        if (!CanPlay()) return;
        Match().InitializeMatch(EMatchType::BigWin, {}, amount, Equipment().useEquipBallList);
        UIManager::Instance().ShowWindow(EWindow::MatchSearch);
    }

    std::int64_t currentBet = 0, enterFee = 0; // enterFee: the least bet
    struct Hold {
        bool isHeld = false, isAdd = false; // whether a button is held, and whether that is "plus"
        float seconds = 0;                  // so far, less those between the repeats
        int currentBetStepLevel = 0;        // the place in kSteps
    } hold;
    int continusBetCount = 0; // repeats in all holds: who holds again and again soon gets larger steps
    Subscriptions subscriptions;

    using Self = BowlingRaceBigWinWindow;
    Part<Image> background{this, "background"};
    Part<TopBar> topBar{this, "topbar"};
    Part<Text> bet{this, "bet"};
    Part<Button> plus{this, "plus"}, mus{this, "mus"}; // `mus`: minus
    Part<Button> allIn{this, "allIn", &Self::OnAllIn};
    Part<UICostButton> play{this, "play"};
};
REGISTER_WINDOW(BowlingRaceBigWin, BowlingRaceBigWinWindow, Page, "BowlingRaceBigWin", "赛事界面-大奖赛")

}
