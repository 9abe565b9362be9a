// The small widgets that layouts use. Lists, pages and carousels have files of their own.
#include "WindowTest.h"

#include "engine/canvas/Image.h"
#include "engine/platform/Program.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/framework/PoolManager.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "game/ui/framework/widgets/LevelStarView.h"
#include "game/ui/framework/widgets/RedDotControl.h"
#include "game/ui/framework/widgets/TempWindow.h"
#include "game/ui/framework/widgets/UICostButton.h"

using namespace engine;

namespace game {

using WidgetTest = WindowTest;

// ---- views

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

// ---- countdowns

TEST_F(WidgetTest, CountdownsRoundUpAndEndAtZero) {
    const struct {
        CountdownFormat format;
        double seconds;
        const char* text;
    } cases[] = {
        {CountdownFormat::Clock, 6.2, "00:00:07"},
        {CountdownFormat::Clock, 3725, "01:02:05"},
        {CountdownFormat::Clock, -5, "00:00:00"},
        {CountdownFormat::Long, 90061, "1d 1h 1m 1s"},
    };
    for (const auto& [format, seconds, text] : cases) EXPECT_EQ(FormatCountdown(format, seconds), text);
}

TEST_F(WidgetTest, ACountdownEndsOnceAndGoesOnWhileItIsHidden) {
    Object& object = Build("<text><CountdownLabel format='clock'/></text>");
    auto& label = object.Need<CountdownLabel>();
    int ends = 0;
    label.ended.Connect(&label, [&] {
        ends++;
        if (ends == 1) label.CountDown(Countdown(1)); // a shop's next offer
    });
    label.CountDown(Countdown(2));
    Frames(3, 0.5f);
    EXPECT_EQ(object.Need<engine::Text>().Shown(), "00:00:01");
    object.SetActive(false);
    Frames(3, 0.5f);
    EXPECT_EQ(ends, 0);
    object.SetActive(true);
    Frames(1);
    EXPECT_EQ(ends, 1);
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

// ---- numbers

TEST_F(WidgetTest, DotsCountToNinetyNine) {
    const Object& badge = NeedChild(Build("<box><badge name='dot'/></box>"), "dot");
    auto& dot = badge.Need<RedDotControl>();
    const auto& count = NeedChild(badge, "count").Need<engine::Text>();
    for (const auto& [number, text] : {std::pair(3, "3"), {0, ""}, {-2, ""}, {99, "99"}, {1234, "99+"}}) {
        dot.Show(number);
        EXPECT_EQ(count.Shown(), text);
    }
    dot.Hide();
    EXPECT_FALSE(dot.HasShow());
}

TEST_F(WidgetTest, AsManyStarsShineAsThereAreLevels) {
    auto& stars = NeedChild(Build("<box><stars name='stars'/></box>"), "stars").Need<LevelStarView>();
    constexpr int kStars = 5;
    for (const int level : {0, 2, 9}) {
        stars.SetLevel(level);
        int bright = 0;
        for (const auto& star : stars.Owner().Children())
            if (star->Need<Image>().SpriteName() == "ico-star") bright++;
        EXPECT_EQ(bright, std::min(level, kStars));
    }
    EXPECT_NO_THROW(stars.ShowLevelAnim(kStars + 1));
}

TEST_F(WidgetTest, APriceButtonTellsTheFormerPriceOfADiscount) {
    Module<UserInfoKeeper>::Create(); // who pays
    const Object& button = NeedChild(Build("<box><cost-button name='buy'/></box>"), "buy");
    const Object& former = NeedDeep(button, "origin");
    auto& buy = button.Need<UICostButton>();
    constexpr int kDiscountPercent = 25;
    buy.Sell({CostType::Coin, 1500}, "Buy", {}, kDiscountPercent);
    EXPECT_EQ(NeedDeep(button, "cost").Need<engine::Text>().Shown(), "1,500");
    EXPECT_EQ(former.Need<engine::Text>().Shown(), "2,000");
    buy.Sell({CostType::Coin, 1500}, "Buy", {});
    EXPECT_FALSE(former.IsActiveSelf());
}

// ---- places

TEST_F(WidgetTest, AGridPutsItsChildrenInRows) {
    const Object& object = Build("<box><object><GridInWorld row='2' col='3' spacex='1.5' spacez='2'/>"
                                 "<object/><object/><object/><object/><object name='fifth'/></object></box>");
    EXPECT_EQ(NeedDeep(object, "fifth").LocalPosition(), Vec3(1.5f, 0, 2));
}

TEST_F(WidgetTest, WhatLiesDeepFollowsThePointer) {
    const Object& object =
        Build("<box><box name='far'><TiltMoveUI moveRange='100 50' smoothTime='0.2'/></box></box>");
    Input::Hover({float(Screen::Width()), 0});
    Frames(200);
    const Vec2 place = NeedChild(object, "far").rect->AnchoredPosition();
    EXPECT_NEAR(place.x, 100, 0.1f);
    EXPECT_NEAR(place.y, -50, 0.1f);
}

TEST_F(WidgetTest, HeadersAndPicturesFollowTheShapeOfTheScreen) {
    const struct {
        int width, height;
        float headerScale, pictureScale;
    } cases[] = {{1080, 1920, 1, 1}, {1440, 1920, 4 / 3.f, 1}, {1080, 2400, 1, 1.25f}};
    for (const auto& [width, height, headerScale, pictureScale] : cases) {
        SCOPED_TRACE(Concat(width, " by ", height));
        Screen::SetSize(width, height);
        Frames(2);
        const Object& object =
            Build("<box anchor='fill'><box name='header' size='1080 100'><TokenTopScale/></box>"
                  "<box name='picture'><MatchScreenHeight/></box></box>");
        Frames(2);
        EXPECT_FLOAT_EQ(NeedChild(object, "header").LocalScale().x, headerScale);
        const Object& picture = NeedChild(object, "picture");
        const auto corners = picture.rect->WorldCorners();
        const Canvas& canvas = Canvas::Main();
        EXPECT_NEAR(canvas.ToScreen(corners[2]).y - canvas.ToScreen(corners[0]).y, float(height), 1);
        EXPECT_FLOAT_EQ(picture.LocalScale().x, pictureScale);
    }
}

// ---- links

TEST_F(WidgetTest, LinksAreToldToWhoListens) {
    Build("<text name='mail' size='600 60' text='&lt;link=club7>Join the club today&lt;/link>'>"
          "<TextSelector/></text>");
    std::string told;
    const auto signal = SignalMgr::Subscribe<EGameEvent::OnClickLink>([&](std::string id) { told += id; });
    Click("mail");
    EXPECT_EQ(told, "club7");
}

TEST(Links, OnlyPagesOfTheWebOpenInTheBrowser) {
    for (const char* address : {"file:///etc/passwd", "javascript:alert(1)", "--help", "ftp://host/"})
        EXPECT_FALSE(OpenInBrowser(address));
}

TEST_F(WidgetTest, CellsAreUsedAgain) {
    constexpr const char* kCell = "Test";
    PoolManager& pool = PoolManager::Instance();
    Object& list = Build("<box name='cell'/>");
    Object* const first = pool.AddItemFromPool(kCell, &list);
    Object* const second = pool.AddItemFromPool(kCell, &list);
    ASSERT_TRUE(first && second);
    pool.RemoveItemFromPool(kCell, *second);
    pool.RemoveItemFromPool(kCell, *first);
    EXPECT_FALSE(first->IsActiveSelf());
    EXPECT_EQ(pool.AddItemFromPool(kCell, &list), second) << "the first that was given back";
    Destroy(*first);
    EXPECT_TRUE(pool.AddItemFromPool(kCell, &list)) << "one may go with its window";
    pool.ClearData();
}

}
