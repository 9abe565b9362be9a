#include "common/rules/LadderPoints.h"
#include "engine/base/Clock.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/RectTransform.h"
#include "engine/platform/Input.h"
#include "engine/tween/Tween.h"
#include "game/api/BattleRequests.h"
#include "game/api/RankRoutes.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/log/GameException.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/core/state/GameState.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/Sync.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/TournamentDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/data/managers/MoPubAdManager.h"
#include "game/match/DuelPlayer.h"
#include "game/match/SearchAnimationControl.h"
#include "game/net/GameRequestManager.h"
#include "game/play/battle/BattleWindow.h"
#include "game/play/battle/ScrollViewShape.h"
#include "game/play/match/NewMatchPlay.h"
#include "game/ui/cells/NumberChange.h"
#include "game/ui/cells/UICoinAnimation.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/transition/Transition.h"
#include "game/ui/guide/Guide.h"

using namespace engine;

namespace game {

// Looks for an opponent for the match that MatchInfoKeeper describes, shows both players, and begins the
// match. The match server is asked again and again until it has found somebody.
class MatchSearchWindow final : public WindowBase {
public:
    void OnBack() override { Cancel(); }

private:
    // ---- coming and going

    void OnEnterBegin(const std::any&) override {
        MatchConnection().SetRetryConnect(true);
        connectionError =
            SignalMgr::Subscribe<EGameEvent::ConnectionError>(this, &MatchSearchWindow::OnConnectionLost);
        quiet = UIManager::Instance().KeepQuiet();
        awaitingOpponent = AwaitOpponent();
        bet = Match().betCoin;
        isTelling = false; // a match may have taken the last message away, unread
        heardAt = Clock::GameTime();
        if (Player().seasonUpdateRemain.IsOver())
            NetworkManager::GetSeasonInfo({}); // its end changes ratings
        ShowSearch();
        searching.Begin(AudioEnum::matchSearching);
        if (Match().matchType == EMatchType::Solo)
            StartTask(UIManager::Instance(), MoPubAdManager::RequireRewardVideo());
        BattleWindow::isFirstMatch = GuideManager::guidingTutorial;
        if (!BattleWindow::isFirstMatch) return;
        HideCancelButton();
        GuideManager::FinishGuidePVP();
    }

    void OnEnterEnd(const std::any&) override { Connect(); }

    void OnLeaveBegin() override {
        // The server may have found an opponent all the same, and taken the fee. When the player doesn't
        // come, it gives that back: then the game asks what the player has.
        constexpr float kServerWaits = 50; // seconds
        CallAfter(UIManager::Instance(), kServerWaits, Sync::Ask);
        connectionError.Reset();
        connectingAgain.Stop();
        quiet.reset();
        awaitingOpponent.reset();
        stake.reset();
        searching.End();
        StopSearch();
        shapes->Dispose();
        MatchConnection().SetRetryConnect(false);
    }

    void StopSearch() {
        if (search) search->Abort();
        if (cancel) cancel->Abort();
        search.reset();
        cancel.reset();
    }

    // Nobody looks for an opponent any more.
    void Quit() {
        Close();
        MatchConnection().InitiativeDisConnect();
    }
    void QuitWith(const std::string& message) {
        Quit();
        UIManager::Instance().ShowCommonPopupOK("", message, LocalizeKey::ok());
    }

    // ---- what is shown

    void ShowSearch() {
        const bool isCup = Match().matchType == EMatchType::Tournament;
        meet->Stop();
        meet->ResetState();
        pot->SetActive(false);
        faces->Run();
        self->SetPlayer(Player().GetPlayerInfo());
        Tween::KillAll(*bottom);
        bottom->rect->SetAnchoredPosition({});
        close->SetInteractable(true);
        rack->SetActive(!isCup);
        stars->SetActive(isCup);
        if (isCup)
            ShowMatchesWon();
        else
            shapes->SetPinAnim(); // the racks that may come run past
    }
    void ShowMatchesWon() {
        const auto& cup = Cups().tournamentInfo;
        const int won = cup ? int(cup->stage) - int(EStage::NotStart) : 0;
        for (int i = 0; i < int(stars->Children().size()); i++)
            stars->Children()[i]->Need<Image>().SetSprite(i < won ? GameResManager::GetStarBright()
                                                                  : GameResManager::GetStarDark());
    }

    void HideCancelButton() {
        close->SetInteractable(false);
        Tween::Anchored(*bottom->rect, {kKeep, -500}, 0.5f).SetEase(Ease::InCubic);
    }

    // ---- the search

    void Connect() { MatchConnection().Reconnect(WhileShown(&MatchSearchWindow::OnConnected)); }
    void OnConnected(bool isOpen) {
        constexpr float kSecondsBetweenQuestions = 3;
        if (!isOpen) return OnConnectionLost();
        if (search) return; // a request that waits goes out again by itself
        search = BattleRequests::MatchSearch();
        search->OnResponse(WhileShown(&MatchSearchWindow::OnMatchSearchCallback))
            .OnTimeout([isOpen = ThisOpening(), this](auto&) {
                if (isOpen()) QuitWith(LocalizeKey::Get("match_timeout"));
            })
            .SendUntilManualAbort(kSecondsBetweenQuestions);
    }

    void OnMatchSearchCallback(EErrorCode code, const std::optional<MatchSearchResponseData>& found) {
        heardAt = Clock::GameTime();
        switch (code) {
        case EErrorCode::MatchSearching:
            return; // nobody yet
        case EErrorCode::ConfigChanged:
            return Tell(GameUtil::TroubleText(code), &GameFramework::ReloadGame);
        case EErrorCode::ItemLocked:
            return Tell(GameUtil::TroubleText(code), {});
        case EErrorCode::CoinNotEnough:
            Quit();
            return UIManager::Instance().ShowLackCoinPopup();
        case EErrorCode::None:
            // While the player tries to leave, or has a finger on the button for it, the match doesn't
            // begin. If that comes to nothing, the next answer says the same again.
            if (cancel || IsLeavePressed()) return;
            if (found && !found->uuid.empty() && found->opponentInfo) return OnFound(*found);
            return QuitWith(GameUtil::TroubleText(EErrorCode::MatchFailed));
        default:
            QuitWith(GameUtil::TroubleText(code));
        }
    }

    // The search goes on, and each answer says the same: the next message waits until this one is read.
    void Tell(const std::string& message, PopupHandler then) {
        if (isTelling) return;
        isTelling = true;
        auto read = Guarded(this, [this, then] {
            isTelling = false;
            if (then) then();
        });
        UIManager::Instance().ShowCommonPopupOK("", message, LocalizeKey::ok(), read, read);
    }

    // ---- leaving

    bool IsLeavePressed() const {
        return std::ranges::any_of(Input::Touches(), [this](const Touch& touch) {
            return CanvasInput::TargetAt(touch.position) == close.Get();
        });
    }
    void Cancel() {
        if (!MatchConnection().IsConnectOpen()) return Quit();
        constexpr float kPatienceSeconds = 15;
        if (cancel) return;
        cancel = BattleRequests::MatchSearchCancel();
        cancel->OnResponse(WhileShown(&MatchSearchWindow::OnCancelled))
            .OnTimeout([isOpen = ThisOpening(), this](auto&) {
                if (isOpen()) Quit();
            })
            .Send(kPatienceSeconds);
        UIManager::Instance().WaitNetmessageLoading(cancel.get());
    }
    void OnCancelled(EErrorCode code, const std::optional<MatchSearchCancelResponseData>& reply) {
        cancel.reset();
        if (code != EErrorCode::None)
            throw NetworkErrorNotHandleException(code); // logged: the search goes on
        if (reply && reply->cancelSuccess) Quit();      // if it is too late, an opponent has been found
    }

    // Tries to connect again, unless the server hasn't been heard for too long.
    void OnConnectionLost() {
        constexpr double kPatienceSeconds = 15, kSecondsBetweenTries = 2;
        if (connectingAgain.IsRunning()) return;
        if (Clock::GameTime() < heardAt + kPatienceSeconds) {
            connectingAgain = CallAfter(*this, kSecondsBetweenTries, [this] { Connect(); });
            return;
        }
        connectionError.Reset();
        StopSearch();
        MatchConnection().InitiativeDisConnect();
        auto leave = WhileShown(&MatchSearchWindow::Close);
        UIManager::Instance().ShowCommonPopupOK("", LocalizeKey::Get("connection_failed"), LocalizeKey::ok(),
                                                leave, leave);
    }

    // ---- the match

    void OnFound(const MatchSearchResponseData& found) {
        stake = MatchEnd::HoldFound();
        connectionError.Reset(); // from now on, the match itself deals with a lost connection
        connectingAgain.Stop();
        StopSearch();
        HideCancelButton();
        NoteBegunMatch(found);
        StartTask(*this, Meet());
    }

    // The server has taken the coins that the match costs: the player sees what is left.
    void NoteBegunMatch(const MatchSearchResponseData& found) {
        switch (Match().matchType) {
        case EMatchType::BigWin:
            Player().UpdateCurrency(CurrencyType::Coin, found.currentCoin);
            GAHelper::StartBigwinMatch();
            if (found.betCoin < bet) // the opponent has put in less
                UIManager::Instance().ShowTip(
                    LocalizeKey::Format("race_lower_bet", GameUtil::FormatCurrency(found.betCoin)), true);
            return;
        case EMatchType::Tournament:
            return GAHelper::StartTournament();
        default:
            if (Pot() > 0) Player().UpdateCurrency(CurrencyType::Coin, found.currentCoin);
            GAHelper::StartEloMatch();
        }
    }

    // The coins that the winner takes in a hall of the league. Other matches have none.
    static std::int64_t Pot() {
        const bool isInLeague = Match().matchType == EMatchType::Solo && Player().IsInLeague();
        const auto* hall = FindRow<SceneConfigData>(Match().sceneId);
        return isInLeague && hall ? PotOf(*hall) : 0;
    }

    // Shows the opponent beside the player, and starts the match. MatchInfoKeeper has both from the answer.
    Task Meet() {
        co_await Seconds(faces->StopAt(Match().opponent->Info));
        opponent->SetPlayer(Match().opponent->Info);
        self->SetPlayer(Match().selfPlayer->Info);
        searching.End();
        AudioManager::Instance().PlayEffect(AudioEnum::vsShow);
        meet->Play();
        if (Match().matchType != EMatchType::Tournament) shapes->SetSinglePinShape(Match().PinShapeId);
        co_await Seconds(0.5); // both are in their places
        if (Pot() > 0) FillPot();
        co_await Seconds(1.5);
        GameUtil::EndBattle();           // of the match before, if any
        GameFramework::StartChallenge(); // this window leaves once the lane is there
    }

    void FillPot() {
        pot->SetActive(true);
        for (DuelPlayer* player : {self.Get(), opponent.Get()})
            UICoinAnimation::Fly(*pot, CurrencyType::Coin, player->Place(), pot->Position());
        potCoins->Change(0, Pot(), 1.5);
    }

    std::shared_ptr<void> quiet, awaitingOpponent; // held while it is open; see KeepQuiet and AwaitOpponent
    std::shared_ptr<void> stake; // held once an opponent is found: from then on, leaving costs something
    engine::Connection connectionError;
    SoundLoop searching;
    BattleRequests::Request<MatchSearchResponseData> search;
    BattleRequests::Request<MatchSearchCancelResponseData> cancel;
    bool isTelling = false;     // a message is open
    double heardAt = 0;         // when the server has answered last, on the game's clock
    TaskHandle connectingAgain; // after a pause
    std::int64_t bet = 0;       // the coins that the player wants to put in

    Part<DuelPlayer> self{this, "self"}, opponent{this, "opponent"};
    Part<SearchAnimationControl> faces{this, "faces"};
    Part<ScrollViewShape> shapes{this, "shapes"};
    Part<MonoTransition> meet{this, "meet"}; // the search makes way for the two opponents
    Part<> rack{this, "rack"}, stars{this, "stars"}, pot{this, "pot"}, bottom{this, "bottom"};
    Part<NumberChange> potCoins{this, "potCoins"};
    Part<Button> close{this, "close"}; // calls OnBack, as does the back key while this reacts
};
REGISTER_WINDOW(MatchSearch, MatchSearchWindow, Page, "MatchSearch", "匹配寻找界面")

}
