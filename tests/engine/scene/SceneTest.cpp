#include "engine/scene/Scene.h"
#include "engine/base/Log.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Task.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

std::vector<std::string> story;

class Teller : public Component {
public:
    void OnAwake() override { story.push_back(Owner().name + " awake"); }
    void OnEnable() override { story.push_back(Owner().name + " on"); }
    void OnStart() override { story.push_back(Owner().name + " start"); }
    void OnUpdate() override {
        story.push_back(Owner().name + " update");
        if (update) update();
    }
    void OnDisable() override { story.push_back(Owner().name + " off"); }
    void OnDestroy() override { story.push_back(Owner().name + " end"); }
    std::function<void()> update;
};

class LateTeller : public Component {
public:
    static constexpr int kUpdateOrder = -1;
    void OnLateUpdate() override { story.push_back(Owner().name + " late"); }
};

enum class Mood { Calm, Wild };
std::span<const char* const> NamesOf(Mood) {
    static const char* const names[] = {"calm", "wild"};
    return names;
}

class Lamp : public Component {
public:
    struct Bulb {
        float power = 0;
        std::string color;
        FIELDS(power, color)
    };
    COMPONENT_FIELDS()
    float range = 1;
    Color tint;
    Mood mood = Mood::Calm;
    std::vector<Bulb> bulbs;
    std::vector<Handle<Object>> near;
    Handle<Lamp> twin;
    std::string text;
    bool awokeComplete = false;
    void OnAwake() override { awokeComplete = range == 4 && Owner().name == "lamp"; }
};
DEFINE_FIELDS(Lamp, range, tint, mood, bulbs, near, twin, text)
REGISTER_COMPONENT(Lamp)

class SceneTest : public testing::Test {
protected:
    SceneTest() {
        story.clear();
        SetLogSink([this](LogLevel, const std::string& line) { log.push_back(line); });
    }
    ~SceneTest() override {
        World::Quit();
        Layout::SetSource({});
        Layout::TakeProblems();
        SetLogSink({});
    }
    void Frame(float seconds = 0.02f) { World::RunFrame(seconds); }
    std::vector<std::string> log;
};

}

TEST_F(SceneTest, CallsComponentsInOrder) {
    Object& a = Object::Create("a");
    a.Add<Teller>();
    Object& off = Object::Create("b", &a, false);
    off.Add<Teller>();
    off.Add<LateTeller>();
    Frame();
    EXPECT_THAT(std::exchange(story, {}), ElementsAre("a awake", "a on", "a start", "a update"));
    off.SetActive(true);
    a.SetActive(false);
    a.SetActive(true);
    Frame();
    EXPECT_THAT(std::exchange(story, {}), ElementsAre("b awake", "b on", "a off", "b off", "a on", "b on",
                                                      "b start", "a update", "b update", "b late"));
    Destroy(a);
    EXPECT_THAT(story, ElementsAre("b off", "b end", "a off", "a end"));
}

TEST_F(SceneTest, AMethodMayDestroyItsOwnObject) {
    Teller& teller = Object::Create("a").Add<Teller>();
    Handle<Teller> handle(teller);
    std::string after;
    teller.update = [&] {
        Destroy(teller.Owner());
        after = teller.Owner().name; // still there until the frame ends
        EXPECT_FALSE(handle);
        teller.Owner().SetAsLastSibling();
    };
    Frame();
    Frame();
    EXPECT_EQ(after, "a");
    EXPECT_THAT(log, ElementsAre(HasSubstr("\"a\" has been destroyed"))) << "moving it is a fault";
    EXPECT_EQ(std::count(story.begin(), story.end(), "a update"), 1);
}

TEST_F(SceneTest, AllHearThatTheGamePausesWhateverTheOthersDo) {
    struct Leaver : Component {
        void OnApplicationPause(bool) override {
            story.push_back(Owner().name);
            Object::Create("new");
            Destroy(Owner());
        }
    };
    for (const char* name : {"first", "second", "third"}) Object::Create(name).Add<Leaver>();
    World::Pause(true);
    EXPECT_THAT(story, ElementsAre("first", "second", "third"));
}

TEST_F(SceneTest, AFaultEndsOneCallbackOnly) {
    Object::Create("a").Add<Teller>().update = [] { throw std::runtime_error("broken lamp"); };
    Object::Create("b").Add<Teller>();
    Frame();
    EXPECT_EQ(story.back(), "b update");
    EXPECT_THAT(log, ElementsAre(HasSubstr("broken lamp")));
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
    EXPECT_EQ(parent.Find("child"), &child);
    EXPECT_THROW(parent.SetParent(&child), Fault);
}

namespace {
Task Child(int& step) {
    step = 2;
    co_await NextFrame();
    step = 3;
}
TaskOf<int> Failing() {
    co_await NextFrame();
    throw std::runtime_error("no answer");
}
Task Steps(int& step) {
    step = 1;
    co_await Child(step);
    if (step == 3) step = 4; // in the frame in which the child ended
    co_await Seconds(0.1);
    step = 5;
    co_await EndOfFrame();
    step = 6;
    try {
        step = co_await Failing();
    } catch (const std::runtime_error&) {
        step = 7;
    }
}
}

TEST_F(SceneTest, TasksGoOnStepByStep) {
    int step = 0;
    TaskHandle task = StartTask(Object::Create("a"), Steps(step));
    EXPECT_EQ(step, 2) << "the first step runs at once";
    Frame();
    EXPECT_EQ(step, 4);
    Frame(0.05f);
    EXPECT_EQ(step, 4);
    Frame(0.06f);
    EXPECT_EQ(step, 6);
    EXPECT_TRUE(task.IsRunning());
    Frame();
    EXPECT_EQ(step, 7);
    EXPECT_FALSE(task.IsRunning());
}

TEST_F(SceneTest, TasksEndWithTheirObject) {
    Object& object = Object::Create("a");
    Teller& teller = object.Add<Teller>();
    auto held = std::make_shared<int>(1);
    auto wait = [](std::shared_ptr<int> held) -> Task {
        co_await Seconds(1);
        *held = 2;
    };
    StartTask(teller, wait(held));
    object.SetActive(false);
    EXPECT_EQ(held.use_count(), 1) << "what it held is freed";
    EXPECT_FALSE(StartTask(teller, wait(held)).IsRunning()) << "nothing starts while switched off";
    object.SetActive(true);
    TaskHandle self;
    auto endItself = [](Handle<Object> target) -> Task {
        co_await NextFrame();
        Destroy(*target);
        co_await NextFrame();
        ADD_FAILURE() << "went on after its end";
    };
    StartTask(teller, endItself(object));
    Frame();
    Frame();
    EXPECT_EQ(*held, 1);
}

TEST_F(SceneTest, LayoutsBuildTreesWithFieldsAndReferences) {
    std::map<std::string, std::string, std::less<>> files{
        {"theme", R"(<theme>
            <color name="amber" value="#ff8000"/>
            <element name="light"><Lamp range="2"/><object name="hook" slot="true"/></element>
            <element name="big" base="light"><Lamp range="4"/></element>
            <style name="warm" for="big" tint="amber 0.5"/>
            <style name="dim" range="1" hook.tag="Dim"/>
        </theme>)"},
        {"Hall", R"(<object name="hall" position="1 2 3" active="false">
            <big name="lamp" style="warm" mood="wild" near="end lamp/hook/deep" twin="other"
                hook.tag="Hook">
                <object name="deep"/>
                <Lamp><bulbs><bulb power="5" color="red"/><bulb power="6"/></bulbs></Lamp>
            </big>
            <light name="other" range="9"/>
            <use layout="End" name="end"/>
        </object>)"},
        {"End", R"(<object name="unnamed" tag="End"/>)"},
    };
    Layout::SetSource([&](std::string_view path) -> std::optional<std::string> {
        auto found = files.find(path);
        return found == files.end() ? std::nullopt : std::optional(found->second);
    });
    Object* hall = Instantiate("Hall");
    EXPECT_THAT(Layout::TakeProblems(), ElementsAre());
    ASSERT_TRUE(hall);
    EXPECT_FALSE(hall->IsActive());
    EXPECT_EQ(hall->LocalPosition(), (Vec3{1, 2, 3}));
    Lamp& lamp = hall->Find("lamp")->Need<Lamp>();
    EXPECT_FALSE(lamp.awokeComplete);
    hall->SetActive(true);
    EXPECT_TRUE(lamp.awokeComplete) << "awake only with all fields in place";
    EXPECT_EQ(lamp.mood, Mood::Wild);
    EXPECT_NEAR(lamp.tint.g, 0.5, 0.01);
    EXPECT_FLOAT_EQ(lamp.tint.a, 0.5);
    ASSERT_EQ(lamp.bulbs.size(), 2u);
    EXPECT_EQ(lamp.bulbs[0].color, "red");
    EXPECT_EQ(lamp.bulbs[1].power, 6);
    ASSERT_EQ(lamp.near.size(), 2u);
    EXPECT_EQ(lamp.near[0]->tag, "End");
    EXPECT_EQ(lamp.near[1]->name, "deep") << "children go into the slot";
    EXPECT_EQ(lamp.twin->range, 9);
    EXPECT_EQ(lamp.Owner().Find("hook")->tag, "Hook") << "an attribute of a part";
    ApplyStyle(lamp.Owner(), "dim");
    EXPECT_EQ(lamp.range, 1);
    EXPECT_EQ(lamp.Owner().Find("hook")->tag, "Dim");
}

TEST_F(SceneTest, LayoutsHaveStylesOfTheirOwn) {
    Layout::SetSource([](std::string_view path) -> std::optional<std::string> {
        if (path == "theme")
            return R"(<theme><element name="light"><Lamp range="4"/></element>
                      <style name="far" range="10"/><style name="near" range="2"/></theme>)";
        if (path == "Own")
            return R"(<object><theme>
                <color name="dusk" value="#0000ff"/>
                <element name="lantern" base="light" style="far"><Lamp tint="dusk"/></element>
                <style name="far" range="20"/>
            </theme><lantern name="own"/><use name="other" layout="Other"/></object>)";
        if (path == "Other") return R"(<object><light name="lamp" style="far"/></object>)";
        return std::nullopt;
    });
    Object* built = Instantiate("Own");
    EXPECT_THAT(Layout::TakeProblems(), ElementsAre());
    ASSERT_TRUE(built);
    ASSERT_EQ(built->Children().size(), 2u);
    Lamp& own = built->Find("own")->Need<Lamp>();
    EXPECT_EQ(own.range, 20);
    EXPECT_EQ(own.tint.b, 1);
    EXPECT_EQ(built->Find("other/lamp")->Need<Lamp>().range, 10) << "only the layout itself";
    ApplyStyle(own.Owner(), "near");
    EXPECT_EQ(own.range, 2);
    ApplyStyle(own.Owner(), "far");
    EXPECT_EQ(own.range, 20);
}

TEST_F(SceneTest, LayoutsNameFileAndLineOfMistakes) {
    Layout::SetSource([](std::string_view path) -> std::optional<std::string> {
        if (path == "Broken") return "<object>\n<oops></object>";
        if (path != "Bad") return std::nullopt;
        return "<object name='bad'>\n<Lamp range='far' colour='red'/>\n<Lmp/>\n<lump/>\n<object "
               "name='good' wing.tag='a'/>\n<Lamp><bulbs><bulb\npower='1' "
               "colour='red'/></bulbs>\n<bulb/></Lamp></object>";
    });
    Object* bad = Instantiate("Bad");
    ASSERT_TRUE(bad);
    EXPECT_TRUE(bad->Find("good")) << "the rest is built";
    EXPECT_THAT(Layout::TakeProblems(),
                testing::UnorderedElementsAre(
                    "Bad.xml:2: range=\"far\" is not a number in range",
                    "Bad.xml:2: <Lamp> has no field \"colour\"", "Bad.xml:3: unknown component <Lmp>",
                    "Bad.xml:4: unknown element <lump>", "Bad.xml:5: <object> has no part \"wing\"",
                    "Bad.xml:6: <bulb> has no field \"colour\"", "Bad.xml:6: <Lamp> has no field \"bulb\""));
    EXPECT_FALSE(Instantiate("Broken"));
    EXPECT_THAT(Layout::TakeProblems(), ElementsAre(HasSubstr("Broken.xml:2")));
}

TEST_F(SceneTest, ScenesLoadBesideOthersAndUnload) {
    Layout::SetSource([](std::string_view path) -> std::optional<std::string> {
        if (path == "Scene/Lane")
            return "<scene><object name='lane'><Lamp/></object><object name='hall'/></scene>";
        return std::nullopt;
    });
    Object::Create("stays");
    std::vector<std::string> seen;
    auto loaded = Scene::Loaded().Add([&](Scene& scene, LoadMode) { seen.push_back(scene.name); });
    Handle<Scene> lane;
    bool missing = false;
    Scene::Load("Lane", LoadMode::Additive, [&](Scene* scene) { lane = scene; });
    Scene::Load("Nowhere", LoadMode::Additive, [&](Scene* scene) { missing = !scene; });
    EXPECT_TRUE(seen.empty());
    Frame();
    EXPECT_THAT(seen, ElementsAre("Lane"));
    EXPECT_TRUE(missing);
    ASSERT_TRUE(lane);
    EXPECT_TRUE(lane->FindOnRoots<Lamp>());
    EXPECT_EQ(World::Find<Lamp>(), lane->FindOnRoots<Lamp>());
    lane->SetVisible(false);
    EXPECT_FALSE(World::Find<Lamp>());
    Scene::Unload(lane);
    Frame();
    EXPECT_FALSE(lane);
    EXPECT_EQ(Scene::Active().Roots().size(), 1u);
}
