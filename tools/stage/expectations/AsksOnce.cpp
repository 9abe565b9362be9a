// One deed of the player sends one request. When the game asks for the same twice at one moment, a button
// has two listeners, perhaps one from the time when its window was open before.
#include "common/records/Envelopes.h"
#include "common/wire/NetMsgHelper.h"
#include "engine/base/Clock.h"
#include "server/net/DirectServers.h"
#include "server/store/Route.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;
using namespace game;

class AsksOnce final : public Expectation {
    void EachFrame() override { TellWhatWaits(); }

    // Several parts of the game may look at the same, or report it.
    static bool IsDeed(const server::Route& route) {
        static const std::set<std::string_view> kOnlyTell{"AdLog", "EventLog", "FunPlayInfo",
                                                          "QuerySubscription", "SkyFallPackage"};
        return IsDoneOnce(route.kind) && !kOnlyTell.contains(route.key);
    }

    void OnAsked(const server::Route& route, const std::string& body) {
        constexpr double kMoment = 0.1; // seconds
        const auto parameter = NetMsgHelper::Deserialize<RequestParameter>(body);
        if (!parameter || !IsDeed(route)) return;
        Request request{Clock::RealTime(), parameter->requestId,
                        route.key + (' ' + NetMsgHelper::GetDecryptedData(parameter->data))};
        std::erase_if(latest, [&](const Request& other) { return request.time - other.time > kMoment; });
        for (const Request& other : latest)
            if (other.words == request.words && other.number != request.number)
                TellInNextFrame("asks twice at once: ", route.key);
        latest.push_back(std::move(request));
    }

    struct Request {
        double time;       // on the real-time clock
        int number;        // the same each time that the request is sent again
        std::string words; // all that it asks
    };
    std::vector<Request> latest;
    Connection questions = server::DirectServers::asked.Add(std::bind_front(&AsksOnce::OnAsked, this));
};

EXPECTATION(AsksOnce)
