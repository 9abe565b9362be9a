// The line or the server is only blamed for what they did.
#include "engine/base/Clock.h"
#include "engine/canvas/Text.h"
#include "engine/net/DirectTransport.h"
#include "game/core/util/LocalizeKey.h"
#include "game/ui/framework/UIManager.h"
#include "server/net/DirectServers.h"
#include "server/store/Route.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;
using namespace game;

namespace {

constexpr const char* kOfLine[] = {"networkerror_try_later", "not_done",        "network_error",
                                   "connection_failed",      "connection_lost", "request_timeout"};
constexpr const char* kOfServer[] = {"server_trouble", "own_server_trouble", "disk_full_server"};
constexpr double kRemembered = 120; // seconds: a message may wait behind others

std::string TextOf(const Object* object, std::string_view name) {
    const Object* text = object && object->IsActive() ? object->FindDeep(name) : nullptr;
    return text ? text->Need<Text>().Shown() : "";
}

bool IsRecent(double time) { return Clock::RealTime() - time < kRemembered; }

class TrueReasons final : public Expectation {
    void EachFrame() override {
        const double now = Clock::RealTime();
        if (now - std::exchange(lastFrame, now) > 1) lastSleep = now; // no connection outlives that
        const UIManager& ui = UIManager::Instance();
        const WindowBase* message = ui.GetPopupWindow(EWindow::CommonPopup);
        Hear(tip, TextOf(ui.Owner().Find("tip"), "label"));
        Hear(question, TextOf(message ? &message->Owner() : nullptr, "content"));
    }

    void Hear(std::string& last, const std::string& text) {
        if (text == std::exchange(last, text) || text.empty()) return;
        const auto says = [&](const char* term) { return text == LocalizeKey::Get(term); };
        const std::string refused = IsRecent(refusedAt) ? refusal + " was refused" : "nothing was refused";
        if (std::ranges::any_of(kOfLine, says) && !IsRecent(DirectTransport::lastTrouble) &&
            !IsRecent(lastSleep))
            Tell("the line is good, and ", refused, ": \"", text, '"');
        if (std::ranges::any_of(kOfServer, says) && !IsRecent(failedAt))
            Tell("the server is well, and ", refused, ": \"", text, '"');
    }

    void OnAnswered(const server::Route& route, EErrorCode status) {
        if (status == EErrorCode::None || status == EErrorCode::WaitingResult) return;
        refusal = Concat(route.key, " (", NameOf(status), ')');
        refusedAt = Clock::RealTime();
        if (status == EErrorCode::ServerInnerError) failedAt = refusedAt;
    }

    std::string tip, question, refusal; // the last ones
    double refusedAt = -1e9, failedAt = -1e9, lastFrame = Clock::RealTime(), lastSleep = -1e9;
    Connection answers = server::DirectServers::answered.Add(
        [this](const server::Route& route, EErrorCode status) { OnAnswered(route, status); });
};

}

EXPECTATION(TrueReasons)
