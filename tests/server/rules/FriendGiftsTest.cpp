// What friends bring each other: gifts, and rewards for guests who came by an invitation.
#include "common/records/MailRecords.h"
#include "common/rules/Limits.h"
#include "server/rules/Deeds.h"
#include "tests/server/rules/FriendsTest.h"

using namespace testing;

namespace game::server {

namespace {

class FriendGiftsTest : public FriendsTest {
protected:
    int CoinsOfAGift() { // gives one, lets it be taken, and waits for the next day
        Gift(one, EFrendAwardType::Present);
        const int each = Gift(other, EFrendAwardType::All).data->items.at(0).num;
        now += kDay;
        return each;
    }
    void GetOn(const Client& client) { // as far as counts
        Change(client, [](Visit& visit) { visit.Mine<Deeds>().bestScore = 600; });
    }
    EErrorCode CollectReward() { // the first one's
        return StatusOf<GetInviteAwardResponse>(one, "GetInviteAward", GetInviteAwardRequest{});
    }
};

TEST_F(FriendGiftsTest, HearByMailWhatTheOthersDid) {
    Befriend();
    Gift(other, EFrendAwardType::Present);
    now += kDay;
    Gift(other, EFrendAwardType::Present);
    EXPECT_THAT(TitlesOfMails(one), ElementsAre(StartsWith("Welcome"), EndsWith(" is your friend now"),
                                                "Gifts from your friends"));
    Ask<EmptyResponse>(one, "UploadSetting", SetLanguageRequest{.language = "Chinese"});
    EXPECT_THAT(TitlesOfMails(one),
                ElementsAre(StartsWith("欢迎"), EndsWith("已成为你的好友"), "好友送来了礼物"));
    Gift(one, EFrendAwardType::All);
    EXPECT_THAT(TitlesOfMails(one), Not(Contains("好友送来了礼物"))) << "none waits any more";
}

TEST_F(FriendGiftsTest, GiveEachOtherOneGiftADay) {
    using enum EFrendAwardType;
    EXPECT_EQ(Gift(one, Present).status, EErrorCode::Unfriended);
    Befriend();
    EXPECT_EQ(Gift(one, Present).status, EErrorCode::None);
    EXPECT_EQ(Gift(one, Present).status, EErrorCode::RepeatInvite);
    EXPECT_EQ(Gift(one, Receive).status, EErrorCode::InviteNoReceive);
    const auto all = Gift(other, All).data.value(); // takes all, and gives one back
    ASSERT_EQ(all.items.size(), 1);
    EXPECT_EQ(Owned(other).coin, coins + all.items[0].num);
    EXPECT_EQ(Gift(other, Receive).status, EErrorCode::RepeatAward);
    EXPECT_THAT(Gift(other, All).data->items, IsEmpty());

    now += kDay;
    EXPECT_EQ(Gift(other, Receive).status, EErrorCode::InviteNoReceive);
    EXPECT_EQ(Gift(one, Receive).data->items.size(), 1) << "yesterday's waits";
}

TEST_F(FriendGiftsTest, KeepTheirGiftsUntilTheyAreTaken) {
    using enum EFrendAwardType;
    Befriend();
    const int each = CoinsOfAGift();
    for (int day = 0; day < 4; day++, now += kDay) EXPECT_EQ(Gift(one, Present).status, EErrorCode::None);
    const auto first = Gift(other, Receive).data.value();
    EXPECT_EQ(first.items.at(0).num, each);
    EXPECT_THAT(first.receiveUsers, SizeIs(4)) << "the others still wait";
    EXPECT_EQ(Gift(other, All).data->items.at(0).num, 3 * each) << "those of all days have waited";
}

TEST_F(FriendGiftsTest, TakeSoManyGiftsADay) {
    using enum EFrendAwardType;
    Befriend();
    const int each = CoinsOfAGift();
    for (int day = 0; day < kGiftsADay + 7; day++, now += kDay) Gift(one, Present);
    EXPECT_EQ(Gift(other, All).data->items.at(0).num, kGiftsADay * each);
    EXPECT_EQ(Gift(other, Receive).status, EErrorCode::AwardCntOver);
    now += kDay;
    EXPECT_EQ(Gift(other, All).data->items.at(0).num, 7 * each);
}

TEST_F(FriendGiftsTest, LeaveTheirGiftsWhenTheyGo) {
    Befriend();
    Gift(one, EFrendAwardType::Present);
    Operate(one, Delete);
    EXPECT_EQ(Gift(other, EFrendAwardType::All).data->items.size(), 1);
    EXPECT_THAT(Gift(other, EFrendAwardType::All).data->items, IsEmpty());
}

// ---- guests

TEST_F(FriendGiftsTest, AreRewardedForGuestsWhoGetOn) {
    const std::string code = InvitationsOf(one).inviteCode;
    EXPECT_EQ(EnterCode(one, code), EErrorCode::InviteCodeSelf);
    EXPECT_EQ(EnterCode(other, "nothing"), EErrorCode::InviteCodeNoExist);
    EXPECT_EQ(EnterCode(other, code), EErrorCode::None);
    EXPECT_EQ(EnterCode(other, code), EErrorCode::InviteCodeUsed);
    EXPECT_TRUE(InvitationsOf(other).usedInviteCode);
    EXPECT_EQ(CollectReward(), EErrorCode::InviteCntObtain);

    GetOn(other);
    EXPECT_EQ(InvitationsOf(one).num, 1);
    const std::int64_t cash = Owned(one).cash;
    EXPECT_EQ(CollectReward(), EErrorCode::None);
    EXPECT_EQ(Owned(one).cash, cash + InvitationsOf(one).cash);
    EXPECT_EQ(CollectReward(), EErrorCode::InviteCntObtain);
}

TEST_F(FriendGiftsTest, AreRewardedForWhoFollowsTheirLinkFirst) {
    Client guest = SignedIn("guest");
    EXPECT_EQ(Operate(guest, DeepLinkAddFriend, UserIdOf(one)), EErrorCode::None);
    EXPECT_TRUE(InvitationsOf(guest).usedInviteCode);
    EXPECT_EQ(Operate(guest, DeepLinkAddFriend, UserIdOf(other)), EErrorCode::None);
    GetOn(guest);
    EXPECT_EQ(InvitationsOf(one).num, 1);
    EXPECT_EQ(InvitationsOf(other).num, 0);
}

TEST_F(FriendGiftsTest, BringTheirRewardHoweverManyStrangersCome) {
    Operate(other, DeepLinkAddFriend, UserIdOf(one));
    for (int i = 0; i < 205; i++) {
        Client guest = SignedIn(engine::Concat("guest ", i));
        Operate(guest, DeepLinkAddFriend, UserIdOf(one));
    }
    GetOn(other);
    EXPECT_EQ(CollectReward(), EErrorCode::None);
    EXPECT_THAT(MailsOf(one), SizeIs(Lt(20)));
}

// They could all be one's own accounts.
TEST_F(FriendGiftsTest, BringAFewRewardsADay) {
    constexpr int kGuests = 12, kCashEach = 10;
    for (int i = 0; i < kGuests; i++) {
        Client guest = SignedIn(engine::Concat("guest ", i));
        Operate(guest, DeepLinkAddFriend, UserIdOf(one));
        GetOn(guest);
    }
    std::vector<int> brought;
    for (int day = 0; day < 4; day++, now += kDay) {
        const std::int64_t before = Owned(one).cash;
        for (int i = 0; i < 2; i++) CollectReward();
        brought.push_back(int(Owned(one).cash - before) / kCashEach);
    }
    EXPECT_THAT(brought, ElementsAre(5, 5, 2, 0)) << "and none is lost";
}

}

}
