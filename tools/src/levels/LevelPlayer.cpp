#include "tools/src/levels/LevelPlayer.h"

#include "common/lane/ThrowSimulation.h"
#include "engine/base/Guard.h"

using namespace game;

namespace {

// How many of each a player considers, and between which ends they lie.
constexpr int kPlaces = 21, kSticks = 17, kMoments = 14;
// Plans are numbered place by place, then stick by stick, then moment by moment.
constexpr int kStickStride = kPlaces, kMomentStride = kPlaces * kSticks;
constexpr float kRoom = 0.5f, kMostStick = 0.8f; // to each side
constexpr float kMomentGap = 0.4f;               // seconds
constexpr float kPlaceGap = 2 * kRoom / (kPlaces - 1), kStickGap = 2 * kMostStick / (kSticks - 1);

float Bell(float distance) { return std::exp(-0.5f * distance * distance); }

// Normal, and the same with every standard library.
float Deviation(std::mt19937& random) {
    const auto share = [&] { return (float(random() >> 8) + 0.5f) / float(1 << 24); };
    const float distance = std::sqrt(-2 * std::log(share()));
    return distance * std::cos(2 * engine::kPi * share());
}

std::vector<Plan> AllPlans(int moments) {
    std::vector<Plan> plans;
    for (int moment = 0; moment < moments; moment++)
        for (int stick = 0; stick < kSticks; stick++)
            for (int place = 0; place < kPlaces; place++)
                plans.push_back(
                    {place * kPlaceGap - kRoom, stick * kStickGap - kMostStick, moment * kMomentGap});
    return plans;
}

// Makes each plan worth the mean of those around it along one axis, as far as the player may miss it there.
// The axis has `count` plans, each `stride` behind the one before. `error` is in steps on it.
std::vector<float> Blur(const std::vector<float>& worth, int count, int stride, float error) {
    error = std::max(error, 0.6f); // even the best doesn't aim at a way's edge
    const int reach = int(std::ceil(2 * error));
    std::vector<float> blurred(worth.size());
    for (int plan = 0; plan < int(worth.size()); plan++) {
        float sum = 0;
        for (int step = -reach; step <= reach; step++) {
            const int index = plan / stride % count + step;
            const float weight = Bell(float(step) / error);
            sum += weight;
            if (index >= 0 && index < count) blurred[plan] += weight * worth[plan + step * stride];
        }
        blurred[plan] /= sum;
    }
    return blurred;
}

}

LevelPlayer::LevelPlayer(LevelLane& lane) : lane(lane) {
    lane.Place({});
    for (const Plan& plan : AllPlans(1)) {
        float fallen = 0;
        for (float off : {-0.3f, 0.f, 0.3f}) {
            const Plan near{plan.across + off * kPlaceGap, plan.stick};
            fallen += float(GameUtil::GetScore(lane.Throw(near, kFullRack)));
        }
        experience.push_back(fallen);
        arrivals.push_back(lane.ArrivalAcross(plan));
    }
}

void LevelPlayer::Meet(const RoundObstacleList& obstacles) {
    const bool isStill = std::ranges::none_of(obstacles.obstacleList, [](const ObstacleConfig& obstacle) {
        return obstacle.rotate || obstacle.xMove || obstacle.yMove || obstacle.zMove;
    });
    moments = isStill ? 1 : kMoments;
    plans = AllPlans(moments);
    chosen.clear();
    lane.Place(obstacles);
    free = lane.LookAhead(plans);
}

// How good the plan is beside others for the same pins. For a full rack that is known by experience;
// otherwise those fall that stand where the ball gets to.
float LevelPlayer::Worth(int plan, int standing) const {
    constexpr float kReach = 0.15f; // metres
    if (!free[plan]) return 0;
    const int onLane = plan % kMomentStride;
    if (standing == kFullRack) return experience[onLane];
    float worth = 0;
    for (int pin = 0; pin < kPinCount; pin++)
        if (standing >> pin & 1)
            worth += Bell((arrivals[onLane] - GameUtil::GetPinPosition({}, {}, pin, kPinGap).x) / kReach);
    return worth;
}

// The throw with the best expected result, given the player's errors.
Plan LevelPlayer::Choose(const Skill& skill, int standing) const {
    if (plans.empty()) throw engine::Fault("nobody has met this round yet");
    std::vector<float> worth;
    for (int plan = 0; plan < int(plans.size()); plan++) worth.push_back(Worth(plan, standing));
    worth = Blur(worth, kPlaces, 1, skill.across / kPlaceGap);
    worth = Blur(worth, kSticks, kStickStride, skill.stick / kStickGap);
    if (moments > 1) worth = Blur(worth, moments, kMomentStride, skill.moment / kMomentGap);
    return plans[std::ranges::max_element(worth) - worth.begin()];
}

int LevelPlayer::Throw(const Skill& skill, int standing, std::mt19937& random) {
    const auto [known, isNew] = chosen.try_emplace({skill.name, standing});
    if (isNew) known->second = Choose(skill, standing);
    Plan plan = known->second;
    plan.across = std::clamp(plan.across + skill.across * Deviation(random), -kRoom, kRoom);
    plan.stick = std::clamp(plan.stick + skill.stick * Deviation(random), -1.f, 1.f);
    plan.moment = std::max(0.f, plan.moment + skill.moment * Deviation(random));
    return lane.Throw(plan, standing);
}

Frame LevelPlayer::Play(const Skill& skill, std::mt19937& random) {
    Frame frame;
    frame.first = Throw(skill, kFullRack, random);
    if (frame.first != kFullRack) frame.second = Throw(skill, kFullRack & ~frame.first, random);
    return frame;
}
