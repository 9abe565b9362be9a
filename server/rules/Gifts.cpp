#include "server/rules/Gifts.h"

#include "common/rules/Limits.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Friends.h"
#include "server/rules/Mails.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

enum GiftState { Waits = 1, Collected = 2 }; // as games know them

struct Gift {
    int state = 0; // a GiftState
    std::string userId;
    int more = 0; // that wait from the same friend, from later days
    FIELDS(state, userId, more)
};
struct Gifts {
    static constexpr const char* kTopic = "gifts";
    std::int64_t day = 0;
    std::vector<std::string> sent; // to whom, on that day
    std::vector<Gift> received;    // those that wait, and those collected on that day
    FIELDS(day, sent, received)
};

Gifts& GiftsToday(Visit& visit, PlayerId player) {
    Gifts& gifts = visit.Of<Gifts>(player);
    if (gifts.day == Today(visit)) return gifts;
    gifts.day = Today(visit);
    gifts.sent.clear();
    std::erase_if(gifts.received, [](const Gift& gift) { return gift.state == Collected; });
    return gifts;
}

Gift* FindGift(std::vector<Gift>& received, const std::string& from, GiftState state) {
    const auto gift = std::ranges::find_if(
        received, [&](const Gift& each) { return each.state == state && each.userId == from; });
    return gift == received.end() ? nullptr : &*gift;
}

// As games see them: each gift by itself. Of several from one friend, there are only as many as a day allows.
std::vector<FriendAwardInfo> DescribeReceived(const Gifts& gifts) {
    std::vector<FriendAwardInfo> all;
    for (const Gift& gift : gifts.received) all.push_back({gift.state, gift.userId});
    for (const Gift& gift : gifts.received)
        for (int i = 0; i < gift.more && std::ssize(all) < kGiftsADay; i++)
            all.push_back({gift.state, gift.userId});
    return all;
}

EErrorCode SendGift(Visit& visit, PlayerId to) {
    Gifts& gifts = GiftsToday(visit, visit.me);
    const std::string id = std::to_string(to);
    if (!AreFriends(visit, visit.me, to)) return EErrorCode::Unfriended;
    if (std::ranges::find(gifts.sent, id) != gifts.sent.end()) return EErrorCode::RepeatInvite;
    if (gifts.sent.size() >= kGiftsADay) return EErrorCode::InviteCntOver;
    gifts.sent.push_back(id);
    std::vector<Gift>& theirs = GiftsToday(visit, to).received;
    const std::string from = std::to_string(visit.me);
    if (Gift* waiting = FindGift(theirs, from, Waits)) {
        waiting->more++;
        return EErrorCode::None;
    }
    theirs.push_back({Waits, from});
    SendLetter(visit, to, Letter::Gifts);
    return EErrorCode::None;
}

// Marks one gift of this friend as collected. Its coins are still to be given.
EErrorCode CollectGift(Visit& visit, const std::string& from) {
    std::vector<Gift>& received = GiftsToday(visit, visit.me).received;
    Gift* gift = FindGift(received, from, Waits);
    if (!gift)
        return FindGift(received, from, Collected) ? EErrorCode::RepeatAward : EErrorCode::InviteNoReceive;
    if (std::ranges::count(received, Collected, &Gift::state) >= kGiftsADay) return EErrorCode::AwardCntOver;
    if (gift->more > 0) {
        gift->more--;
        received.push_back({Collected, from});
    } else {
        gift->state = Collected;
    }
    return EErrorCode::None;
}

// As many as the day allows, also from those who are no friends any more. Returns how many.
int CollectAllGifts(Visit& visit) {
    int collected = 0;
    for (const std::string& giver : GiversTo(visit))
        while (CollectGift(visit, giver) == EErrorCode::None) collected++;
    return collected;
}

ServerMsg<SendInviteInfoResponse> ExchangeGifts(Visit& visit, const SendInviteInfoRequest& request) {
    constexpr int kCoins = 50; // in a gift
    int collected = 0;
    EErrorCode status{};
    switch (request.type) {
    case EFrendAwardType::Present:
        status = SendGift(visit, FindPlayer(visit, request.userId));
        break;
    case EFrendAwardType::Receive:
        status = CollectGift(visit, request.userId);
        if (status == EErrorCode::None) collected = 1;
        break;
    case EFrendAwardType::All:
        for (PlayerId each : visit.Mine<FriendCircle>().friends) SendGift(visit, each); // who can get one
        collected = CollectAllGifts(visit);
        break;
    default:
        status = EErrorCode::Unknow;
    }
    if (status != EErrorCode::None) return {status};
    const Gifts& gifts = GiftsToday(visit, visit.me);
    SendInviteInfoResponse reply{gifts.sent, DescribeReceived(gifts), {}};
    if (collected > 0) reply.items.push_back(Give(visit, EItemType::Coin, 0, collected * kCoins).value());
    if (GiversTo(visit).empty()) TakeBackLetters(visit, Letter::Gifts);
    return {.data = std::move(reply)};
}

}

void DescribeGifts(Visit& visit, InviteData& data) {
    const Gifts& gifts = GiftsToday(visit, visit.me);
    data.inviteUsers = gifts.sent;
    data.receiveUsers = DescribeReceived(gifts);
}

std::vector<std::string> GiversTo(Visit& visit) {
    std::vector<std::string> givers;
    for (const Gift& gift : visit.Mine<Gifts>().received)
        if (gift.state == Waits) givers.push_back(gift.userId);
    return givers;
}

static constexpr Route kGiftRoutes[] = {{"InviteGift", Kind::Changes, Follow<ExchangeGifts>}};
Routes GiftRoutes() { return kGiftRoutes; }

}
