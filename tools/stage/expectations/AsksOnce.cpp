// One deed sends one request. What is asked twice at the same moment was bound twice, or by a listener that
// has stayed since the window was open before.
#include "common/records/Envelopes.h"
#include "common/wire/NetMsgHelper.h"
#include "engine/base/Clock.h"
#include "server/net/DirectServers.h"
#include "server/store/Route.h"
#include "tools/stage/expectations/Expectation.h"

#include <set>

using namespace engine;
using namespace game;

namespace {

class AsksOnce final : public Expectation {
    // Not while the request is on its way: whoever hears of it may let time pass.
    void EachFrame() override {
        for (const std::string& route : std::exchange(doubled, {})) Tell("asks twice at once: ", route);
    }

    void OnAsked(const server::Route& route, const std::string& body) {
        constexpr double kMoment = 0.1; // seconds
        const auto request = NetMsgHelper::Deserialize<RequestParameter>(body);
        // Several parts may look at the same, or report it.
        static const std::set<std::string_view> kOnlyTell{"AdLog", "EventLog", "FunPlayInfo",
                                                          "QuerySubscription", "SkyFallPackage"};
        const bool isDeed = IsDoneOnce(route.kind) && !kOnlyTell.contains(route.key);
        if (!request || !isDeed) return;
        Question now{Clock::RealTime(), request->requestId,
                     route.key + (' ' + NetMsgHelper::GetDecryptedData(request->data))};
        std::erase_if(latest, [&](const Question& other) { return now.at - other.at > kMoment; });
        for (const Question& other : latest)
            if (other.words == now.words && other.number != now.number) doubled.insert(route.key);
        latest.push_back(std::move(now));
    }

    struct Question {
        double at;
        int number; // the same each time that it is sent again
        std::string words;
    };
    std::vector<Question> latest;
    std::set<std::string> doubled; // routes
    Connection questions = server::DirectServers::asked.Add(
        [this](const server::Route& route, const std::string& body) { OnAsked(route, body); });
};

}

EXPECTATION(AsksOnce)
