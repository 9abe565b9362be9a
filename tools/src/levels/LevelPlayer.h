// Players who look for the best way past the obstacles, and hit it more or less, each by their skill.
#pragma once
#include "tools/src/levels/LevelLane.h"

#include <random>

struct Skill {
    const char* name;
    // Usual errors of each part of a Plan
    float across, stick, moment;
};
inline constexpr Skill kSkills[] = {
    {"beginner", 0.05f, 0.12f, 0.5f}, {"regular", 0.03f, 0.06f, 0.25f}, {"expert", 0.015f, 0.03f, 0.1f}};

inline constexpr int kFullRack = 0x3ff; // a bit for each of ten pins

// What the first throw of a round and, unless it was a strike, the second one knocked down.
struct Frame {
    int first = 0, second = 0;
};

class LevelPlayer {
public:
    explicit LevelPlayer(LevelLane& lane);               // plays on an empty lane first, which takes a while
    void Meet(const game::RoundObstacleList& obstacles); // for all rounds that follow; comes before Play
    Frame Play(const Skill& skill, std::mt19937& random);

private:
    int Throw(const Skill& skill, int standing, std::mt19937& random);
    Plan Choose(const Skill& skill, int standing) const;
    float Worth(int plan, int standing) const;

    LevelLane& lane;
    std::vector<Plan> plans; // by moment, stick and across, each evenly spread
    std::vector<bool> free;  // for each plan, whether it leads past the obstacles
    int moments = 1;         // that are worth a thought: one if nothing moves
    // By stick and across, on an empty lane: what falls of a full rack, and where the ball gets to
    std::vector<float> experience, arrivals;
    std::map<std::pair<std::string_view, int>, Plan> chosen; // by skill and standing pins
};
