/*
 * Checks that files are written and read as a whole: a write that fails leaves the former content,
 * and a read that can't give everything gives nothing. The fixture gives each test an empty folder
 * and catches what is logged. Faults are provoked with real limits and signals, and the last tests
 * look at what programs leave behind when they end early.
 */
#include "engine/base/Files.h"

#include "engine/base/TempFolder.h"
#include "tests/engine/base/CaughtLog.h"
#include "tests/engine/base/LoweredLimit.h"
#include "tests/engine/base/WaitUntil.h"

#include <fstream>
#include <gtest/gtest.h>

using namespace engine;

class FilesTest : public testing::Test {
protected:
    const TempFolder folder;
    const CaughtLog log;
};

TEST_F(FilesTest, ReplaceTheFormerOne) {
    EXPECT_TRUE(WriteFile(folder / "a/b", "one"));
    EXPECT_TRUE(WriteFile(folder / "a/b", "two"));
    EXPECT_EQ(ReadFile(folder / "a/b"), "two");
}

TEST_F(FilesTest, AreReadAsAWholeOrNotAtAll) {
    ASSERT_TRUE(WriteFile(folder / "a/b", "two"));
    // The file has three bytes, so a limit of two must give nothing rather than the first two.
    constexpr std::size_t kLessThanItHas = 2;
    EXPECT_EQ(ReadFile(folder / "a/b", kLessThanItHas), std::nullopt);
    EXPECT_EQ(ReadFile(folder / "a"), std::nullopt) << "a folder";
}

TEST_F(FilesTest, AWrongPlaceIsRefusedAndLogged) {
    ASSERT_TRUE(WriteFile(folder / "a/b", "two"));
    EXPECT_FALSE(WriteFile(folder / "a/b/c", "below a file"));
    EXPECT_FALSE(WriteFile(folder / "a", "over a folder"));
    EXPECT_NE(log.faults, "");
    EXPECT_EQ(ReadFile(folder / "a/b"), "two");
}

TEST_F(FilesTest, AFullDiskLeavesTheOldOne) {
    ASSERT_TRUE(WriteFile(folder / "a", "old"));
    std::error_code why;
    {
        // The signal is ignored before the limit is lowered. Locals are destroyed in reverse, so
        // the limit is also back before the signal can end the program again.
        const IgnoredSignal tooLarge(SIGXFSZ);
        const LoweredLimit fullDisk(RLIMIT_FSIZE, 100);
        EXPECT_FALSE(WriteFile(folder / "a", std::string(200, 'x'), Sync::Now, &why));
    }
    EXPECT_EQ(why, std::errc::file_too_large);
    EXPECT_EQ(ReadFile(folder / "a"), "old");
    // Only `a` may be left. An unfinished file beside it would make the count 2.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.path), {}), 1)
        << "no rest of the new one";
}

TEST_F(FilesTest, TemporaryOnesGoWhenTheProgramIsInterrupted) {
    for (const int signal : {SIGINT, SIGTERM, SIGHUP}) {
        const auto work = [&] { // in a process of its own
            setenv("TMPDIR", folder.path.c_str(), 1);
            const TempFolder one, other;
            WriteFile(one / "a/b", "something");
            // The signal ends the process while both folders are in scope, so their destructors
            // aren't reached.
            std::raise(signal);
        };
        // The process must end by the signal itself. One that cleans up and then exits normally
        // would fail here.
        EXPECT_EXIT(work(), testing::KilledBySignal(signal), "");
    }
    // The wait allows for a removal that ends later than the process.
    EXPECT_TRUE(WaitUntil([&] { return std::filesystem::is_empty(folder.path); }));
}

TEST_F(FilesTest, WhatAKilledProgramLeftCanBeRemoved) {
    ASSERT_TRUE(WriteFile(folder / "a/b", "kept"));
    const std::filesystem::path halfWritten = folder / "a/b.17-3.unfinished"; // as WriteFile calls it
    std::ofstream(halfWritten) << "part";
    RemoveUnfinished(folder.path);
    EXPECT_FALSE(std::filesystem::exists(halfWritten));
    EXPECT_EQ(ReadFile(folder / "a/b"), "kept");
    EXPECT_NO_THROW(RemoveUnfinished(folder / "missing"));
}
