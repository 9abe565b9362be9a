// Names and values that many parts of the game share: tags of physical bodies, assets, colours.
#pragma once
#include "engine/math/Vectors.h"

namespace game::GameConstDefine {

// The distance of two rows of pins, for a distance of 1 between neighbours.
inline constexpr float COS_30 = 0.8660253882408142f;

// Tags, by which bodies on a lane are told apart.
inline constexpr const char* PIN_TAG = "Pin";
inline constexpr const char* FLOOR_TAG = "Floor";
inline constexpr const char* GUTTER_TAG = "Gutter";
inline constexpr const char* OBSTACLE_TAG = "Obstacle";
inline constexpr const char* BOWLING_BALL_TAG = "Ball";

// Layouts and scenes, by the names of their assets.
inline constexpr const char* BALL_ARC_PREFAB_PATH = "BallArc";
inline constexpr const char* WINDOW_PATH = "Window/";
inline constexpr const char* UI_WINDOW_LOG_TAG = "UI";
inline constexpr const char* BATTLE_TIP_UI_PATH = "Prefab/UI/BattleTipUI";
inline constexpr const char* REGULAR_SCENE_SETUP = "SceneSetup/SceneSetup";
inline constexpr const char* VIRTUAL_CAMERAS = "SceneSetup/VirtualCams";
inline constexpr const char* TOTURIAL_SCENE_NAME = "bl_newscene_01";
inline constexpr const char* EQUIP_DISPLAY_SCENE = "EquipDisplayScene";

inline constexpr int MAX_BALL_LEVEL = 5; // the highest maxLevel that tables may give a ball

constexpr engine::Color Opaque(float red, float green, float blue) { // each up to 255
    return {red / 255, green / 255, blue / 255, 1};
}
// For the classes of balls, and for the trails of balls by their strongest attribute.
inline constexpr engine::Color qualityGreen = Opaque(0, 255, 60);
inline constexpr engine::Color qualityBlue = Opaque(0, 212, 255);
inline constexpr engine::Color qualityMagenta = Opaque(199, 95, 255);
inline constexpr engine::Color qualityYellow = Opaque(251, 201, 29);
inline constexpr engine::Color sizeTrailColor = Opaque(251, 189, 103);
inline constexpr engine::Color speedTrailColor = Opaque(90, 175, 255);
inline constexpr engine::Color weightTrailColor = Opaque(235, 148, 255);
inline constexpr engine::Color trailTrailColor = Opaque(102, 255, 102);

}
