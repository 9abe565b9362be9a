#include "game/ui/framework/TroubleText.h"

#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/ui/framework/RequestWithRetry.h"
#include "tests/game/core/ChangedValue.h"
#include "tests/game/ui/framework/GameWindowTest.h"

using namespace testing;

namespace game {

constexpr EErrorCode kCodes[] = {
#define CODE(name, value) EErrorCode::name,
    GAME_ERROR_CODES(CODE)
#undef CODE
};

TEST_F(GameWindowTest, EachStatusHasAWholeText) {
    // A text that is missing shows its key, and one that wasn't filled its gaps.
    const auto keysAndGaps = AnyOf(HasSubstr("_"), HasSubstr("{"));
    for (const EErrorCode code : kCodes)
        EXPECT_THAT(GameUtil::TroubleText(code, "Ann"), Not(AnyOf(IsEmpty(), keysAndGaps))) << NameOf(code);
}

TEST_F(GameWindowTest, OnlyTheLineIsCalledAPoorConnection) {
    for (const EErrorCode code : kCodes) {
        const bool isLineAtFault = GameUtil::IsFailure(code) && code != EErrorCode::ServerInnerError;
        const bool isBlamed =
            GameUtil::TroubleText(code, "Ann") == LocalizeKey::Get("networkerror_try_later");
        EXPECT_EQ(isBlamed, isLineAtFault) << NameOf(code);
    }
}

// What the server refuses is refused again: the player is told, and asked for nothing.
TEST_F(GameWindowTest, RefusalsAskForNoOtherTry) {
    Open(EWindow::Setting);
    AnswerFailure({}, EErrorCode::FriendOffline, {}, "");
    Run(0.5);
    EXPECT_EQ(Tip(), LocalizeKey::Get("friend_offline"));
    EXPECT_EQ(ui->currentPopupWindowCount(), 1);
    bool hasLeft = false;
    AnswerFailure({.noHandler = [&] { hasLeft = true; }}, EErrorCode::ItemLocked, {}, "");
    Run(0.5);
    Tap(FindText(LocalizeKey::ok()));
    EXPECT_TRUE(hasLeft) << "the only way on";
}

TEST_F(GameWindowTest, ClosingAQuestionAboutAFailureGivesNothingUp) {
    Open(EWindow::Setting);
    const ChangedValue isSignedIn(GameFramework::IsLoginSuccess, true);
    std::string done;
    const auto again = [&] { done += "again "; };
    const auto leave = [&] { done += "left "; };
    const struct {
        RequestFailure failure;
        const char* doneByClosing;
    } cases[] = {{{}, ""}, {{.noHandler = leave}, "left "}, {{.noHandler = leave, .isOwed = true}, "again "}};
    for (const auto& [failure, doneByClosing] : cases) {
        done.clear();
        AnswerFailure(failure, EErrorCode::ServerInnerError, again, "");
        Run(0.5);
        ASSERT_TRUE(IsOpen(EWindow::CommonPopup));
        Back();
        Run(0.5);
        EXPECT_FALSE(IsOpen(EWindow::CommonPopup));
        EXPECT_EQ(done, doneByClosing);
        ASSERT_TRUE(GameFramework::IsLoginSuccess) << "the game has begun anew";
    }
    ExpectError("error_popup ServerInnerError");
}

}
