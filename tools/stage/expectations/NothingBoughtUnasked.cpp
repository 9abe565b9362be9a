// Coins and cash only go down after a touch on their price, or on a question that names it. A touch that
// follows another one at the same place, where no price was then, isn't meant for one: whatever costs
// something minds that.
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

constexpr double kAtOnce = 5, kRemembered = 120; // seconds until the server takes it: a match begins later
constexpr double kRhythm = 1.2;                  // of touches that go on and on

struct Press {
    double at = -1e9;
    Vec2 pixels;
    Handle<TouchTarget> target = {};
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
        for (const Touch& touch : Input::Touches())
            if (touch.phase == TouchPhase::Began) {
                before = press;
                press = {Clock::RealTime(), touch.position, CanvasInput::TargetAt(touch.position)};
            }
    }

    void OnClick(const TouchTarget& target) {
        const auto* window = target.Owner().GetInParents<WindowBase>();
        Click click{Clock::RealTime(), Concat(window ? window->Type().name : "", ' ', target.Owner().name)};
        click.prices = AmountsOn(target.Owner());
        if (click.prices.empty() && window) click.prices = AmountsOn(window->Owner());
        const float near = 0.05f * float(Screen::Height());
        click.isDeliberate = target.Owner().Get<DeliberateClick>();
        click.isMeant = press.at - before.at > kRhythm || (press.pixels - before.pixels).Length() > near ||
                        before.target.Get() == &target;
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

    // Whoever bets more than the opponent only pays as much.
    static bool IsBet(std::int64_t paid) {
        server::Servers& servers = StageServers::Running()->Now();
        const server::Match* match = servers.match.Playing(servers.store.PlayerOf(Session::token));
        return match && match->plan.type == EMatchType::BigWin && match->plan.fee == paid;
    }

    // What was bought may hold some of the same.
    void Account(const char* currency, std::int64_t paid, std::string_view route, double patience) {
        if (paid <= 0) return;
        const bool mayBeLess = !route.empty() || IsBet(paid);
        const auto isRight = [&](const Click& click) {
            return Clock::RealTime() - click.at < patience &&
                   std::ranges::any_of(click.prices, [&](auto price) {
                       return price == paid || (price > paid && mayBeLess);
                   });
        };
        const auto click = std::ranges::find_if(clicks, isRight);
        const auto isGuarded = [&](const Click& other) { return other.isDeliberate && isRight(other); };
        const std::string last = clicks.empty() ? "nothing" : clicks[0].name;
        if (click == clicks.end())
            Tell(paid, ' ', currency, " were taken, but no touch was on that price: ", last, ' ', route);
        else if (!click->isMeant)
            Tell("a touch too many has paid ", paid, ' ', currency, ": ", click->name);
        else if (std::ranges::none_of(clicks, isGuarded))
            Tell("costs ", currency, ", and whoever taps on there pays unasked: ", click->name);
    }

    std::deque<Click> clicks; // the last one first
    Press press, before;
    std::optional<std::pair<std::int64_t, std::int64_t>> balance;
    Connection questions = server::DirectServers::asked.Add([this] { Count("", kRemembered); });
    Connection answers = server::DirectServers::answered.Add(
        [this](const server::Route& route, EErrorCode) { Count(route.key, kAtOnce); });
    Connection touches = CanvasInput::clicking.Add([this](const TouchTarget& target) { OnClick(target); });
};

}

EXPECTATION(NothingBoughtUnasked)
