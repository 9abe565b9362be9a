// What the functions of this folder are made of. Only they need it:
//
//     return SendRequest<Reply>(route, request, change, callback, &Reply::part);
//
// When the answer comes, `change` first changes the keepers. Then the callback gets the status and those
// parts of the reply, or the whole reply if no parts are named. A request that only says who asks is a
// RequestPlayer or a PlayerRequest: each route expects one of them.
//
// Rewards are added to what the player has, but a reply's `coin` and `cash` are the new amounts: where it has
// both, UpdateCurrencies comes after GetRewardItem.
#pragma once
#include "common/records/CommonRecords.h"
#include "engine/base/Guard.h"
#include "game/api/LostAnswers.h"
#include "game/api/NetworkManager.h"
#include "game/core/log/GameLog.h"
#include "game/core/service/Module.h"
#include "game/net/Answering.h"
#include "game/net/Session.h"
#include "game/net/WebRequestManager.h"

namespace game::NetworkManager {

// Which address a request goes to, and how it is sent.
struct Route {
    Route(const char* key, ERequestType type = ERequestType::Once, int interval = 1, int timeout = 30)
        : key(key), type(type), interval(interval), timeout(timeout) {}
    const char* key; // of the address, in the server's configuration
    ERequestType type;
    int interval, timeout;   // seconds
    bool isUntiring = false; // tells of failures, but goes on asking
    // Neither takes money nor brings a prize: the player may leave the window before the answer comes. A
    // question without this only keeps them there a moment longer.
    bool isCasual = false;
    std::string throwData; // a packed throw record that goes with it
};

// Sent again until there is an answer. The server counts it once: each try has the request's number.
inline Route UntilAnswered(const char* key, int secondsBetweenTries = 5) {
    return {key, ERequestType::HaltOnceReceived, secondsBetweenTries};
}

// For what the player has done, and the server only needs to hear.
inline Route Told(const char* key) {
    Route route = UntilAnswered(key);
    route.isUntiring = true;
    return route;
}

// See isCasual. Whatever others than the window need of the answer belongs in `change`.
inline Route Casual(const char* key) {
    Route route(key);
    route.isCasual = true;
    return route;
}

// The `change` of SendRequest. It is made of a function that takes nothing or the reply, and is called
// after a success; or of one that takes status and optional reply, and is called after any answer.
template <class Reply> class OnReply {
public:
    OnReply() = default;
    template <class F> OnReply(F change) {
        if constexpr (std::invocable<F, EErrorCode, const std::optional<Reply>&>)
            call = [change](const char*, EErrorCode code, const std::optional<Reply>& reply) {
                change(code, reply);
            };
        else if constexpr (std::invocable<F, const Reply&>)
            call = [change](const char* route, EErrorCode code, const std::optional<Reply>& reply) {
                if (code == EErrorCode::None && reply) change(*reply);
                if (code == EErrorCode::None && !reply) GameLog::LogError(route, "null response");
            };
        else
            call = [change](const char*, EErrorCode code, const std::optional<Reply>&) {
                if (code == EErrorCode::None) change();
            };
    }
    // Makes the change, and gives the callback's status: Unknow for a success if the change has thrown.
    EErrorCode operator()(const char* route, EErrorCode code, const std::optional<Reply>& reply) const {
        const bool hasWorked = !call || engine::RunGuarded(route, [&] { call(route, code, reply); });
        return hasWorked || code != EErrorCode::None ? code : EErrorCode::Unknow;
    }

private:
    std::function<void(const char* route, EErrorCode, const std::optional<Reply>&)> call;
};

inline constexpr const char* kSyncData = "UserSyncData"; // its reply tells all that the player has
const RequestPlayer& PlayerHeader();                     // tells the server who asks
bool IsUnclear(EErrorCode code); // no readable answer: the server may have done what was asked
// Asks the server for all that the player has if the game can't be sure of it after this answer.
void SyncIfUnsure(const Route& route, EErrorCode code);
IRequest* SendBy(const Route& route, IGameRequest& request);

// LostAnswer::ask of a request. It makes the change that the lost answer would have made.
template <class Reply, class Request> auto AskAgain(const Route& route, const OnReply<Reply>& change) {
    return [route, change](const LostAnswer& lost) {
        const auto onAnswer = [route, change, lost](EErrorCode status, const std::optional<Reply>& reply,
                                                    const std::string&) {
            // Current() isn't null while a request calls back.
            if (Session::Answering::Current()->isLost) return NoteLost(lost);
            if (status == EErrorCode::None && change(route.key, status, reply) == status) OnLostTaken();
        };
        // An empty request will do: by its old number, it says again what it has said the first time.
        IGameRequest& again = Module<WebRequestManager>::Instance()->GetNewRequest<Reply>(
            Session::AddressOf(route.key), Request{}, ReplyHandler<Reply>(onAnswer));
        SendAgain(lost, again);
    };
}

// ---- sending

// Fills in PlayerHeader() where the request has a place for it.
template <class Reply, class Request> IRequest* SendRequest(const Route& route, Request request,
                                                            OnReply<Reply> change,
                                                            Callback<std::optional<Reply>> callback) {
    auto network = Module<WebRequestManager>::Instance();
    if (!network) return nullptr;
    if constexpr (std::is_same_v<Request, RequestPlayer>)
        request = PlayerHeader();
    else if constexpr (requires { request.requestPlayer; })
        request.requestPlayer = PlayerHeader();
    Route sent = route; // kept for the answer
    sent.throwData.clear();
    const auto noteIfLost = [sent, ask = AskAgain<Reply, Request>(sent, change)] { NoteIfLost(sent, ask); };
    // In this order: the callback is last, since it may do anything, even restart the game.
    auto onAnswer = [sent, change, noteIfLost, callback = std::move(callback)](
                        EErrorCode code, const std::optional<Reply>& reply, const std::string& info) {
        code = change(sent.key, code, reply); // no longer a success if the change has thrown
        SyncIfUnsure(sent, code);
        noteIfLost();
        if (callback) callback(code, reply, info);
    };
    IGameRequest& prepared =
        network->GetNewRequest<Reply>(Session::AddressOf(route.key), request, std::move(onAnswer));
    return SendBy(route, prepared.IfLeft(noteIfLost));
}

// The same, for a callback that gets parts of the reply.
template <class Reply, class Request, class... Parts>
IRequest* SendRequest(const Route& route, Request request, OnReply<Reply> change = {},
                      std::type_identity_t<Callback<Parts...>> callback = {}, Parts Reply::*... parts) {
    Callback<std::optional<Reply>> whole;
    if (callback)
        whole = [callback = std::move(callback), parts...](EErrorCode code, const std::optional<Reply>& reply,
                                                           const std::string& info) {
            static const Reply none{};
            const Reply& from = reply ? *reply : none;
            callback(code, from.*parts..., info);
        };
    return SendRequest<Reply>(route, std::move(request), std::move(change), std::move(whole));
}

}
