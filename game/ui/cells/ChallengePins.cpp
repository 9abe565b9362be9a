#include "engine/scene/Layout.h"
#include "engine/scene/Object.h"
#include "game/core/service/Module.h"
#include "game/data/managers/BowlingChallengeManager.h"

using namespace engine;

namespace game {

// The pins of today's challenge, closer together, on the stage of a picture. Whoever sees it has the manager.
class ChallengePins final : public Component {
public:
    void OnEnable() override {
        DestroyChildren(Owner());
        const PinSolution* shape = Module<BowlingChallengeManager>::Instance()->TodaysShape();
        if (!shape || shape->datas.empty()) return;
        Vec3 low = shape->datas[0].realPos, high = low;
        for (const PinData& pin : shape->datas) {
            low = {std::min(low.x, pin.realPos.x), 0, std::min(low.z, pin.realPos.z)};
            high = {std::max(high.x, pin.realPos.x), 0, std::max(high.z, pin.realPos.z)};
        }
        const Vec3 middle = (low + high) / 2;
        const float scale = ScaleFor(high - low);
        for (const PinData& pin : shape->datas) {
            Object* object = Instantiate("Prefab/StandingPin", &Owner());
            if (object) object->SetLocalPosition((pin.realPos - middle) * scale);
        }
    }

private:
    static float ScaleFor(Vec3 size) {
        constexpr float kMost = 0.7f, kWidth = 0.56f, kLength = 0.72f; // of the stage
        return std::min({kMost, kWidth / size.x, kLength / size.z});   // a size of 0 gives an infinite one
    }
};
REGISTER_COMPONENT(ChallengePins)

}
