// Limits how long minors play. There is no such service here.
#pragma once
#include "game/core/service/Singleton.h"

namespace game {

class AntiAddictionSdkManager : public Singleton<AntiAddictionSdkManager> {
public:
    std::string UserId;    // of the player, at that service
    int TotalConsumse = 0; // what they have spent, all together

    void OnForceQuit() {}
    void LogoutRs() {}
    void ClearData() {}
};

}
