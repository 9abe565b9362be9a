// A long effect is heard out. It would hammer if it began anew each time before it is half over.
#include "engine/assets/Assets.h"
#include "engine/audio/Vorbis.h"
#include "engine/base/Clock.h"
#include "engine/base/Files.h"
#include "engine/platform/Input.h"
#include "game/core/audio/GameAudioConfiguration.h"
#include "game/core/audio/Heard.h"
#include "game/core/util/LoadResource.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;
using namespace game;

namespace {

bool Bounces(AudioEnum sound) { return IsImpact(sound) || sound == AudioEnum::obstacle; }

struct Effect {
    std::string name;
    double length = 0; // seconds, of its longest clip
    double beganAt = -1e9;
    double heardOutAt = 0; // the last beginning that cut nothing short, or that a touch asked for
};

// Tools play without sound, where each effect is over at once. So the files tell how long it is.
Effect Measure(AudioEnum sound) {
    static const auto sounds = LoadResource<GameAudioConfiguration>("sounds/GameAudioConfiguration");
    const AudioClipSet* set = sounds ? sounds->GetAudioSet(sound) : nullptr;
    if (!set) return {};
    Effect effect{.name = set->audioId};
    for (const std::string& clip : set->clips) {
        const auto file = ReadFile(Assets::PackageFolder() / Concat("sounds/", clip, ".ogg"));
        if (file) effect.length = std::max(effect.length, VorbisReader(*file).Seconds());
    }
    return effect;
}

class SoundsRingOut final : public Expectation {
    void EachFrame() override {
        LookForTouch();
        TellWhatWaits();
    }

    void LookForTouch() {
        if (!Input::Touches().empty() || !Input::Keys().empty()) touchedAt = Clock::RealTime();
    }

    void OnHeard(AudioEnum sound) {
        constexpr double kLong = 1; // seconds
        if (!effects.contains(sound)) effects[sound] = Measure(sound);
        Effect& effect = effects[sound];
        if (effect.length < kLong || Bounces(sound)) return;
        LookForTouch(); // this frame's may not have been seen yet
        const double now = Clock::RealTime();
        const bool isCutShort = now - effect.beganAt < effect.length / 2;
        const bool isAskedFor = touchedAt > effect.beganAt; // who taps quickly hears each tap
        effect.beganAt = now;
        if (!isCutShort || isAskedFor) effect.heardOutAt = now;
        // For less than its length it is a flourish, such as for a row of cards.
        if (now - effect.heardOutAt >= effect.length)
            TellInNextFrame(effect.name, " begins again and again before it is half over");
    }

    std::map<AudioEnum, Effect> effects;
    double touchedAt = 0;
    Connection sounds = heard.Add([this](AudioEnum sound) { OnHeard(sound); });
};

}

EXPECTATION(SoundsRingOut)
