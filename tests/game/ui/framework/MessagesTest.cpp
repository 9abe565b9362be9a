// Messages wait for an answer, one after another; and what players read when a request fails.
#include "WindowTest.h"

#include "game/net/OwnServer.h"
#include "game/ui/framework/NetworkErrors.h"
#include "game/ui/framework/TroubleText.h"
#include "tests/game/core/ChangedValue.h"

using namespace engine;

namespace game {

// Opens messages through the UI manager, answers them by button or back key, and compares what
// their callbacks have noted in a string. Messages form a queue: one is open, the others wait, and
// answering it lets the next one in. The second half feeds error codes to the network helpers and
// to a window with a request of its own, and reads the message that opens, if there is one.
// LetMessagesOpen has to run before a message is clicked or read.
class MessagesTest : public WindowTest {
protected:
    // Answers to this question are noted by the names of their buttons; "none": it was closed.
    void Ask(const char* question) {
        ui->ShowCommonPopup(
            "", question, "ok", "no", [this] { answers += "ok "; }, [this] { answers += "no "; },
            [this] { answers += "none "; });
        LetMessagesOpen();
    }
    std::string answers;
};

// The second click on ok falls on a message already answered and adds nothing. The back key runs
// the callback for closing here, not the one for no, because Ask gives both.
TEST_F(MessagesTest, AreAnsweredOnce) {
    Ask("Leave?");
    Click("ok");
    Click("ok");
    Ask("Leave?");
    Click("no");
    Ask("Leave?");
    PressBack(1);
    EXPECT_EQ(answers, "ok no none ");
}

TEST_F(MessagesTest, MayLeadToOthers) {
    // The second message is asked for inside the answer to the first, while that one is still
    // being dealt with.
    ui->ShowCommonPopupOK("", "First", "ok", [this] { ui->ShowCommonPopupOK("", "Second", "ok"); });
    LetMessagesOpen();
    EXPECT_FALSE(Find("no").IsActiveSelf());
    Answer("ok");
    EXPECT_EQ(MessageText(), "Second");
    EXPECT_EQ(ui->currentPopupWindowCount(), 1);
}

TEST_F(MessagesTest, WaitForEachOtherAndNoneIsLost) {
    // No callback for closing is given, so the back key and ClearAll both fall back on no. The
    // lambda copies the pointer `name`, which stays good after the loop since it points to a
    // literal.
    for (const char* name : {"a", "b", "c", "d"}) // each notes its name when the answer is no
        ui->ShowCommonPopup("", name, "ok", "no", {}, [this, name] { answers += name; });
    LetMessagesOpen();
    Click("ok");
    EXPECT_EQ(answers, "");
    LetMessagesOpen();
    PressBack(60);
    EXPECT_EQ(answers, "b") << "the back key says no, and the next one comes";
    // At this point c is open and d still waits; both get their no, in the order they were asked.
    ui->ClearAll();
    EXPECT_EQ(answers, "bcd") << "a restart says no to all";
    Frames(2);
    EXPECT_EQ(ui->currentPopupWindowCount(), 0);
}

TEST_F(MessagesTest, TakeTheBackKeyForTheirOnlyButton) {
    ui->ShowCommonPopupOK("", "only", "ok", [this] { answers = "ok"; });
    LetMessagesOpen();
    PressBack(1);
    EXPECT_EQ(answers, "ok");
}

TEST_F(MessagesTest, MakeWayForAnUrgentOne) {
    Ask("Again?");
    // The open question is set aside without an answer: neither "no " nor "none " is noted for it,
    // and it comes back once the urgent one is answered.
    ui->ShowMessage({.comesFirst = true, .content = "Leave?", .okString = "ok", .noString = "no"});
    LetMessagesOpen();
    EXPECT_EQ(MessageText(), "Leave?");
    Answer("no");
    EXPECT_EQ(MessageText(), "Again?");
    Answer("ok");
    EXPECT_EQ(answers, "ok ");
    EXPECT_EQ(ui->currentPopupWindowCount(), 0);
}

TEST_F(MessagesTest, TellNothingTwiceAtATime) {
    // Ten calls leave two messages: in later rounds one text is already open and the other already
    // waits, so both are dropped.
    for (int i = 0; i < 5; i++) {
        ui->ShowCommonPopupOK("", "No connection", "ok");
        ui->ShowCommonPopupOK("", "No friends", "ok");
        LetMessagesOpen();
    }
    for (const char* message : {"No connection", "No friends"}) {
        EXPECT_EQ(MessageText(), message);
        Answer("ok");
    }
    EXPECT_EQ(ui->currentPopupWindowCount(), 0);
    ui->ShowCommonPopupOK("", "No connection", "ok");
    EXPECT_EQ(ui->currentPopupWindowCount(), 1) << "the first has been read";
}

// ---- when a request fails

TEST_F(MessagesTest, SayWhatHasFailed) {
    // What the open message says, and whether it can be declined; then it closes.
    const auto takeMessage = [this]() -> std::string {
        // An empty string stands for no message at all, which lets the table below expect silence
        // in the same way as a text. Closing whatever is open keeps one case from leaking into the
        // next.
        if (ui->currentPopupWindowCount() == 0) return "";
        const std::string text = MessageText() + (Find("no").IsActiveSelf() ? " or not" : "");
        ui->CloseAllPopupWindow();
        return text;
    };
    // Each row holds what three helpers say to one code. For RequestTimeout the first gives its
    // own text with ok alone, the second the caller's "mine" with a way to decline, the third its
    // own text with a way to decline. An empty text means that nothing opens.
    const struct {
        EErrorCode code;
        const char *withOk, *withBoth, *always; // of CommonNetworkErrorOK, …YesNo and CommonNetworkError
    } cases[] = {
        {EErrorCode::Unknow, "request_refused", "", "request_refused or not"},
        {EErrorCode::ConfigChanged, "config_version_change", "", "config_version_change"},
        {EErrorCode::NetworkError, "not_done", "mine or not", "networkerror_try_later or not"},
        {EErrorCode::RequestTimeout, "networkerror_try_later", "mine or not",
         "networkerror_try_later or not"},
        {EErrorCode::CoinNotEnough, "coin_not_enough_here", "", "coin_not_enough_here"}, // nor any cash
        {EErrorCode::FriendOffline, "friend_offline", "", "friend_offline or not"},
    };
    for (const auto& [code, withOk, withBoth, always] : cases) {
        SCOPED_TRACE(NameOf(code));
        GameUtil::CommonNetworkErrorOK(code, {}, "");
        EXPECT_EQ(takeMessage(), withOk);
        const bool opens = GameUtil::CommonNetworkErrorYesNo(code, "mine", "ok", "no", {}, {}, "");
        // The first character of an empty text is 0, so this expects false just where no message
        // is due: the helper reports whether it has opened one.
        EXPECT_EQ(opens, *withBoth != 0);
        EXPECT_EQ(takeMessage(), withBoth);
        GameUtil::CommonNetworkError(code, {}, {}, "");
        EXPECT_EQ(takeMessage(), always);
    }
}

TEST_F(MessagesTest, SayNothingOfTheLineToTheOwnServer) {
    // The list takes its element type from the first pair, so the second can do without it.
    for (const auto& [isOwn, text] :
         {std::pair(true, "request_timeout"), {false, "networkerror_try_later"}}) {
        // It needs a name: an unnamed object would be gone before the next line asks for the text.
        const ChangedValue used(OwnServer::isUsed, isOwn);
        EXPECT_EQ(GameUtil::TroubleText(EErrorCode::NetworkError), text);
    }
}

// A window whose request the test answers.
class AskingWindow final : public WindowBase {
public:
    using Reply = std::function<void(EErrorCode, const int&, const std::string&)>;
    // Replaced on each sending, so a test that wants to answer an earlier request must copy it
    // first.
    Reply answer;
    int sent = 0, got = 0;

private:
    void OnEnterBegin(const std::any&) override {
        // Stands in for the network: it keeps the reply for the test to call and has no request to
        // hand back. It runs again when the player agrees to try again, which is why `sent`
        // counts.
        const auto send = [this](auto reply) -> IRequest* {
            sent++;
            answer = reply;
            return nullptr;
        };
        // Codes accepted here are the window's own business, so no message opens for them.
        const auto isMine = [](EErrorCode code) { return code == EErrorCode::FriendOffline; };
        Request(send, &AskingWindow::OnReply, {.answer = isMine});
    }
    void OnReply(int reply) { got = reply; }
};

TEST_F(MessagesTest, OfferToTryAgainWhileTheWindowIsOpen) {
    auto& window = ShowPageAs<AskingWindow>(kA);
    Frames(3);
    window.answer(EErrorCode::FriendOffline, 0, "");
    EXPECT_EQ(ui->currentPopupWindowCount(), 0) << "the window's own business";
    window.answer(EErrorCode::RequestTimeout, 0, "");
    LetMessagesOpen();
    Click("ok");
    // One sending came from opening the window, the second from the ok of the message.
    EXPECT_EQ(window.sent, 2);
    const AskingWindow::Reply late = window.answer;
    late(EErrorCode::None, 7, "");
    EXPECT_EQ(window.got, 7);
    window.Close();
    LetMessagesOpen();
    // After closing, a late success must not reach OnReply, so `got` stays 7, and a late failure
    // must not open a message.
    late(EErrorCode::None, 8, "");
    late(EErrorCode::RequestTimeout, 0, "");
    EXPECT_EQ(window.got, 7);
    EXPECT_EQ(ui->currentPopupWindowCount(), 0);
}

}
