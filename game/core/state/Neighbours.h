// Services that the application drives and that don't do their work yet. Each gets a file of its own with it.
#pragma once
#include "engine/base/Entity.h"

namespace game {

class NetworkManager : public engine::Entity {
public:
    void Update() {}
};
class MoPubAdManager : public engine::Entity {
public:
    void Initialize() {}
};
class GameRequestManager : public engine::Entity {
public:
    void Update() {}
};
class PerttyManager {
public:
    void Update() {}
};
class ActivityManager {
public:
    void Update() {}
};

class MailDataKeeper : public engine::Entity {};
class RankDataKeeper : public engine::Entity {};
class EquipDataKeeper : public engine::Entity {};
class BonusWheelDataKeeper : public engine::Entity {};
class ShopDataKeeper : public engine::Entity {};
class WheelDataKeeper : public engine::Entity {};
class AchievementDataKeeper : public engine::Entity {};
class TournamentDataKeeper : public engine::Entity {};
class FunPlayDataKeeper : public engine::Entity {};
class FacebookHelper : public engine::Entity {};
class FriendDataKeeper : public engine::Entity {};

class PlayModule : public engine::Entity {
public:
    void Update() {}
};
class SinglePlay : public PlayModule {};
class NewMatchPlay : public PlayModule {};
class RTMatchPlay : public PlayModule {};
class ToturialPlay : public PlayModule {};
class DrunkBowlingPlay : public PlayModule {};
class DominoBowlingPlay : public PlayModule {};
class StrikeMasterPlay : public PlayModule {};
class BowlingChallengePlay : public PlayModule {};

}
