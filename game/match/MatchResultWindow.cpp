#include "common/records/ChallengeRecords.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/scene/Layout.h"
#include "engine/tween/Tween.h"
#include "game/api/BonusRoutes.h"
#include "game/api/FriendRoutes.h"
#include "game/api/MatchRoutes.h"
#include "game/api/TournamentRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/core/state/GameState.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/Halls.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/data/managers/MoPubAdManager.h"
#include "game/data/managers/TokenManager.h"
#include "game/data/managers/UserFeatureManager.h"
#include "game/match/CardController.h"
#include "game/match/ChallengeStart.h"
#include "game/match/OpponentTalk.h"
#include "game/match/ResultGains.h"
#include "game/match/ResultOutcome.h"
#include "game/play/match/NewMatchPlay.h"
#include "game/ui/actions/FriendActions.h"
#include "game/ui/actions/RewardVideo.h"
#include "game/ui/cells/TokenVialityItem.h"
#include "game/ui/cells/UICoinAnimation.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

// The result of an online match: who has won, and what that has brought. Below it are reward cards
// (CardController), talk with the opponent (OpponentTalk), and the ways on: another match, or back.
class MatchResultWindow final : public WindowBase {
public:
    static void FillSample() { // a victory
        MatchInfoKeeper& match = Match();
        match.opponent = PlayerInfoInMatch{
            .Info = {.name = "Keiko T.",
                     .userId = "204119",
                     .nationId = 110,
                     .eloScore = 1512,
                     .avatarId = 5,
                     .clubInfo = ClubInfo{.clubIcon = 6, .clubName = "Night Owls", .buffLevel = 3}}};
        match.eloScoreBeforeMatch = 1453;
        match.leagueBeforeMatch = OwnLeague();
        match.matchResult = MatchResultResponse{
            .win = true,
            .soloRewardInfo = MatchRewardInfo{.winScore = 27,
                                              .winNum = 4000,
                                              .cardItems = {{int(EquipQuality::A), EItemType::Card, 1}}},
            .opponentEloScore = 1492};
        Player().MaxFreeAwardCount = 6;
        Player().NormalCardColdTime = Countdown(24 * 3600);
    }
    static FinalScore Sample() { return {"84", "71"}; }

    void OnCreate() override {
        cards->ready.Connect(this, &Self::ShowBottomPanel);
        talk->rematch.Connect(this, &Self::OnRematch);
        talk->left.Connect(this, &Self::OnOpponentLeft);
    }
    void OnUpdate() override {
        if (tourVideo->Owner().IsActive()) RewardVideo::UpdateButton(*tourVideo);
        leave->SetInteractable(!start.IsRunning() || start.IsWaiting()); // not once the next match begins
    }
    bool MayLeave() const override { return false; } // only by its buttons, which appear once a card is open

private:
    static EMatchType Type() { return Match().matchType; }
    // In the league, both players put in coins, which the winner takes.
    static bool IsInLeague() { return Type() == EMatchType::Solo && Player().IsInLeague(); }

    // ---- coming and going

    void OnEnterBegin(const std::any& data) override {
        subscription = SignalMgr::Subscribe<EGameEvent::SubscriptionSyncData>(this, &Self::OnSubscription);
        friends.Clear();
        friends.Add<EGameEvent::FriendListRefresh>(this, &Self::OnFriends);
        friends.Add<EGameEvent::OnGetFriendList>(this, &Self::OnFriends);
        NewMatchPlay* match = NewMatchPlay::Current();
        finished = match;
        const auto* sample = OpenedWith<FinalScore>(data);
        isNew = match || sample;
        if (!isNew) { // it comes back from under another window, and is as it was
            if (!rewards->IsActiveSelf()) EndCoinAni(); // that window has interrupted it
            return;
        }
        const FinalScore score = sample ? *sample : FinalScore::Of(*match);
        outcome->ShowScore(score);
        whyLost.clear();
        if (score.local == FinalScore::kNone) whyLost = match->end.Notice(); // a sample has a score
        Setup();
    }

    void OnEnterEnd(const std::any&) override {
        constexpr double kSecondsUntilRatings = 0.75;
        if (finished) GameUtil::EndBattle();
        talk->Begin();
        if (Type() == EMatchType::FriendChallenge)
            tellsOfQuitting = GameFramework::Hold({.lastWord = &TellOfQuitting});
        if (isNew && Type() == EMatchType::Solo) {
            cards->TryGuideOpenCard();
            CallAfter(*this, kSecondsUntilRatings, [this] { outcome->CountRatings(); });
        }
        Bonus().CheckSyncSkyFallPackage();
    }

    // When the player closes the game here, a friend who may want another match hears of it before.
    static bool TellOfQuitting(const std::function<void()>& quit) {
        constexpr float kPatience = 2; // seconds
        NetworkManager::MatchLeave([quit](auto&&...) { quit(); });
        CallAfter(UIManager::Instance(), kPatience, quit); // the second call does nothing
        return true;
    }

    void OnLeaveBegin() override {
        tellsOfQuitting.reset();
        lucky.Reset();
        subscription.Reset();
        friends.Clear();
        awaitingOpponent.reset();
        start.Stop();
        talk->End();
        cards->FinishGuideOpenCard();
        UIManager::Instance().CloseBubblePopup();
    }

    void OnSubscription() {
        talk->Refresh();
        cards->Refresh();
        if (Match().matchResult && Type() == EMatchType::Solo) gains->ShowCurrency();
    }

    // ---- what is shown

    void Setup() {
        Clear();
        const auto& result = Match().matchResult;
        leave->Owner().SetActive(!result); // else nothing would lead out
        if (!result) return GameLog::LogError("match result response is null");
        const bool hasCards = result->win && Type() == EMatchType::Solo; // the buttons come once one is open
        bottom->SetActive(!hasCards);
        outcome->Show(*result);
        OnFriends();
        MoPubAdManager::IsVideoAvailable(true); // begins to load one, if none is there
        SetupByType();
    }

    void Clear() {
        talk->Reset();
        talk->Refresh();
        start.Stop();
        awaitingOpponent.reset();
        wantsAgain = false;
        scene->SetSprite(Module<GameResManager>::Instance()->BackgroundTexture());
        gains->Hide();
        outcome->HidePot();
        for (Object* hidden : {&token->Owner(), tourFail.Get(), tourLose.Get(), &addFriend->Owner(),
                               &leave->Owner(), &again->Owner(), &confirm->Owner()})
            hidden->SetActive(false);
        again->SetInteractable(true);
        Tween::KillAll(*bottom);
        bottom->SetActive(true);
        bottom->rect->SetAnchoredPosition({});
    }

    void SetupByType() {
        const bool isCup = Type() == EMatchType::Tournament;
        confirm->Owner().SetActive(isCup);
        leave->Owner().SetActive(!isCup);
        again->Owner().SetActive(!isCup);
        ShowFee();
        const MatchResultResponse& result = Match().matchResult.value(); // Setup has looked
        if (isCup && result.counts && !result.win) ShowCupLost();
        if (IsInLeague() && result.counts) {
            rewards->SetActive(false); // they follow
            StartTask(*this, PlayCoinAni());
        } else {
            ShowRewards();
        }
    }

    // A video may give the player the lost match once more.
    void ShowCupLost() {
        tourFail->SetActive(true);
        const bool canPlayAgain = CardController::OffersRestart();
        tourLose->SetActive(canPlayAgain);
        if (canPlayAgain) RewardVideo::Offer(EVideoChannel::tournament_chance_video);
    }

    // What the next match costs, in the hall that the button "again" leads to.
    void ShowFee() {
        const int scene = Player().IsInLeague() ? Match().sceneId : Player().LadderSceneId();
        const auto* hall = Type() == EMatchType::Solo ? FindRow<SceneConfigData>(scene) : nullptr;
        ApplyStyle(again->Owner(), hall ? "again-for-fee" : "again-free");
        if (hall) fee->SetText(GameUtil::FormatCurrency(hall->enterFee));
    }

    void ShowRewards() {
        const MatchResultResponse& result = Match().matchResult.value();
        rewards->SetActive(true);
        gains->Show();
        if (Type() == EMatchType::Solo && result.soloRewardInfo && ResultOutcome::HasWon(result))
            ShowSeasonPass();
        cards->SetupByMatchType(Type(), whyLost);
    }
    void ShowSeasonPass() {
        if (!UserFeatureManager::Instance().IsUnlocked(Features::Token)) return;
        token->Owner().SetActive(true);
        token->RefreshItem(true);
        if (Pass().IsMaxLevel()) return;
        CallAfter(*this, 1, [this] {
            UICoinAnimation::Fly(Owner(), TokenVialityItem::GetVialitySprite(), Owner().Position(),
                                 token->GetTargetPos());
        });
    }

    // The coins fly to the winner; then the rewards appear.
    Task PlayCoinAni() {
        constexpr double kSecondsToRead = 2.5;
        if (!whyLost.empty()) co_await Seconds(kSecondsToRead); // the tip that says why
        co_await outcome->FlyCoins();
        EndCoinAni();
        CanvasGroup& arriving = CanvasGroup::Of(*rewards);
        arriving.alpha = 0;
        Tween::Fade(arriving, 1, 0.2f);
    }
    void EndCoinAni() {
        outcome->HidePot();
        ShowRewards();
        cards->TryGuideOpenCard();
    }

    void ShowBottomPanel() {
        if (bottom->IsActiveSelf()) return;
        bottom->SetActive(true);
        bottom->rect->SetAnchoredPosition({0, -500});
        Tween::Anchored(*bottom->rect, {0, 0}, 0.5f).SetEase(Ease::OutCubic);
    }

    // ---- another match

    void OnAgain() {
        GameUtil::EndBattle();
        switch (Type()) {
        case EMatchType::Solo:
            return AfterLuckyReward(&Self::SearchAgain);
        case EMatchType::Tournament:
            return SearchAgain();
        case EMatchType::FriendChallenge:
            return AskFriendAgain();
        case EMatchType::BigWin:
            UIManager::Instance().ShowWindow(EWindow::BowlingRace, ShowOption::Data(true));
        }
    }

    void SearchAgain() {
        Match().InitializeMatch(Type(), {}, 0, Equipment().useEquipBallList);
        UIManager::Instance().ShowWindow(EWindow::MatchSearch);
        if (cards->HasGuided()) GAHelper::TutorialLog("fte_24");
    }

    void AskFriendAgain() {
        if (!Match().opponent) return;
        again->SetInteractable(false);
        auto send = [id = Match().opponent->Info.userId](auto reply) {
            return NetworkManager::ChallengeOperation(ChallengeOperation::ChallengeAgain, id,
                                                      Friends().challengeType, reply);
        };
        const auto failed = [this](EErrorCode) {
            again->SetInteractable(true);
            return false;
        };
        Request(send, &Self::OnAskedAgain, {.answer = failed, .isVital = false});
    }
    void OnAskedAgain() {
        wantsAgain = true;
        awaitingOpponent = AwaitOpponent();
        talk->AskAgain();
    }
    void OnOpponentLeft() {
        const bool isFriend = Type() == EMatchType::FriendChallenge; // who could be asked for another match
        const bool wasPlayerGone = !whyLost.empty(); // the match itself: then this would read like a mistake
        if (isFriend || !wasPlayerGone) talk->TellLeft();
        if (!isFriend) return;
        again->SetInteractable(false);
        awaitingOpponent.reset();
        const auto& result = Match().matchResult;
        if (result && result->counts) cards->HideTip();
    }

    // Both players have asked for another match, in whichever order. If the player has accepted somebody
    // else's challenge meanwhile, that comes first; if nothing comes of it, the next answer is in time.
    void OnRematch(const GetOpponentEmojiResponse& match) {
        constexpr float kSecondsToMeet = 15;
        if (Type() != EMatchType::FriendChallenge || !wantsAgain || UIManager::Instance().IsQuiet()) return;
        talk->End();
        const PlayerInfoInMatch& opponent = Match().opponent.value(); // who was asked before
        ChallengeResponse agreed;
        agreed.matchUuid = match.matchUuid;
        agreed.matchConfigId = match.matchConfigId;
        agreed.playerInfo = opponent.Info;
        agreed.ballItem = opponent.BallList;
        agreed.pinItem = opponent.Pin;
        agreed.pinShape = match.pinShape;
        Friends().SetChallengeInfo(agreed, Friends().challengeType);
        Match().InitializeFriendChallenge();
        const auto onEnd = [](bool starts) {
            if (!starts) UIManager::Instance().BackToMainPage(); // nothing is left to do here
        };
        start.Begin(kSecondsToMeet, Guarded(this, onEnd));
    }

    // ---- leaving

    void OnLeave() {
        talk->End();
        if (start.IsRunning()) return UIManager::Instance().BackToMainPage(); // the opponent may never come
        if (Type() == EMatchType::FriendChallenge) return BackToMainPage();
        AfterLuckyReward(&Self::BackToMainPage);
    }

    void BackToMainPage() {
        GameUtil::EndBattle();
        if (cards->HasGuided()) GAHelper::TutorialLog("fte_25");
        if (Type() != EMatchType::FriendChallenge) return OnLeft(EErrorCode::None, "");
        if (leaving && leaving->Requesting()) return OnLeft(EErrorCode::None, ""); // the player won't wait
        leaving = NetworkManager::MatchLeave(WhileShown(&Self::OnLeft));
        WaitFor(leaving.Get());
    }

    void OnLeft(EErrorCode code, const std::string&) {
        if (code == EErrorCode::LeaveMatchFailed) return talk->Begin(); // another match was just agreed on
        if (code != EErrorCode::None && code != EErrorCode::OpponentDisconnected)
            GameLog::LogError("Match leave response error " + NameOf(code));
        if (IsInLeague()) SignalMgr::Raise<EGameEvent::SoloToMap>();
        UIManager::Instance().BackToMainPage();
    }

    // Some players are offered cash for a video first (LuckyRewardPopup). `then` follows in any case.
    void AfterLuckyReward(void (MatchResultWindow::*then)()) {
        if (!RewardVideo::IsReady()) return (this->*then)();
        const auto onReply = [isOpen = ThisOpening(), this, then](EErrorCode code, int cash, auto&) {
            if (!isOpen()) return;
            if (code == EErrorCode::None && cash > 0) {
                lucky = SignalMgr::Subscribe<EGameEvent::LeaveLuckyReward>(this, then);
                UIManager::Instance().ShowPopupWindow(EWindow::LuckyReward, ShowOption::Data(cash));
                return;
            }
            GameLog::LogFormat("Lucky info {0} cash {1}", NameOf(code), cash);
            (this->*then)();
        };
        WaitFor(NetworkManager::RequestLuckyRewardInfo(onReply));
    }

    // ---- in a cup

    void OnConfirm() { BackToCup(Match().matchResult && Match().matchResult->counts); }
    void BackToCup(bool hasMoved) { // whether the match has changed how far the player is
        NetworkManager::MatchLeave({});
        GameUtil::LeaveBattleToTournament(hasMoved);
    }

    void OnTourWatchAd() {
        GAHelper::DesignEvent("tournament_chance_video");
        RewardVideo::Watch(EVideoChannel::tournament_chance_video, this, &Self::OnTourWatched);
    }
    void OnTourWatched() { Request(&NetworkManager::RestoreTournamentProgress, &Self::OnRestored); }
    void OnRestored() {
        UIManager::Instance().ShowTip(LocalizeKey::tourProgressResotred());
        BackToCup(false);
    }

    // ---- the opponent as a friend

    void OnFriends() {
        if (!Match().opponent) return;
        const std::string& other = Match().opponent->Info.userId;
        addFriend->Owner().SetActive(!Friends().IsFriend(other));
        addFriend->SetInteractable(Friends().CanAsk(other));
    }
    void OnAddFriend() { OperateFriend(FriendOperation::AddFriend, Match().opponent.value().Info.userId); }

    using Self = MatchResultWindow;
    engine::Connection lucky, subscription;
    Subscriptions friends;
    ChallengeStart start; // of another match with the same opponent
    Handle<IRequest> leaving;
    Handle<NewMatchPlay> finished;          // the match, which ends once the window covers it
    bool isNew = false;                     // opened for a match; else it comes back
    bool wantsAgain = false;                // the player has asked for another match
    std::string whyLost;                    // if it wasn't by the score, such as by a lost connection
    std::shared_ptr<void> awaitingOpponent; // held while the player waits for another match
    std::shared_ptr<void> tellsOfQuitting;  // held while the opponent may want another match

    Part<CardController> cards{this, "."};
    Part<OpponentTalk> talk{this, "."};
    Part<ResultGains> gains{this, "."};
    Part<ResultOutcome> outcome{this, "."};
    Part<Image> scene{this, "scene"};
    Part<> rewards{this, "rewards"}, tourFail{this, "tourFail"}, tourLose{this, "tourLose"},
        bottom{this, "bottom"};
    Part<engine::Text> fee{this, "feeText"};
    Part<TokenVialityItem> token{this, "token"};
    Part<Button> leave{this, "leave", &Self::OnLeave}, again{this, "again", &Self::OnAgain},
        confirm{this, "confirm", &Self::OnConfirm}, tourVideo{this, "tourVideo", &Self::OnTourWatchAd},
        addFriend{this, "addFriend", &Self::OnAddFriend};
};
REGISTER_WINDOW(MatchResult, MatchResultWindow, Page, "MatchResult", "匹配结算界面")

}
