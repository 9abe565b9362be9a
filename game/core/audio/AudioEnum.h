// Every piece of music and every sound effect of the game, music first.
// assets/sounds/GameAudioConfiguration.json tells which files each one plays.
#pragma once
#include <string_view>

namespace game {

// Writes X(name) for each sound, so that the enum and FindAudio have the same names.
// clang-format off
#define GAME_SOUNDS(X)                                                                                       \
    X(HallBgm) X(game01) X(game02) X(game03) X(game04) X(game05) X(game06) X(gameCity)                       \
    X(ballHitGround) X(ballRolling) X(ballRollingShort) X(ballHitPin) X(ballHitPin2) X(ballEnterGutter)      \
    X(pinHitPin) X(pinHitFloor) X(pinFallGround) X(obstacle)                                                 \
    X(score0) X(score1) X(score2) X(score3) X(score4) X(score5) X(score6) X(score7) X(score8) X(score9)      \
    X(strike) X(spare) X(miss) X(gutter) X(timeout) X(yourTurn) X(opponentTurn) X(rematchLastRound)          \
    X(strikeHappy) X(bubbleTip) X(back) X(click) X(close) X(popupWindow) X(cardTurn) X(cardShow)             \
    X(equipLvlup) X(victory) X(fail) X(panelEnter) X(emojiOut) X(chestShow) X(chestHitGround) X(chestOpen)   \
    X(matchSearching) X(vsShow) X(commonReward) X(seasonRewardCup) X(seasonRewardItem) X(wheelRing)          \
    X(wheelStop) X(toggle) X(singleVictory) X(singleFail) X(activityResult) X(getCoin) X(coinHit)            \
    X(arriveCircle) X(ballMoveUp) X(clockTik) X(levelUp) X(find_treasure)
// clang-format on

enum class AudioEnum {
    None = -1,
#define GAME_SOUND(name) name,
    GAME_SOUNDS(GAME_SOUND)
#undef GAME_SOUND
        Max // how many there are
};
// Tables and the configuration also name sounds by number: new ones go to the end, and music into IsEffect.
static_assert(int(AudioEnum::gameCity) == 7 && int(AudioEnum::find_treasure) == 69);

constexpr bool IsEffect(AudioEnum audio) { return audio > AudioEnum::gameCity; } // the last piece of music

// Ball and pins that hit each other or the floor. One throw can bring dozens of these at once.
constexpr bool IsImpact(AudioEnum audio) {
    using enum AudioEnum;
    return audio == ballHitPin || audio == ballHitPin2 || audio == pinHitPin || audio == pinHitFloor ||
           audio == pinFallGround;
}

// A voice that says what was thrown, or whose turn it is: all from score0 to rematchLastRound.
constexpr bool IsCall(AudioEnum audio) {
    return audio >= AudioEnum::score0 && audio <= AudioEnum::rematchLastRound;
}

// An effect that is a short piece of music itself. The game's music pauses for it.
constexpr bool IsFanfare(AudioEnum audio) {
    switch (audio) {
    case AudioEnum::strike:
    case AudioEnum::strikeHappy:
    case AudioEnum::spare:
    case AudioEnum::victory:
    case AudioEnum::fail:
    case AudioEnum::vsShow:
    case AudioEnum::seasonRewardCup:
    case AudioEnum::singleVictory:
    case AudioEnum::singleFail:
    case AudioEnum::activityResult:
    case AudioEnum::levelUp:
        return true;
    default:
        return false;
    }
}

AudioEnum FindAudio(std::string_view name); // None when there is no such sound

}
