// The rows of the lists of clubs, their members, and those who would like to join. ListView sets `tell`
// before a row can be pressed.
#pragma once
#include "common/records/ClubRecords.h"
#include "engine/canvas/Button.h"
#include "game/ui/framework/widgets/PlayerBadge.h"

namespace game {

std::string RatingText(int atLeast); // "Rating 1400+"

// A club that can be joined. The whole row is a button.
class ClubItem final : public View {
public:
    void RefreshItem(const OtherClubDetail& club, bool isSelected);
    std::function<void(int clubId)> tell;

private:
    void OnClickItem() { tell(clubId); }

    int clubId = 0;
    Part<engine::Button> item{this, ".", &ClubItem::OnClickItem};
    Part<engine::Image> emblem{this, "emblem"}, nation{this, "nation"};
    Part<engine::Text> name{this, "name"}, president{this, "president"}, members{this, "members"},
        limit{this, "limit"}, rating{this, "rating"};
    Part<> selected{this, "selected"};
};

enum class MemberAction { Tap, Challenge };

class ClubMemberItem final : public View {
public:
    void RefreshItem(const ClubMember& member);
    void RefreshTransferItem(const ClubMember& member, bool isSelected); // where the next president is chosen
    const ClubMember& Member() const { return member; }
    const std::string& About() const { return member.userId; } // see ListView
    std::function<void(MemberAction)> tell;

    static std::string LastSeen(int secondsAgo); // "3h 12m ago"; 0: is online

private:
    void Show(const ClubMember& shown); // all but the time
    void ShowPosition();
    bool IsHere() const { return member.outLineTime == 0; }
    void OnClickItem() { tell(MemberAction::Tap); }
    void OnChallenge() { tell(MemberAction::Challenge); }

    ClubMember member;
    Part<PlayerBadge> badge{this, "player"};
    Part<engine::Button> item{this, ".", &ClubMemberItem::OnClickItem},
        challenge{this, "challenge", &ClubMemberItem::OnChallenge};
    Part<engine::Text> position{this, "position"}, score{this, "score"}, time{this, "time"};
    Part<> selected{this, "selected"};
};

// Somebody who would like to join.
class ClubApplyItem final : public View {
public:
    void RefreshItem(const ClubApply& apply);
    const ClubApply& ApplyInfo() const { return apply; }
    const std::string& About() const { return apply.userId; } // see ListView
    std::function<void(EClubOperationType)> tell;             // the answer

private:
    void OnAccept() { tell(EClubOperationType::AllowApply); }
    void OnRefuse() { tell(EClubOperationType::DenyApply); }

    ClubApply apply;
    Part<engine::Image> elo{this, "elo"};
    Part<engine::Text> name{this, "name"}, id{this, "id"}, rating{this, "rating"}, message{this, "message"};
    Part<engine::Button> accept{this, "accept", &ClubApplyItem::OnAccept},
        refuse{this, "refuse", &ClubApplyItem::OnRefuse};
};

}
