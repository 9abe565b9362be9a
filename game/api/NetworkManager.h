// The game server's routes. Most can't be reached yet: levels count as the server would, the others fail.
//
//     IGameRequest* NetworkManager::ChangeNationRequest(int nationId, Callback<> callback) {
//         return SendRequest<ChangeNationResponse>(
//             "UserUpdateNation", game::ChangeNationRequest{Player(), nationId},
//             [callback](EErrorCode code, auto&, auto& info) { if (callback) callback(code, info); },
//             [](const ChangeNationResponse& reply) { Module<UserInfoKeeper>::Instance()->cash = reply.cash;
//             });
//     }
#pragma once
#include "common/records/CommonRecords.h"
#include "common/records/ErrorCode.h"
#include "common/records/ReportRecords.h"
#include "game/core/providers/MoPubAdManager.h"
#include "game/net/NetAsyncOperation.h"
#include "game/net/WebRequestManager.h"

namespace game {

class NetworkManager : public WebRequestManager {
public:
    std::map<std::string, std::string> routeDict; // addresses, as the server configuration says

    // ---- what routes are made of

    // To be set up and sent. Without an address in the table it ends unanswered as soon as it is sent.
    template <class Reply, class Request> static IGameRequest&
    NewRequest(const std::string& route, const Request& data, ReplyHandler<Reply> handler) {
        NetworkManager& network = Current();
        return network.GetNewRequest<Reply>(network.FindRoute(route), data, std::move(handler));
    }
    // `onSuccess` is what a reply changes for everybody; the caller hears of any answer, after that.
    template <class Reply, class Request>
    static IGameRequest* SendRequest(const std::string& route, const Request& data,
                                     ReplyHandler<Reply> callback,
                                     std::function<void(const Reply&)> onSuccess = {}) {
        return NewRequest<Reply>(route, data, Handler<Reply>(std::move(callback), std::move(onSuccess)))
            .SendRequest();
    }
    template <class Reply, class Request>
    static NetAsyncOperation<Reply> SendRequestAsync(const std::string& route, const Request& data,
                                                     std::function<void(const Reply&)> onSuccess = {}) {
        NetAsyncOperation<Reply> operation;
        SendRequest<Reply>(route, data, operation.Report(), std::move(onSuccess));
        return operation;
    }
    template <class Reply> static ReplyHandler<Reply> Handler(ReplyHandler<Reply> callback,
                                                              std::function<void(const Reply&)> onSuccess) {
        return [=](EErrorCode code, const std::optional<Reply>& reply, const std::string& info) {
            if (code == EErrorCode::None && reply && onSuccess) onSuccess(*reply);
            if (callback) callback(code, reply, info);
        };
    }

    template <class... Reply> using Callback =
        std::function<void(EErrorCode, Reply..., const std::string& info)>;

    // Each gives the request while it is on its way, for the wait panel.
    static IRequest* GetFreeReward(int /*id*/, Callback<const std::optional<RewardItem>&> callback) {
        callback(EErrorCode::NetworkError, {}, "");
        return nullptr;
    }
    // ---- single levels
    static void StartLevelRequest(int /*levelId*/) {}
    static IRequest* PassLevelRequest(int levelId, bool win, int score,
                                      Callback<const std::optional<RewardItem>&> callback);
    static IRequest* SingleLevelDoubleReward(int levelId,
                                             Callback<const std::optional<RewardItem>&> callback);
    static void SingleWatchAd() {}
    static void LoadProgress(); // what sign-in would tell

    static void VideoEvent(EVideoActivity, EVideoChannel, float /*seconds*/) {}
    static void SyncDataRequest() {}

private:
    static NetworkManager& Current();
    std::string FindRoute(const std::string& route) const; // empty, and logged, when there is none
};

}
