// Stands in for a real-name service, so that makers can try the limits for minors. It runs on this device
// alone, and believes what the number of an identity card says. The log window switches it on.
#pragma once
#include "engine/base/Fields.h"
#include "game/data/managers/AntiAddictionSdkManager.h"

namespace game {

// What the service knows of the player. Only registrations save it, as JSON: later payments are forgotten.
struct UserData {
    std::string userId, idCard, name;
    std::int64_t amount = 0;                          // paid so far, in cents
    std::int64_t timeRemain = 0;                      // seconds left to play today
    std::int64_t payLimit = 0, payLimitSingle = 0;    // in cents: of all payments, of one
    std::int64_t timeLimit = 0, timeLimitHoliday = 0; // seconds a day
    int type = 0;                                     // a UserAgeType
    int hourStart = 0, hourEnd = 0;                   // the first and the last one in which minors can't play

    void initLimit(int ageType);    // sets all limits to those of this UserAgeType
    bool CanPlayAt(int hour) const; // of the day, 0 to 23
    FIELDS(userId, idCard, name, amount, timeRemain, payLimit, payLimitSingle, timeLimit, timeLimitHoliday,
           type, hourStart, hourEnd)
};

class AntiAddictionLocalTest final : public IAntiAddiction {
public:
    void InitAntiAddictionManager() override;
    void Register(const std::string& userName, const std::string& idCard) override;
    void Login(const std::string& userId) override;
    void SubmitPayAmount(const std::string& userId, const std::string& amount) override;
    bool QueryCanPay(const std::string& amount) override;
    bool QueryCanPlay() override;
    int QueryLeftTime() override;
    int QueryLeftAmount() override;
    int QueryMaxTime() override { return int(user.timeLimit); }
    int QueryMaxAmount() override { return int(user.payLimit); }
    bool QueryAtadSwitch() override { return true; }
    int QueryUserType() override { return user.type; }
    std::string QueryUserId() override { return user.userId; }
    void Logout() override {}
    void TimeReportWithUserID(const std::string& userId, int seconds) override;
    void ClearData() override {
        user = {};
        playDay = -1;
    }

private:
    UserData user;
    int playDay = -1; // the day of the year that timeRemain is for
};

}
