// Gift bags. There are none yet.
#pragma once
#include "game/core/service/Singleton.h"

namespace game {

class GiftBagManager : public Singleton<GiftBagManager> {
public:
    void ClearData() {}
};

}
