#include "game/makers/AntiAddictionLocalTest.h"

#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/Text.h"
#include "game/core/log/GameLog.h"

#include <chrono>
#include <ctime>

namespace game {

namespace {

constexpr const char* kUserId = "local-test-user";
constexpr std::size_t kCardLength = 18;

std::filesystem::path UserFile() { return engine::Assets::WritableFolder() / "UserAnti"; }

std::tm LocalTime() {
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    return local;
}

int ClampToInt(std::int64_t value) {
    using Int = std::numeric_limits<int>;
    return int(std::clamp<std::int64_t>(value, Int::min(), Int::max()));
}

// By the year of life, not by birthdays: who is 17 lives in the 18th year, and counts as an adult.
UserAgeType AgeTypeOf(std::chrono::sys_days birth) {
    using namespace std::chrono;
    const double days = duration<double, std::ratio<86400>>(system_clock::now() - birth).count();
    const int yearOfLife = int(days / 365) + 1;
    if (yearOfLife <= 7) return USER_AGE_UNDER_8;
    if (yearOfLife <= 15) return USER_AGE_UNDER_16;
    if (yearOfLife <= 17) return USER_AGE_UNDER_18;
    return USER_AGE_ADULT;
}

struct CardReading {
    std::string fault; // what is wrong with the card's number; empty if nothing is
    UserAgeType type = USER_AGE_ADULT;
};

// The number of a card has its owner's day of birth in the middle: "110101201503071234" is of 7 March 2015.
CardReading ReadCard(const std::string& card) {
    if (card.size() != kCardLength || engine::ToUtf16(card).size() != kCardLength)
        return {"Id length wrong."};
    const auto year = engine::ParseNumber<int>(card.substr(6, 4));
    const auto month = engine::ParseNumber<unsigned>(card.substr(10, 2));
    const auto day = engine::ParseNumber<unsigned>(card.substr(12, 2));
    if (!year || !month || !day) return {"Its date is no number."};
    const std::chrono::year_month_day birth{std::chrono::year(*year), std::chrono::month(*month),
                                            std::chrono::day(*day)};
    if (!birth.ok()) return {"There is no such date."};
    return {"", AgeTypeOf(birth)};
}

}

void UserData::initLimit(int ageType) {
    constexpr std::int64_t kNone = std::numeric_limits<int>::max();
    struct Limits {
        int hourStart, hourEnd;
        std::int64_t timeLimit, timeLimitHoliday, payLimitSingle, payLimit;
    };
    static constexpr Limits kLimits[] = {{24, 0, kNone, kNone, kNone, kNone}, // by UserAgeType: adults first,
                                         {22, 8, 5400, 10800, 10000, 40000},  // then from old to young
                                         {22, 8, 5400, 10800, 5000, 20000},
                                         {22, 8, 5400, 10800, 0, 0}};
    static_assert(USER_AGE_ADULT == 0 && std::size(kLimits) == USER_AGE_UNDER_8 + 1);
    if (ageType < 0 || ageType >= int(std::size(kLimits))) return;
    const Limits& limits = kLimits[ageType];
    hourStart = limits.hourStart;
    hourEnd = limits.hourEnd;
    timeLimit = limits.timeLimit;
    timeLimitHoliday = limits.timeLimitHoliday;
    payLimitSingle = limits.payLimitSingle;
    payLimit = limits.payLimit;
}

bool UserData::CanPlayAt(int hour) const {
    return type == USER_AGE_ADULT || (hourEnd < hour && hour < hourStart);
}

void AntiAddictionLocalTest::InitAntiAddictionManager() {
    user = {};
    const auto text = engine::ReadFile(UserFile());
    if (text && !engine::ReadJson(*text, user)) user = {};
    AntiAddictionSdkManager::Instance().AtadSwitchCallBack();
}

// What was given is kept even if it is wrong. Then the limits stay as they were.
void AntiAddictionLocalTest::Register(const std::string& userName, const std::string& idCard) {
    user.name = userName;
    user.idCard = idCard;
    user.userId = kUserId;
    const CardReading card = ReadCard(idCard);
    const bool isValid = card.fault.empty();
    if (isValid) {
        user.type = card.type;
        user.initLimit(card.type);
    }
    engine::WriteSecretFile(UserFile(), engine::WriteJson(user));
    auto& manager = AntiAddictionSdkManager::Instance();
    if (isValid)
        manager.RegisterSuccessCallBack();
    else
        manager.RegisterFailCallBack("Error register." + card.fault);
}

void AntiAddictionLocalTest::Login(const std::string& userId) {
    if (userId != user.userId) // which is no reason to refuse a maker
        GameLog::LogError("Anti", "Check login failed,may user data has been clean.", userId, user.userId);
    const std::tm now = LocalTime();
    if (now.tm_yday != playDay) { // each day has its own time
        playDay = now.tm_yday;
        const bool isHoliday = now.tm_wday == 0 || now.tm_wday == 6;
        user.timeRemain = isHoliday ? user.timeLimitHoliday : user.timeLimit;
    }
    AntiAddictionSdkManager::Instance().LoginSuccessCallBack();
}

bool AntiAddictionLocalTest::QueryCanPay(const std::string& amount) {
    const auto cents = engine::ParseNumber<std::int64_t>(amount);
    return cents && *cents >= 0 && *cents <= user.payLimitSingle && *cents <= user.payLimit - user.amount;
}

void AntiAddictionLocalTest::SubmitPayAmount(const std::string&, const std::string& amount) {
    const auto cents = engine::ParseNumber<std::int64_t>(amount);
    if (cents && *cents > 0 && *cents <= std::numeric_limits<int>::max()) user.amount += *cents;
}

bool AntiAddictionLocalTest::QueryCanPlay() { return user.CanPlayAt(LocalTime().tm_hour); }
int AntiAddictionLocalTest::QueryLeftTime() { return ClampToInt(user.timeRemain); }
int AntiAddictionLocalTest::QueryLeftAmount() { return ClampToInt(user.payLimit - user.amount); }
void AntiAddictionLocalTest::TimeReportWithUserID(const std::string&, int seconds) {
    user.timeRemain -= seconds;
}

}
