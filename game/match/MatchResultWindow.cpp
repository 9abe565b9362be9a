#include "common/records/ChallengeRecords.h"
#include "common/rules/LadderPoints.h"
#include "common/tables/ShopTables.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/scene/Layout.h"
#include "engine/tween/Tween.h"
#include "game/api/BonusRoutes.h"
#include "game/api/FriendRoutes.h"
#include "game/api/MatchRoutes.h"
#include "game/api/TournamentRoutes.h"
#include "game/core/audio/AudioManager.h"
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
#include "game/data/keepers/TournamentDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/ClubManager.h"
#include "game/data/managers/GAHelper.h"
#include "game/data/managers/MoPubAdManager.h"
#include "game/data/managers/PerttyManager.h"
#include "game/data/managers/TokenManager.h"
#include "game/data/managers/UserFeatureManager.h"
#include "game/match/CardController.h"
#include "game/match/ChallengeStart.h"
#include "game/match/OpponentTalk.h"
#include "game/match/ResultPlayer.h"
#include "game/play/match/NewMatchPlay.h"
#include "game/ui/actions/FriendActions.h"
#include "game/ui/actions/RewardVideo.h"
#include "game/ui/cells/NumberChange.h"
#include "game/ui/cells/TokenVialityItem.h"
#include "game/ui/cells/UICoinAnimation.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/guide/Guide.h"

using namespace engine;

namespace game {

namespace {

struct FinalScore {
    std::string local, remote;
};

constexpr const char* kNone = "-";

// Who left before the end has none. Who was away hasn't seen all of the other's: the server has.
FinalScore ScoreOf(const NewMatchPlay& match) {
    using enum NewMatchPlay::EMatchEndType;
    const std::vector<int> told = Match().matchResult ? Match().matchResult->scores : std::vector<int>();
    const auto total = [&](EPlayer player, auto lost, auto left) -> std::string {
        if (match.matchEndType == lost || match.matchEndType == left) return kNone;
        return std::to_string(told.size() == 2 ? told[std::size_t(player)] : match.GetTotalScore(player));
    };
    return {total(EPlayer::LocalPlayer, LocalDisconnect, LocalLeave),
            total(EPlayer::RemotePlayer, RemoteDisconnect, RemoteLeave)};
}

std::string Signed(std::int64_t amount, bool isGain) {
    const std::string number = GameUtil::FormatCurrency(std::abs(amount));
    return amount == 0 ? number : (isGain ? "+" : "-") + number;
}

}

// The end of every online match: who won, what it brought, and the ways on.
class MatchResultWindow final : public WindowBase {
public:
    // A match that has been won.
    static void FillSample() {
        MatchInfoKeeper& match = *Module<MatchInfoKeeper>::Instance();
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
        UserInfoKeeper& user = *Module<UserInfoKeeper>::Instance();
        user.MaxFreeAwardCount = 6;
        user.NormalCardColdTime = Countdown(24 * 3600);
    }
    static FinalScore Sample() { return {"84", "71"}; }

    void OnCreate() override {
        cards = &Owner().Need<CardController>();
        talk = &Owner().Need<OpponentTalk>();
        cards->ready.Connect(this, &MatchResultWindow::ShowBottomPanel);
        talk->rematch.Connect(this, &MatchResultWindow::OnRematch);
        talk->left.Connect(this, &MatchResultWindow::OnOpponentLeft);
    }
    void OnUpdate() override {
        if (tourVideo->Owner().IsActive()) RewardVideo::UpdateButton(*tourVideo);
        leave->SetInteractable(!start.IsRunning() || start.IsWaiting());
    }
    bool MayLeave() const override { return false; } // but by its buttons, once a card is open

private:
    static EMatchType Type() { return Match().matchType; }
    static bool HasWon() {
        const auto& result = Match().matchResult;
        return result && result->counts && result->win;
    }

    // ---- coming and going

    void OnEnterBegin(const std::any& data) override {
        lucky = SignalMgr::Subscribe<EGameEvent::LeaveLuckyReward>(this, &MatchResultWindow::GoOn);
        subscription =
            SignalMgr::Subscribe<EGameEvent::SubscriptionSyncData>(this, &MatchResultWindow::OnSubscription);
        friends.Clear();
        friends.Add<EGameEvent::FriendListRefresh>(this, &MatchResultWindow::OnFriends);
        friends.Add<EGameEvent::OnGetFriendList>(this, &MatchResultWindow::OnFriends);
        NewMatchPlay* match = NewMatchPlay::Current();
        finished = match;
        const auto* sample = OpenedWith<FinalScore>(data);
        isNew = match || sample;
        if (!isNew) { // it comes back from under another one, as it was
            if (!rewards->IsActiveSelf()) EndCoinAni();
            return;
        }
        const FinalScore score = sample ? *sample : ScoreOf(*match);
        matchScore->SetText(score.local + " : " + score.remote);
        whyLost = score.local == kNone ? match->Notice() : "";
        Setup();
    }

    void OnEnterEnd(const std::any&) override {
        if (finished) GameUtil::EndBattle();
        talk->Begin();
        if (Type() == EMatchType::FriendChallenge) stays = GameFramework::Hold({.lastWord = &TellOfQuitting});
        if (isNew && Type() == EMatchType::Solo) {
            cards->TryGuideOpenCard();
            CallAfter(*this, 0.75, Guarded(this, &MatchResultWindow::CountRatings));
        }
        Module<BonusWheelDataKeeper>::Instance()->CheckSyncSkyFallPackage();
    }

    // Who may want another match hears of it.
    static bool TellOfQuitting(const std::function<void()>& quit) {
        constexpr float kPatience = 2; // seconds
        NetworkManager::MatchLeave([quit](auto&&...) { quit(); });
        CallAfter(UIManager::Instance(), kPatience, quit);
        return true;
    }

    void OnLeaveBegin() override {
        stays.reset();
        lucky.Reset();
        subscription.Reset();
        friends.Clear();
        awaits.reset();
        start.Stop();
        talk->End();
        cards->FinishGuideOpenCard();
        UIManager::Instance().CloseBubblePopup();
    }

    void OnSubscription() {
        talk->Refresh();
        cards->Refresh();
        if (Match().matchResult && Type() == EMatchType::Solo) ShowCurrency();
    }

    // ---- what is seen

    void Setup() {
        talk->Reset();
        talk->Refresh();
        start.Stop();
        awaits.reset();
        wantsAgain = false;
        scene->SetSprite(Module<GameResManager>::Instance()->BackgroundTexture());
        for (Object* hidden :
             {eloChip.Get(), coinChip.Get(), pot.Get(), &token->Owner(), tourFail.Get(), tourLose.Get(),
              &addFriend->Owner(), &leave->Owner(), &again->Owner(), &confirm->Owner()})
            hidden->SetActive(false);
        again->SetInteractable(true);
        Tween::KillAll(*bottom);
        bottom->SetActive(true);
        bottom->rect->SetAnchoredPosition({});
        const auto& result = Match().matchResult;
        if (!result) return GameLog::LogError("match result response is null");

        bottom->SetActive(!result->win || Type() != EMatchType::Solo); // else once a card is open
        won->SetActive(HasWon());
        lost->SetActive(!HasWon());
        const bool isGiven = result->isShort && result->win;
        title->SetKey(isGiven           ? "result_left"
                      : !result->counts ? "result_void"
                      : result->win     ? "result_won"
                                        : "result_lost");
        if (result->counts)
            AudioManager::Instance().PlayEffect(result->win ? AudioEnum::victory : AudioEnum::fail);
        if (HasWon()) AudioManager::Instance().PlayEffectDelay(AudioEnum::panelEnter, 0.5f);
        PlayerInfo self = Player().GetPlayerInfo();
        self.eloScore = Match().eloScoreBeforeMatch;
        local->SetPlayer(self, HasWon());
        local->ShowLeague(Match().leagueBeforeMatch);
        eloIcon->SetSprite(GameResManager::GetEloIconById(Match().leagueBeforeMatch));
        MoPubAdManager::IsVideoAvailable(true);
        if (Match().opponent) {
            const PlayerInfo& other = Match().opponent->Info;
            remote->SetPlayer(other, result->counts && !result->win && !result->isShort);
            OnFriends();
        } else {
            GameLog::LogError("Null opponent info");
        }
        SetupByType();
    }

    void SetupByType() {
        const bool isCup = Type() == EMatchType::Tournament;
        confirm->Owner().SetActive(isCup);
        leave->Owner().SetActive(!isCup);
        again->Owner().SetActive(!isCup);
        ShowFee();
        if (isCup && Match().matchResult->counts && !Match().matchResult->win) {
            tourFail->SetActive(true);
            const auto& cup = Module<TournamentDataKeeper>::Instance()->tournamentInfo;
            tourLose->SetActive(cup && cup->canWatchAd && RewardVideo::AreThere());
            if (tourLose->IsActiveSelf()) RewardVideo::Offer(EVideoChannel::tournament_chance_video);
        }
        if (Type() == EMatchType::Solo && Player().tag == 1 && Match().matchResult->counts) {
            rewards->SetActive(false);
            StartTask(*this, PlayCoinAni());
        } else {
            ShowRewards();
        }
    }

    // Of the hall that "Again" leads to.
    void ShowFee() {
        const int scene = Player().tag == 1 ? Match().sceneId : Player().LadderSceneId();
        const auto* hall = Type() == EMatchType::Solo ? FindRow<SceneConfigData>(scene) : nullptr;
        ApplyStyle(again->Owner(), hall ? "again-for-fee" : "again-free");
        if (hall) fee->SetText(GameUtil::FormatCurrency(hall->enterFee));
    }

    void ShowRewards() {
        rewards->SetActive(true);
        const bool won = Match().matchResult->win;
        const auto& reward = Match().matchResult->soloRewardInfo;
        if (Type() == EMatchType::Solo && reward) {
            eloChip->SetActive(Match().matchResult->counts);
            const int change = reward->winScore;
            eloChange->SetText(Signed(change, won ? change >= 0 : change > 0));
            ApplyStyle(*eloChip, change > 0 ? "change-up" : "change-down");
            if (HasWon()) ShowSeasonPass();
        }
        if (Type() == EMatchType::FriendChallenge && reward && reward->winScore > 0) { // for the club
            const auto& club = Module<ClubManager>::Instance()->CurClubInfo;
            eloChip->SetActive(true);
            eloIcon->SetSprite(GameResManager::GetClubSprite(club ? club->clubIcon : 0));
            eloChange->SetText(Signed(reward->winScore, true));
            ApplyStyle(*eloChip, "change-up");
        }
        if (Type() == EMatchType::Solo || Type() == EMatchType::BigWin) ShowCurrency();
        cards->SetupByMatchType(Type(), whyLost);
    }

    void ShowCurrency() {
        const auto& reward = Match().matchResult->soloRewardInfo;
        const bool hasLostBet = Type() == EMatchType::BigWin && !Match().matchResult->win && reward &&
                                reward->winNum == 0 && Match().betCoin > 0;
        coinChip->SetActive(reward && (reward->winNum != 0 || hasLostBet));
        if (!coinChip->IsActiveSelf()) return;
        if (hasLostBet) { // it was paid when the match began
            coinIcon->SetSprite(GameResManager::GetCurrencySprite(CurrencyType::Coin));
            ApplyStyle(*coinChip, "change-down");
            return coinChange->SetText(Signed(Match().betCoin, false));
        }
        coinIcon->SetSprite(GameResManager::GetCurrencySprite(reward->currencyType));
        ApplyStyle(*coinChip, reward->winNum > 0 ? "change-coins" : "change-down");
        const std::int64_t bonus = SubscriptionBonus() + reward->coinBonus;
        std::string text = Signed(reward->winNum - bonus, reward->winNum > 0);
        if (bonus > 0) text += " +" + GameUtil::FormatCurrency(bonus);
        ApplyStyle(*coinChip, bonus > 0 ? "coins-and-bonus" : "coins-plain");
        coinChange->SetText(text);
    }

    // What subscribers win on top of the others; it is part of the prize.
    static int SubscriptionBonus() {
        const auto* lane = FindRow<SceneConfigData>(Match().sceneId);
        const auto* benefits = FindRow<SubscriptionData>(0);
        const bool has =
            Type() == EMatchType::Solo && Match().matchResult->win && lane && benefits &&
            Match().matchResult->soloRewardInfo->winNum > 0 &&
            !Match().matchResult->soloRewardInfo->cardItems.empty() && // else only the fee comes back
            Module<PerttyManager>::Instance()->IsSubscription();
        return has ? int((PotOf(*lane) * benefits->ladderWinCoins + 99) / 100) : 0;
    }

    void ShowSeasonPass() {
        if (!UserFeatureManager::Instance().IsUnlocked(Features::Token)) return;
        token->Owner().SetActive(true);
        token->RefreshItem(true);
        if (Module<TokenManager>::Instance()->IsMaxLevel()) return;
        CallAfter(*this, 1, [this] {
            UICoinAnimation::Fly(Owner(), TokenVialityItem::GetVialitySprite(), Owner().Position(),
                                 token->GetTargetPos());
        });
    }

    // In the league both have put in coins: the winner takes them.
    Task PlayCoinAni() {
        const MatchResultResponse& result = *Match().matchResult;
        const auto* lane = FindRow<SceneConfigData>(Match().sceneId);
        const std::int64_t coins = result.win && result.soloRewardInfo
                                       ? std::abs(result.soloRewardInfo->winNum)
                                   : lane ? PotOf(*lane)
                                          : 0;
        constexpr double kTipIsRead = 2.5;
        if (!whyLost.empty()) co_await Seconds(kTipIsRead);
        pot->SetActive(true);
        ApplyStyle(*pot, result.win ? "pot-won" : "pot-lost");
        potCoins->Change(0, coins, 0);
        co_await Seconds(0.6); // until the players are seen
        UICoinAnimation::Fly(*pot, CurrencyType::Coin, pot->Position(),
                             (result.win ? local : remote)->Place());
        potCoins->Change(coins, 0, 1.5);
        co_await Seconds(2);
        EndCoinAni();
        CanvasGroup& arriving = CanvasGroup::Of(*rewards);
        arriving.alpha = 0;
        Tween::Fade(arriving, 1, 0.2f);
    }
    void EndCoinAni() {
        pot->SetActive(false);
        ShowRewards();
        cards->TryGuideOpenCard();
    }

    void CountRatings() {
        const auto isElsewhere = [&hub = *Module<GameDataHub>::Instance()](int before, int after) {
            return hub.GetEloDataId(before) != hub.GetEloDataId(after);
        };
        const int before = Match().eloScoreBeforeMatch, now = Player().eloScore;
        local->CountRating(before, now, Player().eloChanged && isElsewhere(before, now),
                           [this] { eloIcon->SetSprite(GameResManager::GetEloIconById(OwnLeague())); });
        const int after = Match().matchResult ? Match().matchResult->opponentEloScore : 0;
        if (after <= 0 || !Match().opponent) return;
        const int theirs = Match().opponent->Info.eloScore;
        remote->CountRating(theirs, after, isElsewhere(theirs, after));
    }

    void ShowBottomPanel() {
        if (bottom->IsActiveSelf()) return;
        bottom->SetActive(true);
        bottom->rect->SetAnchoredPosition({0, -500});
        Tween::Anchored(*bottom->rect, {0, 0}, 0.5f).SetEase(Ease::OutCubic);
    }

    // ---- again

    void OnAgain() {
        GameUtil::EndBattle();
        switch (Type()) {
        case EMatchType::Solo:
            return AfterLuckyReward(&MatchResultWindow::SearchAgain);
        case EMatchType::Tournament:
            return SearchAgain();
        case EMatchType::FriendChallenge:
            return AskFriendAgain();
        case EMatchType::BigWin:
            UIManager::Instance().ShowWindow(EWindow::BowlingRace, ShowOption::Data(true));
        }
    }

    void SearchAgain() {
        Match().InitializeMatch(Type(), {}, 0, Module<EquipDataKeeper>::Instance()->useEquipBallList);
        UIManager::Instance().ShowWindow(EWindow::MatchSearch);
        if (cards->HasGuided()) GAHelper::TutorialLog("fte_24");
    }

    void AskFriendAgain() {
        if (!Match().opponent) return;
        again->SetInteractable(false);
        auto send = [](auto reply) {
            return NetworkManager::ChallengeOperation(ChallengeOperation::ChallengeAgain,
                                                      Match().opponent->Info.userId, Friends().challengeType,
                                                      reply);
        };
        const auto failed = [this](EErrorCode) {
            again->SetInteractable(true);
            return false;
        };
        Request(send, &MatchResultWindow::OnAskedAgain, {.answer = failed, .isVital = false});
    }
    void OnOpponentLeft() {
        const bool isAskable = Type() == EMatchType::FriendChallenge;
        if (isAskable || whyLost.empty())
            talk->TellLeft(); // who has left the match would take it for a mistake
        if (!isAskable) return;
        again->SetInteractable(false);
        awaits.reset();
        const auto& result = Match().matchResult;
        if (result && result->counts)
            Owner().FindDeep("friendTip")->SetActive(false); // it offers another match
    }
    void OnAskedAgain() {
        wantsAgain = true;
        awaits = AwaitOpponent();
        talk->AskAgain();
    }

    // Both have asked; who did so first doesn't matter. Meanwhile the player may have accepted another
    // challenge: if nothing comes of it, the next answer is in time.
    void OnRematch(const GetOpponentEmojiResponse& match) {
        if (Type() != EMatchType::FriendChallenge || !wantsAgain || UIManager::Instance().IsQuiet()) return;
        talk->End();
        Friends().SetChallengeInfo({.matchUuid = match.matchUuid,
                                    .matchConfigId = match.matchConfigId,
                                    .playerInfo = Match().opponent->Info,
                                    .ballItem = Match().opponent->BallList,
                                    .pinItem = Match().opponent->Pin,
                                    .pinShape = match.pinShape},
                                   Friends().challengeType);
        Match().InitializeFriendChallenge();
        start.Begin(15, Guarded(this, [](bool starts) {
                        if (!starts) UIManager::Instance().BackToMainPage(); // nothing is left to do here
                    }));
    }

    // ---- out

    void OnLeave() {
        talk->End();
        if (start.IsRunning()) return UIManager::Instance().BackToMainPage(); // the other one may never come
        if (Type() == EMatchType::FriendChallenge) return BackToMainPage();
        AfterLuckyReward(&MatchResultWindow::BackToMainPage);
    }

    void BackToMainPage() {
        GameUtil::EndBattle();
        if (cards->HasGuided()) GAHelper::TutorialLog("fte_25");
        if (Type() != EMatchType::FriendChallenge) return OnLeft(EErrorCode::None, "");
        if (leaving && leaving->Requesting()) return OnLeft(EErrorCode::None, ""); // by the back key
        leaving = Handle<IRequest>(NetworkManager::MatchLeave(WhileShown(&MatchResultWindow::OnLeft)));
        WaitFor(leaving.Get());
    }

    void OnLeft(EErrorCode code, const std::string&) {
        if (code == EErrorCode::LeaveMatchFailed) return talk->Begin();
        if (code != EErrorCode::None && code != EErrorCode::OpponentDisconnected)
            GameLog::LogError("Match leave response error " + NameOf(code));
        if (Player().tag == 1 && Type() == EMatchType::Solo) SignalMgr::Raise<EGameEvent::SoloToMap>();
        UIManager::Instance().BackToMainPage();
    }

    // Some players are offered cash before they go on.
    void AfterLuckyReward(void (MatchResultWindow::*then)()) {
        next = then;
        if (!RewardVideo::IsReady()) return GoOn();
        WaitFor(NetworkManager::RequestLuckyRewardInfo(WhileShown(&MatchResultWindow::OnLuckyReward)));
    }
    void OnLuckyReward(EErrorCode code, int cash, const std::string&) {
        if (code == EErrorCode::None && cash > 0) {
            UIManager::Instance().ShowPopupWindow(EWindow::LuckyReward, ShowOption::Data(cash));
            return;
        }
        GameLog::LogFormat("Lucky info {0} cash {1}", NameOf(code), cash);
        GoOn();
    }
    void GoOn() {
        if (auto then = std::exchange(next, nullptr)) (this->*then)();
    }

    void OnConfirm() { BackToCup(Match().matchResult && Match().matchResult->counts); }
    void BackToCup(bool hasMoved) {
        NetworkManager::MatchLeave({});
        GameUtil::LeaveBattleToTournament(hasMoved);
    }

    void OnTourWatchAd() {
        GAHelper::DesignEvent("tournament_chance_video");
        RewardVideo::Watch(EVideoChannel::tournament_chance_video, this, &MatchResultWindow::OnTourWatched);
    }
    void OnTourWatched() {
        Request([](auto reply) { return NetworkManager::RestoreTournamentProgress(reply); },
                &MatchResultWindow::OnRestored);
    }
    void OnRestored() {
        UIManager::Instance().ShowTip(LocalizeKey::tourProgressResotred());
        BackToCup(false);
    }

    void OnFriends() {
        if (!Match().opponent) return;
        const std::string& other = Match().opponent->Info.userId;
        addFriend->Owner().SetActive(!Friends().IsFriend(other));
        addFriend->SetInteractable(Friends().CanAsk(other));
    }
    void OnAddFriend() { OperateFriend(FriendOperation::AddFriend, Match().opponent->Info.userId); }

    using Self = MatchResultWindow;
    engine::Connection lucky, subscription;
    Subscriptions friends;
    CardController* cards = nullptr; // on the same object
    OpponentTalk* talk = nullptr;
    ChallengeStart start;
    Handle<IRequest> leaving;
    Handle<NewMatchPlay> finished;
    bool isNew = false, wantsAgain = false;
    std::string whyLost;          // other than by the score
    std::shared_ptr<void> awaits; // the other one, who may want it too
    std::shared_ptr<void> stays;  // for another match
    void (MatchResultWindow::*next)() = nullptr;

    Part<Image> scene{this, "scene"}, coinIcon{this, "coinIcon"}, eloIcon{this, "eloIcon"};
    Part<> won{this, "won"}, lost{this, "lost"}, eloChip{this, "eloChip"}, coinChip{this, "coinChip"},
        pot{this, "pot"}, rewards{this, "rewards"}, tourFail{this, "tourFail"}, tourLose{this, "tourLose"},
        bottom{this, "bottom"};
    Part<engine::Text> title{this, "title"}, matchScore{this, "matchScore"},
        eloChange{this, "eloChip/change"}, coinChange{this, "coinChip/change"}, fee{this, "feeText"};
    Part<NumberChange> potCoins{this, "potCoins"};
    Part<ResultPlayer> local{this, "localPlayer"}, remote{this, "remotePlayer"};
    Part<TokenVialityItem> token{this, "token"};
    Part<Button> leave{this, "leave", &Self::OnLeave}, again{this, "again", &Self::OnAgain},
        confirm{this, "confirm", &Self::OnConfirm}, tourVideo{this, "tourVideo", &Self::OnTourWatchAd},
        addFriend{this, "addFriend", &Self::OnAddFriend};
};
REGISTER_WINDOW(MatchResult, MatchResultWindow, Page, "MatchResult", "匹配结算界面")

}
