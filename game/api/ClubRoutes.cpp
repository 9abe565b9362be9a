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

constexpr const char* kDashboard = "ClubDashboard";
constexpr int kKept = 60; // seconds, until others may have changed something

template <class Reply> void TakeClub(const Reply& reply) {
    Clubs().RefreshClubInfo(reply.clubDetail);
    SignalMgr::Raise<EGameEvent::ClubDataRefresh>();
}

// `recommends`: without a club, asks for those that the player could join.
IRequest* AskForClub(const Route& route, Callback<> callback, bool recommends = true) {
    Clubs().clubKept = Countdown(kKept);
    return SendRequest<ClubDashboardResponse>(
        route, PlayerRequest{},
        [recommends](EErrorCode code, const std::optional<ClubDashboardResponse>& reply) {
            if (code == EErrorCode::None && reply) TakeClub(*reply);
            if (code == EErrorCode::ClubPlayerNoJoin && (recommends || Clubs().CurClubInfo))
                RecommendClubRequest({});
        },
        callback);
}

// A refusal that shows that the game no longer knows how things are: the player has been removed, say.
void LookAgainAfter(EErrorCode code) {
    using enum EErrorCode;
    static constexpr EErrorCode kSurprises[] = {ClubPlayerJoined, ClubPlayerNoJoin,   ClubNoPermission,
                                                ClubPlayerExit,   ClubPlayerNoLeader, ClubNotExit};
    if (std::ranges::find(kSurprises, code) != std::end(kSurprises)) ClubDashboardRequest({});
    constexpr int kPause = 5; // seconds
    if (IsLost(code)) AskForClub({kDashboard, ERequestType::HaltOnceReceived, kPause}, {});
}

template <class... A>
std::function<void(EErrorCode, A...)> Attentive(std::function<void(EErrorCode, A...)> callback) {
    return [callback = std::move(callback)](EErrorCode code, A... reply) {
        if (callback) callback(code, reply...);
        LookAgainAfter(code);
    };
}

// Founding and renaming have their price.
template <class Reply> void TakePaidClub(const Reply& reply) {
    Player().UpdateCurrency(CurrencyType::Cash, reply.currentCash);
    Clubs().RefreshClubInfo(reply.clubDetail);
    SignalMgr::Raise<EGameEvent::CashChanged>(true);
    SignalMgr::Raise<EGameEvent::ClubDataRefresh>();
}

}

IRequest* RecommendClubRequest(Callback<> callback) {
    return SendRequest<RecommendClubResponse>(
        Casual("RecommendClub"), PlayerRequest{},
        [](EErrorCode code, const std::optional<RecommendClubResponse>& reply) {
            if (code == EErrorCode::ClubPlayerJoined) ClubDashboardRequest({}); // a club has accepted them
            if (code != EErrorCode::None || !reply) return;
            Clubs().ClearClubInfo();
            Clubs().RefreshRejoinTime(reply->rejoinCD);
            Clubs().RefreshCreateClubCost(reply->createClubCost);
            Clubs().RefreshClubList(reply->clubList);
            SignalMgr::Raise<EGameEvent::ClubDataRefresh>();
        },
        callback);
}

IRequest* SearchClubRequest(const std::string& name, Callback<> callback) {
    return SendRequest<SearchClubResponse>(
        Casual("SearchClub"), game::SearchClubRequest{.clubName = name},
        [](const SearchClubResponse& reply) { Clubs().RefreshClubList(reply.clubList, true); }, callback);
}

IRequest* CreateClubRequest(const ClubInfo& club, Callback<> callback) {
    return SendRequest<CreateClubResponse>("CreateClub", game::CreateClubRequest{.clubInfo = club},
                                           TakePaidClub<CreateClubResponse>, Attentive(callback));
}

IRequest* EditClubRequest(const ClubInfo& club, EClubEditType type, const ClubInfo& seen,
                          Callback<> callback) {
    const bool isPaid = type == EClubEditType::Name;
    return SendRequest<EditClubResponse>(isPaid ? Route("EditClub") : Casual("EditClub"),
                                         game::EditClubRequest{.clubInfo = club, .type = type, .seen = seen},
                                         TakePaidClub<EditClubResponse>, Attentive(callback));
}

IRequest* ClubDashboardRequest(Callback<> callback) {
    if (!UserFeatureManager::Instance().IsUnlocked(Features::Club)) return nullptr;
    return AskForClub(kDashboard, std::move(callback));
}

void CheckClub() {
    if (UserFeatureManager::Instance().IsUnlocked(Features::Club)) AskForClub(Casual(kDashboard), {}, false);
}

IRequest* JoinApplyRequest(int clubId, const std::string& message, Callback<> callback) {
    return SendRequest<JoinApplyResponse>(Casual("JoinApply"),
                                          game::JoinApplyRequest{.clubId = clubId, .applyMsg = message},
                                          TakeClub<JoinApplyResponse>, Attentive(callback));
}

IRequest* ClubOperationRequest(const std::string& memberId, EClubOperationType operation,
                               Callback<> callback) {
    return SendRequest<ClubOperationResponse>(
        Casual("ClubOperation"), game::ClubOperationRequest{.memberId = memberId, .operation = operation},
        [](EErrorCode code, const std::optional<ClubOperationResponse>& reply) {
            const bool isOutdated =
                code == EErrorCode::ClubPlayerJoinedOther || code == EErrorCode::ClubNoApplyData;
            if (reply && (code == EErrorCode::None || isOutdated)) TakeClub(*reply);
        },
        Attentive(callback));
}

IRequest* QuitClubRequest(Callback<> callback) {
    return SendRequest<QuitClubResponse>(
        Casual("QuitClub"), PlayerRequest{},
        [](const QuitClubResponse& reply) {
            Clubs().ClearClubInfo();
            Clubs().RefreshClubList(reply.clubList);
            Clubs().RefreshRejoinTime(reply.rejoinCD);
            SignalMgr::Raise<EGameEvent::ClubDataRefresh>();
        },
        Attentive(callback));
}

IRequest* OpenClubFreeBoxRequest(bool isFree, Callback<std::vector<BoxItem>> callback) {
    return SendRequest<OpenClubFreeBoxResponse>(
        "OpenClubFreeBox", game::OpenClubFreeBoxRequest{.isFree = isFree},
        [](EErrorCode code, const std::optional<OpenClubFreeBoxResponse>& reply) {
            const bool isTooEarly = code == EErrorCode::ClubBoxNotOpen;
            if (!reply || (code != EErrorCode::None && !isTooEarly)) return;
            if (!isTooEarly)
                for (const BoxItem& box : reply->chestRewardItems) Player().GetRewardItem(box.items);
            Clubs().RefreshClubInfo(reply->freeBoxCount, reply->inviteBoxCount);
            Clubs().RefreshBoxTime(reply->coolDown);
            SignalMgr::Raise<EGameEvent::ClubDataRefresh>();
        },
        Attentive(callback), &OpenClubFreeBoxResponse::chestRewardItems);
}

IRequest* ClubRankAwardRequest(Callback<std::vector<RewardItem>> callback) {
    return SendRequest<ClubRankAwardResponse>(
        "ClubRankAward", PlayerRequest{},
        [](const ClubRankAwardResponse& reply) {
            Player().GetRewardItem(reply.items);
            Module<RankDataKeeper>::Instance()->ResetClubRankData(reply.status);
            Clubs().RefreshClubInfo(reply.status);
        },
        callback, &ClubRankAwardResponse::items);
}

}
