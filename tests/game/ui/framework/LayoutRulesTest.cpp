#include "tools/stage/LayoutRules.h"

#include "engine/assets/Assets.h"
#include "engine/base/Concat.h"
#include "engine/base/Files.h"
#include "engine/canvas/Canvas.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Layout.h"
#include "engine/scene/World.h"
#include "game/ui/framework/WindowBase.h"

#include <gmock/gmock.h>

using namespace engine;

class RulesTestWindow final : public game::WindowBase {};
REGISTER_COMPONENT(RulesTestWindow)

TEST(LayoutRules, NameWhatIsOutOfPlaceAndNothingElse) {
    const struct {
        const char* layout; // on a screen of 1080 by 1920
        const char* fault;  // the end of what is told, or empty
    } cases[] = {
        {"<text text='Balls, pins and parts' fit='both' position='500 0'/>", "is cut off"},
        {"<text text='Far out of sight' fit='both' position='2000 0'/>", ""},
        {"<icon-button position='520 0'/>", "is cut off"},
        {"<text text='12,345,678' style='one-line' fontSize='60' size='80 80'/>", "has no room"},
        {"<text text='Shrinks, and then wraps' size='260 80'/>", ""},
        {"<well size='120 80'><text text='Balls and pins' fit='both'/></well>",
         "runs over RulesTestWindow /0"},
        {"<scroll size='400 100'><text text='one'/><text text='two'/><text text='three'/></scroll>", ""},

        {"<text text='Under' fit='both'/><well size='300 100'/>", "lies under RulesTestWindow /1"},
        {"<text text='Under' fit='both'/><text text='Over' fit='both'/>",
         "lies under RulesTestWindow /1 \"Over\""},
        {"<text text='Half under' fit='both'/><well size='100 100' position='70 0'/>",
         "lies under RulesTestWindow /1"},
        {"<text text='Under' fit='both'/><glass size='300 100'/>", ""},
        {"<text text='Struck' fit='both'><image color='loss' size='100 4'/></text>", ""},
        {"<text text='Dimmed' fit='both'/><image color='scrim' anchor='fill'/><text text='Over' fit='both'/>",
         ""},
        {"<button text='one'/><button text='two' position='0 80'/>", "/0 lies under RulesTestWindow /1"},
        {"<button text='one'/><button text='two' position='0 140'/>", ""},

        {"<well size='300 100'><text text='Dark' color='outline' fit='both'/></well>", "is pale"},
        {"<well size='300 100'><text text='Faint' color='text 0.4' fit='both'/></well>", "is pale"},
        {"<well size='300 100'><text text='Clear' color='note' fit='both'/></well>", ""},
        {"<image color='action' size='300 100'><text text='Bare' fit='both'/></image>", "is pale"},
        {"<image color='action' size='300 100'><text text='Outlined' outline='4' fit='both'/></image>", ""},
        {"<image color='title' size='300 100'><text text='Large' fontSize='60' fit='both'/></image>", ""},
        {"<text text='12,345' style='one-line' size='60 40'/>", "is small"},
        {"<text text='Two lines for want of room' fontSize='28' size='240 80'/>", ""},

        {"<text text='battle_total' fit='both'/>", "is raw"},
        {"<text text='{0} left' fit='both'/>", "is raw"},
        {"<text text='&lt;colour=red&gt;3&lt;/colour&gt;' fit='both'/>", "is raw"},
        {"<text text='&lt;color=#ff0000&gt;3&lt;/color&gt; &lt; 4' fit='both'/>", ""},
        {"<text text='{0}_' markup='false' fit='both'/>", ""},
    };
    const auto theme = ReadFile(Assets::PackageFolder() / "layouts/theme.xml");
    Screen::SetSize(1080, 1920);
    for (const auto& [layout, fault] : cases) {
        SCOPED_TRACE(layout);
        Layout::SetSource([&](std::string_view path) {
            return path == "theme" ? theme
                                   : std::optional(Concat("<box name='Test' anchor='fill'><RulesTestWindow/>",
                                                          layout, "</box>"));
        });
        Object* shown = Instantiate("Test", &Canvas::Main().Owner());
        ASSERT_TRUE(shown);
        for (int i = 0; i < 3; i++) World::RunFrame(0.1f, false);
        if (*fault)
            EXPECT_THAT(LayoutFaults(), testing::ElementsAre(testing::EndsWith(fault)));
        else
            EXPECT_THAT(LayoutFaults(), testing::IsEmpty());
        Destroy(*shown);
    }
    Layout::SetSource({});
    World::Quit();
}
