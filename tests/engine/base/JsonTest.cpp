/*
 * Checks how records that list their fields turn into JSON and back. `Filled` gives one large
 * record values that are easily lost on the way, and the tests of writing and of reading share it.
 * For reading they check what a good text gives, that a bad one names the place of its fault and
 * leaves the record as it was, and that limits on size, depth and list length hold.
 */
#include "engine/base/Json.h"

#include "engine/base/Guard.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::HasSubstr;

namespace {

// The gap shows that the value is written and not the position: Good gives 3, not 1.
enum class Quality { Plain, Good = 3 };

struct Part {
    // A default other than zero lets a test tell an id that was left out from one that was read as
    // 0.
    int id = 7;
    std::optional<std::string> note;
    FIELDS(id, note)
};

struct Base {
    std::int64_t coins = 0;
    FIELDS(coins)
};

// A field of each kind that records have.
struct Everything : Base {
    std::string zName; // written first, though others come before it in the alphabet
    Quality quality = Quality::Plain;
    float speed = 0;
    double exact = 0;
    bool locked = false;
    std::vector<Part> parts;
    std::optional<std::vector<int>> marks;
    std::map<std::string, std::string> texts;
    std::optional<Part> spare;
    Vec2 place;
    // The base's fields are written after the record's own, so `coins` is the last key in the
    // text.
    DERIVED_FIELDS(Base, zName, quality, speed, exact, locked, parts, marks, texts, spare, place)
};

Everything Filled() {
    Everything record;
    record.coins = 9007199254740993; // a double would round it
    record.zName = "q\"b\\t\tü😀\x7f\x01/";
    record.quality = Quality::Good;
    // Widened to a double this is about 0.1000000015, so the text 0.1 shows that it was written as
    // a float.
    record.speed = 0.1f;
    record.exact = -2.5;
    record.parts = {{}, {1, "x"}};
    record.texts = {{"a b", "1"}};
    record.place = {1, 0.5f};
    return record;
}

TEST(Json, WritesCompactAsciiInDeclaredOrder) {
    EXPECT_EQ(WriteJson(Filled()),
              R"({"zName":"q\"b\\t\t\u00fc\ud83d\ude00\u007f\u0001/","quality":3,"speed":0.1,"exact":-2.5,)"
              R"("locked":false,"parts":[{"id":7,"note":null},{"id":1,"note":"x"}],"marks":null,)"
              R"("texts":{"a b":"1"},"spare":null,"place":{"x":1,"y":0.5},"coins":9007199254740993})");
}

TEST(Json, ReadsWhatItWrites) {
    const Everything record = Filled();
    Everything copy; // the second text replaces what it has from the first
    for (const std::string& text : {WriteJson(record), WriteReadableJson(record)}) {
        ASSERT_TRUE(ReadJson(text, copy));
        EXPECT_EQ(copy.zName, record.zName);
        EXPECT_EQ(WriteJson(copy), WriteJson(record));
    }
}

TEST(Json, WritesForPeopleWithIndentAndUtf8) {
    EXPECT_EQ(WriteReadableJson(std::vector<Part>{{1, "é"}}),
              "[\n    {\n        \"id\": 1,\n        \"note\": \"é\"\n    }\n]\n");
    EXPECT_EQ(WriteReadableJson(std::vector<int>{}), "[]\n");
}

// JSON has no notation for NaN, so this has to be a fault and not a null or a made-up number.
TEST(Json, RefusesToWriteWhatJsonCannotHold) { EXPECT_THROW(WriteJson(std::vector<float>{NAN}), Fault); }

TEST(Json, ReadsTheLargestNumberThatItWrites) {
    const std::vector<float> largest{std::numeric_limits<float>::max()};
    std::vector<float> read;
    EXPECT_TRUE(ReadJson(WriteJson(largest), read));
    EXPECT_EQ(read, largest);
}

TEST(Json, MissingKeysAndNullsKeepTheDefault) {
    std::vector<Part> parts;
    // A null id keeps the 7, a null item becomes a part with its defaults, the unknown key is
    // skipped with all that it holds, and 2.0 counts as a whole number.
    ASSERT_TRUE(ReadJson(R"( [{"id":null,"other":[1,{}]}, null, {"id":2.0,"note":""}] )", parts));
    ASSERT_EQ(parts.size(), 3u);
    EXPECT_EQ(parts[0].id, 7);
    EXPECT_EQ(parts[0].note, std::nullopt);
    EXPECT_EQ(parts[1].id, 7);
    EXPECT_EQ(parts[2].id, 2);
    EXPECT_EQ(parts[2].note, "");
}

TEST(Json, NullsInAListAreItemsWithoutAValue) {
    std::vector<std::optional<int>> numbers;
    ASSERT_TRUE(ReadJson("[1,null,3]", numbers));
    EXPECT_EQ(numbers, (std::vector<std::optional<int>>{1, std::nullopt, 3}));
}

TEST(Json, NamesThePlaceOfABadValueAndKeepsTheRecord) {
    // 2147483648 is one more than an int can hold, and 9223372036854775808 one more than 64 bits
    // with a sign can. Where a case has only the path, the wording after it is left open.
    const std::pair<const char*, const char*> cases[] = {
        // the text, and what it says of it
        {R"({"parts":[{"id":1},{"id":2147483648}]})", "parts[1].id: 2147483648 is out of range"},
        {R"({"coins":9223372036854775808})", "coins: 9223372036854775808 is out of range"},
        {R"({"quality":1e12})", "quality: "},
        {R"({"marks":[1,2.5]})", "marks[1]: expected a whole number"},
        {R"({"speed":1e39})", "speed: "},
        {R"({"texts":{"k":5}})", "texts.k: expected a text, found number"},
        {R"({"spare":[]})", "spare: expected an object, found array"},
        {R"([])", "expected an object, found array"},
        {R"({"coins":1)", "parse error"},
        {"", "parse error"},
    };
    for (const auto& [text, error] : cases) {
        Everything record;
        // Neither the default 0 nor the 1 that stands in the text which breaks off, so both a
        // reset and a half-read record would show.
        record.coins = 5;
        EXPECT_THAT(ReadJson(text, record).error, HasSubstr(error)) << text;
        EXPECT_EQ(record.coins, 5) << text;
    }
}

TEST(Json, BoundsWhatStrangersSend) {
    std::vector<int> list;
    EXPECT_FALSE(ReadJson(std::string(1'000'000, '['), list));
    // The text has seven characters, so a size of 6 is just too small, and the 7 below is just
    // enough.
    EXPECT_FALSE(ReadJson("[1,2,3]", list, {.size = 6}));
    EXPECT_FALSE(ReadJson("[[[1]]]", list, {.depth = 2}));
    EXPECT_TRUE(ReadJson("[1,2,3]", list, {.size = 7, .depth = 1}));
    Everything record;
    EXPECT_EQ(ReadJson(R"({"parts":[{},{}]})", record, {.list = 1}).error, "parts: the list is too long");
}

// Other programs write a character beyond U+FFFF as two halves, and may cut between them.
TEST(Json, ReadsTextsCutWithinACharacter) {
    std::vector<std::string> texts;
    // In a raw string the escapes reach the reader as they stand. A half without its partner
    // becomes U+FFFD, two halves in the wrong order become two of them, and after an escaped
    // backslash `ud83d` is plain text.
    ASSERT_TRUE(ReadJson(R"(["a\ud83d","\\ud83d\ud83d\ude00","\ude00\ud83dx"])", texts));
    EXPECT_EQ(texts, (std::vector<std::string>{"a\uFFFD", "\\ud83d😀", "\uFFFD\uFFFDx"}));
}

}
