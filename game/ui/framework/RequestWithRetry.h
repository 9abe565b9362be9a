// Sends a request while the screen is covered, and tells the player when it fails. Windows call it by
// WindowBase::Request.
#pragma once
#include "common/records/ErrorCode.h"
#include "game/net/IRequest.h"
#include "game/net/Session.h"
#include "game/ui/framework/CommonPopup.h"

#include <tuple>

namespace game {

// How a failed request goes on. Refusals are told in the words of TroubleText. If line or server are at
// fault, the player is asked whether to try again; once the line is back, that happens by itself.
struct RequestFailure {
    // What else follows, such as asking for a list anew. True: the player needn't be told anything.
    std::function<bool(EErrorCode)> answer = {};
    std::string player = {};            // whom the request was about, for texts that name them
    bool isVital = true;                // false: it neither pays nor gives, so that players may let it be
    std::string question = {}, no = {}; // in place of the usual texts
    // Called by "no", by closing the question, and by the only button after a refusal. Without it, "no" signs
    // in anew if the request is vital, and all else does nothing.
    PopupHandler noHandler = {};
    bool isOwed = false; // players would lose something that is theirs: closing the question tries again
};

// For requests that are sent in another way. `again` sends it once more; without it, nobody is asked.
void AnswerFailure(const RequestFailure& failure, EErrorCode code, PopupHandler again,
                   const std::string& info);
void WaitFor(IRequest* request); // covers the screen until it is answered; nothing for null
// For an answer that its window doesn't wait for any more: shows later what the player has got.
void QueueMissedGains();

// Calls `done` with the reply, if it takes one: all arguments but the last, which is for reports.
template <class Done, class... Arguments> void CallWithReply(const Done& done, const Arguments&... all) {
    if constexpr (std::is_invocable_v<Done>) {
        done();
    } else {
        const auto reply = std::tie(all...);
        [&]<std::size_t... i>(std::index_sequence<i...>) {
            done(std::get<i>(reply)...);
        }(std::make_index_sequence<sizeof...(all) - 1>());
    }
}

// `send` sends the request, with the callback that it is given, and returns it. `done` gets the reply. As
// soon as `listens` says no, neither is called any more, and the player sees later what was given. All tries
// have the same number: the server does nothing twice, though its answer was lost.
template <class Listens, class Send, class Done> void SendWithRetry(Listens listens, Send send, Done done,
                                                                    RequestFailure failure = {},
                                                                    int number = Session::NewNumber()) {
    auto answer = [=](EErrorCode code, const auto&... replyAndInfo) {
        if (!listens()) return QueueMissedGains();
        if (code == EErrorCode::None) return CallWithReply(done, replyAndInfo...);
        const auto again = [=] {
            if (listens()) SendWithRetry(listens, send, done, failure, number);
        };
        const std::string& info = std::get<sizeof...(replyAndInfo) - 1>(std::tie(replyAndInfo...));
        AnswerFailure(failure, code, again, info);
    };
    IRequest* request = send(answer);
    if (request) request->SetNumber(number); // in time: the next update sends it
    WaitFor(request);
}

}
