// Sends the requests that are due, once a frame, and keeps each until it has ended.
#pragma once
#include "game/net/WebRequest.h"

namespace game {

class WebRequestManager : public engine::Entity {
public:
    static inline bool heartLog = false; // log polls too

    template <class Reply, class Request>
    IGameRequest& GetNewRequest(std::string url, const Request& data, ReplyHandler<Reply> handler) {
        requests.push_back(
            std::make_shared<WebRequest<Request, Reply>>(std::move(url), data, std::move(handler)));
        return *requests.back();
    }
    void Update();
    // As if the server had said so: nothing travels.
    static void Answer(IGameRequest& request, const std::string& body);
    void Dispose(); // what is still on its way is called back no more, but see IfLeft

private:
    static void Send(const std::shared_ptr<IGameRequest>& request);

    std::vector<std::shared_ptr<IGameRequest>> requests;
};

}
