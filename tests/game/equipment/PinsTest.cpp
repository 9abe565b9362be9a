// The pins that the player owns, for a time or forever: their page, and the popup about each.
#include "common/records/AccountRecords.h"
#include "game/ui/guide/Guide.h"
#include "tests/game/equipment/EquipmentWindowTest.h"

namespace game {

class PinsTest : public EquipmentWindowTest {
protected:
    PinsTest() { Player().UpdateCurrencies(1000, 0); }
    // Puts the pins straight into the game's own data under the uuid "p", with no request to a
    // server. Tests that refer to "p" afterwards mean these.
    static void GiveSlatePins(int seconds) {
        Equipment().UpdateItem(EquipItem{.uuid = "p", .id = kSlatePins, .remainDuration = seconds});
    }
    // With no pins in use the result is 0, so a comparison with a real id fails cleanly instead of
    // reading through a null pointer.
    static int PinsInUse() {
        const EquipItem* pins = Equipment().currentPin();
        return pins ? pins->id : 0;
    }

    static constexpr int kSlatePins = 33; // which the player doesn't have
};

TEST_F(PinsTest, ThoseInUseAreNotNew) {
    GiveSlatePins(3600);
    // Must hold first: if these pins were never new, the last expectation would pass without
    // proving anything.
    ASSERT_TRUE(Equipment().IsNewEquipment("p"));
    Equipment().SetEquipPinUuid("p");
    EXPECT_FALSE(Equipment().IsNewEquipment("p"));
}

TEST_F(PinsTest, AreSetUpOnTheirPage) {
    OpenPage(EEquipPage::PinPage);
    EXPECT_TRUE(IsSeen("inUse"));
    // The tap selects the pins as well as opening their popup. The selection outlasts the popup,
    // so after going back the page shows the time and buttons of these pins.
    TapAndWait(Card("House pins"));
    Back(); // from its popup
    EXPECT_EQ(TextOf("time"), "Yours forever");
    // Pins that are owned forever have no time that could be extended.
    EXPECT_FALSE(IsSeen("extend"));
    // The answer has to be ready before the tap that asks for it. It leaves the balls as they are
    // and names "30" as the pins to use, which is why id 30 is expected below.
    ReplyTo("EquipmentApplyPin", EquipItemResponse{Equipment().equipBallUuids(), "30"});
    TapAndWait("equip", 0.5);
    EXPECT_EQ(PinsInUse(), 30);
    EXPECT_TRUE(IsSeen("inUse"));
    TapAndWait(Card("Neon pins"));
    Back();
    // Neon pins are not owned yet, so there is neither a remaining time to show nor a way to use
    // them.
    EXPECT_FALSE(IsSeen("time") || IsSeen("equip"));
    Player().UpdateCurrencies(5000, 500);
    Player().questStatus = -1; // no questions
    // The tap on the card has set curSelectPinId, so the bought item gets the id of the neon pins
    // without spelling it out. Its 86,400 seconds are one day.
    const EquipItem neon{.uuid = "n", .id = Equipment().curSelectPinId, .remainDuration = 86400};
    ReplyTo("EquipmentAddPinDuration", BuyPinDurationResponse{neon, 4000, 500});
    TapAndWait("extend");
    TapAndWait("second/buy");
    // The index counts from zero, so the second offer is sent as 1.
    EXPECT_THAT(LastSent("EquipmentAddPinDuration"), testing::HasSubstr("Index\":1"));
    Back(); // to the page
    EXPECT_TRUE(IsSeen("equip"));
    // A full day was given, but a little of it has passed before the text is read, so 24 hours
    // already show as 23 and some minutes.
    EXPECT_THAT(TextOf("time"), testing::StartsWith("23h"));
}

TEST_F(PinsTest, AreShownByTheOlderGuideWhenNew) {
    ReplyTo("UserFinishTutorial", EErrorCode::None);
    ReplyTo("EquipmentApplyPin", EquipItemResponse{Equipment().equipBallUuids(), "34"});
    OpenPage(EEquipPage::FragmentPage);
    GuideManager::StartGuideEquipPin();
    SignalMgr::Raise<EGameEvent::GuidePinToggle>();
    Run(1);
    // Every tap moves the guide on, so the spotlight is looked up anew each time. The guide must
    // still run before each of the three taps and be over after the last.
    for (int step = 0; step < 3; step++) { // the tab, the pins, the button
        ASSERT_TRUE(GuideManager::guidingEquipPin) << step;
        TapAndWait(Spotlight());
    }
    EXPECT_EQ(PinsInUse(), 34);
    EXPECT_FALSE(GuideManager::guidingEquipPin);
}

TEST_F(PinsTest, ArrowsLeadFromTheFirstPinsToTheLast) {
    const std::size_t all = Equipment().ownPinList().size() + Equipment().unAcquirePinList().size();
    // Counts the pins passed on the way, starting at 1 for those shown when the popup opens: with
    // five pins in all, four taps give 5. The limit on `seen` ends the loop even if an arrow never
    // disappears; the count is then one too high and the test fails.
    const auto countTo = [&](const char* end) { // from the selected ones
        Open(EWindow::EquipPinPopup);
        std::size_t seen = 1;
        for (; IsSeen(end) && seen <= all; seen++) {
            const int former = Equipment().curSelectPinId;
            TapAndWait(end);
            EXPECT_NE(Equipment().curSelectPinId, former);
        }
        Back();
        return seen;
    };
    // This count is dropped. The call just walks to the first pins, and since the selection
    // survives the closing of the popup, the next call starts from there.
    countTo("left");
    EXPECT_EQ(countTo("right"), all);
}

TEST_F(PinsTest, MoreTimeIsPaidBeforeItIsGiven) {
    Equipment().curSelectPinId = kSlatePins;
    Open(EWindow::EquipPinPopup);
    EXPECT_EQ(TextOf("time"), LocalizeKey::pinNotAcquire());
    TapAndWait("midExtend");
    ASSERT_EQ(Front(), EWindow::BuyPinDuration);
    TapAndWait("first/buy");
    EXPECT_EQ(TimesAsked("EquipmentAddPinDuration"), 0) << "they cost more than the player has";
    // Closes what came up over the offers when the coins did not suffice; the same offers are
    // tapped again below.
    Back();

    Player().UpdateCurrencies(2000, 0);
    ReplyTo("EquipmentAddPinDuration",
            BuyPinDurationResponse{EquipItem{.uuid = "p", .id = kSlatePins, .remainDuration = 86400}, 0, 0});
    TapAndWait("first/buy", 0.5);
    EXPECT_EQ(Player().coin, 0);
    EXPECT_TRUE(IsSeen("remaining"));
    EXPECT_FALSE(Equipment().IsNewEquipment("p")) << "the player has just chosen them";
}

TEST_F(PinsTest, ThoseThatRunOutAreNoLongerInUse) {
    ReplyTo("EquipmentApplyPin", EquipItemResponse{Equipment().equipBallUuids(), "30"});
    GiveSlatePins(3);
    Equipment().SetEquipPinUuid("p");
    OpenPage(EEquipPage::PinPage);
    Equipment().curSelectPinId = kSlatePins;
    SignalMgr::Raise<EGameEvent::EquipmentUpdate>();
    Open(EWindow::EquipPinPopup);
    EXPECT_TRUE(IsSeen("inUse"));
    // One second more than the three that the pins had left, so they run out while the popup is
    // open.
    Run(4);
    EXPECT_EQ(TextOf("time"), LocalizeKey::pinNotAcquire());
    EXPECT_FALSE(IsSeen("inUse"));
    EXPECT_TRUE(IsSeen("midExtend"));
}

TEST_F(PinsTest, ThoseWhoseTimeIsOverAreAskedForAnew) {
    GiveSlatePins(60);
    Equipment().curSelectPinId = kSlatePins;
    Open(EWindow::EquipPinPopup);
    ReplyTo("EquipmentApplyPin", EErrorCode::EquipNotFound);
    // An answer without any belongings: after the refusal the game asks for everything again, and
    // finds that the pins are gone.
    ReplyTo("UserSyncData", SyncDataResponse{});
    TapAndWait("equip");
    errors.clear(); // that the player has no balls any more
    EXPECT_EQ(TimesAsked("UserSyncData"), 1);
    // There may be no front window at all. The main page then stands in for it, so that this case
    // passes too.
    EXPECT_NE(ui->Front() ? Front() : EWindow::MainPage, EWindow::EquipPinPopup);
}

}
