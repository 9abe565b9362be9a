// What somebody does with touches and keys within some seconds, such as a flick on a list. Tests play it with
// frames of any length: like the platform, it tells each frame what has happened meanwhile, and when.
#pragma once
#include "engine/platform/Input.h"
#include "engine/platform/Program.h"

#include <gtest/gtest.h>

namespace engine {

class Hands {
public:
    // `seconds` are counted from the beginning. Each deed comes later than those before.
    void At(double seconds, std::function<void(double at)> tell) {
        deeds.push_back({seconds, std::move(tell)});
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
    // From one place to another while `takes` seconds pass, in steps as short as those of a mouse.
    void Draw(double seconds, double takes, Vec2 from, Vec2 to) {
        constexpr double kStep = 0.008;
        for (double time = kStep; time < takes; time += kStep)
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
        for (const char letter : text) {
            seconds += 0.01;
            At(seconds, [letter](double at) { Input::Type({letter}, at); });
        }
    }

    // Runs frames of this length until so many seconds have passed.
    void Play(float frameSeconds, double seconds) const {
        const auto frame = double(frameSeconds);
        std::size_t next = 0;
        for (double end = frame; end < seconds + frame; end += frame) {
            for (; next < deeds.size() && deeds[next].seconds <= end; next++) {
                const double ago = end - deeds[next].seconds;
                deeds[next].tell(Clock::RealTime() - ago);
            }
            RunFrames(frameSeconds, false);
            EXPECT_FALSE(Input::IsBehind()) << "the frame takes in all that it was told";
        }
    }

private:
    struct Deed {
        double seconds;
        std::function<void(double at)> tell; // at the Clock::RealTime at which it was done
    };
    std::vector<Deed> deeds;
};

}
