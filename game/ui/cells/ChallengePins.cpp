#include "engine/scene/Layout.h"
#include "engine/scene/Object.h"
#include "game/core/service/Module.h"
#include "game/data/managers/BowlingChallengeManager.h"

using namespace engine;

namespace game {

namespace {
constexpr Vec2 kRoom{0.56f, 0.72f}; // across and along
constexpr float kMostScale = 0.7f;
}

// On the stage of a picture: pins as they stand in today's challenge, closer together.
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
        const Vec3 size = high - low;
        const float scale = std::min({kMostScale, kRoom.x / size.x, kRoom.y / size.z});
        for (const PinData& pin : shape->datas)
            if (Object* object = Instantiate("Prefab/StandingPin", &Owner()))
                object->SetLocalPosition((pin.realPos - (low + high) / 2) * scale);
    }
};
REGISTER_COMPONENT(ChallengePins)

}
