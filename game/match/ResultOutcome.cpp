#include "game/match/ResultOutcome.h"

#include "common/rules/LadderPoints.h"
#include "engine/scene/Layout.h"
#include "game/core/audio/AudioManager.h"
#include "game/data/GameDataHub.h"
#include "game/data/Halls.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/play/match/NewMatchPlay.h"
#include "game/ui/cells/UICoinAnimation.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(ResultOutcome)

// ---- the score

// The server's count comes first: a player who was away for a while hasn't seen all throws.
static std::string TotalOf(const NewMatchPlay& match, EPlayer player) {
    const auto& result = Match().matchResult;
    const bool isCounted = result && result->scores.size() == 2; // in the order of EPlayer
    return std::to_string(isCounted ? result->scores[std::size_t(player)] : match.GetTotalScore(player));
}

FinalScore FinalScore::Of(const NewMatchPlay& match) {
    using enum EMatchEndType;
    const auto end = match.end.matchEndType;
    FinalScore score{kNone, kNone};
    if (end != LocalDisconnect && end != LocalLeave) score.local = TotalOf(match, EPlayer::LocalPlayer);
    if (end != RemoteDisconnect && end != RemoteLeave) score.remote = TotalOf(match, EPlayer::RemotePlayer);
    return score;
}

// ---- who has won

static const char* TitleOf(const MatchResultResponse& result) {
    if (result.isShort && result.win) return "result_left"; // the opponent has, too early for a victory
    if (!result.counts) return "result_void";
    return result.win ? "result_won" : "result_lost";
}

bool ResultOutcome::HasWon(const MatchResultResponse& result) { return result.counts && result.win; }

void ResultOutcome::Show(const MatchResultResponse& result) {
    won->SetActive(HasWon(result));
    lost->SetActive(!HasWon(result));
    title->SetKey(TitleOf(result));
    if (result.counts) AudioManager::Instance().PlayEffect(result.win ? AudioEnum::victory : AudioEnum::fail);
    if (HasWon(result)) AudioManager::Instance().PlayEffectDelay(AudioEnum::panelEnter, 0.5f);
    ShowPlayers(result);
}

void ResultOutcome::ShowPlayers(const MatchResultResponse& result) {
    PlayerInfo self = Player().GetPlayerInfo();
    self.eloScore = Match().eloScoreBeforeMatch;
    local->SetPlayer(self, HasWon(result));
    local->ShowLeague(Match().leagueBeforeMatch);
    gains->ShowLeague(Match().leagueBeforeMatch);
    const bool hasOpponentWon = result.counts && !result.win && !result.isShort;
    if (Match().opponent)
        remote->SetPlayer(Match().opponent->Info, hasOpponentWon);
    else
        GameLog::LogError("Null opponent info");
}

void ResultOutcome::CountRatings() {
    const auto isOtherLeague = [&hub = Tables()](int before, int after) {
        return hub.GetEloDataId(before) != hub.GetEloDataId(after);
    };
    const int before = Match().eloScoreBeforeMatch, now = Player().eloScore;
    local->CountRating(before, now, Player().eloChanged && isOtherLeague(before, now),
                       [this] { gains->ShowLeague(OwnLeague()); });
    const int theirsNow = Match().matchResult ? Match().matchResult->opponentEloScore : 0;
    if (theirsNow <= 0 || !Match().opponent) return; // the server hasn't told it
    const int theirsBefore = Match().opponent->Info.eloScore;
    remote->CountRating(theirsBefore, theirsNow, isOtherLeague(theirsBefore, theirsNow));
}

// ---- the pot

static std::int64_t CoinsInPot(const MatchResultResponse& result) {
    if (result.win && result.soloRewardInfo) return std::abs(result.soloRewardInfo->winNum);
    const auto* lane = FindRow<SceneConfigData>(Match().sceneId);
    return lane ? PotOf(*lane) : 0;
}

Task ResultOutcome::FlyCoins() {
    const MatchResultResponse& result =
        Match().matchResult.value(); // which stays until the next match has ended
    const std::int64_t coins = CoinsInPot(result);
    pot->SetActive(true);
    ApplyStyle(*pot, result.win ? "pot-won" : "pot-lost");
    potCoins->Change(0, coins, 0);
    co_await Seconds(0.6); // until the players are seen
    UICoinAnimation::Fly(*pot, CurrencyType::Coin, pot->Position(), (result.win ? local : remote)->Place());
    potCoins->Change(coins, 0, 1.5);
    co_await Seconds(2);
}

}
