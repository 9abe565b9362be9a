#include "game/simulation/BowlingSceneBase.h"

namespace game {

namespace {
engine::Handle<BowlingSceneBase> instance;
}

BowlingSceneBase* BowlingSceneBase::Instance() { return instance.Get(); }

void BowlingSceneBase::OnAwake() { instance = this; }

}
