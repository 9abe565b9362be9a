// Letters that the server writes to players, often with a reward, and the requests about them.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

// Enums are sent as numbers: new members come last.
enum class EMailStatus { Unread, Read, Reward };

struct Mail {
    std::string uuid, title, sender;
    std::int64_t sendTime = 0, expireTime = 0; // Unix time in seconds
    std::string content;
    EMailStatus status{}; // Reward: it was taken
    std::vector<Item> reward;
    bool isGiven = false; // the player has the reward already, and the letter only lists it

    bool CanGetReward() const { return !reward.empty() && !isGiven && status != EMailStatus::Reward; }
    // Whether the player still has something to do with it.
    bool IsWaiting() const { return status == EMailStatus::Unread || CanGetReward(); }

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
    std::vector<Mail> rewardMail;       // as these letters are now
    std::vector<RewardItem> rewardItem; // what was in them
    FIELDS(rewardMail, rewardItem)
};

struct ReadMailRequest {
    RequestPlayer requestPlayer;
    std::vector<std::string> readMails;
    FIELDS(requestPlayer, readMails)
};

}
