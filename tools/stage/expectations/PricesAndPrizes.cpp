// A button takes the price that stands on it, once. And all that it brings is seen: its name stands
// somewhere with the right number, beside the button before or on the screen afterwards.
#include "common/tables/EquipmentTables.h"
#include "engine/base/Guard.h"
#include "engine/base/Typed.h"
#include "engine/canvas/DeliberateClick.h"
#include "engine/canvas/Text.h"
#include "game/core/util/LocalizeKey.h"
#include "game/core/util/Need.h"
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

using namespace engine;
using namespace game;

namespace {

// What the player has, as the server knows it. Things go by the names that players read.
struct Purse {
    std::map<std::string, std::int64_t> counted; // how many coins, cash, materials and shards
    std::map<std::string, std::int64_t> gear;    // balls and pins; a better one has more
    bool operator==(const Purse&) const = default;
};

// More for pins that are owned for good, then for class, level and experience. 0 is for what isn't owned.
std::int64_t WorthOf(const EquipItem& item) {
    constexpr std::int64_t kLevel = 1'000'000, kForGood = 1000 * kLevel;
    const bool isForGood = item.remainDuration < 0;
    return (isForGood ? kForGood : 0) + (item.quality * 10 + item.level) * kLevel + item.exp + 1;
}

template <class T> const T& RowOfOwned(int id) {
    if (const T* row = FindRow<T>(id)) return *row;
    throw Fault(Concat("the player has ", id, ", which is in no table"));
}

Purse LookIntoPurse() {
    server::Store& store = StageServers::Running()->Now().store;
    server::Visit visit(store, {store.PlayerOf(Session::token)});
    const auto& wallet = visit.Mine<server::Wallet>();
    const auto& equipment = visit.Mine<server::Equipment>();
    Purse purse;
    purse.counted = {{LocalizeKey::Get(LocalizeKey::COIN), wallet.coin},
                     {LocalizeKey::Get(LocalizeKey::CASH), wallet.cash}};
    for (const MaterialItem& item : equipment.materials)
        purse.counted[LocalizeKey::Get(RowOfOwned<UpgradeMaterialData>(item.id).name)] += item.num;
    for (const FragmentSingleItem& item : equipment.fragments)
        purse.counted[GameUtil::GetFragmentName(RowOfOwned<FragmentData>(item.id))] += item.exp;
    for (const EquipItem& item : equipment.owned) {
        std::int64_t& worth = purse.gear[LocalizeKey::Get(RowOfOwned<EquipmentData>(item.id).name)];
        worth = std::max(worth, WorthOf(item));
    }
    return purse;
}

// ---- what is seen

bool HasRealMoney(const Object& price) {
    const auto isReal = [](const Text* text) { return IsRealMoney(text->Shown()); };
    return std::ranges::any_of(price.AllInChildren<Text>(false), isReal);
}

// What it may cost in coins or cash. The price stands on the control or, where many controls without a text
// cost the same, somewhere in its window. Empty for a control that costs nothing.
Amounts PricesOf(const SeenControl& control) {
    const Object& button = control.target->Owner();
    for (const char* name : {"cost", "fee"}) {
        const Object* price = button.FindDeep(name);
        if (!price || !price->IsActive()) continue;
        const Amounts amounts = AmountsOn(*price);
        if (!amounts.empty()) return HasRealMoney(*price) ? Amounts{0} : amounts; // dollars take no coins
    }
    const bool isSilent = button.Get<DeliberateClick>() && button.AllInChildren<Text>(false).empty();
    return isSilent && control.window ? AmountsOn(control.window->Owner()) : Amounts();
}

// The texts in which a thing's name stood, each with the numbers beside it.
using Places = std::set<std::pair<const Text*, Amounts>>;

void AddPlacesOf(const std::string& thing, Places& places) {
    constexpr int kNear = 3;                  // parents from the name to the number
    const std::string name = FoldCase(thing); // "Starling in coins"
    for (const Text* text : AllInInterface<Text>()) {
        if (FoldCase(text->Shown()).find(name) == std::string::npos) continue;
        Amounts amounts;
        const Object* around = &text->Owner();
        for (int i = 0; i < kNear && around && amounts.empty(); i++, around = around->Parent())
            amounts = AmountsOn(*around);
        places.emplace(text, amounts);
    }
}

// Whether one number of each place, or none, can make the count: a thing may come in several parts.
bool CanAddUpTo(std::int64_t count, const Places& places) {
    std::set<std::int64_t> sums{0}; // of the places so far
    for (const auto& [text, amounts] : places) {
        const std::set<std::int64_t> before = sums;
        for (std::int64_t amount : amounts)
            for (std::int64_t sum : before)
                if (sum + amount <= count) sums.insert(sum + amount);
    }
    return sums.contains(count);
}

// What says yes to a question, or leads on through what was won. Null when there is neither.
const Object* WayOn() {
    const UIManager& ui = UIManager::Instance();
    if (const WindowBase* question = ui.GetPopupWindow(EWindow::CommonPopup))
        return question->Owner().FindDeep("ok");
    const Object& rewards = NeedChild(ui.Owner(), "rewards"); // above a chest; active when it shows any
    if (rewards.IsActive()) return &rewards;
    const WindowBase* chest = ui.GetPopupWindow(EWindow::OpenBox);
    return chest ? chest->Owner().FindDeep("tap") : nullptr;
}

// ---- what is wrong

bool IsMoney(const std::string& thing) {
    return thing == LocalizeKey::Get(LocalizeKey::COIN) || thing == LocalizeKey::Get(LocalizeKey::CASH);
}

struct Purchase {
    Purse before, after;
    std::map<std::string, Places> seen; // by thing, all the time; of whatever the player has afterwards
    Amounts tips; // numbers in passing notices, such as a lower bet when the opponent has less
};

// Touches there, and watches until nothing more comes.
Purchase Buy(Vec2 pixels) {
    constexpr float kStep = 0.5f, kPatience = 3; // seconds
    constexpr float kLongestSpin = 9;            // of the wheel, after which its prize is seen
    Purchase purchase{.before = LookIntoPurse()};
    purchase.after = purchase.before;
    Tap(pixels);
    const auto isOver = [&](float quietSeconds) {
        const bool hasPaid = purchase.after != purchase.before;
        return quietSeconds > (hasPaid ? kLongestSpin : kPatience);
    };
    for (float quiet = 0; !isOver(quiet); quiet += kStep) {
        Go(kStep);
        purchase.after = LookIntoPurse();
        for (std::int64_t amount : AmountsOn(NeedChild(UIManager::Instance().Owner(), "tip")))
            purchase.tips.push_back(amount);
        for (const auto& [thing, count] : purchase.after.counted) AddPlacesOf(thing, purchase.seen[thing]);
        for (const auto& [thing, worth] : purchase.after.gear) AddPlacesOf(thing, purchase.seen[thing]);
        const Object* next = WayOn();
        if (!next || !next->IsActive()) continue;
        Tap(Stage::MiddleOf(*next));
        quiet = 0;
    }
    return purchase;
}

std::int64_t CountOf(const std::map<std::string, std::int64_t>& things, const std::string& thing) {
    const auto found = things.find(thing);
    return found == things.end() ? 0 : found->second;
}

// What is wrong if the price was this one. Empty if all fits.
std::string FaultAtPrice(const Purchase& purchase, const std::string& currency, std::int64_t price) {
    for (const auto& [thing, count] : purchase.after.counted) {
        const std::int64_t change = count - CountOf(purchase.before.counted, thing);
        const std::int64_t gained = thing == currency ? change + price : change;
        if (gained < 0 && IsMoney(thing))
            return Concat("costs ", price, " and takes ", -gained, " \"", thing, "\" more: ");
        const std::int64_t loweredPrice = -change; // if a notice has said so
        const bool wasLowered = thing == currency && std::ranges::count(purchase.tips, loweredPrice) > 0;
        if (gained > 0 && !wasLowered && !CanAddUpTo(gained, purchase.seen.at(thing)))
            return Concat("brings ", gained, " \"", thing, "\" that are seen nowhere: ");
    }
    for (const auto& [thing, worth] : purchase.after.gear)
        if (CountOf(purchase.before.gear, thing) < worth && purchase.seen.at(thing).empty())
            return Concat("brings \"", thing, "\" that is seen nowhere: ");
    return "";
}

std::string FindFault(const SeenControl& control, const Amounts& prices) {
    const Purchase purchase = Buy(control.pixels);
    if (purchase.after == purchase.before) return ""; // it only leads on
    // Nothing says which currency and which of several numbers is the price. So one must fit. If none does,
    // the fault is told for the likeliest.
    std::string likelier = LocalizeKey::Get(LocalizeKey::COIN), other = LocalizeKey::Get(LocalizeKey::CASH);
    const bool hasPaidCash = CountOf(purchase.after.counted, other) < CountOf(purchase.before.counted, other);
    if (hasPaidCash) std::swap(likelier, other);
    std::string firstFault;
    for (const std::string& currency : {likelier, other})
        for (std::int64_t price : prices) {
            const std::string fault = FaultAtPrice(purchase, currency, price);
            if (fault.empty()) return "";
            if (firstFault.empty()) firstFault = fault;
        }
    return firstFault;
}

class PricesAndPrizes final : public Expectation {
    void AtRest() override {
        if (!StageServers::Running() || !StageServers::Running()->Balance()) return;
        for (const SeenControl& control : SeenControls()) {
            const Amounts prices = PricesOf(control);
            if (prices.empty() || !BeginTry(Concat(control.name, ' ', prices[0]))) continue;
            const std::string fault = Suppose([&] { return FindFault(control, prices); });
            if (!fault.empty()) Tell(fault, control.name);
            return; // one at a time
        }
    }
};

}

EXPECTATION(PricesAndPrizes)
