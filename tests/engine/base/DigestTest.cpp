/*
 * Compares digests of a text and of a file with the same content to known values, and takes Base64
 * both ways. What can't be read, be it a file or a damaged text, must give no value instead of an
 * empty one.
 */
#include "engine/base/Digest.h"

#include "engine/base/TempFolder.h"

#include <fstream>
#include <gtest/gtest.h>

using namespace engine;

TEST(Digest, OfATextAndAFileWithIt) {
    const std::pair<DigestKind, const char*> digestsOfAbc[] = {
        {DigestKind::Md5, "900150983cd24fb0d6963f7d28e17f72"},
        {DigestKind::Sha1, "a9993e364706816aba3e25717850c26c9cd0d89d"},
        {DigestKind::Sha256, "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad"},
    };
    const TempFolder folder;
    const std::filesystem::path file = folder / "file";
    // The stream is a temporary, so it is closed and the file complete before the next line.
    std::ofstream(file) << "abc";
    for (const auto& [kind, digest] : digestsOfAbc) {
        EXPECT_EQ(ToHex(Digest(kind, "abc")), digest);
        EXPECT_EQ(ToHex(DigestFile(kind, file).value()), digest);
    }
}

TEST(Digest, NeedsAFile) {
    const TempFolder folder;
    EXPECT_EQ(DigestFile(DigestKind::Md5, folder / "missing"), std::nullopt);
    // Some systems let a folder be opened like a file and fail only on reading, so that error must
    // count too.
    EXPECT_EQ(DigestFile(DigestKind::Md5, folder.path), std::nullopt) << "a folder";
}

TEST(Base64, ReadsWhatItWrites) {
    // One byte needs two padding signs, two bytes need one, and three need none. The last pair
    // covers the sign "/" and bytes that are no text.
    for (const auto& [bytes, text] :
         {std::pair{"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"\xff\xfe", "//4="}}) {
        EXPECT_EQ(ToBase64(bytes), text);
        EXPECT_EQ(FromBase64(text), bytes);
    }
}

TEST(Base64, ReadsNothingElse) {
    // In turn: padding that is missing, too short, too long or all there is, text after the
    // padding, a space, and signs outside the alphabet.
    for (const char* text : {"Zg", "Zg=", "Z===", "====", "Zg==Zg==", "Zm 8", "{\"a\":1}."})
        EXPECT_EQ(FromBase64(text), std::nullopt) << text;
}
