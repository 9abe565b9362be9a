#include "WindowTest.h"

#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/MainThread.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/Toggle.h"
#include "engine/platform/Program.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Layout.h"
#include "game/core/signal/SignalMgr.h"
#include "game/ui/framework/AvatarCacher.h"
#include "game/ui/framework/PoolManager.h"
#include "game/ui/framework/widgets/LevelStarView.h"
#include "game/ui/framework/widgets/PageView.h"
#include "game/ui/framework/widgets/RedDotControl.h"
#include "game/ui/framework/widgets/TempWindow.h"
#include "game/ui/framework/widgets/UICostButton.h"

using namespace engine;

namespace game {

namespace {

class WidgetTest : public WindowTest {
protected:
    // A layout of this text, with the game's theme.
    Object& Build(std::string text) {
        auto theme = ReadFile(Assets::PackageFolder() / "layouts/theme.xml");
        Layout::SetSource(
            [=](std::string_view path) { return path == "theme" ? theme : std::optional(text); });
        Object* built = Instantiate("Test", &ui->Owner());
        Frames(1);
        return *built;
    }
};

}

TEST_F(WidgetTest, ViewsNameWhatTheyMiss) {
    struct Panel final : View {
        Part<Button> ok{this, "ok"};
        Part<engine::Text> okLabel{this, "ok"}, title{this, "title"};
        Part<> extra{this, "extra", Optional};
    };
    Object& object = Build("<box><image name='ok'/><cost-button><text name='title'/></cost-button></box>");
    auto& panel = object.Add<Panel>();
    EXPECT_THAT(panel.MissingParts(), testing::ElementsAre("Button \"ok\"", "Text \"ok\"", "Text \"title\""))
        << "what lies inside another view is that one's";
    EXPECT_FALSE(panel.extra);
    EXPECT_THROW(panel.title->SetText("?"), Fault);
}

TEST_F(WidgetTest, PagesFollowTabsAndButtons) {
    Object& object =
        Build("<box size='1000 600'><row name='tabs'><ToggleGroup/><tab on='true'/><tab/><tab/></row>"
              "<button name='left'/><button name='right'/>"
              "<box name='pages' anchor='fill'><PageView tabs='tabs' left='left' right='right'/>"
              "<box name='a' anchor='fill'/><box name='b' anchor='fill'/><box name='c' "
              "anchor='fill'/></box></box>");
    auto& pages = object.Find("pages")->Need<PageView>();
    auto seen = [&] {
        std::string names;
        for (auto& page : pages.Owner().Children())
            if (page->IsActiveSelf())
                names += Concat(page->name, page->rect->AnchoredPosition().x < 0   ? "<"
                                            : page->rect->AnchoredPosition().x > 0 ? ">"
                                                                                   : "");
        return names;
    };
    EXPECT_EQ(seen(), "a");
    object.Find("tabs")->Children()[2]->Need<Toggle>().Click();
    EXPECT_EQ(seen(), "ac>");
    Frames(3, 0.2f);
    EXPECT_EQ(seen(), "c");
    object.Find("left")->Need<Button>().Click();
    object.Find("left")->Need<Button>().Click();
    EXPECT_EQ(seen(), "a>c") << "round and round, one at a time";
    Frames(3, 0.2f);
    EXPECT_EQ(pages.Current(), 0);
}

TEST_F(WidgetTest, PanelsCallBackOnceTheyHaveMoved) {
    auto& panel = Build("<box active='false'><TempWindow/><CanvasGroup/>"
                        "<object name='leave'><FadeTransition target='../.' destValue='0' "
                        "duration='0.5'/></object></box>")
                      .Need<TempWindow>();
    int shown = 0, hidden = 0;
    panel.Hide([&] { hidden++; });
    EXPECT_EQ(hidden, 0) << "it is hidden already";
    panel.Show([&] { shown++; });
    EXPECT_EQ(shown, 1);
    panel.Hide([&] { hidden++; });
    Frames(2, 0.2f);
    EXPECT_EQ(hidden, 0);
    Frames(2, 0.2f);
    EXPECT_EQ(hidden, 1);
    EXPECT_FALSE(panel.Owner().IsActiveSelf());
}

TEST_F(WidgetTest, SmallOnesShowTheirNumbers) {
    Object& object = Build("<box><badge name='dot'/><stars name='stars'/><cost-button name='buy'/></box>");
    auto textOf = [&](const char* path) { return object.Find(path)->Need<engine::Text>().Shown(); };
    auto& dot = object.Find("dot")->Need<RedDotControl>();
    for (auto [num, text] : {std::pair(3, "3"), {0, ""}, {-2, ""}, {99, "99"}, {1234, "99+"}}) {
        dot.Show(num);
        EXPECT_EQ(textOf("dot/count"), text);
    }
    dot.Hide();
    EXPECT_FALSE(dot.HasShow());

    auto& stars = object.Find("stars")->Need<LevelStarView>();
    for (int level : {0, 2, 9}) {
        stars.SetLevel(level);
        int bright = 0;
        for (auto& star : stars.Owner().Children()) bright += star->Need<Image>().SpriteName() == "ico-star";
        EXPECT_EQ(bright, std::min(level, 5));
    }
    stars.ShowLevelAnim(6);

    auto& buy = object.Find("buy")->Need<UICostButton>();
    buy.SetCost({CostType::Coin, 1500}, "Buy", 25);
    EXPECT_EQ(object.FindDeep("cost")->Need<engine::Text>().Shown(), "1,500");
    EXPECT_EQ(object.FindDeep("origin")->Need<engine::Text>().Shown(), "2,000");
    buy.SetCost({CostType::Coin, 1500}, "Buy");
    EXPECT_FALSE(object.FindDeep("origin")->IsActiveSelf());
}

TEST_F(WidgetTest, PlacesInRowsAndWithThePointer) {
    Object& object = Build("<box><object name='grid'><GridInWorld row='2' col='3' spacex='1.5' spacez='2'/>"
                           "<object/><object/><object/><object/><object name='fifth'/></object>"
                           "<box name='far'><TiltMoveUI moveRange='100 50' smoothTime='0.2'/></box></box>");
    EXPECT_EQ(object.FindDeep("fifth")->LocalPosition(), Vec3(1.5f, 0, 2));
    Input::Hover({float(Screen::Width()), 0});
    Frames(200);
    const Vec2 place = object.Find("far")->rect->AnchoredPosition();
    EXPECT_NEAR(place.x, 100, 0.1f);
    EXPECT_NEAR(place.y, -50, 0.1f);
}

TEST_F(WidgetTest, LinksAreToldToWhoListens) {
    Build("<text name='mail' size='600 60' text='&lt;link=club7>Join the club "
          "today&lt;/link>'><TextSelector/></text>");
    std::string told;
    auto signal = SignalMgr::Subscribe<EGameEvent::OnClickLink>([&](std::string id) { told += id; });
    Click("mail");
    EXPECT_EQ(told, "club7");
    for (const char* address : {"file:///etc/passwd", "javascript:alert(1)", "--help", "ftp://host/"})
        EXPECT_FALSE(OpenInBrowser(address));
}

TEST_F(WidgetTest, CellsAreUsedAgain) {
    PoolManager& pool = PoolManager::Instance();
    Object& list = Build("<box name='cell'/>");
    Object* cells[3];
    for (Object*& cell : cells) cell = pool.AddItemFromPool("Test", &list);
    pool.RemoveItemFromPool("Test", *cells[1]);
    pool.RemoveItemFromPool("Test", *cells[0]);
    EXPECT_FALSE(cells[0]->IsActiveSelf());
    EXPECT_EQ(pool.AddItemFromPool("Test", &list), cells[1]) << "the first that was given back";
    Destroy(*cells[0]);
    EXPECT_NE(pool.AddItemFromPool("Test", &list), nullptr) << "one may go with its window";
    pool.ClearData();
}

TEST_F(WindowTest, EveryRequestForAnAvatarIsAnswered) {
    AvatarCacher& avatars = AvatarCacher::Instance();
    std::string answers;
    auto ask = [&](const char* user, int avatarId, const char* url) {
        avatars.GetPlayerAvatar(user, "", avatarId, url,
                                [&](const std::string& userId, const AvatarPicture& picture) {
                                    answers += picture.sprite ? userId + " " : "? ";
                                });
    };
    ask("own", 5, "");
    EXPECT_EQ(answers, "own ");
    const char* nowhere = "http://127.0.0.1:1/picture.png";
    ask("other", 0, nowhere);
    ask("other", 0, nowhere);
    EXPECT_EQ(answers, "own ");
    for (int i = 0; i < 2000 && answers.size() < 16; i++) {
        MainThread::RunPosted();
        usleep(1000);
    }
    EXPECT_EQ(answers, "own other other ") << "with the default picture";
    ask("gone", 0, nowhere);
    avatars.Clear();
    for (int i = 0; i < 50; i++) {
        MainThread::RunPosted();
        usleep(1000);
    }
    EXPECT_EQ(answers, "own other other ");
}

}
