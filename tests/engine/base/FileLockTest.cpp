/*
 * Checks a lock held through a file: one holder at a time, text that outlives its holder, and a
 * lock that can't be made told apart from one that is taken.
 */
#include "engine/base/FileLock.h"

#include "engine/base/TempFolder.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <unistd.h>

using namespace engine;

TEST(FileLock, HasOneHolder) {
    const TempFolder folder;
    const FileLock first(folder / "lock"), second(folder / "lock");
    EXPECT_TRUE(first);
    EXPECT_FALSE(second);
    EXPECT_TRUE(second.IsTaken());
}

TEST(FileLock, IsNotTakenWhereThereIsNoPlaceForIt) {
    const TempFolder folder;
    const FileLock nowhere(folder / "missing/lock");
    EXPECT_FALSE(nowhere);
    EXPECT_FALSE(nowhere.IsTaken());
}

TEST(FileLock, LeavesItsTextToTheNextHolder) {
    const TempFolder folder;
    // The optional lets the test end the first holder while the folder still exists.
    std::optional<FileLock> first(folder / "lock");
    first->Write("here");
    first.reset();
    EXPECT_EQ(FileLock(folder / "lock").Read(), "here");
}

// They don't see flock. But for each of them, the machine whose disk it is asks for a lock as here.
TEST(FileLock, KeepsOutMachinesThatHaveTheDiskByNetwork) {
    const TempFolder folder;
    FileLock held(folder / "lock");
    held.Write("here");
    EXPECT_FALSE(held.IsOverwritten());
    const int file = open((folder / "lock").c_str(), O_RDWR | O_CLOEXEC);
    ASSERT_GE(file, 0);
    // A start and a length of zero mean the whole file, whatever its size.
    struct flock all{};
    all.l_type = F_WRLCK;
    // A lock of this kind belongs to the opened file and not to the process, so it can conflict
    // with the held one although both are in one process.
    EXPECT_EQ(fcntl(file, F_OFD_SETLK, &all), -1);
    close(file);
}
