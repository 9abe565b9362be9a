// Limits how long minors play. There is no such service here.
#pragma once
#include "game/core/service/Singleton.h"

namespace game {

class AntiAddictionSdkManager : public Singleton<AntiAddictionSdkManager> {
public:
    void OnForceQuit() {}
    void LogoutRs() {}
    void ClearData() {}
};

}
