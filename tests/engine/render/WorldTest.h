// Things in a world, frame by frame: without a window, or drawn on a screen of 8 by 8 pixels.
#pragma once
#include "engine/platform/Screen.h"
#include "engine/render/RenderTarget.h"
#include "engine/scene/Scene.h"
#include "tests/engine/render/HiddenWindow.h"

#include <gtest/gtest.h>

namespace engine {

class WorldTest : public testing::Test {
protected:
    ~WorldTest() override { End(); }
    static void End() {
        World::Quit();
        Screen::Close();
        Screen::SetSize(1080, 1920); // as it is before the first test
    }
    void Frames(int count) {
        for (int frame = 0; frame < count; frame++) World::RunFrame(0.1f);
    }
    Object& At(Vec3 position, const char* name = "thing") {
        Object& object = Object::Create(name);
        object.SetPosition(position);
        return object;
    }
    // A component on an object of its own.
    template <class T> T& Put(Vec3 position = {}) { return At(position).Add<T>(); }
};

class DrawnWorldTest : public WorldTest {
protected:
    DrawnWorldTest() { Screen::SetSize(kSide, kSide); }
    ~DrawnWorldTest() override { End(); } // while there is still a window
    // How red the pixel is, from 0 to 255, in the middle of the screen's height.
    static int RedAt(int x) {
        return Screen::Picture()->Read().pixels.at(std::size_t((kSide / 2 * kSide + x) * 4));
    }

    static constexpr int kSide = 8;
    const std::unique_ptr<Window> window = OpenHiddenWindow();
};

inline void ExpectNear(Vec3 a, Vec3 b, float tolerance = 1e-3f) {
    EXPECT_LT((a - b).Length(), tolerance)
        << a.x << ' ' << a.y << ' ' << a.z << " for " << b.x << ' ' << b.y << ' ' << b.z;
}

}
