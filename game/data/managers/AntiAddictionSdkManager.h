// Limits how long minors may play and how much they may pay. A real-name service, where players register with
// their identity card, sets the limits. The game comes without such a service, and then limits nothing.
#pragma once
#include "game/core/service/Singleton.h"

#include <memory>
#include <string>

namespace game {

enum UserAgeType { USER_AGE_ADULT, USER_AGE_UNDER_18, USER_AGE_UNDER_16, USER_AGE_UNDER_8 };

// The real-name service. It answers Register and Login by calling AntiAddictionSdkManager's ...CallBack
// functions, on the main thread. Times are in seconds, amounts in cents, and players have ids of its own.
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
    bool HasLimit() const; // whether this player is a minor whose time and payments are limited

    std::string UserName;  // the real name that the player has entered last
    std::string UserId;    // the player's id at the service; empty until they have registered
    int TotalConsumse = 0; // all that the player has ever spent, in cents

    void RegisterRs(const std::string& userName, const std::string& idCard);
    void LoginRs(const std::string& userId); // AntiLoginSuccess or AnitLoginFail follows
    void LogoutRs();
    void ClearData();
    void Update();      // once a frame: counts the play time down, and ends the game when it is up
    void OnForceQuit(); // when the game is closed: tells the service how long the player has played

    // Whether the player may buy this product. If not, it also shows them why.
    bool IsCanPay(int identifierId) const;
    void SubmitPayAmountRs(int amount); // tells the service what has been paid
    int QueryLeftAmountRs() const { return service ? service->QueryLeftAmount() : 0; }
    static int GetShopItemPrice(int cpId); // as the tables say, in cents; 0 for an unknown product

    // ---- called by the service
    void RegisterSuccessCallBack();
    // Of "1001-reason", the player reads the reason; of any other text, only that something is wrong.
    void RegisterFailCallBack(const std::string& errorDesc);
    void LoginSuccessCallBack();
    void LoginFailCallBack(const std::string& errorDesc);
    void AtadSwitchCallBack() const; // the service has learnt whether limits are in force

private:
    void EndPlay(); // tells the player that the time is up, and begins the game anew after their "OK"

    std::unique_ptr<IAntiAddiction> service;
    bool isSignedIn = false;           // at the service
    std::weak_ptr<void> timeUpMessage; // expires when the message is closed, by the player or by a match
    int secondsLeft = 0;               // of today's play time
    double endOfPlay = 0;              // in real time, whole seconds
    double nextTick = 0;               // in game time
};

}
