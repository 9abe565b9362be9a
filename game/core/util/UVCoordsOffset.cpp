#include "game/core/util/UVCoordsOffset.h"

#include "engine/base/Clock.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Object.h"

namespace game {

DEFINE_FIELDS(UVCoordsOffset, speedX, speedY)
REGISTER_COMPONENT(UVCoordsOffset)

void UVCoordsOffset::OnUpdate() {
    auto* renderer = Owner().Get<engine::Renderer>();
    if (!renderer) return;
    engine::Vec2& offset = renderer->OwnMaterial().textureOffset;
    // Whole textures change nothing and are left out, since small floats are more exact.
    offset.x = std::fmod(offset.x + speedX * engine::Clock::FrameDelta(), 1.f);
    offset.y = std::fmod(offset.y + speedY * engine::Clock::FrameDelta(), 1.f);
}

}
