// The choice of emoji during a match.
#include "game/play/battle/EmojiBubblePopup.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/makers/services/TestStore.h"
#include "tests/game/ui/framework/GameWindowTest.h"

namespace game {

TEST_F(GameWindowTest, EmojiComeInBursts) {
    TestStore::Use();
    Match().singleLevelId = -1; // a match
    Open(EWindow::Battle);
    int sent = 0;
    // Counts the emoji that really go out; a refused one only shows a tip.
    auto heard = SignalMgr::Subscribe<EGameEvent::EmojiCallBack>([&](int, EmojiPlayerType) { sent++; });
    auto& choice = Find("emoji").Need<EmojiBubblePopup>();
    SignalMgr::Raise<EGameEvent::TriggerChatBtn>(true);
    const auto tap = [&](int picture) {
        Run(0.5); // one that was open closes
        // The chat button is tapped only when the choice is closed, as a tap while it is open
        // would not open it.
        if (!choice.IsActive()) Tap("chat");
        Run(0.3);
        Tap(*NeedChild(choice.Owner(), "pictures").Children().at(std::size_t(picture)));
    };
    tap(8); // the first of those for subscribers
    Run(0.5);
    EXPECT_EQ(Tip(), "For subscribers only.");
    EXPECT_EQ(sent, 0);
    // Each tap takes 0.8 seconds, so all seven fall within 6: five are sent, and two are refused
    // with the tip.
    for (int i = 0; i < 7; i++) tap(i);
    Run(0.5);
    EXPECT_EQ(sent, 5);
    EXPECT_EQ(Tip(), "Easy! Try again in a moment.");
    Run(10);
    tap(0);
    EXPECT_EQ(sent, 6);
    // Without a store the same picture that was refused above goes out, the seventh in all.
    TestStore::End();
    tap(8);
    EXPECT_EQ(sent, 7) << "where nobody can subscribe, they are everybody's";
}

}
