#include "engine/base/Typed.h"

#include "engine/base/Guard.h"
#include "engine/base/Text.h"
#include "engine/base/Unicode.h"

#include <algorithm>
#include <memory>
#include <unicode/brkiter.h>
#include <unicode/normalizer2.h>
#include <unicode/translit.h>
#include <unicode/uchar.h>
#include <unicode/uspoof.h>

namespace engine {

namespace {

std::u32string Characters(std::string_view text) {
    const icu::UnicodeString wide = ToUnicode(text);
    std::u32string characters;
    for (std::int32_t i = 0; i < wide.length(); i = wide.moveIndex32(i, 1))
        characters.push_back(char32_t(wide.char32At(i)));
    return characters;
}

std::string ToText(const std::u32string& characters) {
    const auto* units = reinterpret_cast<const UChar32*>(characters.data());
    return FromUnicode(icu::UnicodeString::fromUTF32(units, std::int32_t(characters.size())));
}

std::u32string Folded(std::u32string characters) {
    for (char32_t& character : characters)
        character = char32_t(u_foldCase(UChar32(character), U_FOLD_CASE_DEFAULT));
    return characters;
}

bool IsIdeograph(char32_t character) { return u_hasBinaryProperty(UChar32(character), UCHAR_IDEOGRAPHIC); }

// Tells where words begin and end. Chinese is written without spaces: its words are in a dictionary.
class WordBreaks {
public:
    // Refers to the characters, which have to outlive it.
    explicit WordBreaks(const std::u32string& characters)
        : characters(characters), isBreak(characters.size() + 1) {
        UErrorCode error = U_ZERO_ERROR;
        const std::unique_ptr<icu::BreakIterator> words(
            icu::BreakIterator::createWordInstance(icu::Locale::getRoot(), error));
        if (U_FAILURE(error)) return;
        const icu::UnicodeString wide = ToUnicode(ToText(characters));
        words->setText(wide);
        std::size_t place = 0;
        std::int32_t last = 0;
        for (std::int32_t at = words->first(); at != icu::BreakIterator::DONE; at = words->next()) {
            place += std::size_t(wide.countChar32(last, at - last));
            isBreak[place] = true;
            last = at;
        }
    }

    // Whether a word begins or ends before the character at this place, or at the end of all.
    bool Has(std::size_t place) const {
        if (place == 0 || place == characters.size()) return true;
        const char32_t before = characters[place - 1], after = characters[place];
        if (IsIdeograph(before) && IsIdeograph(after)) return isBreak[place];
        return IsIdeograph(before) || IsIdeograph(after) || !u_isalnum(UChar32(before)) ||
               !u_isalnum(UChar32(after));
    }

private:
    const std::u32string& characters;
    std::vector<bool> isBreak; // by the dictionary, before each character and at the end
};

// Whether this character, which draws nothing by itself, belongs to an emoji.
bool IsNeededByEmoji(char32_t character, char32_t before, char32_t after) {
    constexpr char32_t kJoiner = 0x200D, kColoured = 0xFE0F, kKeycap = 0x20E3, kFlag = 0x1F3F4;
    const auto isTag = [](char32_t each) { return each >= 0xE0020 && each <= 0xE007F; };
    const auto isPicture = [](char32_t each) {
        return u_hasBinaryProperty(UChar32(each), UCHAR_EXTENDED_PICTOGRAPHIC) ||
               u_hasBinaryProperty(UChar32(each), UCHAR_EMOJI_MODIFIER);
    };
    if (character == kJoiner) return isPicture(after) && (isPicture(before) || before == kColoured);
    if (character == kColoured) return isPicture(before) || after == kKeycap;
    return isTag(character) && (before == kFlag || isTag(before));
}

bool IsInvisible(char32_t character) {
    constexpr char32_t kBlankBraille = 0x2800, kNullNotehead = 0x1D159; // which the library takes for symbols
    return u_charType(UChar32(character)) == U_FORMAT_CHAR ||
           u_hasBinaryProperty(UChar32(character), UCHAR_DEFAULT_IGNORABLE_CODE_POINT) ||
           character == kBlankBraille || character == kNullNotehead;
}

// What draws nothing would make two names look alike, or part a word that is to be hidden.
std::u32string WithoutInvisible(const std::u32string& characters) {
    std::u32string kept;
    for (std::size_t i = 0; i < characters.size(); i++) {
        const char32_t before = kept.empty() ? 0 : kept.back();
        const char32_t after = i + 1 < characters.size() ? characters[i + 1] : 0;
        if (!IsInvisible(characters[i]) || IsNeededByEmoji(characters[i], before, after))
            kept += characters[i];
    }
    return kept;
}

bool IsMark(char32_t character) {
    const auto type = u_charType(UChar32(character));
    return type == U_NON_SPACING_MARK || type == U_ENCLOSING_MARK;
}

// With so many marks on a letter as languages write at most: more could cover the lines above and below.
std::u32string WithFewMarks(const std::u32string& characters) {
    constexpr int kMost = 3; // "क़ुँ"
    std::u32string kept;
    int marks = kMost; // on this letter; as if there were enough, since none may come before the first letter
    for (const char32_t character : characters) {
        marks = IsMark(character) ? marks + 1 : 0;
        if (marks <= kMost) kept += character;
    }
    return kept;
}

}

std::size_t CountCharacters(std::string_view text) {
    UErrorCode error = U_ZERO_ERROR;
    const std::unique_ptr<icu::BreakIterator> characters(
        icu::BreakIterator::createCharacterInstance(icu::Locale::getRoot(), error));
    if (U_FAILURE(error)) return Utf16Length(text);
    const icu::UnicodeString wide = ToUnicode(text);
    characters->setText(wide);
    std::size_t count = 0;
    while (characters->next() != icu::BreakIterator::DONE) count++;
    constexpr UChar kSentence = 0xFDFD; // "﷽", as wide as eight letters
    for (std::int32_t i = 0; i < wide.length(); i++)
        if (wide[i] == kSentence) count += 7;
    return count;
}

std::string FoldCase(std::string_view text) { return ToText(Folded(Characters(text))); }

// ---- how texts look

// The same for texts that look alike, as the library knows them: mostly the Latin letters of that look.
static icu::UnicodeString SkeletonOf(const icu::UnicodeString& text) {
    UErrorCode error = U_ZERO_ERROR;
    static USpoofChecker* const checker = uspoof_open(&error); // never closed
    if (!checker) throw Fault("the library can't compare looks");
    icu::UnicodeString skeleton;
    uspoof_getSkeletonUnicodeString(checker, 0, text, skeleton, &error);
    return skeleton;
}

static bool IsSpoken(char32_t character) { // no space or sign
    return U_GET_GC_MASK(UChar32(character)) & (U_GC_L_MASK | U_GC_M_MASK | U_GC_N_MASK);
}

std::string LookOf(std::string_view text) {
    UErrorCode error = U_ZERO_ERROR;
    icu::UnicodeString folded;
    icu::Normalizer2::getNFKCCasefoldInstance(error)->normalize(ToUnicode(text), folded, error);
    std::u32string characters = Folded(Characters(FromUnicode(SkeletonOf(folded))));
    std::erase_if(characters, std::not_fn(IsSpoken));
    return ToText(characters);
}

static bool IsFromAlphabet(char32_t character, char32_t itsA) {
    return character >= itsA && character < itsA + 26;
}

// Makes plain letters of those in a filled frame. A flag is written with two of them, and one flag may stay.
static void TakeOutOfFrames(std::u32string& characters) {
    constexpr char32_t kFlagA = U'🇦';
    const auto isOfFlag = [](char32_t each) { return IsFromAlphabet(each, kFlagA); };
    const bool hasOneFlag = std::ranges::count_if(characters, isOfFlag) <= 2;
    for (char32_t& each : characters)
        for (const char32_t framedA : {U'🅐', U'🅰', kFlagA}) {
            const bool mayStay = framedA == kFlagA && hasOneFlag;
            if (IsFromAlphabet(each, framedA) && !mayStay) each = U'a' + (each - framedA);
        }
}

std::string PlainLookOf(std::string_view text) {
    UErrorCode error = U_ZERO_ERROR;
    static const std::unique_ptr<icu::Transliterator> plain(
        icu::Transliterator::createInstance("NFD; [:Mn:] Remove; Latin-ASCII", UTRANS_FORWARD, error));
    std::u32string latin = Characters(text);
    TakeOutOfFrames(latin);
    // Letter by letter, before LookOf makes them small: capitals of other alphabets look like ours, where
    // their small letters don't.
    for (char32_t& each : latin) {
        if (each <= 0x7F) continue;
        const icu::UnicodeString skeleton = SkeletonOf(icu::UnicodeString(UChar32(each)));
        const bool isLatin = skeleton.length() == 1 && skeleton[0] < 0x80;
        if (isLatin) each = skeleton[0];
    }
    // What has no such look, such as "т", is spelled with ours.
    icu::UnicodeString look = ToUnicode(LookOf(ToText(latin)));
    if (plain) plain->transliterate(look);
    return LookOf(FromUnicode(look));
}

// ---- words

std::vector<std::string> WordsOf(std::string_view text) {
    std::u32string characters = Characters(text);
    TakeOutOfFrames(characters);
    std::vector<std::string> words;
    auto end = characters.begin(); // of the word before
    while (end != characters.end()) {
        const auto begin = std::find_if(end, characters.end(), IsSpoken);
        end = std::find_if_not(begin, characters.end(), IsSpoken);
        if (begin != end) words.push_back(ToText({begin, end}));
    }
    return words;
}

std::string HideWords(std::string_view text, const std::vector<std::string>& words) {
    std::u32string characters = Characters(text);
    const std::u32string folded = Folded(characters);
    const WordBreaks breaks(folded);
    bool isHiding = false;
    for (const std::string& each : words) {
        const std::u32string word = Folded(Characters(each));
        if (word.empty()) continue;
        for (std::size_t at = folded.find(word); at != std::u32string::npos; at = folded.find(word, at + 1)) {
            if (!breaks.Has(at) || !breaks.Has(at + word.size())) continue;
            std::fill_n(characters.begin() + std::ptrdiff_t(at), word.size(), U'*');
            isHiding = true;
        }
    }
    return isHiding ? ToText(characters) : std::string(text);
}

// ---- what is left of a text

std::string OneLine(std::string_view text) {
    std::u32string characters = Characters(text);
    std::erase_if(characters, [](char32_t character) {
        const auto type = u_charType(UChar32(character));
        return type == U_CONTROL_CHAR || type == U_LINE_SEPARATOR || type == U_PARAGRAPH_SEPARATOR;
    });
    return std::string(Trim(ToText(WithFewMarks(WithoutInvisible(characters)))));
}

std::string ToPlainLetters(std::string_view text) {
    UErrorCode error = U_ZERO_ERROR;
    const auto* plain = icu::Normalizer2::getNFKCInstance(error);
    return std::string(Trim(FromUnicode(plain->normalize(ToUnicode(text), error))));
}

}
