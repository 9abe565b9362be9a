// Limits how long minors play and how much they pay, as a real-name service says. Without one, as here,
// nothing is limited.
#pragma once
#include "game/core/service/Singleton.h"

#include <memory>
#include <string>

namespace game {

enum UserAgeType { USER_AGE_ADULT, USER_AGE_UNDER_18, USER_AGE_UNDER_16, USER_AGE_UNDER_8 };

// Such a service. It answers through the manager's callbacks, on the main thread. Times are seconds, amounts
// hundredths of the price unit.
class IAntiAddiction {
public:
    virtual ~IAntiAddiction() = default;
    virtual void InitAntiAddictionManager() = 0;
    virtual void Register(const std::string& userName, const std::string& idCard) = 0;
    virtual void Login(const std::string& userId) = 0;
    virtual void SubmitPayAmount(const std::string& userId, const std::string& amount) = 0;
    virtual bool QueryCanPay(const std::string& amount) = 0;
    virtual bool QueryCanPlay() = 0;
    virtual int QueryLeftTime() = 0;
    virtual int QueryLeftAmount() = 0;
    virtual int QueryMaxTime() = 0;
    virtual int QueryMaxAmount() = 0;
    virtual bool QueryAtadSwitch() = 0;
    virtual int QueryUserType() = 0; // a UserAgeType
    virtual std::string QueryUserId() = 0;
    virtual void Logout() = 0;
    virtual void TimeReportWithUserID(const std::string& userId, int seconds) = 0;
    virtual void ClearData() = 0;
};

class AntiAddictionSdkManager : public Singleton<AntiAddictionSdkManager> {
public:
    void SetService(std::unique_ptr<IAntiAddiction> newService);
    bool IsSupport() const { return service != nullptr; }
    bool HasLimit() const; // for this player

    std::string UserName;  // given last
    std::string UserId;    // of the player, at that service; empty until they have registered
    int TotalConsumse = 0; // what they have spent, all together

    void RegisterRs(const std::string& userName, const std::string& idCard);
    void LoginRs(const std::string& userId); // AntiLoginSuccess or AnitLoginFail follows
    void LogoutRs();
    void ClearData();
    void Update();      // once a frame: counts the time down, and ends the game when it is up
    void OnForceQuit(); // tells how long they have played

    // Tells the player why not.
    bool IsCanPay(int identifierId) const;
    void SubmitPayAmountRs(int amount);
    int QueryLeftAmountRs() const { return service ? service->QueryLeftAmount() : 0; }
    static int GetShopItemPrice(int cpId); // that of the tables, in US cents; 0 for an unknown product

    // ---- for the service
    void RegisterSuccessCallBack();
    void RegisterFailCallBack(const std::string& errorDesc); // "1001-why", to be shown as it is
    void LoginSuccessCallBack();
    void LoginFailCallBack(const std::string& errorDesc);
    void AtadSwitchCallBack() const; // the service has learnt whether limits are in force

private:
    std::unique_ptr<IAntiAddiction> service;
    bool isLogin = false;
    std::weak_ptr<void> told;       // that the time is up: until it is answered, or a play takes it away
    int initTime = 0, leftTime = 0; // at sign-in; now
    double endOfPlay = 0;           // real time
    double nextTick = 0;            // game time
};

}
