// What routes are made of; only they need it.
#pragma once
#include "common/records/CommonRecords.h"
#include "engine/base/Guard.h"
#include "game/api/NetworkManager.h"
#include "game/core/log/GameLog.h"
#include "game/core/service/Module.h"
#include "game/net/Answering.h"
#include "game/net/Session.h"
#include "game/net/WebRequestManager.h"

namespace game::NetworkManager {

// A key of the server's table of addresses, and how its requests go out.
struct Route {
    Route(const char* key, ERequestType type = ERequestType::Once, int interval = 1, int timeout = 30)
        : key(key), type(type), interval(interval), timeout(timeout) {}
    const char* key;
    ERequestType type;
    int interval, timeout;   // seconds
    bool isUntiring = false; // outlasts any failure
    bool isCasual = false;   // see IRequest
    std::string throwData;   // a packed throw record that goes with it
};

// For what the player has done and nobody asks about again: sent until the server has heard it.
inline Route Told(const char* key) {
    constexpr int kPause = 5; // seconds
    Route route(key, ERequestType::HaltOnceReceived, kPause);
    route.isUntiring = true;
    return route;
}

// For what neither takes money nor brings a prize. What the answer changes for everybody belongs in the
// route, since the window that has asked may be gone.
inline Route Casual(const char* key) {
    Route route(key);
    route.isCasual = true;
    return route;
}

// What an answer changes: for any answer, for a success with its reply, or for a success without need of one.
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
    // What the caller is to hear: a success that couldn't be taken in is none.
    EErrorCode operator()(const char* route, EErrorCode code, const std::optional<Reply>& reply) const {
        const bool isTaken = !call || engine::RunGuarded(route, [&] { call(route, code, reply); });
        return isTaken || code != EErrorCode::None ? code : EErrorCode::Unknow;
    }

private:
    std::function<void(const char* route, EErrorCode, const std::optional<Reply>&)> call;
};

inline constexpr const char* kSyncData = "UserSyncData"; // tells all that the player has
const RequestPlayer& PlayerHeader();
bool IsLost(EErrorCode code); // the answer; the server may have done it all the same
// What the player has may have changed without the game's knowing: it asks then.
void CheckBelongings(const Route& route, EErrorCode code);
IRequest* Release(const Route& route, IGameRequest& request);

// An answer that the line has lost: the server may have done what was asked. It still knows it after a new
// sign-in, when `ask` asks with the number and the token of then, for which nothing is done again.
struct LostAnswer {
    int number;
    std::string token, player;
    std::function<void(const LostAnswer&)> ask;
};
// Notes the one that is being taken in, if it is lost.
void KeepLost(const Route& route, std::function<void(const LostAnswer&)> ask);
void AskAs(const LostAnswer& lost, IGameRequest& request);
void AskLater(const LostAnswer& lost); // after the next sign-in
void TakeLost();                       // tells the player

// The request's own player header is filled in.
template <class Reply, class Request> IRequest* SendRequest(const Route& route, Request request,
                                                            OnReply<Reply> onReply,
                                                            Callback<std::optional<Reply>> callback) {
    auto network = Module<WebRequestManager>::Instance();
    if (!network) return nullptr; // windows that are only looked at
    if constexpr (std::is_same_v<Request, RequestPlayer>)
        request = PlayerHeader();
    else if constexpr (requires { request.requestPlayer; })
        request.requestPlayer = PlayerHeader();
    Route answered(route.key, route.type);
    answered.isCasual = route.isCasual;
    const auto keep = [route = answered, onReply] {
        KeepLost(route, [route, onReply](const LostAnswer& lost) {
            const auto hear = [route, onReply, lost](EErrorCode status, const std::optional<Reply>& late,
                                                     const std::string&) {
                if (Session::Answering::Current()->isLost) return AskLater(lost);
                if (status == EErrorCode::None && onReply(route.key, status, late) == status) TakeLost();
            };
            AskAs(lost, Module<WebRequestManager>::Instance()->GetNewRequest<Reply>(
                            Session::AddressOf(route.key), Request{}, ReplyHandler<Reply>(hear)));
        });
    };
    auto answer = [route = answered, onReply = std::move(onReply), callback = std::move(callback),
                   keep](EErrorCode code, const std::optional<Reply>& reply, const std::string& info) {
        code = onReply(route.key, code, reply);
        CheckBelongings(route, code);
        keep();
        if (callback) callback(code, reply, info);
    };
    return Release(route,
                   network->GetNewRequest<Reply>(Session::AddressOf(route.key), request, std::move(answer))
                       .IfLeft(keep));
}

// The callback hears these parts of the reply.
template <class Reply, class Request, class... Parts>
IRequest* SendRequest(const Route& route, Request request, OnReply<Reply> onReply = {},
                      std::type_identity_t<Callback<Parts...>> callback = {}, Parts Reply::*... parts) {
    Callback<std::optional<Reply>> whole;
    if (callback)
        whole = [callback = std::move(callback), parts...](EErrorCode code, const std::optional<Reply>& reply,
                                                           const std::string& info) {
            const Reply& from = reply ? *reply : Reply{};
            callback(code, from.*parts..., info);
        };
    return SendRequest<Reply>(route, std::move(request), std::move(onReply), std::move(whole));
}

}
