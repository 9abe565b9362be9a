// Sends a request behind the wait panel, and handles its errors. Windows call
// WindowBase::Request.
#pragma once
#include "common/records/ErrorCode.h"
#include "game/net/IRequest.h"
#include "game/net/Session.h"
#include "game/ui/framework/CommonPopup.h"

#include <tuple>

namespace game {

// How a failed request goes on. Where another try may help, the player is asked for it; once the line is
// back, there is one anyway. Who closes that question stays where he is. What the server refuses is told in
// the words of TroubleText.
struct RequestFailure {
    std::function<bool(EErrorCode)> answer = {}; // what else follows; true: nothing needs to be told
    std::string player = {};                     // whom it was about
    bool isVital = true;                // false: the player can do without; for what neither pays nor gives
    std::string question = {}, no = {}; // in place of the usual texts
    PopupHandler noHandler = {};        // in place of signing in anew; the way out when it was refused
    // Without an answer something would be lost that the player has: only "no" gives it up, and who closes
    // the question has another try. Else that leads out as "no" does, if there is a noHandler.
    bool isOwed = false;
};

void AnswerFailure(const RequestFailure& failure, EErrorCode code, PopupHandler again,
                   const std::string& info);
void WaitFor(IRequest* request);
void QueueMissedGains(); // what the answer has given to a player who has gone on

// `send` gets the callback for the route, and gives the request. `done` gets the reply, or nothing if it
// takes nothing. Neither is called once `listens` says no; the player then sees later what was given. What
// the server has done already, although its answer was lost, it doesn't do again when the player tries again.
template <class Listens, class Send, class Done> void SendWithRetry(Listens listens, Send send, Done done,
                                                                    RequestFailure failure = {},
                                                                    int number = Session::NewNumber()) {
    auto answer = [=](EErrorCode code, const auto&... reply) {
        if (!listens()) return QueueMissedGains();
        const auto all = std::tie(reply...); // the last one is for the report
        constexpr std::size_t kReplies = sizeof...(reply) - 1;
        if (code != EErrorCode::None) {
            auto again = [=] {
                if (listens()) SendWithRetry(listens, send, done, failure, number);
            };
            return AnswerFailure(failure, code, again, std::get<kReplies>(all));
        }
        if constexpr (std::is_invocable_v<Done>)
            done();
        else
            [&]<std::size_t... i>(std::index_sequence<i...>) {
                done(std::get<i>(all)...);
            }(std::make_index_sequence<kReplies>());
    };
    IRequest* request = send(answer);
    if (request) request->SetNumber(number);
    WaitFor(request);
}

}
