#include "engine/scene/Scene.h"

#include "tests/engine/base/CaughtLog.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// Tells of each call, with the name of its object.
class Teller : public Component {
public:
    void OnAwake() override { Tell("awake"); }
    void OnEnable() override { Tell("on"); }
    void OnStart() override { Tell("start"); }
    void OnUpdate() override {
        Tell("update");
        if (update) update();
    }
    void OnDisable() override { Tell("off"); }
    void OnDestroy() override { Tell("end"); }
    void Tell(const char* what) const { story.push_back(Owner().name + ' ' + what); }

    std::function<void()> update;
    static inline std::vector<std::string> story; // of all of them
};

class LateTeller : public Component {
public:
    static constexpr int kUpdateOrder = -1; // still later than all updates
    void OnLateUpdate() override { Teller::story.push_back(Owner().name + " late"); }
};

class SceneTest : public testing::Test {
protected:
    SceneTest() { Teller::story.clear(); }
    ~SceneTest() override { World::Quit(); }

    void Frame() { World::RunFrame(0.02f); }

    std::vector<std::string>& story = Teller::story;
    const CaughtLog log;
};

TEST_F(SceneTest, ComponentsAwakeWithTheirObject) {
    Object& a = Object::Create("a");
    a.Add<Teller>();
    Object::Create("b", &a, false).Add<Teller>();
    Frame();
    EXPECT_THAT(story, ElementsAre("a awake", "a on", "a start", "a update"));
}

TEST_F(SceneTest, ComponentsAreCalledFromTheRootOn) {
    Object& a = Object::Create("a");
    a.Add<Teller>();
    Object& b = Object::Create("b", &a, false);
    b.Add<Teller>();
    b.Add<LateTeller>();
    Frame();
    story.clear();
    b.SetActive(true);
    a.SetActive(false);
    a.SetActive(true);
    EXPECT_THAT(story, ElementsAre("b awake", "b on", "a off", "b off", "a on", "b on"));
    story.clear();
    Frame();
    EXPECT_THAT(story, ElementsAre("b start", "a update", "b update", "b late"));
    story.clear();
    Destroy(a);
    EXPECT_THAT(story, ElementsAre("b off", "b end", "a off", "a end"));
}

TEST_F(SceneTest, AllHearThatTheGamePausesWhateverTheOthersDo) {
    struct Leaver : Component {
        void OnApplicationPause(bool) override {
            Teller::story.push_back(Owner().name);
            Object::Create("new");
            Destroy(Owner());
        }
    };
    for (const char* name : {"first", "second", "third"}) Object::Create(name).Add<Leaver>();
    World::Pause(true);
    EXPECT_THAT(story, ElementsAre("first", "second", "third"));
}

TEST_F(SceneTest, AMethodMayDestroyItsOwnObject) {
    Teller& teller = Object::Create("a").Add<Teller>();
    const Handle<Teller> handle(teller);
    std::string nameAfterwards;
    teller.update = [&] {
        Destroy(teller.Owner());
        EXPECT_FALSE(handle);
        nameAfterwards = teller.Owner().name; // it is there until the frame ends
        teller.Owner().SetAsLastSibling();
    };
    Frame();
    Frame();
    EXPECT_EQ(nameAfterwards, "a");
    EXPECT_THAT(log.lines, ElementsAre(HasSubstr("\"a\" has been destroyed"))) << "moving it is a fault";
    EXPECT_EQ(std::ranges::count(story, "a update"), 1);
}

TEST_F(SceneTest, WhatIsAddedToAnEndingObjectEndsToo) {
    struct Adder : Component {
        void OnDestroy() override { Object::Create("late", &Owner()).Add<Teller>(); }
    };
    Object& parent = Object::Create("parent");
    parent.Add<Adder>();
    Destroy(parent);
    EXPECT_THAT(story, ElementsAre("late awake", "late on", "late off", "late end"));
}

TEST_F(SceneTest, AFaultEndsOneCallbackOnly) {
    Object::Create("a").Add<Teller>().update = [] { throw std::runtime_error("broken lamp"); };
    Object::Create("b").Add<Teller>();
    Frame();
    EXPECT_EQ(story.back(), "b update");
    EXPECT_THAT(log.lines, ElementsAre(HasSubstr("broken lamp")));
}

TEST_F(SceneTest, MovedObjectsKeepTheirWorldPlace) {
    Object& parent = Object::Create("parent");
    parent.SetLocalPosition({1, 2, 3});
    parent.SetLocalRotation(Quat::Euler({0, 90, 0}));
    parent.SetLocalScale({2, 2, 2});
    Object& child = Object::Create("child");
    child.SetLocalPosition({4, 0, 0});
    child.SetParent(&parent);
    EXPECT_NEAR(child.Position().x, 4, 1e-5);
    EXPECT_NEAR(child.LocalScale().x, 0.5, 1e-5);
}

TEST_F(SceneTest, AParentCantBeItsOwnGrandchild) {
    Object& parent = Object::Create("parent");
    Object& child = Object::Create("child", &parent);
    EXPECT_EQ(parent.Find("child"), &child);
    EXPECT_THROW(parent.SetParent(&child), Fault);
}

}
