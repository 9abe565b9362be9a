// Purchases for real money. There is no store yet.
#pragma once
#include "game/core/service/Singleton.h"

namespace game {

class IAPManager : public MonoSingleton<IAPManager> {};

}
