#include "game/makers/AntiAddictionLocalTest.h"

#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/Text.h"
#include "game/core/log/GameLog.h"
#include "game/makers/Number.h"

#include <chrono>
#include <ctime>

namespace game {

namespace {

constexpr const char* kUserId = "local-test-user";
constexpr std::size_t kCardLength = 18;

std::filesystem::path File() { return engine::Assets::WritableFolder() / "UserAnti"; }

std::tm Now() {
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    return local;
}

int Narrow(std::int64_t value) {
    using Int = std::numeric_limits<int>;
    return int(std::clamp<std::int64_t>(value, Int::min(), Int::max()));
}

// The age band that a card stands for, or what is wrong with it.
std::string ReadCard(const std::string& card, int& type) {
    using namespace std::chrono;
    const auto year = ParseNumber<int>(card.substr(6, 4));
    const auto month = ParseNumber<unsigned>(card.substr(10, 2)),
               day = ParseNumber<unsigned>(card.substr(12, 2));
    if (!year || !month || !day) return "Its date is no number.";
    const year_month_day birth{std::chrono::year(*year), std::chrono::month(*month), std::chrono::day(*day)};
    if (!birth.ok()) return "There is no such date.";
    const double days = duration<double, std::ratio<86400>>(system_clock::now() - sys_days(birth)).count();
    const int age = int(days / 365) + 1;
    type = age <= 7    ? USER_AGE_UNDER_8
           : age <= 15 ? USER_AGE_UNDER_16
           : age <= 17 ? USER_AGE_UNDER_18
                       : USER_AGE_ADULT;
    return "";
}

}

void UserData::initLimit(int ageType) {
    constexpr std::int64_t kNone = std::numeric_limits<int>::max();
    struct Limits {
        int hourStart, hourEnd;
        std::int64_t timeLimit, timeLimitHoliday, payLimitSingle, payLimit;
    };
    static constexpr Limits kLimits[] = {{24, 0, kNone, kNone, kNone, kNone}, // by UserAgeType
                                         {22, 8, 5400, 10800, 10000, 40000},
                                         {22, 8, 5400, 10800, 5000, 20000},
                                         {22, 8, 5400, 10800, 0, 0}};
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
    const auto text = engine::ReadFile(File());
    if (text && !engine::ReadJson(*text, user)) user = {};
    AntiAddictionSdkManager::Instance().AtadSwitchCallBack();
}

void AntiAddictionLocalTest::Register(const std::string& userName, const std::string& idCard) {
    user.name = userName;
    user.idCard = idCard;
    user.userId = kUserId;
    int type = 0;
    const bool isWhole = idCard.size() == kCardLength && engine::ToUtf16(idCard).size() == kCardLength;
    const std::string fault = isWhole ? ReadCard(idCard, type) : "Id length wrong.";
    if (fault.empty()) {
        user.type = type;
        user.initLimit(type);
    }
    engine::WriteSecretFile(File(), engine::WriteJson(user));
    auto& limits = AntiAddictionSdkManager::Instance();
    fault.empty() ? limits.RegisterSuccessCallBack() : limits.RegisterFailCallBack("Error register." + fault);
}

void AntiAddictionLocalTest::Login(const std::string& userId) {
    if (userId != user.userId)
        GameLog::LogError("Anti", "Check login failed,may user data has been clean.", userId, user.userId);
    if (const std::tm now = Now(); now.tm_yday != playDay) { // each day has its own time
        playDay = now.tm_yday;
        const bool isHoliday = now.tm_wday == 0 || now.tm_wday == 6;
        user.timeRemain = isHoliday ? user.timeLimitHoliday : user.timeLimit;
    }
    AntiAddictionSdkManager::Instance().LoginSuccessCallBack();
}

bool AntiAddictionLocalTest::QueryCanPay(const std::string& amount) {
    const auto cents = ParseNumber<std::int64_t>(amount);
    return cents && *cents >= 0 && *cents <= user.payLimitSingle && *cents <= user.payLimit - user.amount;
}

void AntiAddictionLocalTest::SubmitPayAmount(const std::string&, const std::string& amount) {
    const auto cents = ParseNumber<std::int64_t>(amount);
    if (cents && *cents > 0 && *cents <= std::numeric_limits<int>::max()) user.amount += *cents;
}

bool AntiAddictionLocalTest::QueryCanPlay() { return user.CanPlayAt(Now().tm_hour); }
int AntiAddictionLocalTest::QueryLeftTime() { return Narrow(user.timeRemain); }
int AntiAddictionLocalTest::QueryLeftAmount() { return Narrow(user.payLimit - user.amount); }
void AntiAddictionLocalTest::TimeReportWithUserID(const std::string&, int seconds) {
    user.timeRemain -= seconds;
}

}
