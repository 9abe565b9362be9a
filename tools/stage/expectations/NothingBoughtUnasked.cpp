// Coins and cash only go down after a touch on their price, or on a question that names it. Nor does
// anybody pay who only taps on in one place, where a price has just come or changed: buttons that cost
// something have a DeliberateClick, which sees to that.
#include "engine/base/Clock.h"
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

// Seconds from a touch until the server takes the money: usually, and at most. A match begins later, and
// requests wait while the line is down.
constexpr double kAtOnce = 5, kAtLast = 120;
constexpr double kSecondsToNotice = 0.4; // until a player may have seen a new price
constexpr double kLongAgo = -1e9;

// The place of the last touch, and what lies there.
struct Spot {
    Vec2 pixels;
    Handle<TouchTarget> target = {};
    Amounts prices = {};
    double changed = kLongAgo; // when something else came there, or another price
};
struct Click {
    double time = 0;
    std::string name;          // of the window and the control
    Amounts prices;            // on the control or, if it has no numbers, in its window
    bool isMeant = true;       // the player could see what was there
    bool isDeliberate = false; // the control minds that by itself
};

class NothingBoughtUnasked final : public Expectation {
    // ---- where the player taps

    // A touch is judged by what lay there in the frame before. Its click comes with its end, later.
    void EachFrame() override {
        for (const Touch& touch : Input::Touches())
            if (touch.phase == TouchPhase::Began) NoteTouch(touch.position);
        LookAgain(spot.pixels);
    }

    void NoteTouch(Vec2 pixels) {
        const float near = 0.05f * float(Screen::Height());
        const bool tapsOn = (pixels - spot.pixels).Length() < near;
        isSurprised = tapsOn && Clock::RealTime() - spot.changed < kSecondsToNotice;
        if (tapsOn)
            LookAgain(pixels);
        else
            spot = SpotAt(pixels);
    }

    static Spot SpotAt(Vec2 pixels) {
        TouchTarget* target = CanvasInput::TargetAt(pixels);
        return {pixels, target, target ? AmountsOn(target->Owner()) : Amounts()};
    }

    void LookAgain(Vec2 pixels) {
        Spot now = SpotAt(pixels);
        const bool isSame = now.target == spot.target && now.prices == spot.prices;
        now.changed = isSame ? spot.changed : Clock::RealTime();
        spot = std::move(now);
    }

    void OnClick(const TouchTarget& target) {
        constexpr std::size_t kMostClicks = 50;
        const auto* window = target.Owner().GetInParents<WindowBase>();
        Click click{Clock::RealTime(), Concat(window ? window->Type().name : "", ' ', target.Owner().name)};
        click.prices = AmountsOn(target.Owner());
        if (click.prices.empty() && window) click.prices = AmountsOn(window->Owner());
        click.isDeliberate = target.Owner().Get<DeliberateClick>();
        click.isMeant = !isSurprised;
        clicks.push_front(std::move(click));
        if (clicks.size() > kMostClicks) clicks.pop_back();
    }

    // ---- what is paid

    void Before(const Deed&) override { CheckBalance("", kAtLast); }
    void AtRest() override { CheckBalance("", kAtLast); }

    // `route`: the request that was answered just now, or empty. `patience`: the greatest age of the touch.
    void CheckBalance(std::string_view route, double patience) {
        StageServers* servers = StageServers::Running();
        const auto now = servers ? servers->Balance() : std::nullopt;
        const auto last = std::exchange(balance, now);
        if (!last || !now) return;
        CheckPayment("coins", last->coins - now->coins, route, patience);
        CheckPayment("cash", last->cash - now->cash, route, patience);
    }

    // The match that this was paid for, if any. Its search could be cancelled, so no touch need name the
    // price.
    static const server::Match* MatchFor(std::int64_t paid) {
        server::Servers& servers = StageServers::Running()->Now();
        const server::Match* match = servers.match.Playing(servers.store.PlayerOf(Session::token));
        return match && match->plan.fee == paid ? match : nullptr;
    }

    // The clicks on something that costs as much, or perhaps more. The last one comes first.
    std::vector<Click> ClicksOnPrice(std::int64_t paid, bool mayCostMore, double patience) const {
        const auto isPrice = [&](std::int64_t price) {
            return price == paid || (price > paid && mayCostMore);
        };
        std::vector<Click> found;
        for (const Click& click : clicks)
            if (Clock::RealTime() - click.time < patience && std::ranges::any_of(click.prices, isPrice))
                found.push_back(click);
        return found;
    }

    void CheckPayment(const char* currency, std::int64_t paid, std::string_view route, double patience) {
        if (paid <= 0) return;
        const server::Match* match = MatchFor(paid);
        const bool mayBringMoney = !route.empty(); // what was bought, so that less is missing than was paid
        const bool isBet = match && match->plan.type == EMatchType::BigWin; // the lower one of two counts
        const std::vector<Click> paying = ClicksOnPrice(paid, mayBringMoney || isBet, patience);
        if (paying.empty()) {
            const std::string last = clicks.empty() ? "nothing" : clicks[0].name;
            return Tell(paid, ' ', currency, " were taken, but no touch was on that price: ", last, ' ',
                        route);
        }
        if (match) return;
        if (!paying[0].isMeant)
            Tell("a touch too many has paid ", paid, ' ', currency, ": ", paying[0].name);
        else if (std::ranges::none_of(paying, &Click::isDeliberate))
            Tell("costs ", currency, ", and whoever taps on there pays unasked: ", paying[0].name);
    }

    std::deque<Click> clicks; // the last one first
    Spot spot;
    bool isSurprised = false; // by what lay under the last touch
    std::optional<StageServers::Money> balance;
    Connection questions =
        server::DirectServers::asked.Add([this](const auto&...) { CheckBalance("", kAtLast); });
    Connection answers = server::DirectServers::answered.Add([this](const server::Route& route, EErrorCode) {
        const bool mayHaveWaited = Clock::RealTime() - DirectTransport::lastTrouble < kAtLast;
        CheckBalance(route.key, mayHaveWaited ? kAtLast : kAtOnce);
    });
    Connection touches = CanvasInput::clicking.Add([this](const TouchTarget& target) { OnClick(target); });
};

}

EXPECTATION(NothingBoughtUnasked)
