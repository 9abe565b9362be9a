/*
 * Checks how sounds are looked up, how music fades and gives way, and how the manager mixes both.
 * The lookup and the music player are tested alone, with sets and tones made in memory, and the
 * player moves only when a test calls Update. The manager's tests write a small sound package to a
 * temporary folder, and the world's frames drive the music there. Clips play in real time whatever
 * the frames say, so tests that need a sound to end wait for it.
 */
#include "game/core/audio/AudioManager.h"

#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Settings.h"
#include "engine/base/TempFolder.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/RectTransform.h"
#include "game/core/settings/Preferences.h"
#include "tests/engine/audio/Tone.h"
#include "tests/engine/base/WaitUntil.h"

#include <gmock/gmock.h>

using namespace game;
using testing::ElementsAre;
using testing::FloatNear;

static std::shared_ptr<engine::AudioClip> MakeTone(double seconds) {
    return engine::MakeClip("tone", Tone(seconds));
}

// click hands over to back, which has no clip, so nothing is found. close and toggle lead to each
// other, and the search still has to end. strike isn't listed at all, and an id that names no
// sound reads as None.
TEST(GameAudioConfiguration, FollowsSetsToTheirClips) {
    const GameAudioConfiguration sounds{{{"click", AudioEnum::back, {"c"}},
                                         {"back", AudioEnum::Max, {}},
                                         {"close", AudioEnum::toggle, {}}, // these two name each other
                                         {"toggle", AudioEnum::close, {}},
                                         {"nonsense", AudioEnum::None, {}}}};
    EXPECT_TRUE(sounds.GetAudioSet(AudioEnum::click)->UseOtherAudioSet());
    EXPECT_FALSE(sounds.GetAudioSet(AudioEnum::back)->UseOtherAudioSet());
    for (AudioEnum silent : {AudioEnum::click, AudioEnum::close, AudioEnum::strike})
        EXPECT_EQ(sounds.GetAudioClip(silent), nullptr);
    EXPECT_EQ(sounds.audioConfiguration[4].audioEnum(), AudioEnum::None);
}

TEST(MusicPlayer, FadesWithoutAJump) {
    const auto clip = MakeTone(1);
    MusicPlayer music;
    // Tracks that have faded out must leave the list, so the number of values is checked as well
    // as their size.
    const auto volumes = [&] { // of all that sound, the newest last
        std::vector<float> all;
        for (auto& track : music.Tracks()) all.push_back(track->audio.Volume());
        return all;
    };
    music.Play(clip, true, 1);
    music.Update(1);
    EXPECT_THAT(volumes(), ElementsAre(1));
    music.Play(clip, true, 1);
    EXPECT_THAT(volumes(), ElementsAre(1, 0));
    music.Update(0.25f);
    EXPECT_THAT(volumes(), ElementsAre(0.75f, 0.25f));
    music.SetVolume(0.5f);
    music.Play(clip, true, 2); // two still sound
    EXPECT_THAT(volumes(), ElementsAre(0.75f, 0.25f, 0));
    // Half of the two seconds has passed. The old tracks have lost half of what was heard, 0.75 to
    // 0.375 and 0.25 to 0.125, and the new one is halfway to the volume of 0.5. Such fractions are
    // exact in a float, so they can be compared as equal.
    music.Update(1);
    EXPECT_THAT(volumes(), ElementsAre(0.375f, 0.125f, 0.25f));
    music.Update(5);
    EXPECT_THAT(volumes(), ElementsAre(0.5f));
    // Without a fade, the new track replaces the old one in the next update, even if no time
    // passes.
    music.Play(clip, true, 0);
    music.Update(0);
    EXPECT_THAT(volumes(), ElementsAre(0.5f));
}

TEST(MusicPlayer, StepsBackAndReturns) {
    MusicPlayer music;
    music.Play(MakeTone(1), true, 0);
    music.Update(0);
    const auto after = [&](float seconds) {
        music.Update(seconds);
        return music.Tracks().back()->audio.Volume();
    };
    music.StepBack(true);
    // The two are evaluated from left to right: first 0.1 seconds on the way back, then 5 more,
    // when the music has arrived.
    const float onTheWay = after(0.1f), behind = after(5);
    EXPECT_THAT(onTheWay, testing::AllOf(testing::Lt(1), testing::Gt(behind)));
    music.SetVolume(0.5f);
    // Being behind is a factor on the volume, so half the volume gives half of what was heard
    // there, without a new fade.
    EXPECT_FLOAT_EQ(after(0), behind / 2);
    music.StepBack(false);
    EXPECT_FLOAT_EQ(after(5), 0.5f);
}

TEST(MusicPlayer, MakesWayAndGoesOn) {
    MusicPlayer music;
    music.Play(MakeTone(1), true, 0);
    music.Update(0);
    music.MakeWay(true);
    music.Update(0.2f);
    EXPECT_EQ(music.Tracks().back()->audio.Volume(), 0);

    // The track comes while the music still makes way. It mustn't use up its 0.05 seconds unheard,
    // or nothing would be left when the way is free.
    music.Play(MakeTone(0.05), false, 0.5f);   // begins when it is heard
    for (int frame = 0; frame < 20; frame++) { // much longer than it lasts
        music.Update(0.02f);
        // The clip plays in real time, so the loop has to last: 20 frames of 20 ms are 0.4
        // seconds, eight times the tone.
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    const engine::AudioSource& next = music.Tracks().back()->audio;
    EXPECT_TRUE(next.IsPlaying());
    EXPECT_EQ(next.Volume(), 0);
    music.MakeWay(false);
    music.Update(1);
    EXPECT_EQ(next.Volume(), 1);
    EXPECT_TRUE(WaitUntil([&] { return !next.IsPlaying(); })) << "it has an end";
}

// The members depend on their order: the folder has to exist and the old package folder has to be
// noted before BeginWithSounds changes it. At the end the world quits first, while the sound files
// are still there.
class AudioManagerTest : public testing::Test {
protected:
    ~AudioManagerTest() override {
        engine::World::Quit();
        engine::Assets::SetFolders(packageBefore, {});
    }
    // Files, folders and settings have to be in place before the manager is asked for. spare and
    // HallBgm are left out on purpose, since tests need sounds without a clip.
    AudioManager& BeginWithSounds() const {
        engine::WriteFile(folder / "sounds/GameAudioConfiguration.json",
                          R"({"audioConfiguration":[
            {"audioId":"click","clips":["tone"]}, {"audioId":"pinHitPin","clips":["tone"]},
            {"audioId":"strike","clips":["tone"]}, {"audioId":"strikeHappy","clips":["tone"]},
            {"audioId":"victory","clips":["tone"]},
            {"audioId":"chestOpen","clips":["long"]}, {"audioId":"coinHit","clips":["long"]}]})");
        engine::WriteFile(folder / "sounds/tone.ogg", Tone(0.05));
        engine::WriteFile(folder / "sounds/long.ogg", Tone(5));
        engine::Assets::SetFolders(folder.path, {});
        engine::Settings::Open(folder / "settings.json");
        return AudioManager::Instance();
    }
    static void UntilOver(const SoundHandle& source) {
        // A handle can turn empty once its sound is over, so that counts as over, too.
        ASSERT_TRUE(WaitUntil([&] { return !source || !source->audio.IsPlaying(); }));
    }
    // Needs music that has been begun, since it reads the newest track. Time passes in whole
    // frames: 0.1 seconds take two.
    static float MusicVolumeAfter(float seconds) {
        constexpr float kFrame = 0.05f;
        for (float done = 0; done < seconds; done += kFrame) engine::World::RunFrame(kFrame);
        return AudioManager::Instance().Music().Tracks().back()->audio.Volume();
    }

    const engine::TempFolder folder;
    const std::filesystem::path packageBefore = engine::Assets::PackageFolder();
    AudioManager& audio = BeginWithSounds();
};

TEST_F(AudioManagerTest, AddsSourcesWhileTheSharedOneIsBusy) {
    EXPECT_FALSE(audio.PlayEffectSource(AudioEnum::spare)) << "no such clip";
    const SoundHandle first = audio.PlayEffectSource(AudioEnum::click, true);
    const SoundHandle second = audio.PlayEffectSource(AudioEnum::click);
    const SoundHandle rolling = audio.PlayEffectSource(AudioEnum::click, true);
    EXPECT_NE(first, second);
    UntilOver(second);
    // The sound is over already, but its handle turns empty only when a frame has passed.
    engine::World::RunFrame(0.01f);
    EXPECT_FALSE(second);
    EXPECT_TRUE(rolling);
    audio.StopSound(rolling);
    EXPECT_FALSE(rolling);
    EXPECT_TRUE(first->audio.IsPlaying());
    // An empty handle doesn't mean that nothing is stopped: it ends the sound that still goes on,
    // here the first.
    audio.StopSound({});
    EXPECT_FALSE(first);
}

TEST_F(AudioManagerTest, AHandleEndsOnlyItsOwnSound) {
    SoundHandle over = audio.PlayEffectSource(AudioEnum::click);
    UntilOver(over);
    SoundHandle next = audio.PlayEffectSource(AudioEnum::click, true);
    // over is out of date, and next may play on the same source. The old handle mustn't reach the
    // new sound.
    AudioManager::EndSound(over);
    EXPECT_TRUE(next && next->audio.IsPlaying());
    AudioManager::EndSound(next);
    EXPECT_TRUE(audio.Sounds().empty());
}

TEST_F(AudioManagerTest, FanfaresAreHeardAlone) {
    audio.PlayBgm(AudioEnum::click, true, 0);
    EXPECT_EQ(MusicVolumeAfter(0.1f), 1);
    const SoundHandle strike = audio.PlayEffectSource(AudioEnum::strike, true);
    const SoundHandle crowd = audio.PlayEffectSource(AudioEnum::strikeHappy, true);
    EXPECT_EQ(MusicVolumeAfter(0.3f), 0);
    SoundHandle victory = audio.PlayEffectSource(AudioEnum::victory, true);
    // The fanfare silences the others at once, with no frame in between.
    EXPECT_EQ(crowd->audio.Volume(), 0);
    EXPECT_EQ(strike->audio.Volume(), 0);
    EXPECT_EQ(victory->audio.Volume(), 1);
    audio.SetSoundVolume(0);
    EXPECT_EQ(MusicVolumeAfter(1.5f), 1) << "who turns sounds off hears the music all the time";
    audio.SetSoundVolume(1);
    EXPECT_EQ(MusicVolumeAfter(0.3f), 0);
    // strike and crowd were begun as loops and nobody has ended them, yet they no longer keep the
    // music away.
    AudioManager::EndSound(victory);
    EXPECT_EQ(MusicVolumeAfter(1.5f), 1);
}

TEST_F(AudioManagerTest, WhatBeginsAnewIsHeardOnce) {
    const auto countHeard = [&](AudioEnum sound) {
        audio.PlayEffect(sound);
        audio.PlayEffect(sound); // at once, as lights that go on together
        engine::World::RunFrame(0.5f);
        audio.PlayEffect(sound);
        // Setting the volume goes through all sounds and mustn't bring back those that a newer one
        // has silenced. The long clip lasts 5 seconds, so after half a second none has ended by
        // itself.
        audio.SetSoundVolume(1);
        return std::ranges::count_if(audio.Sounds(), [&](auto& source) {
            return source->sound == sound && source->audio.Volume() > 0;
        });
    };
    EXPECT_EQ(countHeard(AudioEnum::chestOpen), 1);
    EXPECT_EQ(countHeard(AudioEnum::coinHit), 3) << "each coin is a thing of its own";
}

TEST_F(AudioManagerTest, MusicStepsBackForWhatCanBeHeard) {
    audio.PlayBgm(AudioEnum::click, true, 0);
    constexpr float kMoves = 1.5f; // seconds
    audio.StepMusicBack(true);
    EXPECT_LT(MusicVolumeAfter(kMoves), 1);
    // The step back is remembered while sounds are off: the music is full then, and goes back
    // again when they return.
    audio.SetSoundVolume(0);
    EXPECT_EQ(MusicVolumeAfter(kMoves), 1);
    audio.SetSoundVolume(1);
    EXPECT_LT(MusicVolumeAfter(kMoves), 1);
    audio.StepMusicBack(false);
    EXPECT_EQ(MusicVolumeAfter(kMoves), 1);
}

TEST_F(AudioManagerTest, MusicWithoutAClipChangesNothing) {
    EXPECT_EQ(audio.CurrentBgm(), AudioEnum::None);
    audio.PlayBgm(AudioEnum::click, true, 0);
    audio.PlayBgm(AudioEnum::HallBgm, true, 0);
    EXPECT_EQ(audio.CurrentBgm(), AudioEnum::click);
}

TEST_F(AudioManagerTest, ImpactsShareTheirLoudness) {
    const SoundHandle click = audio.PlayEffectSource(AudioEnum::click, true);
    // At full volume, 50 hits would add up to 50. Their share belongs to the impacts alone, so
    // click stays at 1, and the player's volume is multiplied onto it.
    float power = 0; // grows with the square of a volume
    std::vector<SoundHandle> hits;
    for (int i = 0; i < 50; i++) hits.push_back(audio.PlayEffectSource(AudioEnum::pinHitPin, true));
    for (const SoundHandle& hit : hits) {
        ASSERT_TRUE(hit->audio.IsPlaying());
        power += hit->audio.Volume() * hit->audio.Volume();
    }
    EXPECT_LT(power, 10) << "of 50";
    EXPECT_EQ(click->audio.Volume(), 1);
    const float before = hits[3]->audio.Volume();
    audio.SetSoundVolume(0.5f);
    EXPECT_EQ(hits[3]->audio.Volume(), before / 2);
}

TEST_F(AudioManagerTest, SavesVolumesWithinTheirRange) {
    SoundHandle source = audio.PlayEffectSource(AudioEnum::click, true);
    // What plays may be louder than 1, but the saved value stops at 1.
    audio.SetSoundVolume(1.5f);
    audio.SetMusicVolume(0.25f);
    EXPECT_EQ(audio.soundVolume(), 1.5f);
    EXPECT_EQ(source->audio.Volume(), 1.5f);
    EXPECT_EQ(Preferences::soundVolume, 1);
    engine::World::Quit();
    // Quitting ends the manager, so a new one is asked for here, and it has to read the volume
    // from the settings.
    EXPECT_EQ(AudioManager::Instance().musicVolume(), 0.25f);
}

TEST_F(AudioManagerTest, GivesAButtonOneClickSound) {
    engine::Object& object = engine::Object::Create("button");
    engine::RectTransform::Of(object);
    auto& button = object.Add<engine::Button>();
    audio.BindButtonClickSound(button, AudioEnum::click);
    // Binding replaces the sound before, even by one without a clip: the click is silent then.
    // Bound once more, it plays one sound and not two.
    audio.BindButtonClickSound(button, AudioEnum::spare); // has no clip
    button.Click();
    EXPECT_TRUE(audio.Sounds().empty());
    audio.BindButtonClickSound(button, AudioEnum::click);
    button.Click();
    EXPECT_EQ(audio.Sounds().size(), 1u);
}
