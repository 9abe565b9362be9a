// Each purse on the screen shows what the player has, once it has counted up to it, but for closed chests.
#include "engine/canvas/Text.h"
#include "game/ui/cells/ClosedChest.h"
#include "game/ui/cells/PurseView.h"
#include "game/ui/framework/GameUtil.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;
using namespace game;

namespace {

bool IsPurse(const Object& object) { return object.name == "purse" || object.Get<PurseView>(); }

// What is wrong with the first wrong purse; empty if there is none.
std::string WrongPurse() {
    for (const Text* text : AllInInterface<Text>()) {
        const Object* purse = text->Owner().Parent();
        if (!purse || !IsPurse(*purse) || text->Owner().name != "value") continue;
        const std::string coins = GameUtil::FormatCurrency(SeenMoney(ERewardItemType::Coin));
        const std::string cash = GameUtil::FormatCurrency(SeenMoney(ERewardItemType::Cash));
        if (text->Shown() != coins && text->Shown() != cash)
            return Concat(NameOf(*purse), " shows ", text->Shown(), ", but the player has ", coins,
                          " coins and ", cash, " cash");
    }
    return "";
}

class Balances final : public Expectation {
    void AtRest() override {
        constexpr float kCounts = 4; // seconds for which a purse counts up
        if (WrongPurse().empty()) return;
        const std::string wrongLater = Suppose([] {
            Go(kCounts);
            return WrongPurse();
        });
        if (!wrongLater.empty()) Tell(wrongLater);
    }
};

}

EXPECTATION(Balances)
