#include "game/ui/cells/UICoinAnimation.h"

#include "engine/canvas/Image.h"
#include "engine/scene/Layout.h"
#include "engine/tween/Tween.h"
#include "game/core/audio/AudioManager.h"
#include "game/data/GameResManager.h"

#include <random>

using namespace engine;

namespace game {

REGISTER_COMPONENT(UICoinAnimation)
DEFINE_FIELDS(UICoinAnimation, spawnDuration, moveDuration, radiusRange, easeType)

void UICoinAnimation::Fly(Object& parent, CurrencyType currency, Vec3 from, Vec3 to) {
    Object* flight = Instantiate("Prefab/CoinFlight", &parent);
    if (!flight) return;
    auto& animation = flight->Need<UICoinAnimation>();
    animation.SetOut(currency);
    animation.Animate(GameResManager::GetCurrencySprite(currency), from, to);
}

void UICoinAnimation::Fly(Object& parent, const Assets::Sprite& picture, Vec3 from, Vec3 to) {
    if (Object* flight = Instantiate("Prefab/CoinFlight", &parent))
        flight->Need<UICoinAnimation>().Animate(picture, from, to);
}

void UICoinAnimation::Animate(const Assets::Sprite& picture, Vec3 from, Vec3 to) {
    static std::minstd_rand random;
    auto between = [](float low, float high) { return std::uniform_real_distribution(low, high)(random); };
    AudioManager::Instance().PlayEffect(AudioEnum::getCoin);
    Owner().SetPosition(from);
    Vec3 end = Owner().ToLocal(to);
    Sequence flights = Sequence::Create(*this);
    float start = 0; // the first one leaves at once
    for (auto& icon : Owner().Children()) {
        icon->Need<Image>().SetSprite(picture);
        icon->SetActive(false);
        float angle = between(0, 2 * kPi), radius = between(radiusRange.x, radiusRange.y);
        TweenPath path;
        path.points = {{radius * std::sin(angle), radius * std::cos(angle), 0}, end};
        path.space = Space::Local;
        auto flight = Tween::Along(*icon, path, moveDuration).SetEase(easeType);
        flight.OnStart([&icon = *icon] { icon.SetActive(true); });
        flight.OnComplete(Guarded(this, [this, &icon = *icon] {
            icon.SetActive(false);
            Arrive();
        }));
        flights.Insert(start, flight);
        start = between(0, spawnDuration);
    }
    flights.OnComplete(Guarded(this, [this] { Destroy(Owner()); }));
}

void UICoinAnimation::OnDisable() {
    LetCount();
    Destroy(Owner());
}

void UICoinAnimation::SetOut(CurrencyType currency) {
    currencyType = currency;
    onTheirWay[int(currency)]++;
}

void UICoinAnimation::LetCount() {
    if (const auto currency = std::exchange(currencyType, std::nullopt)) onTheirWay[int(*currency)]--;
}

void UICoinAnimation::Arrive() {
    AudioManager::Instance().PlayEffect(AudioEnum::coinHit);
    LetCount();
}

}
