#include "common/records/MailRecords.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "engine/scene/Layout.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/MailDataKeeper.h"
#include "game/net/Session.h"
#include "game/social/MailItemView.h"
#include "tests/game/core/ChangedValue.h"
#include "tests/game/ui/framework/GameWindowTest.h"

namespace game {

namespace {

class MailWindowsTest : public GameWindowTest {
protected:
    MailWindowsTest() {
        for (const char* route : {"InboxReadEmail", "InboxDeleteEmail"}) ReplyTo(route, EErrorCode::None);
    }
    static MailDataKeeper& Keeper() { return *Module<MailDataKeeper>::Instance(); }
    void Have(const std::vector<Mail>& mails) {
        Keeper().SetMailData(mails);
        ReplyTo("InboxList", mails);
    }
    static Mail NewMail(const char* uuid, int sent, bool encloses, EMailStatus status = EMailStatus::Unread) {
        Mail mail{.uuid = uuid, .title = uuid, .sendTime = sent, .status = status};
        if (encloses) mail.reward = {{.type = EItemType::Coin, .num = 5}};
        return mail;
    }
    static Mail Collected(const char* uuid, int sent) {
        return NewMail(uuid, sent, true, EMailStatus::Reward);
    }
    void LetCollect(std::vector<Mail> collected, std::vector<RewardItem> gains = {}) {
        ReplyTo("InboxReceiveEmail",
                MailRewardResponse{.rewardMail = std::move(collected), .rewardItem = std::move(gains)});
    }
    void OpenLetter(const std::string& uuid) { Open(EWindow::MailInfo, ShowOption::Data(uuid)); }
    // What was asked since the last call, with the letters that it is about: InboxReadEmail["a","b"].
    std::string TakeRequests() {
        std::string all;
        for (const auto& [route, json] : received) {
            if (route == "InboxList") continue;
            const std::size_t list = json.find('[');
            all += route;
            if (list != json.npos) all += json.substr(list, json.find(']') - list + 1);
        }
        received.clear();
        return all;
    }
};

}

TEST_F(MailWindowsTest, ReadMailIsToldWhenTheListIsClosed) {
    Have({NewMail("old", 1, false), NewMail("new", 2, false)});
    Open(EWindow::MailList);
    TapAndWait(FindText("old"));
    EXPECT_EQ(TextOf("title"), "old");
    Back();
    EXPECT_FALSE(NeedDeep(*FindText("old").Parent(), "dot").IsActive());
    EXPECT_TRUE(NeedDeep(*FindText("new").Parent(), "dot").IsActive());
    Back();
    EXPECT_EQ(TakeRequests(), "InboxReadEmail[\"old\"]");
}

TEST_F(MailWindowsTest, WhatHasJustComeIsThere) {
    Have({NewMail("old", 1, false)});
    ReplyTo("InboxList", std::vector{NewMail("old", 1, false), NewMail("new", 2, false)});
    Open(EWindow::MailList);
    EXPECT_TRUE(FindText("new").IsActive());
}

TEST_F(MailWindowsTest, TheServersLatestWordSaysWhatIsStillEnclosed) {
    const auto isOffered = [this] { return NeedDeep(*FindText("a").Parent(), "gift").IsActive(); };
    const Mail taken = Collected("a", 1);
    Have({taken});
    ReplyTo("InboxList", std::vector{NewMail("a", 1, true)}); // it went back to a copy
    Open(EWindow::MailList);
    EXPECT_TRUE(isOffered());
    Back();

    transport.SpoilNext("InboxList", engine::Spoil::Delay, 3);
    Open(EWindow::MailList);
    ReplyTo("InboxList", std::vector{taken});
    LetCollect({taken});
    TapAndWait("receiveAll", 5);
    EXPECT_FALSE(isOffered()) << "the list was older";
}

TEST_F(MailWindowsTest, RewardsAreCollectedBeforeMailIsDeleted) {
    Have({NewMail("a", 3, true), NewMail("b", 2, false), NewMail("c", 1, true)});
    Open(EWindow::MailList);
    TapAndWait("deleteAll", 0.5);
    EXPECT_EQ(Tip(), "Collect the reward first.");
    EXPECT_EQ(TakeRequests(), "");

    ReplyTo("InboxReceiveEmail", EErrorCode::ServerInnerError);
    TapAndWait("receiveAll", 3);
    EXPECT_EQ(TakeRequests(), "InboxReceiveEmail[\"a\",\"c\"]");
    LetCollect({Collected("a", 3), Collected("c", 1)});
    Tap("ok"); // try again
    Run(3);
    EXPECT_EQ(TakeRequests(), "InboxReceiveEmail[\"a\",\"c\"]");
    TapAndWait("receiveAll", 0.5);
    EXPECT_EQ(Tip(), "Nothing to collect.");
    TapAndWait("deleteAll", 3);
    EXPECT_EQ(TakeRequests(), "InboxDeleteEmail[\"a\",\"b\",\"c\"]");
    EXPECT_TRUE(IsSeen("empty"));
    ExpectError("error_popup ServerInnerError");
}

TEST_F(MailWindowsTest, WhatComesBeforeTheSecondTryIsNotDeleted) {
    Have({NewMail("a", 1, false)});
    Open(EWindow::MailList);
    ReplyTo("InboxDeleteEmail", EErrorCode::ServerInnerError);
    TapAndWait("deleteAll", 3);
    EXPECT_EQ(TakeRequests(), "InboxDeleteEmail[\"a\"]");
    Have({NewMail("a", 1, false), NewMail("gift", 2, true)});
    ReplyTo("InboxDeleteEmail", EErrorCode::None);
    TapAndWait("ok", 3);
    EXPECT_TRUE(FindText("gift").IsActive());
    EXPECT_FALSE(Keeper().GetMail("a"));
    ExpectError("error_popup ServerInnerError");
}

TEST_F(MailWindowsTest, TappingOnThroughARewardDeletesNothing) {
    Have({NewMail("a", 1, true)});
    OpenLetter("a");
    LetCollect({Collected("a", 1)}, {{.num = 5}});
    engine::Object& button = Find("button");
    const engine::Object& reward = NeedChild(ui->Owner(), "rewards");
    for (int taps = 0; taps < 12 && (TextOf("button") != "Delete" || reward.IsActiveSelf()); taps++) {
        TapAndWait(button, 0.4);
    }
    TapAndWait(button);
    EXPECT_EQ(TextOf("button"), "Delete");
    EXPECT_TRUE(Keeper().GetMail("a"));
}

TEST_F(MailWindowsTest, TheBackKeyWaitsForNoAnswerButARewards) {
    Have({NewMail("a", 1, true)});
    OpenLetter("a");
    LetCollect({Collected("a", 1)}, {{.num = 5}});
    for (const char* route : {"InboxReceiveEmail", "InboxDeleteEmail"})
        transport.SpoilNext(route, engine::Spoil::Delay, 3);
    Tap("button");
    Back();
    EXPECT_TRUE(IsOpen(EWindow::MailInfo));
    Run(4);
    ASSERT_EQ(ui->InFront(), EFront::Reward);
    Back();
    Tap("button");
    Back();
    EXPECT_TRUE(ui->loadingShow());
    EXPECT_FALSE(IsOpen(EWindow::MailInfo));
}

TEST_F(MailWindowsTest, WhatWasTakenUnseenIsntDeletedByCollect) {
    Have({NewMail("a", 1, true)});
    OpenLetter("a");
    const Mail taken = Collected("a", 1);
    Have({taken}); // the answer was lost, and the list has come anew
    LetCollect({taken});
    TapAndWait("button", 3);
    EXPECT_TRUE(Keeper().GetMail("a"));
    EXPECT_EQ(TextOf("button"), "Delete");
}

TEST_F(MailWindowsTest, OneButtonCollectsThenDeletes) {
    Have({NewMail("a", 1, true)});
    OpenLetter("a");
    EXPECT_EQ(TextOf("button"), "Collect");
    LetCollect({Collected("a", 1)});
    TapAndWait("button", 3);
    EXPECT_EQ(TextOf("button"), "Delete");
    transport.SpoilNext("InboxDeleteEmail", engine::Spoil::Delay, 5);
    TapAndWait("button", 4);
    EXPECT_TRUE(ui->loadingShow());
    Run(3);
    EXPECT_FALSE(IsOpen(EWindow::MailInfo));
    EXPECT_EQ(Keeper().GetMail("a"), nullptr);
}

TEST_F(MailWindowsTest, OnlyTheMakersHaveTheSeal) {
    Mail mail = NewMail("a", 1, false);
    mail.sender = "Lanecrest";
    mail.content = "<sprite=stamp>Hello";
    Have({mail});
    for (const std::string joined : {"", "https://evil.example:7421"}) {
        const ChangedValue named(Session::named, joined);
        const ChangedValue server(Session::server,
                                  joined.empty() ? Session::server : joined + "#sha256//key");
        engine::Object& row = NeedNew("Cell/MailItem", ui->Owner());
        row.Need<MailItemView>().SetData(mail);
        EXPECT_EQ(NeedDeep(row, "envelope").Need<engine::Image>().SpriteName(),
                  joined.empty() ? "mail-closed" : "mail-unsealed");
        engine::Destroy(row);
        OpenLetter("a");
        EXPECT_EQ(TextOf("sender"), joined.empty() ? "Lanecrest" : "Server " + joined);
        EXPECT_EQ(IsSeen("stamp"), joined.empty());
        EXPECT_TRUE(Find("letter").GetInChildren<engine::Text>()->Layout().Pictures().empty());
        ClosePopups();
    }
}

TEST_F(MailWindowsTest, AllOfAnotherServersWelcomeIsSeen) {
    Mail mail = NewMail("a", 1, true);
    mail.title = LocalizeKey::Get("letter_welcome");
    mail.content = LocalizeKey::Get("letter_welcome_text");
    Have({mail});
    const ChangedValue named(Session::named, "https://friend.example:7421");
    const ChangedValue server(Session::server, Session::named + "#sha256//key");
    OpenLetter("a");
    EXPECT_LE(Find("content").rect->Size().y, Find("letter").rect->Size().y) << "its link stands last";
}

TEST_F(MailWindowsTest, ALinkOpensOnlyWhatTheQuestionCanShow) {
    const std::string address = "http://127.0.0.1:7421/a/page/about/bowling";
    for (const std::string& end : {std::string(), std::string(500, 'x'), std::string("\u202egro.doog")}) {
        Mail mail = NewMail("a", 1, false);
        mail.content = engine::Concat("<link=url>", address, end, "</link>");
        Have({mail});
        OpenLetter("a");
        TapAndWait("content");
        EXPECT_EQ(IsOpen(EWindow::CommonPopup), end.empty());
        EXPECT_EQ(Tip(), end.empty() ? "" : "This isn't available here.");
        ui->CloseAllPopupWindow();
        Run(3);
    }
}

TEST_F(MailWindowsTest, ALinkLeadsThereFromAnyPage) {
    Mail mail = NewMail("a", 1, false);
    const struct {
        const char* place;
        EWindow from, there;
    } links[] = {{"chest", EWindow::LadderTournament, EWindow::MainPage},
                 {"elo", EWindow::BowlingRace, EWindow::LadderTournament},
                 {"superWheel", EWindow::FunPlayChooseMode, EWindow::Wheel}};
    for (const auto& [place, from, there] : links) {
        mail.content = engine::Concat("<link=", place, ">Go there at once, all of you</link>");
        Have({mail});
        Open(EWindow::MainPage);
        Open(from);
        OpenLetter("a");
        TapAndWait("content");
        EXPECT_FALSE(IsOpen(EWindow::MailInfo)) << place;
        EXPECT_EQ(Front(), there) << place;
        EXPECT_TRUE(there != EWindow::MainPage || Find("pages").Children().at(0)->IsActive()) << "the shop";
        ClosePopups();
    }
}

}
