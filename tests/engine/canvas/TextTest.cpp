/*
 * Checks that links inside a text can be tapped, and that texts with a key change with the
 * language while plain ones stay. The translations are static state shared with other tests, so a
 * fixture loads them before each test and clears them after it.
 */
#include "engine/canvas/Text.h"

#include "engine/base/Localization.h"
#include "tests/engine/canvas/CanvasTest.h"

using namespace engine;

namespace {

TEST_F(CanvasTest, LinksInTextsCanBeTouched) {
    Object& object =
        Build("<text size='600 60' align='left' text='&lt;link=club7>Join&lt;/link> us'><TextLinks/></text>");
    std::string clicked;
    TextLinks& links = object.Need<TextLinks>();
    links.clicked.Connect(&links, [&](const TextLink& link) { clicked += link.id + " " + link.text; });
    const Vec2 center = CenterOf(object);
    Tap(center + Vec2{250, 0}); // behind the text
    EXPECT_EQ(clicked, "");
    Tap(center - Vec2{280, 0});
    EXPECT_EQ(clicked, "club7 Join");
}

class TranslatedTextTest : public CanvasTest {
protected:
    TranslatedTextTest() {
        Localization::Import("Key,Type,Desc,English [en],Chinese [zh]\nplay,,,Play,开始\n", ',');
        // Languages are chosen by the name in the column's head. The code in brackets is what
        // Fonts::Language gives back.
        Localization::SetLanguage("English");
    }
    ~TranslatedTextTest() override {
        Localization::SetLanguage("English");
        Localization::Clear();
    }
};

TEST_F(TranslatedTextTest, FollowsTheLanguage) {
    Object& page =
        Build("<row size='900 100'><button name='a' key='play'/><text name='b' text='Marlow'/></row>");
    // The button brings this part along; the markup doesn't name it. The reference is kept through
    // the change, so the same label has to show the new word.
    const Text& label = PartOf(page, "label").Need<Text>();
    EXPECT_EQ(label.Shown(), "Play");
    Localization::SetLanguage("Chinese");
    EXPECT_EQ(label.Shown(), "开始");
    EXPECT_EQ(Fonts::Language(), "zh");
    EXPECT_EQ(PartOf(page, "b").Need<Text>().Shown(), "Marlow") << "a name";
}

}
