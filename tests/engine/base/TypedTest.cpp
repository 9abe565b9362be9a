/*
 * Checks what is done with text that people type: hiding listed words, counting characters as they
 * are seen, cleaning up a single line, and comparing names by their look. The cases pair what is
 * typed with what should come out. They mix scripts and emoji, since the rules have to drop what
 * can't be seen without harming the marks that a language needs.
 */
#include "engine/base/Typed.h"

#include <gmock/gmock.h>

namespace engine {

TEST(Typed, HidesWordsButNotPiecesOfOthers) {
    const std::vector<std::string> words{"ass", "混蛋", "去死", "代充"};
    // Each hidden character gives one star. Chinese has no spaces between words, so the neighbours
    // decide: 去死 is hidden in 你去死, but not in 失去死党, where it is the end of 失去 and the start of 死党.
    for (const auto& [typed, seen] :
         std::initializer_list<std::pair<const char*, const char*>>{{"ASS!", "***!"},
                                                                    {"Massive bass", "Massive bass"},
                                                                    {"你这混蛋", "你这**"},
                                                                    {"鸡蛋混蛋糕", "鸡蛋混蛋糕"},
                                                                    {"你去死", "你**"},
                                                                    {"失去死党", "失去死党"},
                                                                    {"代充ass", "*****"},
                                                                    {"现代充电", "现代充电"}})
        EXPECT_EQ(HideWords(typed, words), seen);
}

TEST(Typed, CountsWhatReadersSee) {
    // The accented e has two code points and the astronaut three, yet each counts once. The last
    // is a single code point that counts as 8, so this isn't just a count of clusters either.
    for (const auto& [typed, count] : std::initializer_list<std::pair<const char*, std::size_t>>{
             {"e\u0301", 1}, {"👩\u200D🚀", 1}, {"น้ำ", 1}, {"﷽", 8}})
        EXPECT_EQ(CountCharacters(typed), count) << typed;
}

TEST(Typed, OneLineHidesNothing) {
    // Joiners and variation selectors go where they belong to no emoji, as after `Pals` or 7, and
    // stay within one. Wide spaces are cut at the ends but kept between words, and a text with
    // nothing to see becomes empty.
    for (const auto& [typed, seen] : std::initializer_list<std::pair<const char*, const char*>>{
             {" Pin\tpals\n", "Pinpals"},
             {"\u200B", ""},
             {"Pin\u200Bpals\u2060\u00AD", "Pinpals"},
             {"\u202Eslap", "slap"},
             {"7\uFE0F", "7"},
             {"Pals\u200D", "Pals"},
             {"\u3164", ""},
             {"\u0301", ""},
             {"\u3000\u00A0", ""},
             {"\u2003Pin\u3000pals\u00A0", "Pin\u3000pals"},
             {"\u2800P\U0001D159in", "Pin"},
             {"👩\u200D🚀 ❤\uFE0F 1\uFE0F\u20E3", "👩\u200D🚀 ❤\uFE0F 1\uFE0F\u20E3"},
             {"🏴\U000E0067\U000E0062\U000E007F", "🏴\U000E0067\U000E0062\U000E007F"}})
        EXPECT_EQ(OneLine(typed), seen);
}

TEST(Typed, OneLineKeepsTheMarksOfLanguages) {
    for (const char* name : {"Ngu\u0302\u0301n", "น้ำผึ้ง", "مُحَمَّدٌ", "हिंदी क़ुँवर", "မြို့", "שָׁלוֹם", "སྒྲུབ"})
        EXPECT_EQ(OneLine(name), name);
    std::string tower = "A";
    // Of these seven accents three stay, and the letter after them isn't touched.
    for (int i = 0; i < 7; i++) tower += "\u0301";
    EXPECT_EQ(OneLine(tower + "b"), "A\u0301\u0301\u0301b");
}

TEST(Typed, LooksAlikeWhatReadersConfuse) {
    // Case, spaces, hyphens, full-width forms and Cyrillic twins make no difference, while a
    // missing letter, an accent or a digit does.
    for (const char* name : {"PIN pals", "pin-pals", "Pіn Раls" /* in part Cyrillic */, "ｐｉｎｐａｌｓ"})
        EXPECT_EQ(LookOf(name), LookOf("Pin Pals")) << name;
    for (const char* name : {"Pin Pal", "Pín Pals", "Pin Pals 2"})
        EXPECT_NE(LookOf(name), LookOf("Pin Pals"));
    // These differ only in a vowel sign, so marks can't simply be dropped in every script.
    EXPECT_NE(LookOf("काला"), LookOf("कोला"));
    EXPECT_EQ(LookOf("❤ !"), "");
}

}
