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
    animation.NoteDeparture(currency);
    animation.Animate(GameResManager::GetCurrencySprite(currency), from, to);
}

void UICoinAnimation::Fly(Object& parent, const Assets::Sprite& picture, Vec3 from, Vec3 to) {
    Object* flight = Instantiate("Prefab/CoinFlight", &parent);
    if (flight) flight->Need<UICoinAnimation>().Animate(picture, from, to);
}

void UICoinAnimation::Animate(const Assets::Sprite& picture, Vec3 from, Vec3 to) {
    static std::minstd_rand random;
    const auto between = [](float low, float high) {
        return std::uniform_real_distribution(low, high)(random);
    };
    AudioManager::Instance().PlayEffect(AudioEnum::getCoin);
    Owner().SetPosition(from);
    const Vec3 end = Owner().ToLocal(to);
    Sequence flights = Sequence::Create(*this);
    float start = 0; // the first one leaves at once
    for (auto& child : Owner().Children()) {
        Object& icon = *child;
        icon.Need<Image>().SetSprite(picture);
        icon.SetActive(false);
        const float angle = between(0, 2 * kPi);
        const float radius = between(radiusRange.x, radiusRange.y);
        TweenPath path;
        path.points = {{radius * std::sin(angle), radius * std::cos(angle), 0}, end};
        path.space = Space::Local;
        auto flight = Tween::Along(icon, path, moveDuration).SetEase(easeType);
        flight.OnStart([&icon] { icon.SetActive(true); }); // a tween ends with what it moves
        flight.OnComplete(Guarded(this, [this, &icon] { OnArrived(icon); }));
        flights.Insert(start, flight);
        start = between(0, spawnDuration);
    }
    flights.OnComplete(Guarded(this, [this] { Destroy(Owner()); }));
}

void UICoinAnimation::OnArrived(Object& icon) {
    icon.SetActive(false);
    AudioManager::Instance().PlayEffect(AudioEnum::coinHit);
    NoteArrival();
}

void UICoinAnimation::OnDisable() {
    NoteArrival();
    Destroy(Owner());
}

void UICoinAnimation::NoteDeparture(CurrencyType currency) {
    awaitedCurrency = currency;
    flightsOnTheirWay[int(currency)]++;
}

void UICoinAnimation::NoteArrival() {
    if (awaitedCurrency) flightsOnTheirWay[int(*awaitedCurrency)]--;
    awaitedCurrency.reset();
}

}
