// How many coins the player puts in for the next match. The winner takes what both have.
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
std::string SavedBet() { return PlayerMark() + "UserBet"; }
constexpr std::int64_t kSteps[] = {500, 1000, 10'000, 50'000};
}

class BowlingRaceBigWinWindow final : public WindowBase {
public:
    void OnCreate() override {
        plus->pressed.Connect(this, [this] { OnDown(true); });
        mus->pressed.Connect(this, [this] { OnDown(false); });
        plus->released.Connect(this, &BowlingRaceBigWinWindow::ResetLevel);
        mus->released.Connect(this, &BowlingRaceBigWinWindow::ResetLevel);
    }
    // A button that is held repeats, in steps that grow.
    void OnUpdate() override {
        constexpr float kHold = 0.5f, kRepeat = 0.15f;
        constexpr int kToNextStep = 10;
        if (!isHeld) return;
        if (!(isAdd ? plus : mus)->IsInteractable()) return ResetLevel();
        heldFor += Clock::FrameDelta();
        if (heldFor < kHold + kRepeat) return;
        heldFor -= kRepeat;
        if (!ChangeBet()) return ResetLevel();
        if (++continusBetCount % kToNextStep == 0)
            currentBetStepLevel = std::min(currentBetStepLevel + 1, int(std::size(kSteps)) - 1);
    }

private:
    static std::int64_t Coins() { return Module<UserInfoKeeper>::Instance()->coin; }

    void OnEnterBegin(const std::any&) override {
        subscriptions.Clear();
        subscriptions.Add<EGameEvent::SwitchToBackground>(this, &BowlingRaceBigWinWindow::ResetLevel);
        subscriptions.Add<EGameEvent::CoinChanged>(this, &BowlingRaceBigWinWindow::OnCoinChanged);
        ResetLevel();
        background->SetSprite(Module<GameResManager>::Instance()->BackgroundTexture());
        enterFee = FindRow<MatchConfigData>(0) ? FindRow<MatchConfigData>(0)->enterFee : kSteps[0];
        currentBet =
            WithinPurse(ParseNumber<std::int64_t>(Settings::GetString(SavedBet(), "")).value_or(enterFee));
        RefreshBetText();
        topBar->SetupPlayerInfo();
        topBar->UpdateAchievementDot();
        topBar->UpdateMailDot();
    }
    void OnLeaveBegin() override {
        subscriptions.Clear();
        ResetLevel();
    }
    // What is shown is what will be put in.
    void OnCoinChanged(bool) {
        currentBet = WithinPurse(currentBet);
        RefreshBetText();
    }
    std::int64_t WithinPurse(std::int64_t amount) const {
        return std::clamp(amount, enterFee, std::max(enterFee, Coins()));
    }

    void RefreshBetText() {
        ApplyStyle(bet->Owner(), Coins() < currentBet ? "bet-beyond" : "bet-fair");
        bet->SetText(GameUtil::FormatCurrency(currentBet));
        play->Sell({.type = CostType::Coin, .num = currentBet}, LocalizeKey::Get("lobby_play"),
                   [this, amount = currentBet] { OnPlay(amount); });
        const bool isPoor = Coins() < enterFee; // which a touch of any of them tells
        mus->SetInteractable(isPoor || currentBet > enterFee);
        plus->SetInteractable(isPoor || currentBet < Coins());
        allIn->SetInteractable(plus->IsInteractable());
    }
    bool CanPlay() {
        if (Coins() >= enterFee) return true;
        UIManager::Instance().ShowLackCoinPopup();
        return false;
    }
    void SetBet(std::int64_t amount) {
        currentBet = WithinPurse(amount);
        Settings::SetString(SavedBet(), std::to_string(currentBet));
        RefreshBetText();
    }

    bool ChangeBet() {
        if (!CanPlay()) return false;
        AudioManager::Instance().PlayEffect(AudioEnum::click);
        const std::int64_t step = kSteps[currentBetStepLevel];
        SetBet(isAdd ? currentBet + step : currentBet - step);
        return true;
    }
    void OnDown(bool adds) {
        isAdd = adds;
        heldFor = 0;
        isHeld = ChangeBet();
    }
    void ResetLevel() {
        isHeld = false;
        currentBetStepLevel = 0;
    }

    void OnAllIn() {
        if (CanPlay()) SetBet(Coins());
    }
    void OnPlay(std::int64_t amount) {
        if (!CanPlay()) return;
        Module<MatchInfoKeeper>::Instance()->InitializeMatch(
            EMatchType::BigWin, {}, amount, Module<EquipDataKeeper>::Instance()->useEquipBallList);
        UIManager::Instance().ShowWindow(EWindow::MatchSearch);
    }

    std::int64_t currentBet = 100, enterFee = 0;
    int currentBetStepLevel = 0, continusBetCount = 0;
    float heldFor = 0;
    bool isAdd = false, isHeld = false;
    Subscriptions subscriptions;

    using Self = BowlingRaceBigWinWindow;
    Part<Image> background{this, "background"};
    Part<TopBar> topBar{this, "topbar"};
    Part<Text> bet{this, "bet"};
    Part<Button> plus{this, "plus"}, mus{this, "mus"};
    Part<Button> allIn{this, "allIn", &Self::OnAllIn};
    Part<UICostButton> play{this, "play"};
};
REGISTER_WINDOW(BowlingRaceBigWin, BowlingRaceBigWinWindow, Page, "BowlingRaceBigWin", "赛事界面-大奖赛")

}
