#include "game/ui/cells/EmojiMotion.h"

#include "engine/base/Clock.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(EmojiMotion)

namespace {

// What repeats, and how often in one round.
struct Swing {
    float reach = 0;
    int times = 1;
    float At(float part) const { return reach * std::sin(2 * kPi * part * float(times)); }
};

// Lengths are parts of the picture's height.
struct Motion {
    float seconds;                // of a round
    Swing side, rise, tilt, grow; // tilt in degrees
    Swing hop;                    // always upwards
};

constexpr Motion kMotions[] = {
    {.seconds = 1.2f, .tilt = {5, 1}, .hop = {0.08f, 2}},                        // laughs
    {.seconds = 1.2f, .tilt = {12, 1}, .grow = {0.05f, 2}},                      // agrees
    {.seconds = 2.4f, .side = {0.05f, 1}, .tilt = {-8, 1}},                      // is cool about it
    {.seconds = 2.6f, .rise = {-0.05f, 1}, .tilt = {3, 2}, .grow = {-0.03f, 1}}, // is sad
    {.seconds = 0.9f, .side = {0.035f, 8}, .grow = {0.06f, 1}},                  // is angry
    {.seconds = 1.4f, .side = {0.015f, 9}, .rise = {0.03f, 1}},                  // trembles
    {.seconds = 1.0f, .grow = {0.1f, 2}},                                        // is in love
    {.seconds = 3.2f, .tilt = {4, 1}, .grow = {0.05f, 1}},                       // sleeps
    {.seconds = 1.6f, .tilt = {10, 2}, .grow = {0.06f, 2}, .hop = {0.1f, 1}},    // is the star
    {.seconds = 1.1f, .tilt = {3, 5}, .grow = {0.07f, 3}},                       // is on fire
    {.seconds = 2.0f, .side = {0.06f, 1}, .rise = {0.04f, 2}, .tilt = {16, 1}},  // is dizzy
    {.seconds = 1.0f, .grow = {0.04f, 2}, .hop = {0.12f, 1}},                    // is rich
    {.seconds = 1.4f, .side = {0.05f, 1}, .tilt = {14, 2}, .hop = {0.07f, 2}},   // dances
    {.seconds = 3.0f, .side = {0.04f, 1}, .rise = {0.07f, 2}, .tilt = {6, 1}},   // floats
};

const Motion& MotionOf(int emoji) {
    constexpr int kPhrases = 6, kFirstPhrase = 8; // their numbers lie between those of the pictures
    const int place = emoji < kFirstPhrase ? emoji : emoji - kPhrases;
    return kMotions[std::size_t(std::max(place, 0)) % std::size(kMotions)];
}

}

void EmojiMotion::Show(int emojiId, const std::string& sprite) {
    picture->SetSprite(sprite);
    if (emoji < 0) home = Owner().rect->AnchoredPosition();
    emoji = emojiId;
    since = Clock::GameTime();
}

void EmojiMotion::OnUpdate() {
    if (emoji < 0) return;
    const Motion& motion = MotionOf(emoji);
    const float part = float(std::fmod((Clock::GameTime() - since) / motion.seconds, 1));
    const float height = Owner().rect->Size().y;
    const float rise = motion.rise.At(part) + std::abs(motion.hop.At(part / 2));
    Owner().rect->SetAnchoredPosition(home + Vec2{motion.side.At(part), rise} * height);
    Owner().SetLocalRotation(Quat::Euler({0, 0, motion.tilt.At(part)}));
    Owner().SetLocalScale(Vec3::One() * (1 + motion.grow.At(part)));
}

}
