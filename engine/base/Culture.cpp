#include "engine/base/Culture.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/base/Unicode.h"

#include <atomic>
#include <cstring>
#include <ctime>
#include <map>
#include <mutex>
#include <unicode/coll.h>
#include <unicode/datefmt.h>
#include <unicode/decimfmt.h>
#include <unicode/localebuilder.h>
#include <unicode/localematcher.h>
#include <unicode/locid.h>
#include <unicode/simpletz.h>
#include <unicode/timezone.h>
#include <unicode/ucurr.h>

namespace engine {

namespace {

// Few fonts have the narrow no-break space that newer culture data puts everywhere.
std::string WithUsualSpaces(icu::UnicodeString text) {
    return FromUnicode(text.findAndReplace(u"\u202f", u"\u00a0"));
}

icu::Locale DeviceLocale() {
    const icu::Locale device = icu::Locale::getDefault();
    // The bare "C" environment stands for no choice, not for numbers without groups.
    const bool isChosen = std::string_view(device.getVariant()) != "POSIX";
    return isChosen ? device : icu::Locale::getUS();
}

icu::Locale WithLatinDigits(icu::Locale locale) {
    UErrorCode status = U_ZERO_ERROR;
    locale.setKeywordValue("numbers", "latn", status);
    return locale;
}

// Many read their device in one language and keep the dates of their country.
icu::Locale DateLocale() {
    const char *all = std::getenv("LC_ALL"), *dates = std::getenv("LC_TIME");
    const bool hasOwnDates = !(all && *all) && dates && *dates;
    const icu::Locale own = icu::Locale::createCanonical(hasOwnDates ? dates : "");
    return WithLatinDigits(hasOwnDates && *own.getCountry() ? own : DeviceLocale());
}

// "F2" is of the kind 'F' and has two digits. What doesn't look like that is a pattern, such as "0.##".
struct StandardFormat {
    char kind = 'G'; // as Culture::Number describes them; 'G' writes the number in full
    int digits = -1; // as many as usual
};

std::optional<StandardFormat> ParseStandardFormat(std::string_view format) {
    if (format.empty()) return StandardFormat{};
    const char kind = char(std::toupper(static_cast<unsigned char>(format[0])));
    if (!std::strchr("GNFPCD", kind)) return std::nullopt;
    if (format.size() == 1) return StandardFormat{kind};
    const auto digits = ParseNumber<std::uint8_t>(format.substr(1));
    return digits ? std::optional(StandardFormat{kind, *digits}) : std::nullopt;
}

UNumberFormatStyle StyleOf(char kind) {
    switch (kind) {
    case 'P':
        return UNUM_PERCENT;
    case 'C':
        return UNUM_CURRENCY;
    default:
        return UNUM_DECIMAL;
    }
}

void Apply(const StandardFormat& format, icu::DecimalFormat& made) {
    const auto [kind, digits] = format;
    made.setGroupingUsed(std::strchr("NPC", kind) != nullptr);
    if (kind == 'D') {
        made.setMinimumIntegerDigits(std::max(digits, 1));
        made.setMaximumFractionDigits(0);
    } else if (kind == 'G') {
        made.setMaximumFractionDigits(15);
    } else if (kind != 'C' || digits >= 0) { // else as many as the currency has
        const int places = digits < 0 ? 2 : digits;
        made.setMinimumFractionDigits(places);
        made.setMaximumFractionDigits(places);
    }
}

// Null when the format makes no sense.
std::unique_ptr<icu::DecimalFormat> MakeNumberFormat(const icu::Locale& locale, std::string_view format) {
    const std::optional<StandardFormat> standard = ParseStandardFormat(format);
    const UNumberFormatStyle style = standard ? StyleOf(standard->kind) : UNUM_DECIMAL;
    UErrorCode status = U_ZERO_ERROR;
    std::unique_ptr<icu::DecimalFormat> made( // which all of these styles give
        static_cast<icu::DecimalFormat*>(icu::NumberFormat::createInstance(locale, style, status)));
    if (U_FAILURE(status)) return nullptr;
    made->setRoundingMode(icu::NumberFormat::kRoundHalfUp);
    if (standard)
        Apply(*standard, *made);
    else
        made->applyPattern(ToUnicode(format), status);
    return U_SUCCESS(status) ? std::move(made) : nullptr;
}

// For each currency the country that it is named after, or else the first that uses it.
const std::map<std::string, icu::Locale>& LocalesByCurrency() {
    static const auto* table = [] {
        auto* made = new std::map<std::string, icu::Locale>; // never freed: threads may use it until the end
        for (const char* const* country = icu::Locale::getISOCountries(); *country; country++) {
            UErrorCode status = U_ZERO_ERROR;
            char16_t code[4] = {};
            icu::Locale locale("und", *country);
            ucurr_forLocale(locale.getName(), code, 4, &status);
            locale.addLikelySubtags(status);
            std::string currency = ToUtf8(code);
            if (U_FAILURE(status) || currency == "XXX") continue;       // no currency
            const bool isNamedAfterIt = currency.starts_with(*country); // "USD" after "US"
            if (isNamedAfterIt)
                made->insert_or_assign(currency, locale);
            else
                made->emplace(currency, locale);
        }
        return made;
    }();
    return *table;
}

// As the system's clock shows this moment: the library's own time zones may be older.
icu::SimpleTimeZone ZoneAt(std::int64_t unixSeconds) {
    const std::time_t at = unixSeconds;
    std::tm local{};
    localtime_r(&at, &local);
    return {std::int32_t(local.tm_gmtoff) * 1000, ""};
}

// Frees the format, which is null when the library has none.
std::string WriteMoment(std::int64_t unixSeconds, icu::DateFormat* made) {
    const std::unique_ptr<icu::DateFormat> format(made);
    if (!format) return {};
    icu::UnicodeString text;
    format->setTimeZone(ZoneAt(unixSeconds));
    return WithUsualSpaces(format->format(double(unixSeconds) * 1000, text));
}

std::atomic<const Culture*> current = nullptr;

}

struct Culture::Data {
    icu::Locale locale;
    std::unique_ptr<icu::Collator> collator;
    std::mutex mutex;
    std::map<std::string, std::unique_ptr<icu::DecimalFormat>, std::less<>> formats; // null: makes no sense

    const icu::DecimalFormat* FindFormat(std::string_view format) {
        std::lock_guard lock(mutex);
        auto found = formats.find(format);
        if (found == formats.end()) {
            found = formats.emplace(std::string(format), MakeNumberFormat(locale, format)).first;
            if (!found->second) LogWarning("Unknown number format ", format);
        }
        return found->second.get();
    }
    template <class T> std::string Write(T value, std::string_view format) {
        const icu::DecimalFormat* number = FindFormat(format);
        if (!number) number = FindFormat("");
        icu::UnicodeString out;
        if (number) number->format(value, out);
        return WithUsualSpaces(out);
    }
};

Culture::Culture(std::string_view name) : data(std::make_unique<Data>()) {
    data->locale = WithLatinDigits(icu::Locale::createCanonical(std::string(name).c_str()));
    UErrorCode status = U_ZERO_ERROR;
    data->collator.reset(icu::Collator::createInstance(data->locale, status));
}

Culture::~Culture() = default;

const Culture& Culture::Get(std::string_view name) {
    static std::mutex mutex;
    static auto* made = new std::map<std::string, Culture, std::less<>>; // never freed
    std::lock_guard lock(mutex);
    auto found = made->find(name);
    if (found == made->end()) found = made->try_emplace(std::string(name), name).first;
    return found->second;
}

const Culture& Culture::Current() {
    if (const Culture* set = current) return *set;
    const Culture* none = nullptr; // unless another thread has set one meanwhile
    current.compare_exchange_strong(none, &Get(DeviceLocale().getName()));
    return *current;
}

void Culture::SetCurrent(std::string_view name) { current = &Get(name); }

std::string Culture::DeviceLanguage() {
    UErrorCode status = U_ZERO_ERROR;
    icu::Locale device = DeviceLocale();
    return icu::Locale(device.getLanguage(), device.getCountry()).toLanguageTag<std::string>(status);
}

std::string Culture::ClockCountry() {
    const std::unique_ptr<icu::TimeZone> zone(icu::TimeZone::detectHostTimeZone());
    icu::UnicodeString name;
    char country[4] = {};
    UErrorCode status = U_ZERO_ERROR;
    icu::TimeZone::getRegion(zone->getID(name), country, sizeof country, status);
    return U_SUCCESS(status) && std::isalpha(static_cast<unsigned char>(country[0])) ? country : "";
}

std::string Culture::DateAndTime(std::int64_t unixSeconds, std::string_view language) {
    const icu::Locale device = DateLocale();
    UErrorCode status = U_ZERO_ERROR;
    icu::LocaleBuilder reader;
    reader.setLanguageTag({language.data(), int(language.size())}).setRegion(device.getCountry());
    const icu::Locale words = WithLatinDigits(reader.build(status));
    using Format = icu::DateFormat;
    std::string date = WriteMoment(unixSeconds, Format::createDateInstance(Format::kShort, device));
    const bool hasWords =
        std::ranges::any_of(date, [](unsigned char byte) { return byte > 127 || std::isalpha(byte); });
    if (hasWords) date = WriteMoment(unixSeconds, Format::createDateInstance(Format::kShort, words));
    const std::string time =
        WriteMoment(unixSeconds, Format::createInstanceForSkeleton("jmm", words, status));
    return date + " " + time;
}

std::string Culture::CountryName(std::string_view code) const {
    icu::UnicodeString name;
    return WithUsualSpaces(icu::Locale("", std::string(code).c_str()).getDisplayCountry(data->locale, name));
}

std::size_t Culture::BestMatch(std::string_view wanted, const std::vector<std::string>& languages) {
    UErrorCode status = U_ZERO_ERROR;
    icu::LocaleMatcher::Builder builder;
    for (const std::string& language : languages)
        builder.addSupportedLocale(icu::Locale::forLanguageTag(language, status));
    const icu::LocaleMatcher matcher = builder.build(status);
    const icu::Locale reader = icu::Locale::forLanguageTag({wanted.data(), int(wanted.size())}, status);
    const int best = matcher.getBestMatchResult(reader, status).getSupportedIndex();
    return U_FAILURE(status) || best < 0 ? 0 : std::size_t(best);
}

std::string Culture::Number(double value, std::string_view format) const {
    return data->Write(value, format);
}

std::string Culture::Number(std::int64_t value, std::string_view format) const {
    return format.empty() ? std::to_string(value) : data->Write(value, format);
}

int Culture::Compare(std::string_view a, std::string_view b) const {
    if (!data->collator) return a.compare(b);
    UErrorCode status = U_ZERO_ERROR;
    return data->collator->compareUTF8({a.data(), std::int32_t(a.size())}, {b.data(), std::int32_t(b.size())},
                                       status);
}

std::string FormatCurrency(double amount, std::string_view isoCode) {
    std::string code(isoCode);
    for (char& c : code) c = char(std::toupper(static_cast<unsigned char>(c)));
    auto& locales = LocalesByCurrency();
    auto found = locales.find(code);
    return found == locales.end() ? "" : Culture::Get(found->second.getName()).Number(amount, "C");
}

}
