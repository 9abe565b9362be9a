// A cup: how far the player has come, the way in, and on to the next match.
#include "common/records/PurchaseRecords.h"
#include "common/rules/CupFee.h"
#include "common/tables/ShopTables.h"
#include "engine/canvas/Slider.h"
#include "engine/tween/Tween.h"
#include "game/api/TournamentRoutes.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/log/GameException.h"
#include "game/core/service/Module.h"
#include "game/core/signal/Money.h"
#include "game/core/util/LocalizeKey.h"
#include "game/core/util/TextLabel.h"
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

constexpr int kStages = 4;

float Way(int stages) { return std::clamp(float(stages) / kStages, 0.f, 1.f); }

}

class CupStageView final : public View {
public:
    enum class State { Later, Next, Won, Lost };

    void Show(const TournamentConfigData& cup, int stage) {
        const bool isFinal = stage == kStages - 1;
        isFinal ? title->SetKey("cup_final") : title->SetText(LocalizeKey::Format("cup_round", stage + 1));
        title->Owner().rect->SetAnchoredPosition({44, isFinal ? 0.f : 30.f});
        for (int i = 0; i < int(stars->Children().size()); i++)
            stars->Children()[std::size_t(i)]->SetActive(!isFinal && i <= stage);
        ShowCupPrizes(cup, stage, *money, *equipment);
    }
    void SetState(State state) {
        next->SetActive(state == State::Next);
        lost->SetActive(state == State::Lost);
        money->SetOwned(state == State::Won);
        equipment->SetOwned(state == State::Won);
        stars->Need<LevelStarView>().SetLevel(state == State::Won ? kStages : 0);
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
        if (shown.stage != EStage::NotEnter || isFetching) return;
        const auto& run = Cups().tournamentInfo;
        if (run && run->stage != EStage::NotEnter)
            Setup(); // what was paid has arrived late
        else if (HasBecomeFree())
            Fetch();
    }

private:
    using State = CupStageView::State;

    void OnEnterBegin(const std::any& opened) override {
        const auto* data = OpenedWith<TournamentWindowData>(opened);
        const auto& run = Cups().tournamentInfo;
        isFetching = false;
        hasMoved = data && data->refreshProgress && run && run->stage >= EStage::First;
        background->SetSprite(Module<GameResManager>::Instance()->BackgroundTexture());
        cupShown->Play();
        Setup();
    }

    void OnEnterEnd(const std::any&) override {
        constexpr float kSeen = 1.5f; // seconds, of the last step
        if (hasMoved) UpdateAnimation();
        if (!isFetching) // in the background
            NetworkManager::GetTournamentInfo([isOpen = ThisOpening(), this](EErrorCode code, auto&) {
                if (code == EErrorCode::None && isOpen())
                    CallAfter(*this, hasMoved ? kSeen : 0, WhileShown(&TournamentWindow::CheckRun));
            });
    }
    // A match that the player never came to is lost all the same. Where a run has ended stays to be seen,
    // with the way into the next one.
    void CheckRun() {
        const auto& run = Cups().tournamentInfo;
        if (shown.stage == EStage::NotEnter || !run || run->stage == shown.stage) return;
        const bool goesOn = start->Owner().IsActiveSelf();
        hasMoved = false;
        if (goesOn || run->stage != EStage::NotEnter || run->id != shown.id) return Setup();
        shown = *run;
        ShowButtons(*FindRow<TournamentConfigData>(run->id));
    }

    // ---- what is seen

    void Setup() {
        const int league = OwnLeague();
        start->Owner().SetActive(false);
        pay->Owner().SetActive(false);
        purse->Owner().SetActive(false);
        freeIn->Owner().SetActive(false);
        const auto& run = Cups().tournamentInfo;
        const auto* cup = run ? FindRow<TournamentConfigData>(run->id) : nullptr;
        if (cup) ShowPrizes(*cup);
        if (!hasMoved && (!cup || eloId != league || HasBecomeFree())) Fetch();
        if (!cup) return;
        shown = *run;
        if (hasMoved) return ShowBefore();
        ShowNow();
        ShowButtons(*cup);
    }

    void ShowPrizes(const TournamentConfigData& cup) {
        for (int i = 0; i < kStages; i++) rows[std::size_t(i)]->Show(cup, i);
    }

    int Played() const { return std::max(int(shown.stage) - int(EStage::NotStart), 0); }
    int Won() const { return Played() - (Played() > 0 && !shown.win); }

    void ShowWon(int won) {
        for (int i = 0; i < int(stars->Children().size()); i++)
            stars->Children()[std::size_t(i)]->Need<Image>().SetSprite(
                i < won ? GameResManager::GetStarBright() : GameResManager::GetStarDark());
        for (int i = 0; i < kStages; i++) rows[std::size_t(i)]->SetState(i < won ? State::Won : State::Later);
        glow->SetActive(won == kStages || Played() < kStages);
    }
    void ShowNow() {
        progress->Set(Way(Played()), false);
        ShowWon(Won());
        if (Won() < Played())
            rows[std::size_t(Won())]->SetState(State::Lost);
        else if (Won() < kStages)
            rows[std::size_t(Won())]->SetState(State::Next);
    }

    // As it was before the match; the step since then is seen once the window is there.
    void ShowBefore() {
        progress->Set(Way(Played() - 1), false);
        ShowWon(Played() - 1);
    }
    void UpdateAnimation() {
        constexpr float kSeconds = 1;
        Tween::Slide(*progress, Way(Played()), kSeconds).OnComplete(WhileShown(&TournamentWindow::OnMoved));
    }
    void OnMoved() {
        ShowNow();
        AudioManager::Instance().PlayEffect(shown.win ? AudioEnum::panelEnter : AudioEnum::fail);
        if (!shown.win || shown.stage == EStage::Fourth) return;
        ShowStart("continue_challenge");
        start->Owner().SetLocalScale({0.6f, 0.6f, 1});
        Tween::Scale(start->Owner(), {1, 1, 1}, 0.25f).SetEase(Ease::OutBack);
    }

    void ShowStart(const char* key) {
        start->Owner().SetActive(true);
        start->SetInteractable(true);
        start->Owner().GetInChildren<engine::Text>()->SetKey(key);
    }
    void ShowButtons(const TournamentConfigData& cup) {
        if (shown.stage == EStage::NotStart) return ShowStart("start");
        if (shown.stage != EStage::NotEnter) {
            if (shown.win && shown.stage != EStage::Fourth) ShowStart("continue_challenge");
            return;
        }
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
        const double wait = Cups().GetTournamentFreeEnterTime();
        freeIn->Owner().SetActive(wait > 0);
        if (wait > 0) freeIn->CountDown(Countdown(wait));
    }

    // ---- the run, as the server has it

    // Nobody pays for what costs nothing since midnight.
    static bool HasBecomeFree() {
        const auto& run = Cups().tournamentInfo;
        return run && run->freeEnterRemainTime > 0 && Cups().GetTournamentFreeEnterTime() <= 0;
    }
    void Fetch() {
        isFetching = true;
        WaitFor(NetworkManager::GetTournamentInfo(WhileShown(&TournamentWindow::OnFetched)));
    }
    void OnFetched(EErrorCode code, const std::string&) {
        auto close = WhileShown(&TournamentWindow::Close);
        const auto& run = Cups().tournamentInfo;
        if (code == EErrorCode::None && !(run && FindRow<TournamentConfigData>(run->id))) {
            GameLog::LogError("null tournament info");
            code = EErrorCode::NullResponseData;
        }
        if (code != EErrorCode::None)
            return AnswerFailure({.no = LocalizeKey::no(), .noHandler = close}, code,
                                 WhileShown(&TournamentWindow::Fetch), "");
        isFetching = false;
        eloId = OwnLeague();
        Setup();
    }

    // ---- in

    void StartTournamentMatch() {
        if (shown.stage != EStage::NotEnter) {
            GameLog::Log("searching for a cup match");
            return SearchMatch();
        }
        if (shown.enterFree || CanPay()) RequestEnterTournament();
    }
    static CupFee Fee(const TournamentConfigData& cup) {
        const auto* product =
            cup.entryFeeType == CostType::CP ? FindRow<IdentifierData>(cup.entryFee) : nullptr;
        return FeeOf(cup, product, CanBeHad(CostType::CP));
    }
    bool CanPay() const {
        const auto* cup = FindRow<TournamentConfigData>(shown.id);
        const CupFee fee = cup ? Fee(*cup) : CupFee{CostType::CP};
        if (fee.type == CostType::CP) return false;
        const bool isCash = fee.type == CostType::Cash;
        if ((isCash ? Player().cash : Player().coin) >= fee.amount) return true;
        isCash ? UIManager::Instance().ShowLackCashPopup() : UIManager::Instance().ShowLackCoinPopup();
        return false;
    }

    void OnCostStart() {
        const auto* cup = FindRow<TournamentConfigData>(shown.id);
        if (!cup) return;
        if (Fee(*cup).type != CostType::CP) {
            if (CanPay()) RequestEnterTournament();
            return;
        }
        const auto* product = FindRow<IdentifierData>(cup->entryFee);
        if (!product) return GameLog::LogError("Get identifier error", cup->entryFee);
        IAPManager::Instance().PurchaseTournamentEntry(
            product->cpAndroid, [isOpen = ThisOpening(), this](EErrorCode code, auto&) {
                if (isOpen() && HasPaid(code)) SearchMatch(); // else the player is in for the next time
            });
    }

    void RequestEnterTournament() {
        GameLog::Log("entering the cup");
        Request([isFree = shown.enterFree](
                    auto reply) { return NetworkManager::EnterTournamentRequest(isFree, reply); },
                &TournamentWindow::OnEntered,
                {.answer = GameUtil::IfRefused(WhileShown(&TournamentWindow::Fetch))});
    }
    void OnEntered() {
        RaiseMoneyChanged();
        SearchMatch();
    }

    void SearchMatch() {
        Module<MatchInfoKeeper>::Instance()->InitializeMatch(
            EMatchType::Tournament, {}, 0, Module<EquipDataKeeper>::Instance()->useEquipBallList);
        UIManager::Instance().ShowWindow(EWindow::MatchSearch);
    }

    void OnClickTip() { UIManager::Instance().ShowBubblePopupWindow(*rules); }

    TournamentInfo shown;
    int eloId = -1; // of the league for which the run was fetched
    bool hasMoved = false, isFetching = false;
    std::vector<CupStageView*> rows; // the first match first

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
