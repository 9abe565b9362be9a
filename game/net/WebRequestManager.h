// Has all requests to the game server. Once a frame it sends those that are due, and frees those that have
// ended.
#pragma once
#include "game/net/WebRequest.h"

namespace game {

class WebRequestManager : public engine::Entity {
public:
    static inline bool heartLog = false; // logs polls too, which are sent again and again

    // The request is there until the update after its end, or until Dispose.
    template <class Reply, class Request>
    IGameRequest& GetNewRequest(std::string url, const Request& data, ReplyHandler<Reply> handler) {
        requests.push_back(
            std::make_shared<WebRequest<Request, Reply>>(std::move(url), data, std::move(handler)));
        return *requests.back();
    }
    void Update();
    // Lets a request have this answer without sending it. For tests.
    static void Answer(IGameRequest& request, const std::string& body);
    void Dispose(); // signs out; requests without an answer call nothing back any more, but see IfLeft

private:
    static void Send(const std::shared_ptr<IGameRequest>& request);

    std::vector<std::shared_ptr<IGameRequest>> requests;
};

}
