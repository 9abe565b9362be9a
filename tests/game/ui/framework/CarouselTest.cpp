// Cards in a row, one of which rests in the middle.
#include "game/ui/framework/widgets/Carousel.h"

#include "WindowTest.h"

using namespace engine;

namespace game {

class CarouselTest : public WindowTest {
protected:
    // For layouts: boxes called "0", "1" and so on.
    static std::string Cards(int count, int width = 600) {
        std::string cards;
        for (int card = 0; card < count; card++)
            cards += Concat("<box name='", card, "' size='", width, " 400'/>");
        return cards;
    }
    // The middle of the part with this name, from the middle of the whole.
    static float PlaceOf(const std::string& name, const Object& whole) {
        return whole.ToLocal(NeedDeep(whole, name).Position()).x;
    }
    // Imitates a drag through the signals of the scroll view, with one shift and no touches. A
    // positive way moves the cards to the right, which brings the previous card; a negative one
    // brings the next.
    static void Pull(Object& cards, float way) {
        auto& view = cards.Need<ScrollView>();
        view.dragBegan.Raise();
        view.Shift({way, 0});
        view.dragEnded.Raise();
    }
};

TEST_F(CarouselTest, ACardRestsInTheMiddleHoweverItCameThere) {
    Object& object = Build("<box><carousel name='cards' size='1000 400'>" + Cards(3) +
                           "</carousel><page-dots name='dots'/></box>");
    Object& cards = NeedChild(object, "cards");
    auto& carousel = cards.Need<Carousel>();
    std::string changes;
    // Connected before the first frames, so a report of the card that rests there at the beginning
    // would be noticed too.
    carousel.changed.Connect(&carousel, [&](int card) { changes += std::to_string(card); });
    Frames(2);
    EXPECT_NEAR(PlaceOf("0", cards), 0, 1);
    carousel.ChangeTo(2);
    Frames(20);
    EXPECT_NEAR(PlaceOf("2", cards), 0, 1);
    carousel.ChangeTo(3); // there is none
    Pull(cards, 100);
    Frames(20);
    EXPECT_NEAR(PlaceOf("1", cards), 0, 1) << "a short pull is enough";
    Frames(5);
    Input::Hover(Canvas::Main().ToScreen(object.Position()));
    Input::Scroll(-1);
    Frames(25);
    EXPECT_NEAR(PlaceOf("2", cards), 0, 1) << "the wheel";
    // One digit for each change: 2 by ChangeTo, 1 by the pull, 2 by the wheel. Neither the first
    // card nor the request for card 3 is reported.
    EXPECT_EQ(changes, "212");
}

TEST_F(CarouselTest, CardsFollowAFingerThatBeginsOnTheirArrow) {
    Object& object = Build("<box><carousel name='cards' size='900 400' right='after'>" + Cards(3) +
                           "</carousel><icon-button name='after' position='380 0'/></box>");
    // The arrow stands 380 from the middle of a carousel that reaches to 450, so the finger goes
    // down on a button that covers the cards. The drag must reach them all the same.
    const Vec2 arrow = Canvas::Main().ToScreen(NeedChild(object, "after").Position());
    Drag(arrow, {-100, 0}, 1);
    EXPECT_EQ(NeedChild(object, "cards").Need<Carousel>().Current(), 1);
}

TEST_F(CarouselTest, BeyondTheLastCardTheArrowOnlyLetsThemSpringBack) {
    Object& object = Build("<box><carousel name='cards' size='900 400' left='before'>" + Cards(2) +
                           "</carousel><icon-button name='before' position='0 400'/></box>");
    Frames(2);
    Click("before");
    // Without a ring there is nothing before card 0. The click still pushes the cards more than 20
    // to the right, so the player sees that it was noticed, and then they return.
    EXPECT_GT(PlaceOf("0", object), 20);
    Frames(30);
    EXPECT_NEAR(PlaceOf("0", object), 0, 1);
}

// ---- in windows of other shapes

TEST_F(CarouselTest, CardsFollowAWindowThatIsMaximised) {
    Object& object = Build("<carousel anchor='fill'>" + Cards(2, 900) + "</carousel>");
    Frames(2);
    Screen::SetSize(1920, 1080);
    // A single frame leaves no time for a movement: the card has to be put into the new middle at
    // once, not glide there.
    Frames(1);
    EXPECT_NEAR(PlaceOf("0", object), 0, 1) << "in the first picture already";
}

TEST_F(CarouselTest, SmallerNeighboursHaveEvenGaps) {
    Screen::SetSize(1920, 1080);
    Object& object = Build("<carousel anchor='fill' shrink='0.5' wraps='true'>" + Cards(5) + "</carousel>");
    // Corner 0 lies on the left edge and corner 2 on the right one. Both are measured after the
    // shrinking, so the gaps are those that the player sees.
    const auto corner = [&](const char* card, std::size_t index) {
        return object.ToLocal(NeedDeep(object, card).rect->WorldCorners()[index]).x;
    };
    const auto left = [&](const char* card) { return corner(card, 0); };
    const auto right = [&](const char* card) { return corner(card, 2); };
    // Looking three times shows whether the places drift when they are worked out again in later
    // frames.
    for (int time = 0; time < 3; time++) {
        Frames(2);
        // Evenly spaced middles would not do: the gap between two small cards would be wider than
        // the one beside the large card.
        EXPECT_NEAR(left("1") - right("0"), left("2") - right("1"), 1);
        // In a ring of five, card 4 is the left neighbour of card 0, so its right edge mirrors the
        // left edge of card 1.
        EXPECT_NEAR(right("4"), -left("1"), 1);
    }
    Screen::SetSize(1920, 800);
    Frames(1);
    EXPECT_NEAR(right("4"), -left("1"), 1) << "in the first picture already";
    object.Need<Carousel>().ChangeTo(1);
    Frames(30);
    EXPECT_NEAR(left("2") - right("1"), left("3") - right("2"), 1);
}

// ---- in a ring

TEST_F(CarouselTest, CardsInARingHaveNeighboursOnBothSides) {
    Object& object =
        Build("<box><carousel name='cards' size='1000 400' wraps='true'>" + Cards(3) + "</carousel></box>");
    Object& cards = NeedChild(object, "cards");
    const auto& carousel = cards.Need<Carousel>();
    // Adding 3 first keeps the remainder from being negative: -1 becomes 2, and 3 becomes 0.
    const auto inRing = [](int card) { return (card + 3) % 3; };
    const auto placeOf = [&](int card) { return PlaceOf(std::to_string(inRing(card)), cards); };
    Frames(2);
    const float next = placeOf(1);
    // The view reaches 500 to each side, so the middle of a neighbour lies outside it.
    EXPECT_GT(next, 500);
    // Seven turns each way are more than two rounds of three cards, so the step between the last
    // card and the first is taken repeatedly in both directions.
    for (const int way : {1, -1})
        for (int turn = 0; turn < 7; turn++) {
            const int card = inRing(carousel.Current() + way);
            Pull(cards, -100.f * float(way));
            Frames(30);
            // Asserted, since each turn starts from the card where the last one ended; after a
            // miss the rest would tell nothing.
            ASSERT_EQ(carousel.Current(), card);
            ASSERT_NEAR(placeOf(card), 0, 1);
            ASSERT_NEAR(placeOf(card + 1), next, 1);
            ASSERT_NEAR(placeOf(card - 1), -next, 1);
        }
}

TEST_F(CarouselTest, QuickTurnsOfARingEndInTheMiddle) {
    Object& object = Build(
        "<box><carousel name='cards' size='1000 400' wraps='true' left='before' right='after'>" + Cards(4) +
        "</carousel><icon-button name='before' position='0 400'/>"
        "<icon-button name='after' position='200 400'/></box>");
    const auto& carousel = NeedChild(object, "cards").Need<Carousel>();
    for (const char* arrow : {"before", "after"})
        for (const int framesBetween : {1, 2, 4}) {
            SCOPED_TRACE(Concat(arrow, ' ', framesBetween));
            // The clicks come 1, 2 or 4 frames apart, while cards are still moving, and six of
            // them go past the end of a ring of four. Which card they end on is left open; it only
            // has to be the current one, in the middle.
            for (int turn = 0; turn < 6; turn++) {
                Click(arrow);
                Frames(framesBetween);
            }
            Frames(60);
            EXPECT_NEAR(PlaceOf(std::to_string(carousel.Current()), carousel.Owner()), 0, 1);
        }
}

}
