// Where there is no store, no price in real money is seen, such as "$4.99".
#include "engine/canvas/Text.h"
#include "game/core/providers/StoreService.h"
#include "game/ui/framework/WindowBase.h"
#include "tools/stage/Hands.h"
#include "tools/stage/expectations/Amounts.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;
using namespace game;

class NoRealMoney final : public Expectation {
    void AtRest() override {
        // Prices in real money are in order once the store is available, so nothing is searched
        // then.
        if (StoreService::Instance().IsAvailable()) return;
        for (const Text* text : AllInInterface<Text>()) {
            // The loop goes on after a find, so each such text is told by itself.
            if (!IsRealMoney(text->Shown())) continue;
            // Null for a text outside of all windows, which is told as "no window".
            const auto* window = text->Owner().GetInParents<WindowBase>();
            Tell("a price in real money, which nobody can pay here: ", text->Shown(), " in ",
                 window ? window->Type().name : "no window", ' ', text->Owner().Parent()->name);
        }
    }
};

EXPECTATION(NoRealMoney)
