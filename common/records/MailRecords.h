// Mail and what is enclosed.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

enum class EMailStatus { Unread, Read, Reward };

struct Mail {
    std::string uuid, title, sender;
    std::int64_t sendTime = 0, expireTime = 0;
    std::string content;
    EMailStatus status{};
    std::vector<Item> reward;
    bool isGiven = false; // the reward is only listed: the player has it

    bool CanGetReward() const { return !reward.empty() && !isGiven && status != EMailStatus::Reward; }
    bool IsWaiting() const { return status == EMailStatus::Unread || CanGetReward(); } // for the player

    FIELDS(uuid, title, sender, sendTime, expireTime, content, status, reward, isGiven)
};

struct DeleteMailRequest {
    RequestPlayer requestPlayer;
    std::vector<std::string> deleteMails;
    FIELDS(requestPlayer, deleteMails)
};

struct GetMailRewardRequest {
    RequestPlayer requestPlayer;
    std::vector<std::string> rewardMails;
    FIELDS(requestPlayer, rewardMails)
};

struct MailRewardResponse {
    std::vector<Mail> rewardMail;
    std::vector<RewardItem> rewardItem;
    FIELDS(rewardMail, rewardItem)
};

struct ReadMailRequest {
    RequestPlayer requestPlayer;
    std::vector<std::string> readMails;
    FIELDS(requestPlayer, readMails)
};

}
