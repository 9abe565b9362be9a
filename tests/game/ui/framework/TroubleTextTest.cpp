#include "game/ui/framework/TroubleText.h"

#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/ui/framework/RequestWithRetry.h"
#include "tests/game/ui/framework/GameWindowTest.h"

using namespace testing;

namespace game {

namespace {

constexpr EErrorCode kCodes[] = {
#define CODE(name, value) EErrorCode::name,
    GAME_ERROR_CODES(CODE)
#undef CODE
};

// Only the line is called a poor connection, and every text is there and complete.
TEST_F(GameWindowTest, RefusalsHaveWordsOfTheirOwn) {
    for (const EErrorCode code : kCodes) {
        const std::string text = GameUtil::TroubleText(code, "Ann");
        EXPECT_THAT(text, Not(AnyOf(IsEmpty(), HasSubstr("_"), HasSubstr("{")))) << NameOf(code);
        EXPECT_EQ(text == LocalizeKey::Get("networkerror_try_later"),
                  GameUtil::IsFailure(code) && code != EErrorCode::ServerInnerError)
            << NameOf(code);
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
    std::string done;
    const auto again = [&] { done += "again "; };
    const auto leave = [&] { done += "left "; };
    const struct {
        RequestFailure failure;
        const char* done;
    } cases[] = {{{}, ""}, {{.noHandler = leave}, "left "}, {{.noHandler = leave, .isOwed = true}, "again "}};
    GameFramework::IsLoginSuccess = true;
    for (const auto& each : cases) {
        done.clear();
        AnswerFailure(each.failure, EErrorCode::ServerInnerError, again, "");
        Run(0.5);
        ASSERT_TRUE(ui->GetPopupWindow(EWindow::CommonPopup));
        Back();
        Run(0.5);
        EXPECT_FALSE(ui->GetPopupWindow(EWindow::CommonPopup));
        EXPECT_EQ(done, each.done);
        EXPECT_TRUE(std::exchange(GameFramework::IsLoginSuccess, true)) << "the game has begun anew";
    }
    GameFramework::IsLoginSuccess = false;
    errors.clear(); // they are logged
}

}

}
