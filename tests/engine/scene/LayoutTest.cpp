#include "engine/scene/Layout.h"

#include "engine/scene/Scene.h"
#include "tests/engine/base/CaughtLog.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

enum class Mood { Calm, Wild };
std::span<const char* const> NamesOf(Mood) {
    static const char* const names[] = {"calm", "wild"};
    return names;
}

// A component with a field of each kind.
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

    float rangeAtAwake = 0;
    std::string nameAtAwake;
    void OnAwake() override {
        rangeAtAwake = range;
        nameAtAwake = Owner().name;
    }
};
DEFINE_FIELDS(Lamp, range, tint, mood, bulbs, near, twin, text)
REGISTER_COMPONENT(Lamp)

class LayoutTest : public testing::Test {
protected:
    ~LayoutTest() override {
        World::Quit();
        Layout::SetSource({});
        Layout::TakeProblems();
    }

    // By path, as all layouts that there are.
    static void Use(std::map<std::string, std::string, std::less<>> files) {
        Layout::SetSource([files = std::move(files)](std::string_view path) -> std::optional<std::string> {
            const auto file = files.find(path);
            return file == files.end() ? std::nullopt : std::optional(file->second);
        });
    }
    static Object& Build(std::string_view path) {
        Object* built = Instantiate(path);
        EXPECT_THAT(Layout::TakeProblems(), IsEmpty());
        if (!built) throw std::runtime_error("It can't be built");
        return *built;
    }
    static Object& PartOf(const Object& whole, std::string_view path) {
        if (Object* part = whole.Find(path)) return *part;
        throw std::runtime_error("There is no " + std::string(path));
    }

    const CaughtLog log;
};

class HallTest : public LayoutTest {
protected:
    static Object& BuildHall() {
        Use({{"theme", R"(<theme>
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
             {"End", R"(<object name="unnamed" tag="End"/>)"}});
        return Build("Hall");
    }

    Object& hall = BuildHall();
    Lamp& lamp = PartOf(hall, "lamp").Need<Lamp>();
};

TEST_F(HallTest, AwakesWithAllFieldsInPlace) {
    EXPECT_FALSE(hall.IsActive());
    EXPECT_EQ(hall.LocalPosition(), (Vec3{1, 2, 3}));
    EXPECT_EQ(lamp.nameAtAwake, "") << "it sleeps";
    hall.SetActive(true);
    EXPECT_EQ(lamp.nameAtAwake, "lamp");
    EXPECT_EQ(lamp.rangeAtAwake, 4);
}

TEST_F(HallTest, HasValuesFromElementsStylesAndAttributes) {
    EXPECT_EQ(lamp.mood, Mood::Wild);
    EXPECT_NEAR(lamp.tint.g, 0.5, 0.01);
    EXPECT_FLOAT_EQ(lamp.tint.a, 0.5);
    ASSERT_EQ(lamp.bulbs.size(), 2u);
    EXPECT_EQ(lamp.bulbs[0].color, "red");
    EXPECT_EQ(lamp.bulbs[1].power, 6);
}

TEST_F(HallTest, FindsWhatFieldsReferTo) {
    ASSERT_EQ(lamp.near.size(), 2u);
    EXPECT_EQ(lamp.near[0]->tag, "End") << "the root of another layout";
    EXPECT_EQ(lamp.near[1]->name, "deep") << "children go into the slot";
    EXPECT_EQ(lamp.twin->range, 9);
}

TEST_F(HallTest, SetsAttributesOfParts) {
    const Object& hook = PartOf(lamp.Owner(), "hook");
    EXPECT_EQ(hook.tag, "Hook");
    ApplyStyle(lamp.Owner(), "dim");
    EXPECT_EQ(lamp.range, 1);
    EXPECT_EQ(hook.tag, "Dim");
}

TEST_F(LayoutTest, MayHaveStylesOfItsOwn) {
    Use({{"theme", R"(<theme><element name="light"><Lamp range="4"/></element>
             <style name="far" range="10"/><style name="near" range="2"/></theme>)"},
         {"Own", R"(<object><theme>
                 <color name="dusk" value="#0000ff"/>
                 <element name="lantern" base="light" style="far"><Lamp tint="dusk"/></element>
                 <style name="far" range="20"/>
             </theme><lantern name="own"/><use name="other" layout="Other"/></object>)"},
         {"Other", R"(<object><light name="lamp" style="far"/></object>)"}});
    const Object& built = Build("Own");
    ASSERT_EQ(built.Children().size(), 2u);
    Lamp& own = PartOf(built, "own").Need<Lamp>();
    EXPECT_EQ(own.range, 20);
    EXPECT_EQ(own.tint.b, 1);
    EXPECT_EQ(PartOf(built, "other/lamp").Need<Lamp>().range, 10) << "as in the theme";
    ApplyStyle(own.Owner(), "near");
    EXPECT_EQ(own.range, 2);
    ApplyStyle(own.Owner(), "far");
    EXPECT_EQ(own.range, 20);
}

TEST_F(LayoutTest, NamesFileAndLineOfMistakesAndBuildsTheRest) {
    Use({{"Bad", R"(<object name='bad'>
<Lamp range='far' colour='red'/>
<Lmp/>
<lump/>
<object name='good' wing.tag='a'/>
<Lamp><bulbs><bulb
power='1' colour='red'/></bulbs>
<bulb/></Lamp></object>)"}});
    const Object* bad = Instantiate("Bad");
    ASSERT_TRUE(bad);
    EXPECT_TRUE(bad->Find("good"));
    EXPECT_THAT(Layout::TakeProblems(),
                testing::UnorderedElementsAre(
                    "Bad.xml:2: range=\"far\" is not a number in range",
                    "Bad.xml:2: <Lamp> has no field \"colour\"", "Bad.xml:3: unknown component <Lmp>",
                    "Bad.xml:4: unknown element <lump>", "Bad.xml:5: <object> has no part \"wing\"",
                    "Bad.xml:6: <bulb> has no field \"colour\"", "Bad.xml:6: <Lamp> has no field \"bulb\""));
}

TEST_F(LayoutTest, EndsWhatContainsItself) {
    Use({{"theme", "<theme><element name='egg' base='hen'/><element name='hen' base='egg'/></theme>"},
         {"Circle", "<object><egg name='egg'/></object>"},
         {"Self", "<object><use layout='Self'/></object>"}});
    for (const char* layout : {"Circle", "Self"}) {
        EXPECT_TRUE(Instantiate(layout)) << layout;
        EXPECT_EQ(Layout::TakeProblems().size(), 1u) << layout;
    }
}

TEST_F(LayoutTest, BuildsNothingOfWhatIsNoXml) {
    Use({{"Broken", "<object>\n<oops></object>"}});
    EXPECT_FALSE(Instantiate("Broken"));
    EXPECT_THAT(Layout::TakeProblems(), ElementsAre(HasSubstr("Broken.xml:2")));
}

class LaneSceneTest : public LayoutTest {
protected:
    LaneSceneTest() {
        Use({{"Scene/Lane", "<scene><object name='lane'><Lamp/></object><object name='hall'/></scene>"}});
    }
    void Frame() { World::RunFrame(0.02f); }
    // Beside the scene that there is. Null when it can't be built.
    Scene* Load(const char* name) {
        Scene* loaded = nullptr;
        Scene::Load(name, LoadMode::Additive, [&](Scene* scene) { loaded = scene; });
        Frame();
        return loaded;
    }
};

TEST_F(LaneSceneTest, LoadsBetweenFramesAndTellsOfIt) {
    std::vector<std::string> loaded;
    const auto listening = Scene::Loaded().Add([&](Scene& scene, LoadMode) { loaded.push_back(scene.name); });
    bool isMissing = false;
    Scene::Load("Lane", LoadMode::Additive);
    Scene::Load("Nowhere", LoadMode::Additive, [&](const Scene* scene) { isMissing = !scene; });
    EXPECT_THAT(loaded, IsEmpty());
    Frame();
    EXPECT_THAT(loaded, ElementsAre("Lane"));
    EXPECT_TRUE(isMissing);
}

TEST_F(LaneSceneTest, IsFoundWhileItIsVisible) {
    Scene* lane = Load("Lane");
    ASSERT_TRUE(lane);
    EXPECT_TRUE(lane->FindOnRoots<Lamp>());
    EXPECT_EQ(World::Find<Lamp>(), lane->FindOnRoots<Lamp>());
    lane->SetVisible(false);
    EXPECT_FALSE(World::Find<Lamp>());
}

TEST_F(LaneSceneTest, LeavesOthersAloneWhenItGoes) {
    Object::Create("stays");
    const Handle<Scene> lane = Load("Lane");
    ASSERT_TRUE(lane);
    Scene::Unload(lane);
    Frame();
    EXPECT_FALSE(lane);
    EXPECT_EQ(Scene::Active().Roots().size(), 1u);
}

}
