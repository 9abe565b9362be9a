// A button takes the price that stands on it, once. All that it brings is seen: beside it, or as it is won.
#include "common/tables/EquipmentTables.h"
#include "engine/base/Typed.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/DeliberateClick.h"
#include "engine/canvas/Text.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/net/Session.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"
#include "server/rules/Belongings.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Stage.h"
#include "tools/stage/StageServers.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/expectations/Amounts.h"
#include "tools/stage/expectations/Expectation.h"

#include <set>

using namespace engine;
using namespace game;

namespace {

// What the server knows of the player, by the names that are read.
struct Purse {
    std::map<std::string, std::int64_t> counted; // coins, cash, materials, shards
    std::map<std::string, std::int64_t> gear;    // balls and pins, and how far they have come
    bool operator==(const Purse&) const = default;
};

Purse LookIntoPurse() {
    server::Store& store = StageServers::Running()->Now().store;
    server::Visit visit(store, {store.PlayerOf(Session::token)});
    const auto& wallet = visit.Mine<server::Wallet>();
    const auto& equipment = visit.Mine<server::Equipment>();
    Purse purse;
    purse.counted = {{LocalizeKey::Get(LocalizeKey::COIN), wallet.coin},
                     {LocalizeKey::Get(LocalizeKey::CASH), wallet.cash}};
    for (const MaterialItem& item : equipment.materials)
        purse.counted[LocalizeKey::Get(FindRow<UpgradeMaterialData>(item.id)->name)] += item.num;
    for (const FragmentSingleItem& item : equipment.fragments)
        purse.counted[GameUtil::GetFragmentName(*FindRow<FragmentData>(item.id))] += item.exp;
    constexpr std::int64_t kLevel = 1'000'000, kForGood = 1000 * kLevel;
    for (const EquipItem& item : equipment.owned)
        purse.gear[LocalizeKey::Get(FindRow<EquipmentData>(item.id)->name)] =
            (item.remainDuration < 0 ? kForGood : 0) + (item.quality * 10 + item.level) * kLevel + item.exp +
            1;
    return purse;
}

// ---- what is seen

bool IsPaidElsewhere(const Object& price) {
    const auto isReal = [](const Text* text) { return IsRealMoney(text->Shown()); };
    return std::ranges::any_of(price.AllInChildren<Text>(false), isReal);
}

// On the control or, where many cost the same and say nothing, somewhere in its window.
Amounts PricesOf(const SeenControl& control) {
    const Object& button = control.target->Owner();
    for (const char* name : {"cost", "fee"})
        if (const Object* price = button.FindDeep(name); price && price->IsActive())
            if (Amounts amounts = AmountsOn(*price); !amounts.empty())
                return IsPaidElsewhere(*price) ? Amounts{0} : amounts;
    const bool isSilent = button.Get<DeliberateClick>() && button.AllInChildren<Text>(false).empty();
    return isSilent && control.window ? AmountsOn(control.window->Owner()) : Amounts();
}

// How much of a thing there is in each place where its name stands.
using Places = std::set<std::pair<const Text*, Amounts>>;

void Look(const std::string& thing, Places& places) {
    constexpr int kNear = 3;                  // from the name to the number
    const std::string name = FoldCase(thing); // "Starling in coins"
    for (const Canvas* canvas : Canvas::All())
        for (const Text* text : canvas->Owner().AllInChildren<Text>(false)) {
            if (FoldCase(text->Shown()).find(name) == std::string::npos) continue;
            Amounts amounts;
            const Object* around = &text->Owner();
            for (int i = 0; i < kNear && around && amounts.empty(); i++, around = around->Parent())
                amounts = AmountsOn(*around);
            places.emplace(text, amounts);
        }
}

bool AddUpTo(std::int64_t count, const Places& places) {
    std::set<std::int64_t> sums{0};
    for (const auto& [text, amounts] : places) {
        const std::set<std::int64_t> before = sums;
        for (std::int64_t amount : amounts)
            for (std::int64_t sum : before)
                if (sum + amount <= count) sums.insert(sum + amount);
    }
    return sums.contains(count);
}

// Says yes to a question, and taps through what was won. False when there is nothing more.
bool GoOn() {
    const UIManager& ui = UIManager::Instance();
    const WindowBase* question = ui.GetPopupWindow(EWindow::CommonPopup);
    const WindowBase* chest = ui.GetPopupWindow(EWindow::OpenBox);
    const Object* next = ui.Owner().Find("rewards");
    if (question)
        next = question->Owner().FindDeep("ok");
    else if (chest && !next->IsActive())
        next = chest->Owner().FindDeep("tap");
    if (!next || !next->IsActive()) return false;
    Tap(Stage::MiddleOf(*next));
    return true;
}

// ---- what is wrong

bool IsMoney(const std::string& thing) {
    return thing == LocalizeKey::Get(LocalizeKey::COIN) || thing == LocalizeKey::Get(LocalizeKey::CASH);
}

struct Purchase {
    Purse before, after;
    std::map<std::string, Places> seen;
    Amounts tips; // such as a lower bet, when the opponent has less
};

Purchase Buy(Vec2 pixels) {
    constexpr float kStep = 0.5f, kPatience = 3, kLongestSpin = 9; // seconds
    Purchase purchase{.before = LookIntoPurse()};
    purchase.after = purchase.before;
    Tap(pixels);
    const auto isOver = [&](float quiet) {
        return quiet > (purchase.after == purchase.before ? kPatience : kLongestSpin);
    };
    for (float quiet = 0; !isOver(quiet); quiet += kStep) {
        Go(kStep);
        purchase.after = LookIntoPurse();
        for (std::int64_t amount : AmountsOn(*UIManager::Instance().Owner().Find("tip")))
            purchase.tips.push_back(amount);
        for (const auto& [thing, count] : purchase.after.counted) Look(thing, purchase.seen[thing]);
        for (const auto& [thing, state] : purchase.after.gear) Look(thing, purchase.seen[thing]);
        if (GoOn()) quiet = 0;
    }
    return purchase;
}

std::string FaultOf(Purchase& purchase, const std::string& currency, std::int64_t price) {
    for (auto [thing, count] : purchase.after.counted) {
        count += (thing == currency ? price : 0) - purchase.before.counted[thing];
        if (count < 0 && IsMoney(thing))
            return Concat("costs ", price, " and takes ", -count, " \"", thing, "\" more: ");
        const bool isLowered = thing == currency && std::ranges::count(purchase.tips, price - count);
        if (count > 0 && !isLowered && !AddUpTo(count, purchase.seen[thing]))
            return Concat("brings ", count, " \"", thing, "\" that are seen nowhere: ");
    }
    for (const auto& [thing, state] : purchase.after.gear)
        if (purchase.before.gear[thing] < state && purchase.seen[thing].empty())
            return Concat("brings \"", thing, "\" that is seen nowhere: ");
    return "";
}

std::string FindFault(const SeenControl& control, const Amounts& prices) {
    Purchase purchase = Buy(control.pixels);
    if (purchase.after == purchase.before) return ""; // it only leads on
    std::string coins = LocalizeKey::Get(LocalizeKey::COIN), cash = LocalizeKey::Get(LocalizeKey::CASH);
    if (purchase.after.counted[cash] < purchase.before.counted[cash]) std::swap(coins, cash);
    std::string fault; // of the likeliest price
    for (const std::string& currency : {coins, cash})
        for (std::int64_t price : prices) {
            const std::string now = FaultOf(purchase, currency, price);
            if (now.empty()) return "";
            if (fault.empty()) fault = now;
        }
    return fault;
}

class PricesAndPrizes final : public Expectation {
    void AtRest() override {
        if (!StageServers::Running() || !StageServers::Running()->Balance()) return;
        for (const SeenControl& control : SeenControls()) {
            const Amounts prices = PricesOf(control);
            if (prices.empty() || !tried.insert(Concat(control.name, ' ', prices[0])).second) continue;
            const std::string fault = Suppose([&] { return FindFault(control, prices); }).value_or("");
            if (!fault.empty()) Tell(fault, control.name);
            return; // one at a time
        }
    }

    std::set<std::string> tried; // controls with their prices
};

}

EXPECTATION(PricesAndPrizes)
