// What somebody does within some seconds, told to frames of any length as the platform does.
#pragma once
#include "engine/platform/Input.h"
#include "engine/platform/Program.h"

#include <gtest/gtest.h>

namespace engine {

class Hands {
public:
    // Later than all before.
    void At(double seconds, std::function<void(double at)> tell) {
        all.emplace_back(seconds, std::move(tell));
    }
    void Press(double seconds, Vec2 place) {
        At(seconds, [place](double at) { Input::Press(0, place, at); });
    }
    void Move(double seconds, Vec2 place) {
        At(seconds, [place](double at) { Input::Move(0, place, at); });
    }
    void Release(double seconds, Vec2 place) {
        At(seconds, [place](double at) { Input::Release(0, place, at); });
    }
    // From one place to another in so many seconds, as a mouse tells it.
    void Draw(double seconds, double takes, Vec2 from, Vec2 to) {
        constexpr double kEach = 0.008;
        for (double time = kEach; time < takes; time += kEach)
            Move(seconds + time, Lerp(from, to, float(time / takes)));
        Move(seconds + takes, to);
    }
    void Click(double seconds, Vec2 place) {
        Press(seconds, place);
        Release(seconds + 0.05, place);
    }
    void Key(double seconds, const KeyPress& press) {
        At(seconds, [press](double at) { Input::PressKey(press, at); });
    }
    void Type(double seconds, const std::string& text) {
        for (const char letter : text)
            At(seconds += 0.01, [letter](double at) { Input::Type({letter}, at); });
    }

    void Play(float frame, double seconds) const {
        std::size_t next = 0;
        for (double end = double(frame); end < seconds + double(frame); end += double(frame)) {
            for (; next < all.size() && all[next].first <= end; next++)
                all[next].second(Clock::RealTime() - (end - all[next].first));
            RunFrames(frame, false);
            EXPECT_FALSE(Input::IsBehind());
        }
    }

private:
    std::vector<std::pair<double, std::function<void(double at)>>> all;
};

}
