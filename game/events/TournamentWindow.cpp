// The window of a cup: four matches in a row, each with its prizes. The first defeat ends the run. The
// window shows how far the player has come, lets the player in, for a fee or for free, and leads on to the
// next match.
#include "common/records/PurchaseRecords.h"
#include "common/rules/CupFee.h"
#include "common/tables/ShopTables.h"
#include "engine/canvas/Slider.h"
#include "engine/tween/Tween.h"
#include "game/api/TournamentRoutes.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/service/Module.h"
#include "game/core/signal/Money.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/Halls.h"
#include "game/data/Offers.h"
#include "game/data/Sync.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/TournamentDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/actions/Delivery.h"
#include "game/ui/actions/IAPManager.h"
#include "game/ui/cells/CupPrizes.h"
#include "game/ui/cells/PurseView.h"
#include "game/ui/framework/BubblePopupWindow.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/transition/Transition.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "game/ui/framework/widgets/LevelStarView.h"
#include "game/ui/framework/widgets/UICostButton.h"
#include "game/ui/openings/TournamentWindowData.h"

using namespace engine;

namespace game {

namespace {
constexpr int kMatches = 4;
}

// One match of the cup: its name, its prizes, and how it has ended.
class CupStageView final : public View {
public:
    enum class State { Later, Next, Won, Lost };

    // `match` counts from 0.
    void Show(const TournamentConfigData& cup, int match) {
        const bool isFinal = match == kMatches - 1;
        if (isFinal)
            title->SetKey("cup_final");
        else
            title->SetText(LocalizeKey::Format("cup_round", match + 1));
        title->Owner().rect->SetAnchoredPosition({44, isFinal ? 0.f : 30.f}); // the final has no stars below
        for (int i = 0; i < int(stars->Children().size()); i++)
            stars->Children()[std::size_t(i)]->SetActive(!isFinal && i <= match);
        ShowCupPrizes(cup, match, *money, *equipment);
    }
    void SetState(State state) {
        const bool isWon = state == State::Won;
        next->SetActive(state == State::Next);
        lost->SetActive(state == State::Lost);
        money->SetOwned(isWon);
        equipment->SetOwned(isWon);
        stars->Need<LevelStarView>().SetLevel(isWon ? kMatches : 0); // all of them shine, or none
    }

private:
    Part<engine::Text> title{this, "title"};
    Part<> next{this, "next"}, lost{this, "lost"}, stars{this, "stars"};
    Part<UICommonItemView_S> money{this, "money"}, equipment{this, "equipment"};
};
REGISTER_COMPONENT(CupStageView)

class TournamentWindow final : public WindowBase {
public:
    static void FillSample() {
        Cups().SetTournamentInfo({.id = 1, .uuid = "sample", .stage = EStage::Second, .win = true});
    }

    void OnCreate() override {
        for (auto& child : stages->Children()) rows.insert(rows.begin(), &child->Need<CupStageView>());
    }
    void OnUpdate() override {
        const bool isOutside = shown.stage == EStage::NotEnter;
        if (!isOutside || phase == Phase::Fetching) return;
        const auto& run = Cups().tournamentInfo;
        if (run && run->stage != EStage::NotEnter)
            Setup(); // an entry that was paid before has arrived late
        else if (HasBecomeFree())
            Fetch();
    }

private:
    using State = CupStageView::State;

    void OnEnterBegin(const std::any& opened) override {
        const auto* data = OpenedWith<TournamentWindowData>(opened);
        const auto& run = Cups().tournamentInfo;
        const bool isAfterMatch = data && data->refreshProgress && run && run->stage >= EStage::First;
        phase = isAfterMatch ? Phase::AfterMatch : Phase::Settled;
        background->SetSprite(Module<GameResManager>::Instance()->BackgroundTexture());
        cupShown->Play();
        Setup();
    }
    void OnEnterEnd(const std::any&) override {
        if (phase == Phase::AfterMatch) UpdateAnimation();
        if (phase != Phase::Fetching) FetchQuietly();
    }

    // ---- what is shown, in the course of an opening:
    // 1. Setup shows the run as it is known here. Where that can't be right any more, Fetch asks the server,
    //    and OnFetched calls Setup again.
    // 2. After a match, Setup shows how things were before, and UpdateAnimation the step from there.
    // 3. FetchQuietly asks whether the server has ended the run meanwhile, which ShowIfEnded shows.

    void Setup() {
        start->Owner().SetActive(false);
        pay->Owner().SetActive(false);
        purse->Owner().SetActive(false);
        freeIn->Owner().SetActive(false);
        const auto& run = Cups().tournamentInfo;
        const auto* cup = run ? FindRow<TournamentConfigData>(run->id) : nullptr;
        if (cup) ShowPrizes(*cup);
        const bool isOld = !cup || fetchedLeague != OwnLeague() || HasBecomeFree(); // each league has its cup
        if (isOld && phase != Phase::AfterMatch) Fetch(); // whose answer is new in all three respects
        if (!cup) return;
        shown = *run;
        if (phase == Phase::AfterMatch) return ShowBeforeMatch();
        ShowProgress();
        ShowButtons(*cup);
    }

    CupStageView& Row(int match) const { return *rows.at(std::size_t(match)); }
    void ShowPrizes(const TournamentConfigData& cup) {
        for (int i = 0; i < kMatches; i++) Row(i).Show(cup, i);
    }

    int Played() const { return std::max(int(shown.stage) - int(EStage::NotStart), 0); }
    int Won() const {
        const bool hasLost = Played() > 0 && !shown.win; // the last one: a run ends with it
        return hasLost ? Played() - 1 : Played();
    }
    bool HasNextMatch() const { return shown.win && shown.stage != EStage::Fourth; }
    static float PartOfWay(int matches) { return std::clamp(float(matches) / kMatches, 0.f, 1.f); }

    void ShowWon(int won) {
        for (int i = 0; i < int(stars->Children().size()); i++)
            stars->Children()[std::size_t(i)]->Need<Image>().SetSprite(
                i < won ? GameResManager::GetStarBright() : GameResManager::GetStarDark());
        for (int i = 0; i < kMatches; i++) Row(i).SetState(i < won ? State::Won : State::Later);
        glow->SetActive(won == kMatches || Played() < kMatches); // the cup shines until its final is lost
    }
    void ShowProgress() {
        progress->Set(PartOfWay(Played()), false);
        ShowWon(Won());
        if (Won() < Played())
            Row(Won()).SetState(State::Lost);
        else if (Won() < kMatches)
            Row(Won()).SetState(State::Next);
    }

    // ---- after a match: first all is as it was before, then the player sees the step

    void ShowBeforeMatch() {
        const int before = Played() - 1; // all won, or there would have been no match
        progress->Set(PartOfWay(before), false);
        ShowWon(before);
    }
    void UpdateAnimation() {
        constexpr float kSeconds = 1;
        Tween::Slide(*progress, PartOfWay(Played()), kSeconds)
            .OnComplete(WhileShown(&TournamentWindow::OnStepShown));
    }
    void OnStepShown() {
        ShowProgress();
        AudioManager::Instance().PlayEffect(shown.win ? AudioEnum::panelEnter : AudioEnum::fail);
        if (!HasNextMatch()) return;
        ShowStart("continue_challenge");
        start->Owner().SetLocalScale({0.6f, 0.6f, 1});
        Tween::Scale(start->Owner(), {1, 1, 1}, 0.25f).SetEase(Ease::OutBack);
    }

    // ---- buttons

    void ShowButtons(const TournamentConfigData& cup) {
        if (shown.stage == EStage::NotEnter)
            ShowWayIn(cup);
        else if (shown.stage == EStage::NotStart)
            ShowStart("start");
        else if (HasNextMatch())
            ShowStart("continue_challenge");
    }
    void ShowWayIn(const TournamentConfigData& cup) {
        if (shown.enterFree) return ShowStart("free_enter");
        if (shown.isDayOver) {
            ShowStart("activity_availabel_tomorrow");
            start->SetInteractable(false);
        } else {
            const CupFee fee = Fee(cup);
            pay->Owner().SetActive(true);
            pay->Sell({fee.type, fee.amount, fee.amount}, LocalizeKey::Get("entryFee"),
                      [this] { OnCostStart(); });
            purse->ShowFor(fee.type);
        }
        const double secondsUntilFree = Cups().GetTournamentFreeEnterTime();
        freeIn->Owner().SetActive(secondsUntilFree > 0);
        if (secondsUntilFree > 0) freeIn->CountDown(Countdown(secondsUntilFree));
    }
    void ShowStart(const char* key) {
        start->Owner().SetActive(true);
        start->SetInteractable(true);
        NeedInside<engine::Text>(start->Owner()).SetKey(key);
    }

    // ---- the run, as the server has it

    // At midnight, an entry becomes free. Only the server can say so; until it has, the window would show a
    // price.
    static bool HasBecomeFree() {
        const auto& run = Cups().tournamentInfo;
        return run && run->freeEnterRemainTime > 0 && Cups().GetTournamentFreeEnterTime() <= 0;
    }

    void Fetch() {
        phase = Phase::Fetching;
        WaitFor(NetworkManager::GetTournamentInfo(WhileShown(&TournamentWindow::OnFetched)));
    }
    void OnFetched(EErrorCode code, const std::string&) {
        const auto& run = Cups().tournamentInfo;
        const bool isKnown = run && FindRow<TournamentConfigData>(run->id);
        if (code == EErrorCode::None && !isKnown) {
            GameLog::LogError("null tournament info");
            code = EErrorCode::NullResponseData;
        }
        if (code != EErrorCode::None)
            return AnswerFailure({.no = LocalizeKey::no(), .noHandler = WhileShown(&TournamentWindow::Close)},
                                 code, WhileShown(&TournamentWindow::Fetch), "");
        phase = Phase::Settled;
        fetchedLeague = OwnLeague();
        Setup();
    }

    void FetchQuietly() {
        constexpr float kStepSeconds = 1.5f; // the player sees the last step before anything changes
        NetworkManager::GetTournamentInfo([isOpen = ThisOpening(), this](EErrorCode code, auto&) {
            if (code != EErrorCode::None || !isOpen()) return; // what is shown stays
            CallAfter(*this, phase == Phase::AfterMatch ? kStepSeconds : 0,
                      WhileShown(&TournamentWindow::ShowIfEnded));
        });
    }
    // The server may have ended the run: a match that the player never came to is lost all the same.
    void ShowIfEnded() {
        const auto& run = Cups().tournamentInfo;
        if (shown.stage == EStage::NotEnter || !run || run->stage == shown.stage) return;
        phase = Phase::Settled;
        const bool offersMatch = shown.stage == EStage::NotStart || HasNextMatch();
        const bool showsEnd = !offersMatch && run->stage == EStage::NotEnter && run->id == shown.id;
        if (!showsEnd) return Setup();
        // How the run has ended stays to be seen, and the way into the next one appears below.
        shown = *run;
        ShowButtons(*FindRow<TournamentConfigData>(run->id)); // it is there, as the same cup was shown before
    }

    // ---- into the run, and to its next match

    // The button says "Start", "Continue" or "Enter free".
    void StartTournamentMatch() {
        if (shown.stage != EStage::NotEnter) {
            GameLog::Log("searching for a cup match");
            SearchMatch();
        } else if (shown.enterFree) {
            RequestEnterTournament();
        }
    }

    // CostType::CP is real money, for which a store sells the entry.
    static CupFee Fee(const TournamentConfigData& cup) {
        const auto* product =
            cup.entryFeeType == CostType::CP ? FindRow<IdentifierData>(cup.entryFee) : nullptr;
        return FeeOf(cup, product, CanBeHad(CostType::CP));
    }
    void OnCostStart() {
        const auto* cup = FindRow<TournamentConfigData>(shown.id);
        if (!cup) return;
        const CupFee fee = Fee(*cup);
        if (fee.type == CostType::CP) return BuyInStore(*cup);
        const bool isCash = fee.type == CostType::Cash;
        if ((isCash ? Player().cash : Player().coin) >= fee.amount)
            RequestEnterTournament();
        else if (isCash)
            UIManager::Instance().ShowLackCashPopup();
        else
            UIManager::Instance().ShowLackCoinPopup();
    }
    void BuyInStore(const TournamentConfigData& cup) {
        const auto* product = FindRow<IdentifierData>(cup.entryFee);
        if (!product) return GameLog::LogError("Get identifier error", cup.entryFee);
        IAPManager::Instance().PurchaseTournamentEntry(
            product->cpAndroid, [isOpen = ThisOpening(), this](EErrorCode code, auto&) {
                if (isOpen() && CheckPayment(code))
                    SearchMatch(); // if it has closed, the entry is kept for later
            });
    }

    void RequestEnterTournament() {
        GameLog::Log("entering the cup");
        const auto send = [isFree = shown.enterFree](auto reply) {
            return NetworkManager::EnterTournamentRequest(isFree, reply);
        };
        Request(send, &TournamentWindow::OnEntered,
                {.answer = GameUtil::IfRefused(WhileShown(&TournamentWindow::Fetch))});
    }
    void OnEntered() {
        RaiseMoneyChanged();
        SearchMatch();
    }

    void SearchMatch() {
        Match().InitializeMatch(EMatchType::Tournament, {}, 0, Equipment().useEquipBallList);
        UIManager::Instance().ShowWindow(EWindow::MatchSearch);
    }

    void OnClickTip() { UIManager::Instance().ShowBubblePopupWindow(*rules); }

    TournamentInfo shown;   // the run as the window shows it; Cups() may know a newer one
    int fetchedLeague = -1; // the player's league when the run was last fetched; -1: never
    enum class Phase {
        Settled,
        Fetching,   // the player waits for the run
        AfterMatch, // opened to show what a match has changed; until ShowIfEnded finds more
    } phase{};
    std::vector<CupStageView*> rows; // of the layout: kMatches; the first one is the lowest on the screen

    using Self = TournamentWindow;
    Part<Image> background{this, "background"};
    Part<MonoTransition> cupShown{this, "cup/shown"};
    Part<Slider> progress{this, "progress"};
    Part<> stars{this, "stars"}, stages{this, "stages"}, glow{this, "glow"};
    Part<BubblePopupWindow> rules{this, "rules"};
    Part<UICostButton> pay{this, "pay"};
    Part<PurseView> purse{this, "purse"};
    Part<CountdownLabel> freeIn{this, "freeIn"};
    Part<Button> start{this, "start", &Self::StartTournamentMatch}, tips{this, "tips", &Self::OnClickTip};
};
REGISTER_WINDOW(Tournament, TournamentWindow, Page, "Tournament", "锦标赛界面")

}
