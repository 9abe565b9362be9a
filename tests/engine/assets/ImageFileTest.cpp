/*
 * Encodes tiny pictures and reads them back, exactly for PNG and QOI and nearly for JPEG. It also
 * checks that files which are too wide, cut off, of the other reader's format or costly to decode
 * are refused.
 */
#include "engine/assets/ImageFile.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

const ImageData kTwoPixels{2, 1, {100, 50, 0, 100, 7, 8, 9, 255}}; // one half clear, one not
const ImageData kThreeWhite{3, 1, std::vector<std::uint8_t>(12, 255)};

TEST(ImageFile, GivesBackPicturesExactly) {
    EXPECT_EQ(DecodeImage(EncodePng(kTwoPixels)).value().pixels, kTwoPixels.pixels);
    const std::string qoi = EncodeQoi(kTwoPixels);
    EXPECT_EQ(DecodeQoi(qoi).value().pixels, kTwoPixels.pixels);
    EXPECT_EQ(ReadQoiSize(qoi).width, 2);
}

TEST(ImageFile, GivesBackPhotosNearly) {
    const ImageData red{1, 1, {200, 20, 20, 255}};
    const ImageData read = DecodeImage(EncodeJpeg(red)).value();
    ASSERT_EQ(read.pixels.size(), red.pixels.size());
    // JPEG loses a little of the colours. It has no alpha, which must come back as 255.
    for (std::size_t i = 0; i < red.pixels.size(); i++) EXPECT_NEAR(read.pixels[i], red.pixels[i], 3);
}

TEST(ImageFile, ReadsEachFormatInItsOwnWay) {
    EXPECT_FALSE(DecodeImage(EncodeQoi(kTwoPixels)));
    EXPECT_FALSE(DecodeQoi(EncodePng(kTwoPixels)));
}

TEST(ImageFile, RefusesWhatIsTooWide) {
    for (const std::string& file : {EncodePng(kThreeWhite), EncodeJpeg(kThreeWhite)}) {
        EXPECT_TRUE(DecodeImage(file, 3));
        EXPECT_FALSE(DecodeImage(file, 2));
    }
    std::string qoi = EncodeQoi(kThreeWhite);
    // QOI keeps the width in bytes 4 to 7, the highest first, so byte 6 counts in steps of 256: 16
    // * 256 + 3.
    qoi[6] = 16; // 4099 pixels wide
    EXPECT_FALSE(DecodeQoi(qoi));
    EXPECT_EQ(ReadQoiSize(qoi).width, 0);
}

// The signature and the header chunk of a PNG take 33 bytes, so the size can still be read but the
// pixels can't.
TEST(ImageFile, RefusesHalfAPicture) { EXPECT_FALSE(DecodeImage(EncodePng(kThreeWhite).substr(0, 40))); }

// Each scan goes over the whole picture once more.
TEST(ImageFile, RefusesAPhotoOfManyScans) {
    std::string file = EncodeJpeg(kThreeWhite);
    // These two bytes mark the start of a scan in a JPEG.
    for (int i = 0; i < 100; i++) file += "\xff\xda";
    EXPECT_FALSE(DecodeImage(file));
}

}
