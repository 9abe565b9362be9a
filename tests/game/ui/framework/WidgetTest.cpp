#include "WindowTest.h"

#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/MainThread.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/Toggle.h"
#include "engine/platform/Program.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Layout.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/AvatarCacher.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/framework/PoolManager.h"
#include "game/ui/framework/widgets/Carousel.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "game/ui/framework/widgets/LevelStarView.h"
#include "game/ui/framework/widgets/ListView.h"
#include "game/ui/framework/widgets/PageView.h"
#include "game/ui/framework/widgets/RedDotControl.h"
#include "game/ui/framework/widgets/TabBar.h"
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
    Object& object = Build("<box size='1000 600'><tabs name='tabs'><tab on='true'/><tab/><tab/></tabs>"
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

    auto& tabs = object.Find("tabs")->Need<TabBar>();
    EXPECT_EQ(tabs.Current(), 0) << "tabs follow the buttons";
    tabs.allows = [](int tab) { return tab != 1; };
    object.Find("tabs")->Children()[1]->Need<Toggle>().Click();
    EXPECT_EQ(tabs.Current(), 0) << "not allowed";
    EXPECT_EQ(seen(), "a");
}

TEST_F(WidgetTest, PagesFollowAFinger) {
    Object& object = Build("<pages anchor='fill' swipes='true'><box name='a'/><box name='b'/></pages>");
    auto& pages = object.Need<PageView>();
    auto swipe = [&](float by) {
        const Vec2 middle{float(Screen::Width()) / 2, float(Screen::Height()) / 2};
        Input::Press(0, middle);
        Frames(1);
        for (int step = 1; step <= 5; step++) {
            Input::Move(0, middle + Vec2{by * float(step) / 5, 0});
            Frames(1);
        }
        Input::Release(0, middle + Vec2{by, 0});
        Frames(20);
        return pages.Current();
    };
    const float width = float(Screen::Width());
    EXPECT_EQ(swipe(-width * 0.1f), 0) << "too short";
    EXPECT_FALSE(object.Find("b")->IsActiveSelf());
    EXPECT_EQ(swipe(-width * 0.4f), 1);
    EXPECT_FALSE(object.Find("a")->IsActiveSelf());
    EXPECT_EQ(swipe(-width * 0.4f), 1) << "there are no more";
    EXPECT_EQ(object.Find("b")->rect->AnchoredPosition().x, 0);
    EXPECT_EQ(swipe(width * 0.4f), 0);
}

TEST_F(WidgetTest, CardsComeToRestInTheMiddle) {
    Object& object = Build("<box><carousel name='cards' size='1000 400'><box name='a' size='600 400'/>"
                           "<box name='b' size='600 400'/><box name='c' size='600 400'/></carousel>"
                           "<page-dots name='dots'/></box>");
    auto& cards = object.Find("cards")->Need<Carousel>();
    std::string changes;
    cards.changed.Connect(&cards, [&](int card) { changes += std::to_string(card); });
    auto middle = [&](const char* name) {
        return object.Find("cards")->ToLocal(object.FindDeep(name)->Position()).x;
    };
    Frames(2);
    EXPECT_NEAR(middle("a"), 0, 1);
    cards.ChangeTo(2);
    Frames(20);
    EXPECT_NEAR(middle("c"), 0, 1);
    cards.ChangeTo(3);
    auto& view = object.Find("cards")->Need<ScrollView>();
    view.dragBegan.Raise();
    view.Shift({100, 0});
    view.dragEnded.Raise();
    Frames(20);
    EXPECT_NEAR(middle("b"), 0, 1) << "a short pull is enough";
    Frames(5);
    Input::Hover(Canvas::Main().ToScreen(object.Position()));
    Input::Scroll(-1);
    Frames(25);
    EXPECT_NEAR(middle("c"), 0, 1) << "the wheel";
    EXPECT_EQ(changes, "212");
}

TEST_F(WidgetTest, CardsFollowAFingerThatBeginsOnTheirArrow) {
    Object& object = Build("<box><carousel name='cards' size='900 400' right='after'><box size='600 400'/>"
                           "<box size='600 400'/><box size='600 400'/></carousel>"
                           "<icon-button name='after' position='380 0'/></box>");
    const Vec2 arrow = Canvas::Main().ToScreen(object.Find("after")->Position());
    Input::Press(0, arrow);
    Frames(1);
    Input::Move(0, arrow - Vec2{100, 0});
    Frames(1);
    Input::Release(0, arrow - Vec2{100, 0});
    Frames(1);
    EXPECT_EQ(object.Find("cards")->Need<Carousel>().Current(), 1);
}

TEST_F(WidgetTest, BeyondTheLastCardTheArrowOnlyLetsThemSpringBack) {
    Object& object =
        Build("<box><carousel name='cards' size='900 400' left='before'><box name='0' size='600 400'/>"
              "<box size='600 400'/></carousel><icon-button name='before' position='0 400'/></box>");
    const auto place = [&] { return object.ToLocal(object.FindDeep("0")->Position()).x; };
    Frames(2);
    Click("before");
    EXPECT_GT(place(), 20);
    Frames(30);
    EXPECT_NEAR(place(), 0, 1);
}

TEST_F(WidgetTest, CardsFollowAWindowThatIsMaximised) {
    Object& object =
        Build("<carousel anchor='fill'><box name='0' size='900 400'/><box size='900 400'/></carousel>");
    Frames(2);
    Screen::SetSize(1920, 1080);
    Frames(1);
    EXPECT_NEAR(object.ToLocal(object.FindDeep("0")->Position()).x, 0, 1) << "in the first picture already";
}

TEST_F(WidgetTest, SmallerNeighboursHaveEvenGaps) {
    Screen::SetSize(1920, 1080);
    Object& object =
        Build("<carousel anchor='fill' shrink='0.5' wraps='true'><box name='0' size='600 400'/>"
              "<box name='1' size='600 400'/><box name='2' size='600 400'/><box name='3' size='600 400'/>"
              "<box name='4' size='600 400'/></carousel>");
    auto edge = [&](const char* name, int corner) {
        return object.ToLocal(object.FindDeep(name)->rect->WorldCorners()[std::size_t(corner)]).x;
    };
    for (int again = 0; again < 3; again++) {
        Frames(2);
        EXPECT_NEAR(edge("1", 0) - edge("0", 2), edge("2", 0) - edge("1", 2), 1);
        EXPECT_NEAR(edge("4", 2), -edge("1", 0), 1);
    }
    Screen::SetSize(1920, 800);
    Frames(1);
    EXPECT_NEAR(edge("4", 2), -edge("1", 0), 1) << "in the first picture already";
    object.Need<Carousel>().ChangeTo(1);
    Frames(30);
    EXPECT_NEAR(edge("2", 0) - edge("1", 2), edge("3", 0) - edge("2", 2), 1);
}

TEST_F(WidgetTest, CardsInARingHaveNeighboursOnBothSides) {
    Object& object =
        Build("<box><carousel name='cards' size='1000 400' wraps='true'><box name='0' size='600 400'/>"
              "<box name='1' size='600 400'/><box name='2' size='600 400'/></carousel></box>");
    Object& cards = *object.Find("cards");
    auto& view = cards.Need<ScrollView>();
    auto place = [&](int card) {
        return cards.ToLocal(object.FindDeep(std::to_string((card + 3) % 3))->Position()).x;
    };
    Frames(2);
    const float next = place(1);
    EXPECT_GT(next, 500);
    for (int way : {1, -1}) {
        for (int turn = 0; turn < 7; turn++) {
            const int card = (cards.Need<Carousel>().Current() + way + 3) % 3;
            view.dragBegan.Raise();
            view.Shift({-100.f * float(way), 0});
            view.dragEnded.Raise();
            Frames(30);
            ASSERT_EQ(cards.Need<Carousel>().Current(), card);
            ASSERT_NEAR(place(card), 0, 1);
            ASSERT_NEAR(place(card + 1), next, 1);
            ASSERT_NEAR(place(card - 1), -next, 1);
        }
    }
}

TEST_F(WidgetTest, QuickTurnsOfARingEndInTheMiddle) {
    Object& object =
        Build("<box><carousel name='cards' size='1000 400' wraps='true' left='before' right='after'>"
              "<box name='0' size='600 400'/><box name='1' size='600 400'/>"
              "<box name='2' size='600 400'/><box name='3' size='600 400'/></carousel>"
              "<icon-button name='before' position='0 400'/>"
              "<icon-button name='after' position='200 400'/></box>");
    Object& cards = *object.Find("cards");
    for (const char* arrow : {"before", "after"})
        for (const int pause : {1, 2, 4}) { // frames
            SCOPED_TRACE(Concat(arrow, ' ', pause));
            for (int turn = 0; turn < 6; turn++) {
                Click(arrow);
                Frames(pause);
            }
            Frames(60);
            const std::string middle = std::to_string(cards.Need<Carousel>().Current());
            EXPECT_NEAR(cards.ToLocal(object.FindDeep(middle)->Position()).x, 0, 1);
        }
}

TEST_F(WidgetTest, ListsMakeOnlyTheRowsInSight) {
    Object& object = Build("<box><list name='list' size='600 1000' spacing='10'/></box>");
    // Every tenth row is twice as high.
    Layout::SetSource(
        [theme = ReadFile(Assets::PackageFolder() / "layouts/theme.xml")](std::string_view path) {
            return path == "theme"  ? theme
                   : path == "Head" ? std::optional<std::string>("<box size='600 190'/>")
                                    : std::optional<std::string>("<box size='600 90'/>");
        });
    auto& list = object.Find("list")->Need<ListView>();
    int filled = 0;
    auto note = [&](Object& cell, int row) {
        filled++;
        cell.name = std::to_string(row);
    };
    list.AddKind<Object>("Head", note);
    list.AddKind<Object>("Row", note);
    list.kindOf = [](int row) { return row % 10 ? 1 : 0; };
    auto seen = [&] {
        std::vector<int> rows;
        for (int row = 0; row < list.Count(); row++)
            if (list.Cell(row)) rows.push_back(row);
        return rows.empty() ? std::string() : Concat(rows.front(), "-", rows.back());
    };
    auto top = [&](int row) { return 500 - list.Owner().ToLocal(list.Cell(row)->Position()).y; };
    list.Show(1000);
    EXPECT_EQ(seen(), "0-8");
    EXPECT_LE(filled, 10);
    list.JumpTo(500);
    EXPECT_EQ(seen(), "500-508");
    EXPECT_NEAR(top(500), 10, 1);
    Frames(3);
    EXPECT_NEAR(top(500), 10, 1);
    list.Cell(500)->rect->SetSize({600, 290});
    Frames(2);
    EXPECT_NEAR(top(501), 310, 1) << "rows may grow";
    list.Show(400, ListView::Place::Kept);
    EXPECT_EQ(list.Cell(399) != nullptr, true) << "the end of a shorter list";
    EXPECT_LT(object.FindDeep("content")->Children().size(), 16u) << "used again";
    list.Show(0);
    EXPECT_EQ(seen(), "");
}

TEST_F(WidgetTest, ListsOfHighRowsMakeNoneInVain) {
    auto& list = Build("<box><list name='list' size='600 1000'/></box>").Find("list")->Need<ListView>();
    Layout::SetSource(
        [theme = ReadFile(Assets::PackageFolder() / "layouts/theme.xml")](std::string_view path) {
            return path == "theme" ? theme : std::optional<std::string>("<box size='600 400'/>");
        });
    int filled = 0;
    list.AddKind<Object>("Row", [&](Object&, int) { filled++; });
    list.Show(100);
    EXPECT_EQ(filled, 3);
}

TEST_F(WidgetTest, AFingerOnARowMeansWhatStoodThere) {
    auto& list = Build("<box><list name='list' size='600 1000'/></box>").Find("list")->Need<ListView>();
    Layout::SetSource(
        [theme = ReadFile(Assets::PackageFolder() / "layouts/theme.xml")](std::string_view path) {
            return path == "theme" ? theme : std::optional<std::string>("<button size='600 200' text='-'/>");
        });
    std::vector<std::string> names{"Ann", "Ben", "Cleo"};
    std::string greeted;
    list.AddKind<Button>("Row", [&](Button& button, int row) {
        button.Owner().GetInChildren<engine::Text>()->SetText(names[std::size_t(row)]);
        button.clicked.Clear();
        button.clicked.Connect(&button, [&, row] { greeted += names[std::size_t(row)] + " "; });
    });
    list.Show(3);
    Frames(1);
    const Vec2 place = Canvas::Main().ToScreen(list.Cell(0)->ToWorld({0, -100, 0}));
    const auto touchWhile = [&](const std::function<void()>& change) {
        Input::Press(0, place);
        Frames(1);
        change();
        list.Show(int(names.size()), ListView::Place::Kept);
        Frames(1);
        Input::Release(0, place);
        Frames(30);
    };
    touchWhile([&] { names.erase(names.begin()); });
    EXPECT_EQ(greeted, "") << "Ann has gone";
    touchWhile([&] { names.pop_back(); });
    EXPECT_EQ(greeted, "Ben ") << "a row that stays hears it";
}

TEST_F(WidgetTest, CountdownsEndOnce) {
    struct {
        CountdownFormat format;
        double seconds;
        const char* text;
    } const cases[] = {
        {CountdownFormat::Clock, 6.2, "00:00:07"},
        {CountdownFormat::Clock, 3725, "01:02:05"},
        {CountdownFormat::Clock, -5, "00:00:00"},
        {CountdownFormat::Long, 90061, "1d 1h 1m 1s"},
    };
    for (auto& test : cases) EXPECT_EQ(FormatCountdown(test.format, test.seconds), test.text);

    Object& object = Build("<text><CountdownLabel format='clock'/></text>");
    auto& label = object.Need<CountdownLabel>();
    int ends = 0;
    label.ended.Connect(&label, [&] {
        if (++ends == 1) label.CountDown(Countdown(1)); // a shop's next offer
    });
    label.CountDown(Countdown(2));
    Frames(3, 0.5f);
    EXPECT_EQ(object.Need<engine::Text>().Shown(), "00:00:01");
    object.SetActive(false);
    Frames(3, 0.5f);
    EXPECT_EQ(ends, 0);
    object.SetActive(true);
    Frames(1);
    EXPECT_EQ(ends, 1) << "time goes on while it is hidden";
    Frames(5, 0.5f);
    EXPECT_EQ(ends, 2);
}

TEST_F(WidgetTest, ACountdownThatIsAlwaysOverEndsNowAndThen) {
    auto& label = Build("<text><CountdownLabel/></text>").Need<CountdownLabel>();
    int ends = 0;
    label.ended.Connect(&label, [&] {
        ends++;
        label.CountDown(Countdown(0)); // the server's answer
    });
    label.CountDown(Countdown(0));
    Frames(1);
    EXPECT_EQ(ends, 1) << "at once";
    Frames(100, 0.1f);
    EXPECT_GE(ends, 3);
    EXPECT_LE(ends, 5);
}

TEST_F(WidgetTest, PanelsCallBackOnceTheyHaveMoved) {
    auto& panel = Build("<box active='false'><TempWindow/><CanvasGroup/><button name='leave game'/>"
                        "<object name='leave'><FadeTransition target='../.' destValue='0' "
                        "duration='0.5'/></object></box>")
                      .Need<TempWindow>();
    int shown = 0, hidden = 0;
    panel.Hide([&] { hidden++; });
    EXPECT_EQ(hidden, 0) << "it is hidden already";
    panel.Show([&] { shown++; });
    EXPECT_EQ(shown, 1);
    const Vec2 middle = Canvas::Main().ToScreen(panel.Owner().Position());
    EXPECT_TRUE(CanvasInput::TargetAt(middle));
    panel.Hide([&] { hidden++; });
    Frames(2, 0.2f);
    EXPECT_EQ(hidden, 0);
    EXPECT_FALSE(CanvasInput::TargetAt(middle)) << "it is on its way out";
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

    Module<UserInfoKeeper>::Create(); // who pays
    auto& buy = object.Find("buy")->Need<UICostButton>();
    buy.Sell({CostType::Coin, 1500}, "Buy", {}, 25);
    EXPECT_EQ(object.FindDeep("cost")->Need<engine::Text>().Shown(), "1,500");
    EXPECT_EQ(object.FindDeep("origin")->Need<engine::Text>().Shown(), "2,000");
    buy.Sell({CostType::Coin, 1500}, "Buy", {});
    EXPECT_FALSE(object.FindDeep("origin")->IsActiveSelf());
    Module<UserInfoKeeper>::Destroy();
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

TEST_F(WidgetTest, TwoPagesTakeTurns) {
    Object& object =
        Build("<box size='400 100'><button name='left'/><button name='right'/><box name='pages' "
              "size='400 100'><ScrollViewSwitch btnLeft='left' btnRight='right' parentTrans='.'/>"
              "<box name='a' size='400 100'/><box name='b' size='400 100'/></box></box>");
    const auto places = [&] {
        std::string text;
        for (auto& page : object.Find("pages")->Children())
            text += Concat(page->name, int(std::lround(page->rect->AnchoredPosition().x)), " ");
        return text;
    };
    const auto press = [&](const char* button) { object.Find(button)->Need<Button>().Click(); };
    EXPECT_EQ(places(), "a0 b400 ");
    press("left");
    Frames(5);
    press("left");
    Frames(30);
    EXPECT_EQ(places(), "a-400 b0 ") << "the second one came too early";
    press("right");
    Frames(2);
    EXPECT_LT(object.Find("pages")->Find("a")->rect->AnchoredPosition().x, 0) << "from the left";
    Frames(30);
    EXPECT_EQ(places(), "a0 b400 ");
}

TEST_F(WidgetTest, FollowTheShapeOfTheScreen) {
    const struct {
        int width, height;
        float header, height1920; // scales
    } cases[] = {{1080, 1920, 1, 1}, {1440, 1920, 4 / 3.f, 1}, {1080, 2400, 1, 1.25f}};
    for (const auto& test : cases) {
        Screen::SetSize(test.width, test.height);
        Frames(2);
        Object& object = Build("<box anchor='fill'><box name='header' size='1080 100'><TokenTopScale/></box>"
                               "<box name='high'><MatchScreenHeight/></box></box>");
        Frames(2);
        EXPECT_FLOAT_EQ(object.Find("header")->LocalScale().x, test.header) << test.width;
        const auto corners = object.Find("high")->rect->WorldCorners();
        const Canvas& canvas = Canvas::Main();
        const Vec2 size = canvas.ToScreen(corners[2]) - canvas.ToScreen(corners[0]);
        EXPECT_NEAR(size.y, float(test.height), 1) << test.height;
        EXPECT_FLOAT_EQ(object.Find("high")->LocalScale().x, test.height1920) << test.height;
    }
    Screen::SetSize(1080, 1920);
}

}
