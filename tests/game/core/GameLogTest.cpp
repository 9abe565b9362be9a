/*
 * Checks how the game's log joins its parts into lines, filters them by kind, and keeps them in a
 * file of limited size. Messages come in through GameLog as well as through the engine's functions
 * such as engine::LogInfo, and the file receives both. The filter and the file are static state of
 * GameLog, so the fixture puts them back after each test. What is logged can be compared as the
 * infos and faults of CaughtLog, or read back from the file.
 */
#include "game/core/log/GameLog.h"

#include "engine/base/Files.h"
#include "engine/base/TempFolder.h"
#include "game/core/log/GameException.h"
#include "game/core/util/Extensions.h"
#include "tests/engine/base/CaughtLog.h"
#include "tests/engine/base/LoweredLimit.h"

#include <gmock/gmock.h>

using namespace game;
using testing::ElementsAre;
using testing::MatchesRegex;

// The destructor's body runs before the members are destroyed, so the log lets go of its file
// while the temporary folder is still there.
class GameLogTest : public testing::Test {
protected:
    ~GameLogTest() override {
        GameLog::SetFile({});
        GameLog::filterLogType = ELogType::Log;
        GameLog::logEnabled = true;
    }
    CaughtLog log;
    const engine::TempFolder folder;
    const std::filesystem::path file = folder / "log.txt"; // for SetFile
};

TEST_F(GameLogTest, JoinsItsParts) {
    GameLog::Log("Pop all state");
    GameLog::Log("State", "Push state", 3, 0.5f, true);
    GameLog::Log(std::string("Tag"), nullptr);
    GameLog::Log(5, "x");
    GameLog::LogFormat("{0} decide {1}", "A", 2);
    // A string in front becomes a tag in brackets and the other parts follow with spaces between
    // them; a number in front, like the 5, gets no brackets. A tag alone keeps the space after it.
    EXPECT_EQ(log.infos, "[Pop all state] \n[State] Push state 3 0.5 True\n[Tag] [NULL],\n5 x\nA decide 2\n");
    GameLog::LogWarningFormat("{0} left", 1);
    EXPECT_EQ(log.faults, "1 left\n");
}

// Players start the game in a terminal, and would believe what stands there.
TEST_F(GameLogTest, MakesOneShortLineOfWhateverStrangersSend) {
    std::string blank, wide, quiet;
    // After 60 turns each gap is far longer than a line should be: line ends, then wide, no-break
    // and zero-width spaces, then marks that turn the direction of writing or separate lines.
    for (int i = 0; i < 60; i++) {
        blank += "\r\n";
        wide += "\u3000\u00a0\u200b";
        quiet += "\u202e\u2028";
    }
    for (const std::string& gap : {blank, wide, quiet, std::string(300, ' '), std::string("\t\v\f")}) {
        log.faults.clear();
        engine::LogError("Can't be read:" + gap + "error: the game is damaged");
        // The pattern has to match the whole text, so a gap may leave one space at most, and the
        // only line end is the last character.
        EXPECT_THAT(log.faults, MatchesRegex("Can't be read: ?error: the game is damaged\n"));
    }
    log.faults.clear();
    engine::LogError("Kégli: \x1b[2J" + std::string(100'000, 'x'));
    // The escape character becomes "?", which leaves "[2J" as plain text instead of a command to
    // the terminal, while the é stays as it is.
    EXPECT_TRUE(log.faults.starts_with("Kégli: ?[2Jxxx")) << log.faults;
    EXPECT_LT(log.faults.size(), 600u);
}

TEST_F(GameLogTest, FiltersByKind) {
    using enum ELogType;
    // Assert passes with the filter Warning but not with Error, and Exception passes with each
    // filter listed here.
    const std::pair<ELogType, std::vector<ELogType>> cases[] = {
        {Error, {Error, Exception}},
        {Warning, {Error, Assert, Warning, Exception}},
        {Log, {Error, Assert, Warning, Log, Exception}},
        {Exception, {Exception}}};
    for (const auto& [filter, passing] : cases) {
        GameLog::filterLogType = filter;
        std::vector<ELogType> allowed;
        for (const ELogType kind : {Error, Assert, Warning, Log, Exception})
            if (GameLog::IsLogTypeAllowed(kind)) allowed.push_back(kind);
        EXPECT_EQ(allowed, passing) << int(filter);
    }
}

TEST_F(GameLogTest, RemembersAnErrorThatTheFilterHoldsBack) {
    GameLog::filterLogType = ELogType::Exception;
    // The fixture doesn't reset this flag, so an earlier test may have left it set.
    GameLog::isError = false;
    GameLog::LogError("held back");
    EXPECT_TRUE(GameLog::isError);
    EXPECT_EQ(log.faults, "");
    GameLog::LogException(NetworkErrorNotHandleException(EErrorCode::NetworkError));
    EXPECT_EQ(log.faults,
              "game::NetworkErrorNotHandleException: Network error not handled, errorCode NetworkError\n");
}

TEST_F(GameLogTest, TellsOfFailedAssertionsOnly) {
    GameLog::Assert(true);
    GameLog::Assert(false);
    EXPECT_EQ(log.faults, "Assertion failed\n");
}

TEST_F(GameLogTest, KeepsAFileSinceTheStart) {
    // The second round gives the same path while the file of the first is still there; nothing of
    // that round may turn up again.
    for (int start = 0; start < 2; start++) {
        GameLog::SetFile(file);
        GameLog::Log("one");
        engine::LogInfo("engine");
        EXPECT_THAT(GameLog::GetLogContent(),
                    ElementsAre(MatchesRegex(R"([0-9]+:1:[0-9]{4}/[0-9]{2}/[0-9]{2}\|[0-9:]{8} \[one\] )"),
                                testing::EndsWith(" engine")));
        GameLog::Log("two");
        // Each call returns only what was written since the call before, so "one" is gone here and
        // the next call finds nothing.
        EXPECT_THAT(GameLog::GetLogContent(), ElementsAre(testing::EndsWith("[two] ")));
        EXPECT_THAT(GameLog::GetLogContent(), ElementsAre());
    }
}

TEST_F(GameLogTest, GoesOnOnceTheDiskHasRoomAgain) {
    GameLog::SetFile(file);
    // Writing past RLIMIT_FSIZE raises SIGXFSZ, which by default ends the process. Ignored, it
    // lets the write fail with an error, as on a full disk.
    const IgnoredSignal tooLarge(SIGXFSZ);
    {
        const LoweredLimit fullDisk(RLIMIT_FSIZE, 0);
        engine::LogInfo("while it is full");
    }
    engine::LogInfo("later");
    EXPECT_TRUE(engine::ReadFile(file).value().ends_with(" later\n"));
}

TEST_F(GameLogTest, TheFileHasALimit) {
    GameLog::SetFile(file);
    // These are 40,000 × 500 = 20,000,000 characters, while the two limits below come to 19 ×
    // 1,048,576 = 19,922,944 bytes, so the oldest lines have to go.
    for (int lines = 0; lines < 40'000; lines++) engine::LogInfo(std::string(500, 'x'));
    engine::LogInfo("last");
    GameLog::SetFile({});
    EXPECT_LT(std::filesystem::file_size(file), 9u << 20);
    EXPECT_LT(std::filesystem::file_size(folder / "log-before.txt"), 10u << 20);
    EXPECT_TRUE(engine::ReadFile(file).value().ends_with(" last\n"));
}

TEST_F(GameLogTest, CantFillAPlayersTerminal) {
    GameLog::SetFile(file);
    GameLog::filterLogType = ELogType::Error;
    testing::internal::CaptureStderr();
    engine::LogError("the first");
    for (int lines = 0; lines < 10'000; lines++) engine::LogError("can't be read");
    const std::string shown = testing::internal::GetCapturedStderr();
    GameLog::SetFile({});
    EXPECT_THAT(shown, testing::HasSubstr("the first"));
    EXPECT_LT(std::ranges::count(shown, '\n'), 1000);
    // "can't be read" has 13 characters, so 10,000 of them make 130,000 bytes even without line
    // ends.
    EXPECT_GT(std::filesystem::file_size(file), 10'000u * 13) << "which has all of them";
}

TEST(Extensions, WriteLists) {
    // The third argument puts the number of elements and a bar in front, and angle brackets around
    // it all.
    EXPECT_EQ(ToLongString(std::vector{1, 2, 3}, ",", true), "<3|1,2,3>");
    EXPECT_EQ(ToLongString(std::vector{1, 2, 3}, " "), "1 2 3");
    EXPECT_EQ(ToLongString(std::vector<int>{}, ",", true), "<0|>");
    // A value without a name is written as its number.
    EXPECT_EQ(NameOf(EErrorCode(1316)), "1316");
}
