/*
 * Packs small archives with libzip and checks what Unzip makes of them. Each test has its own
 * temporary folder with the archive and the target folder side by side, so a file that got out of
 * the target would be found next to it. Refused archives must give false.
 */
#include "engine/base/Archive.h"

#include "engine/base/Files.h"
#include "engine/base/TempFolder.h"
#include "tests/engine/base/CaughtLog.h"

#include <gtest/gtest.h>
#include <zip.h>

using namespace engine;

namespace {

class UnzipTest : public testing::Test {
protected:
    struct Entry {
        std::string name, content; // a name that ends with a slash is a folder's
    };

    static void MakeZip(const std::filesystem::path& file, const std::vector<Entry>& entries,
                        const char* password = nullptr) {
        int error = 0;
        // Truncating lets a test make the archive several times under the same name, without
        // entries from before.
        zip_t* archive = zip_open(file.c_str(), ZIP_CREATE | ZIP_TRUNCATE, &error);
        ASSERT_TRUE(archive);
        for (const auto& [name, content] : entries) {
            if (name.ends_with('/')) {
                zip_dir_add(archive, name.c_str(), 0);
                continue;
            }
            // The 0 leaves the memory to the caller. libzip reads it only when the archive is
            // closed, so the entries must live until then.
            zip_source_t* source = zip_source_buffer(archive, content.data(), content.size(), 0);
            const auto place = zip_uint64_t(zip_file_add(archive, name.c_str(), source, 0));
            if (password) zip_file_set_encryption(archive, place, ZIP_EM_AES_256, password);
        }
        // Nothing is written before this. A failed ASSERT leaves only this function, and the test
        // that called it goes on.
        ASSERT_EQ(zip_close(archive), 0);
    }

    const TempFolder folder;
    // Both paths are made from the folder, so it must be declared before them.
    const std::filesystem::path file = folder / "a.zip", out = folder / "out";
    const CaughtLog log;
};

TEST_F(UnzipTest, UnpacksFilesAndFolders) {
    MakeZip(file, {{"empty/", ""}, {"x/y.txt", "hello"}});
    std::vector<float> steps;
    EXPECT_TRUE(Unzip(file, out, {.progress = [&](float part) { steps.push_back(part); }}));
    EXPECT_EQ(ReadFile(out / "x/y.txt"), "hello");
    EXPECT_TRUE(std::filesystem::is_directory(out / "empty"));
    // The folder counts as an entry like the file, so the steps are 1 / 2 and 2 / 2.
    EXPECT_EQ(steps, (std::vector<float>{0.5, 1}));
}

TEST_F(UnzipTest, NeedsThePassword) {
    MakeZip(file, {{"x/y.txt", "hello"}}, "secret");
    EXPECT_FALSE(Unzip(file, out, {"wrong"}));
    // Goes to the same folder as the failed attempt, whose remains may not get in the way.
    EXPECT_TRUE(Unzip(file, out, {"secret"}));
    EXPECT_EQ(ReadFile(out / "x/y.txt"), "hello");
}

TEST_F(UnzipTest, WritesNothingOutsideItsFolder) {
    // The first climbs out of the target by its dots, the second is an absolute path. Both would
    // end up at the same place, which is checked below.
    for (const std::string& name : {std::string("in/../../evil"), (folder / "evil").string()}) {
        MakeZip(file, {{name, "x"}});
        EXPECT_FALSE(Unzip(file, out)) << name;
        EXPECT_FALSE(std::filesystem::exists(folder / "evil")) << name;
    }
}

TEST_F(UnzipTest, RefusesWhatWouldFillTheDisk) {
    // A megabyte of one character packs very small, but 1048576 bytes would come out, far more
    // than the limit.
    MakeZip(file, {{"large", std::string(1 << 20, '0')}});
    EXPECT_FALSE(Unzip(file, out, {.sizeLimit = 1000}));
}

TEST_F(UnzipTest, NeedsAnArchiveAndAFolder) {
    EXPECT_FALSE(Unzip(folder / "missing.zip", out));
    MakeZip(file, {{"x", "hello"}});
    EXPECT_FALSE(Unzip(file, file)) << "a file can't be the folder";
}

}
