// How a country and language write numbers, money and dates, and how they sort.
#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Culture {
public:
    explicit Culture(std::string_view name);
    ~Culture();

    static const Culture& Get(std::string_view name); // "en-US"; an unknown name gives the nearest culture
    static const Culture& Current();                  // the device's, until another one is set
    static void SetCurrent(std::string_view name);
    static std::string DeviceLanguage(); // "en", "zh-TW"
    static std::string ClockCountry();   // that of the device's time zone; empty when it belongs to none
    // A short date and time on the device's clock, as its country writes them. Words are in this language.
    static std::string DateAndTime(std::int64_t unixSeconds, std::string_view language);
    // The best of these languages for a reader of the wanted one; the first when none is close.
    static std::size_t BestMatch(std::string_view wanted, const std::vector<std::string>& languages);

    // Formats: "N" grouped, "F" plain, "P" percent, "C" money, "D" whole, each with a number of digits;
    // or a pattern such as "000" and "0.##". An empty format writes the number in full.
    std::string Number(double value, std::string_view format = {}) const;
    std::string Number(std::int64_t value, std::string_view format = {}) const;

    int Compare(std::string_view a, std::string_view b) const;
    std::string CountryName(std::string_view code) const; // "Finland" of "FI"

private:
    struct Data;
    std::unique_ptr<Data> data;
};

// The amount as a country with this currency writes it; empty when no country uses the ISO code.
std::string FormatCurrency(double amount, std::string_view isoCode);

}
