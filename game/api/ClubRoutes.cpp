/*
 * Sends the requests about clubs, stores the answers in Clubs() and, after most changes, raises
 * ClubDataRefresh for those who show them. AskForClub and RecommendClubRequest lead to each other:
 * the first turns to the second when the player has no club, the second to the first when there is
 * one after all. Requests that act on a club wrap their callback in ThenAskAnew, so that a telling
 * refusal or an unclear outcome fetches the club again. Handlers store everything first and raise
 * the signal last.
 */
#include "game/api/ClubRoutes.h"

#include "common/records/ClubRecords.h"
#include "game/api/SendRequest.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/RankDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/ClubManager.h"
#include "game/data/managers/UserFeatureManager.h"

namespace game::NetworkManager {

namespace {

// The same route is used in three ways: plain, Casual and UntilAnswered.
constexpr const char* kDashboard = "ClubDashboard";
constexpr int kSecondsKept = 60; // then others may have changed something

// Fits any reply with a `clubDetail`, so it can serve as a handler directly. The signal must come
// second, or listeners that read Clubs() would still find the old club.
template <class Reply> void TakeClub(const Reply& reply) {
    Clubs().RefreshClubInfo(reply.clubDetail);
    SignalMgr::Raise<EGameEvent::ClubDataRefresh>();
}

// Players without a club get clubs to join; with IfItIsNews, only if they have just lost their own. If one
// has taken them in meanwhile, RecommendClubRequest asks for that: it is there then, so that this ends.
enum class Recommend { Always, IfItIsNews };

IRequest* AskForClub(const Route& route, Callback<> callback, Recommend recommend = Recommend::Always) {
    // Starts with the question, not with the answer, so it also runs if the request fails.
    Clubs().clubKept = Countdown(kSecondsKept);
    return SendRequest<ClubDashboardResponse>(
        route, PlayerRequest{},
        [recommend](EErrorCode code, const std::optional<ClubDashboardResponse>& reply) {
            if (code == EErrorCode::None && reply) TakeClub(*reply);
            // Read when the answer comes. If a club is still kept at that moment, the refusal is
            // news; if none is, the game knew already, and CheckClub asks for nothing more.
            const bool isWanted = recommend == Recommend::Always || Clubs().CurClubInfo;
            if (code == EErrorCode::ClubPlayerNoJoin && isWanted) RecommendClubRequest({});
        },
        callback);
}

// Some refusals show that things have changed, such as that the player was removed from the club.
void AskAnewAfter(EErrorCode code) {
    using enum EErrorCode;
    // ClubPlayerJoinedOther and ClubNoApplyData are not listed: ClubOperationRequest takes the
    // club from the reply that comes with them.
    static constexpr EErrorCode kSurprises[] = {ClubPlayerJoined, ClubPlayerNoJoin,   ClubNoPermission,
                                                ClubPlayerExit,   ClubPlayerNoLeader, ClubNotExit};
    if (std::ranges::find(kSurprises, code) != std::end(kSurprises)) ClubDashboardRequest({});
    // Here the change may or may not have been made, and only the club itself can tell.
    if (IsUnclear(code)) AskForClub(UntilAnswered(kDashboard), {});
}

// Calls `callback`, and then AskAnewAfter.
template <class... A>
std::function<void(EErrorCode, A...)> ThenAskAnew(std::function<void(EErrorCode, A...)> callback) {
    // The caller hears of the outcome before the new question is sent. Without a callback the
    // question is still asked. `A` follows from the callback's type, so this serves plain
    // callbacks and those that take chests.
    return [callback = std::move(callback)](EErrorCode code, A... reply) {
        if (callback) callback(code, reply...);
        AskAnewAfter(code);
    };
}

// After founding or changing a club, which may have cost cash.
template <class Reply> void TakePaidClub(const Reply& reply) {
    // The reply tells the balance, not a price, so edits that cost nothing can pass through here
    // too.
    Player().UpdateCurrency(CurrencyType::Cash, reply.currentCash);
    SignalMgr::Raise<EGameEvent::CashChanged>(true); // the purse doesn't count down to it
    TakeClub(reply);
}

}

IRequest* RecommendClubRequest(Callback<> callback) {
    return SendRequest<RecommendClubResponse>(
        Casual("RecommendClub"), PlayerRequest{},
        [](EErrorCode code, const std::optional<RecommendClubResponse>& reply) {
            // A club has taken the player in, so that club is fetched and no list is stored.
            if (code == EErrorCode::ClubPlayerJoined) ClubDashboardRequest({});
            if (code != EErrorCode::None || !reply) return;
            // The player's own club goes before the clubs to join come in, and one signal at the
            // end covers all four changes.
            Clubs().ClearClubInfo();
            Clubs().RefreshRejoinTime(reply->rejoinCD);
            Clubs().RefreshCreateClubCost(reply->createClubCost);
            Clubs().RefreshClubList(reply->clubList);
            SignalMgr::Raise<EGameEvent::ClubDataRefresh>();
        },
        callback);
}

IRequest* SearchClubRequest(const std::string& name, Callback<> callback) {
    // `game::` is needed because this function hides the record of the same name. No signal is
    // raised, so the searcher learns of the result through the callback.
    return SendRequest<SearchClubResponse>(
        Casual("SearchClub"), game::SearchClubRequest{.clubName = name},
        [](const SearchClubResponse& reply) { Clubs().RefreshClubList(reply.clubList, true); }, callback);
}

IRequest* CreateClubRequest(const ClubInfo& club, Callback<> callback) {
    return SendRequest<CreateClubResponse>("CreateClub", game::CreateClubRequest{.clubInfo = club},
                                           TakePaidClub<CreateClubResponse>, ThenAskAnew(callback));
}

IRequest* EditClubRequest(const ClubInfo& club, EClubEditType type, const ClubInfo& seen,
                          Callback<> callback) {
    // Only a new name counts as paid and takes the plain route; other edits go as Casual.
    const bool isPaid = type == EClubEditType::Name;
    return SendRequest<EditClubResponse>(isPaid ? Route("EditClub") : Casual("EditClub"),
                                         game::EditClubRequest{.clubInfo = club, .type = type, .seen = seen},
                                         TakePaidClub<EditClubResponse>, ThenAskAnew(callback));
}

IRequest* ClubDashboardRequest(Callback<> callback) {
    // Nothing is sent then and the callback is not called, so a caller that waits for it must
    // check for null.
    if (!UserFeatureManager::Instance().IsUnlocked(Features::Club)) return nullptr;
    return AskForClub(kDashboard, std::move(callback));
}

// There is no callback: changes are heard of through ClubDataRefresh.
void CheckClub() {
    if (UserFeatureManager::Instance().IsUnlocked(Features::Club))
        AskForClub(Casual(kDashboard), {}, Recommend::IfItIsNews);
}

IRequest* JoinApplyRequest(int clubId, const std::string& message, Callback<> callback) {
    // If another club has taken the player in meanwhile, ClubPlayerJoined makes ThenAskAnew fetch
    // that one.
    return SendRequest<JoinApplyResponse>(Casual("JoinApply"),
                                          game::JoinApplyRequest{.clubId = clubId, .applyMsg = message},
                                          TakeClub<JoinApplyResponse>, ThenAskAnew(callback));
}

IRequest* ClubOperationRequest(const std::string& memberId, EClubOperationType operation,
                               Callback<> callback) {
    return SendRequest<ClubOperationResponse>(
        Casual("ClubOperation"), game::ClubOperationRequest{.memberId = memberId, .operation = operation},
        [](EErrorCode code, const std::optional<ClubOperationResponse>& reply) {
            // Whom the operation is about may have gone elsewhere. The reply then tells how the club is now.
            const bool isTooLate =
                code == EErrorCode::ClubPlayerJoinedOther || code == EErrorCode::ClubNoApplyData;
            // The club is stored even with these two refusals, while the callback still gets the
            // error.
            if (reply && (code == EErrorCode::None || isTooLate)) TakeClub(*reply);
        },
        ThenAskAnew(callback));
}

IRequest* QuitClubRequest(Callback<> callback) {
    return SendRequest<QuitClubResponse>(
        Casual("QuitClub"), PlayerRequest{},
        [](const QuitClubResponse& reply) {
            // If the player was already removed, this doesn't run. ClubPlayerNoJoin then leads
            // through ThenAskAnew and the dashboard to RecommendClubRequest, which clears the club
            // instead.
            Clubs().ClearClubInfo();
            Clubs().RefreshClubList(reply.clubList);
            Clubs().RefreshRejoinTime(reply.rejoinCD);
            SignalMgr::Raise<EGameEvent::ClubDataRefresh>();
        },
        ThenAskAnew(callback));
}

IRequest* OpenClubFreeBoxRequest(bool isFree, Callback<std::vector<BoxItem>> callback) {
    return SendRequest<OpenClubFreeBoxResponse>(
        "OpenClubFreeBox", game::OpenClubFreeBoxRequest{.isFree = isFree},
        [](EErrorCode code, const std::optional<OpenClubFreeBoxResponse>& reply) {
            // A chest opened too early grants nothing, but its reply still sets the counts and the
            // waiting time right.
            const bool isOpened = code == EErrorCode::None, isTooEarly = code == EErrorCode::ClubBoxNotOpen;
            if (!reply || !(isOpened || isTooEarly)) return;
            if (isOpened)
                for (const BoxItem& box : reply->chestRewardItems) Player().GetRewardItem(box.items);
            Clubs().RefreshClubInfo(reply->freeBoxCount, reply->inviteBoxCount); // the chests that are left
            Clubs().RefreshBoxTime(reply->coolDown);
            SignalMgr::Raise<EGameEvent::ClubDataRefresh>();
        },
        ThenAskAnew(callback), &OpenClubFreeBoxResponse::chestRewardItems);
}

IRequest* ClubRankAwardRequest(Callback<std::vector<RewardItem>> callback) {
    return SendRequest<ClubRankAwardResponse>(
        "ClubRankAward", PlayerRequest{},
        [](const ClubRankAwardResponse& reply) {
            Player().GetRewardItem(reply.items);
            // Both keepers get the same status, or they would disagree on whether a reward is
            // left.
            Ranks().ResetClubRankData(reply.status);
            Clubs().RefreshClubInfo(reply.status); // whether there is still a reward
        },
        callback, &ClubRankAwardResponse::items);
}

}
