#include "engine/base/Files.h"
#include "engine/base/Archive.h"
#include "engine/base/Entity.h"
#include "engine/base/FileLock.h"
#include "engine/base/MainThread.h"
#include "engine/base/Settings.h"
#include "engine/base/TempFolder.h"
#include "engine/base/Worker.h"

#include "CaughtLog.h"

#include <csignal>
#include <fcntl.h>
#include <fstream>
#include <future>
#include <gmock/gmock.h>
#include <sys/resource.h>
#include <unistd.h>
#include <zip.h>

using namespace engine;
using testing::HasSubstr;

namespace {

TEST(Files, ReplaceWholeOrNotAtAll) {
    TempFolder folder;
    CaughtLog log;
    EXPECT_TRUE(WriteFile(folder / "a/b", "one"));
    EXPECT_TRUE(WriteFile(folder / "a/b", "two"));
    EXPECT_EQ(ReadFile(folder / "a/b"), "two");
    EXPECT_EQ(ReadFile(folder / "a/b", 2), std::nullopt);
    EXPECT_EQ(ReadFile(folder / "a"), std::nullopt);
    EXPECT_FALSE(WriteFile(folder / "a/b/c", "below a file"));
    EXPECT_FALSE(WriteFile(folder / "a", "over a folder"));
    EXPECT_NE(log.faults, "");
    EXPECT_EQ(ReadFile(folder / "a/b"), "two");
}

TEST(Files, AFullDiskLeavesTheOldOne) {
    TempFolder folder;
    CaughtLog log;
    ASSERT_TRUE(WriteFile(folder / "a", "old"));
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit small{100, before.rlim_max};
    auto onSignal = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    std::error_code why;
    EXPECT_FALSE(WriteFile(folder / "a", std::string(200, 'x'), Sync::Now, &why));
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, onSignal);
    EXPECT_EQ(why, std::errc::file_too_large);
    EXPECT_EQ(ReadFile(folder / "a"), "old");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.path), {}), 1)
        << "no rest of the new one";
}

TEST(Files, TemporaryOnesGoWhenTheProgramIsInterrupted) {
    TempFolder folder;
    for (const int signal : {SIGINT, SIGTERM, SIGHUP}) {
        const auto work = [&] {
            setenv("TMPDIR", folder.path.c_str(), 1);
            TempFolder one, other;
            WriteFile(one / "a/b", "something");
            std::raise(signal);
        };
        EXPECT_EXIT(work(), testing::KilledBySignal(signal), "");
    }
    constexpr std::chrono::milliseconds kLook{10};
    for (int looks = 0; looks < 1000 && !std::filesystem::is_empty(folder.path); looks++)
        std::this_thread::sleep_for(kLook);
    EXPECT_TRUE(std::filesystem::is_empty(folder.path));
}

TEST(Files, WhatAKilledProgramLeftCanBeRemoved) {
    TempFolder folder;
    WriteFile(folder / "a/b", "kept");
    std::ofstream(folder / "a/b.17-3.unfinished") << "part";
    RemoveUnfinished(folder.path);
    EXPECT_FALSE(std::filesystem::exists(folder / "a/b.17-3.unfinished"));
    EXPECT_EQ(ReadFile(folder / "a/b"), "kept");
    RemoveUnfinished(folder / "missing");
}

TEST(FileLock, HasOneHolder) {
    TempFolder folder;
    std::optional<FileLock> first(folder / "lock");
    EXPECT_TRUE(*first);
    const FileLock second(folder / "lock"), nowhere(folder / "missing/lock");
    EXPECT_TRUE(!second && second.IsTaken());
    EXPECT_TRUE(!nowhere && !nowhere.IsTaken());
    first->Write("here");
    first.reset();
    EXPECT_EQ(FileLock(folder / "lock").Read(), "here");
}

// They don't meet flock, but the machine whose disk it is asks for this on their behalf.
TEST(FileLock, KeepsOutMachinesThatHaveTheDiskByNetwork) {
    TempFolder folder;
    FileLock held(folder / "lock");
    held.Write("here");
    EXPECT_FALSE(held.IsOverwritten());
    const int other = open((folder / "lock").c_str(), O_RDWR | O_CLOEXEC);
    struct flock all{};
    all.l_type = F_WRLCK;
    EXPECT_EQ(fcntl(other, F_OFD_SETLK, &all), -1);
    close(other);
}

TEST(Settings, KeepWhatWasSaved) {
    TempFolder folder;
    Settings::Open(folder / "settings.json");
    EXPECT_EQ(Settings::GetInt("count", 5), 5);
    Settings::SetInt("count", 7);
    Settings::SetFloat("volume", 0.3f);
    Settings::SetString("name", "瓶 \"x\"");
    EXPECT_TRUE(Settings::Save());
    Settings::SetInt("count", 8); // never saved

    Settings::Open(folder / "settings.json");
    EXPECT_EQ(Settings::GetInt("count"), 7);
    EXPECT_EQ(Settings::GetFloat("volume"), 0.3f);
    EXPECT_EQ(Settings::GetString("name"), "瓶 \"x\"");
    EXPECT_EQ(Settings::GetString("count", "other type"), "other type");
    Settings::SetString("count", "now a text");
    EXPECT_EQ(Settings::GetInt("count", -1), -1);
    Settings::Remove("count");
    EXPECT_FALSE(Settings::Has("count"));
}

TEST(Settings, SurviveADamagedFile) {
    TempFolder folder;
    CaughtLog log;
    WriteFile(folder / "settings.json", "{\"ints\":{\"a\":1}");
    Settings::Open(folder / "settings.json");
    EXPECT_FALSE(Settings::Has("a"));
    EXPECT_THAT(log.faults, HasSubstr("settings.json.damaged"));
    EXPECT_EQ(ReadFile(folder / "settings.json.damaged"), "{\"ints\":{\"a\":1}");
    for (int value : {2, 3}) {
        Settings::SetInt("a", value);
        EXPECT_TRUE(Settings::Save());
    }
    WriteFile(folder / "settings.json", "");
    for (const bool isSaved : {false, true, true}) {
        Settings::Open(folder / "settings.json");
        EXPECT_EQ(Settings::GetInt("a"), 2) << "the version before it";
        EXPECT_TRUE(!isSaved || Settings::Save());
    }
}

// Too many files are open, say.
TEST(Settings, StayWhileTheyCantBeRead) {
    TempFolder folder;
    CaughtLog log;
    const std::filesystem::path file = folder / "settings.json";
    WriteFile(file, R"({"ints":{"a":1,"b":1,"c":1}})");
    rlimit before{};
    getrlimit(RLIMIT_NOFILE, &before);
    const rlimit none{3, before.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
    Settings::Open(file);
    Settings::SetInt("b", 2);
    Settings::Remove("c");
    EXPECT_FALSE(Settings::Save());
    setrlimit(RLIMIT_NOFILE, &before);
    EXPECT_EQ(Settings::SaveFault(), std::errc::too_many_files_open);
    EXPECT_EQ(ReadFile(file), R"({"ints":{"a":1,"b":1,"c":1}})");
    EXPECT_TRUE(Settings::Save());
    Settings::Open(file);
    EXPECT_EQ(Settings::GetInt("a"), 1);
    EXPECT_EQ(Settings::GetInt("b"), 2);
    EXPECT_FALSE(Settings::Has("c"));
}

std::string Thread() { return MainThread::IsCurrent() ? "main" : "worker"; }

TEST(Worker, WorksElsewhereAndAnswersHere) {
    CaughtLog log;
    std::vector<std::string> order;
    const auto add = [&](std::string text) { order.push_back(std::move(text) + Thread()); };
    Worker::Run([](const std::string& text) { return text + Thread() + ", "; }, add, std::string("from "));
    Worker::Run([]() -> std::string { throw std::runtime_error("job fault"); }, add);
    while (order.size() < 2) {
        MainThread::RunPosted();
        std::this_thread::yield();
    }
    EXPECT_EQ(order, (std::vector<std::string>{"from worker, main", "main"}));
    EXPECT_THAT(log.faults, HasSubstr("job fault"));
}

TEST(Worker, FinishesWhatRunsAndDropsWhatWaits) {
    static std::atomic<int> begun, ended;
    begun = ended = 0;
    const auto job = [](const std::string& text) {
        begun++;
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        ended += text == "a text that is too long to lie in the string itself";
    };
    for (int i = 0; i < 100; i++)
        Worker::Run(job, [] {}, std::string("a text that is too long to lie in the string itself"));
    while (!begun) std::this_thread::yield();
    Worker::Finish();
    EXPECT_EQ(begun, ended);
    EXPECT_LT(ended, 100);
}

// What a job could use when it has gone doesn't compile.
constexpr auto kUse = [](auto&&...) {};
template <class T>
concept Usable = Worker::Job<decltype(kUse), T>;
struct Somebody : Entity {};
[[maybe_unused]] void CheckJobs(int local) {
    const auto byReference = [&local] { return local; };
    const auto byValue = [pointer = &local] { return *pointer; };
    static_assert(!Worker::Job<decltype(byReference)> && !Worker::Job<decltype(byValue)>);
    static_assert(!Usable<decltype(byReference)> && !Usable<std::function<void()>>);
}
static_assert(Usable<std::string> && Usable<std::vector<std::unique_ptr<int>>> && Usable<void (*)(int)>);
static_assert(Usable<std::shared_ptr<const std::string>> && Usable<std::promise<std::string>>);
static_assert(!Usable<int*> && !Usable<const std::string&> && !Usable<std::reference_wrapper<int>>);
static_assert(!Usable<std::string_view> && !Usable<std::span<int>> && !Usable<std::vector<const char*>>);
static_assert(!Usable<std::shared_ptr<int>> && !Usable<std::weak_ptr<const int>> &&
              !Usable<Handle<Somebody>>);

void MakeZip(const std::filesystem::path& file,
             const std::vector<std::pair<std::string, std::string>>& entries,
             const char* password = nullptr) {
    int error = 0;
    zip_t* archive = zip_open(file.c_str(), ZIP_CREATE | ZIP_TRUNCATE, &error);
    ASSERT_TRUE(archive);
    for (auto& [name, data] : entries) {
        if (name.ends_with('/')) {
            zip_dir_add(archive, name.c_str(), 0);
            continue;
        }
        auto index =
            zip_file_add(archive, name.c_str(), zip_source_buffer(archive, data.data(), data.size(), 0), 0);
        if (password) zip_file_set_encryption(archive, zip_uint64_t(index), ZIP_EM_AES_256, password);
    }
    ASSERT_EQ(zip_close(archive), 0);
}

TEST(Unzip, UnpacksFilesAndFolders) {
    TempFolder folder;
    CaughtLog log;
    MakeZip(folder / "a.zip", {{"empty/", ""}, {"x/y.txt", "hello"}}, "secret");
    std::vector<float> steps;
    EXPECT_TRUE(
        Unzip(folder / "a.zip", folder / "out", {"secret", [&](float part) { steps.push_back(part); }}));
    EXPECT_EQ(ReadFile(folder / "out/x/y.txt"), "hello");
    EXPECT_TRUE(std::filesystem::is_directory(folder / "out/empty"));
    EXPECT_EQ(steps, (std::vector<float>{0.5, 1}));
    EXPECT_FALSE(Unzip(folder / "a.zip", folder / "out", {"wrong"}));
    EXPECT_FALSE(Unzip(folder / "missing.zip", folder / "out"));
}

TEST(Unzip, RefusesHostileArchives) {
    TempFolder folder;
    CaughtLog log;
    MakeZip(folder / "up.zip", {{"in/../../evil", "x"}});
    EXPECT_FALSE(Unzip(folder / "up.zip", folder / "out"));
    EXPECT_FALSE(std::filesystem::exists(folder / "evil"));
    MakeZip(folder / "root.zip", {{(folder / "evil").string(), "x"}});
    EXPECT_FALSE(Unzip(folder / "root.zip", folder / "out"));
    EXPECT_FALSE(std::filesystem::exists(folder / "evil"));
    MakeZip(folder / "bomb.zip", {{"big", std::string(1 << 20, '0')}});
    EXPECT_FALSE(Unzip(folder / "bomb.zip", folder / "out", {.sizeLimit = 1000}));
    EXPECT_FALSE(Unzip(folder / "bomb.zip", folder / "bomb.zip"));
}

}
