// Coins and cash only go down after a touch on their price, or on a question that names it. Whoever taps on
// in one place can't mean a price that has only just come there, or changed: whatever costs something minds
// that.
#include "engine/base/Clock.h"
#include "engine/canvas/Clicks.h"
#include "engine/canvas/DeliberateClick.h"
#include "engine/platform/Input.h"
#include "engine/platform/Screen.h"
#include "game/net/Session.h"
#include "game/ui/framework/WindowBase.h"
#include "server/store/Route.h"
#include "tools/stage/StageServers.h"
#include "tools/stage/expectations/Amounts.h"
#include "tools/stage/expectations/Expectation.h"

#include <deque>

using namespace engine;
using namespace game;

namespace {

// Seconds until the server takes it: a match begins later, and requests wait for the line.
constexpr double kAtOnce = 5, kRemembered = 120;
constexpr double kNoticed = 0.4; // after which a price may have been seen

// Where the last touch was, and since when the same thing lies there.
struct Spot {
    Vec2 pixels;
    Handle<TouchTarget> target = {};
    Amounts prices = {};
    double since = -1e9;
};
struct Click {
    double at = 0;
    std::string name;
    Amounts prices; // that stand there, or without any, in its window
    bool isMeant = true, isDeliberate = false;
};

class NothingBoughtUnasked final : public Expectation {
    void Before(const Deed&) override { Count("", kRemembered); }
    void AtRest() override { Count("", kRemembered); }

    void EachFrame() override {
        const float near = 0.05f * float(Screen::Height());
        for (const Touch& touch : Input::Touches())
            if (touch.phase == TouchPhase::Began) {
                const bool tapsOn = (touch.position - spot.pixels).Length() < near;
                isSurprised = tapsOn && Clock::RealTime() - spot.since < kNoticed;
                if (!tapsOn) spot.since = -1e9;
                spot.pixels = touch.position;
                LookAt(spot, tapsOn);
            }
        LookAt(spot, true);
    }

    static void LookAt(Spot& spot, bool wasThere) {
        const Handle<TouchTarget> target = CanvasInput::TargetAt(spot.pixels);
        Amounts prices = target ? AmountsOn(target->Owner()) : Amounts();
        if (wasThere && (target != spot.target || prices != spot.prices)) spot.since = Clock::RealTime();
        spot.target = target;
        spot.prices = std::move(prices);
    }

    void OnClick(const TouchTarget& target) {
        const auto* window = target.Owner().GetInParents<WindowBase>();
        Click click{Clock::RealTime(), Concat(window ? window->Type().name : "", ' ', target.Owner().name)};
        click.prices = AmountsOn(target.Owner());
        if (click.prices.empty() && window) click.prices = AmountsOn(window->Owner());
        click.isDeliberate = target.Owner().Get<DeliberateClick>();
        click.isMeant = !isSurprised;
        clicks.push_front(std::move(click));
        if (clicks.size() > 50) clicks.pop_back();
    }

    void Count(std::string_view route, double patience) {
        StageServers* servers = StageServers::Running();
        const auto now = servers ? servers->Balance() : std::nullopt;
        const auto last = std::exchange(balance, now);
        if (!last || !now) return;
        Account("coins", last->first - now->first, route, patience);
        Account("cash", last->second - now->second, route, patience);
    }

    // That this was paid for. Until it began, the search could be cancelled.
    static const server::Match* MatchFor(std::int64_t paid) {
        server::Servers& servers = StageServers::Running()->Now();
        const server::Match* match = servers.match.Playing(servers.store.PlayerOf(Session::token));
        return match && match->plan.fee == paid ? match : nullptr;
    }

    // What was bought may hold some of the same.
    void Account(const char* currency, std::int64_t paid, std::string_view route, double patience) {
        if (paid <= 0) return;
        const server::Match* match = MatchFor(paid);
        // Whoever bets more than the opponent only pays as much.
        const bool mayBeLess = !route.empty() || (match && match->plan.type == EMatchType::BigWin);
        const auto isRight = [&](const Click& click) {
            return Clock::RealTime() - click.at < patience &&
                   std::ranges::any_of(
                       click.prices,
                       [&](auto price) { return price == paid || (price > paid && mayBeLess); });
        };
        const auto click = std::ranges::find_if(clicks, isRight);
        const auto isGuarded = [&](const Click& other) { return other.isDeliberate && isRight(other); };
        const std::string last = clicks.empty() ? "nothing" : clicks[0].name;
        if (click == clicks.end())
            Tell(paid, ' ', currency, " were taken, but no touch was on that price: ", last, ' ', route);
        else if (match)
            return;
        else if (!click->isMeant)
            Tell("a touch too many has paid ", paid, ' ', currency, ": ", click->name);
        else if (std::ranges::none_of(clicks, isGuarded))
            Tell("costs ", currency, ", and whoever taps on there pays unasked: ", click->name);
    }

    std::deque<Click> clicks; // the last one first
    Spot spot;
    bool isSurprised = false; // by what lay under the last touch
    std::optional<std::pair<std::int64_t, std::int64_t>> balance;
    Connection questions =
        server::DirectServers::asked.Add([this](const auto&...) { Count("", kRemembered); });
    Connection answers = server::DirectServers::answered.Add([this](const server::Route& route, EErrorCode) {
        const bool hasWaited = Clock::RealTime() - DirectTransport::lastTrouble < kRemembered;
        Count(route.key, hasWaited ? kRemembered : kAtOnce);
    });
    Connection touches = CanvasInput::clicking.Add([this](const TouchTarget& target) { OnClick(target); });
};

}

EXPECTATION(NothingBoughtUnasked)
