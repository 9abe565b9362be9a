// The game only blames the line if there was trouble on it, and the server only if that has failed.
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

// The keys of such texts.
constexpr const char* kBlameLine[] = {"networkerror_try_later", "not_done",        "network_error",
                                      "connection_failed",      "connection_lost", "request_timeout"};
constexpr const char* kBlameServer[] = {"server_trouble", "own_server_trouble", "disk_full_server"};
constexpr double kRemembered = 120; // seconds after the trouble: a message may wait behind others
constexpr double kNever = -1e9;

// Empty when the object isn't seen.
std::string TextOf(const Object* object, std::string_view name) {
    const Object* text = object && object->IsActive() ? object->FindDeep(name) : nullptr;
    return text ? text->Need<Text>().Shown() : "";
}

bool IsRecent(double time) { return Clock::RealTime() - time < kRemembered; }

class TrueReasons final : public Expectation {
    void EachFrame() override {
        const double now = Clock::RealTime();
        const bool hasSlept = now - lastFrame > 1; // the machine or the game; no connection outlives that
        lastFrame = now;
        if (hasSlept) lastSleep = now;
        const UIManager& ui = UIManager::Instance();
        const WindowBase* message = ui.GetPopupWindow(EWindow::CommonPopup);
        ReadIfNew(tip, TextOf(ui.Owner().Find("tip"), "label"));
        ReadIfNew(question, TextOf(message ? &message->Owner() : nullptr, "content"));
    }

    // `last`: what stood there in the frame before.
    void ReadIfNew(std::string& last, const std::string& text) {
        const bool isNew = text != last;
        last = text;
        if (isNew && !text.empty()) Judge(text);
    }

    void Judge(const std::string& text) const {
        const auto says = [&](const char* term) { return text == LocalizeKey::Get(term); };
        const std::string refused = IsRecent(refusedAt) ? refusal + " was refused" : "nothing was refused";
        const bool wasLinePoor = IsRecent(DirectTransport::lastTrouble) || IsRecent(lastSleep);
        if (!wasLinePoor && std::ranges::any_of(kBlameLine, says))
            Tell("the line is good, and ", refused, ": \"", text, '"');
        if (!IsRecent(failedAt) && std::ranges::any_of(kBlameServer, says))
            Tell("the server is well, and ", refused, ": \"", text, '"');
    }

    void OnAnswered(const server::Route& route, EErrorCode status) {
        if (status == EErrorCode::None || status == EErrorCode::WaitingResult) return;
        refusal = Concat(route.key, " (", NameOf(status), ')');
        refusedAt = Clock::RealTime();
        if (status == EErrorCode::ServerInnerError) failedAt = refusedAt;
    }

    std::string tip, question, refusal; // the last ones
    // On the real-time clock:
    double refusedAt = kNever, failedAt = kNever; // the server has refused something, or has failed itself
    double lastFrame = Clock::RealTime(), lastSleep = kNever;
    Connection answers = server::DirectServers::answered.Add(std::bind_front(&TrueReasons::OnAnswered, this));
};

}

EXPECTATION(TrueReasons)
