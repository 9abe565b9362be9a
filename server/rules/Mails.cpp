#include "server/rules/Mails.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/text/Markup.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Language.h"
#include "server/rules/Prizes.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

constexpr std::size_t kMostMails = 100;

bool Has(const std::vector<std::string>& ids, const Mail& mail) {
    return std::ranges::find(ids, mail.uuid) != ids.end();
}

struct MailsToAll { // kept with nobody's state
    static constexpr const char* kTopic = "mail to all";
    std::vector<Mail> mails; // the id counts them
    int lastId = 0;
    FIELDS(mails, lastId)
};

struct Words {
    const char *title, *content;
};
// By Letter, in English and Chinese
constexpr Words kLetters[][2] = {
    {{"Welcome to Lanecrest!",
      "Good to have you here. Take this to begin with, and enjoy your first matches.\n\n"
      "<link=chest><color=#4a2fc4>What chests hold</color></link>"},
     {"欢迎来到 Lanecrest！", "很高兴见到你。收下这份见面礼，祝你首战愉快！\n\n"
                              "<link=chest><color=#4a2fc4>看看宝箱里有什么</color></link>"}},
    {{"Gifts from your friends", "A gift is waiting for you. Collect it from your list of friends."},
     {"好友送来了礼物", "有一份礼物在等你，快去好友列表领取吧。"}},
    {{"{0} is your friend now", "Your request was accepted. Why not play a match together?"},
     {"{0}已成为你的好友", "你的好友申请已通过，来一起打一局吧！"}},
    {{"{0} has joined by your invitation", "When {0} reaches the second league, your reward is ready."},
     {"{0}接受了你的邀请", "等{0}升至第二联赛，你就能领取奖励。"}},
    {{"A new season has begun", "Good to see you back. How far will you get this time?"},
     {"新赛季开始了", "欢迎回来！这个赛季你能走多远？"}},
    {{"The season is over: place {0}!",
      "You have finished in place {0} of your league. The reward is handed out when you sign in."},
     {"赛季结束：第{0}名！", "你在联赛中获得第{0}名，奖励会在登录时发放。"}},
    {{"Your rewards of the season pass",
      "Last season you left {0} rewards of the season pass behind. They are all yours now, and the chests "
      "among them are already open."},
     {"赛季通行证奖励已发放", "上赛季你有{0}份通行证奖励未领取，现已全部发放给你，其中的宝箱也已打开。"}},
    {{"Your match against {0} is lost",
      "The game was closed before the match was over. That counts as a defeat."},
     {"与{0}的比赛判负", "比赛结束前游戏已关闭，按失败处理。"}},
    {{"Your bet against {0} is lost",
      "The game was closed before the match was over. It cost you what you had bet."},
     {"与{0}的赌局判负", "比赛结束前游戏已关闭，你失去了所下的赌注。"}},
    {{"Your cup match against {0} is lost",
      "The game was closed before the match was over. Your run in the cup has ended with it."},
     {"与{0}的杯赛判负", "比赛结束前游戏已关闭，你的杯赛之旅到此结束。"}},
    {{"Your progress was set back",
      "The saved game was damaged, so it has been set back to its last copy. We are sorry: some of your "
      "progress may be missing."},
     {"游戏进度已回退", "存档已损坏，游戏已恢复到最近的备份。你的部分进度可能已丢失，非常抱歉。"}},
    {{"Your progress is lost",
      "The saved game was damaged, and so were its copies. We are very sorry: everything begins anew."},
     {"游戏进度已丢失", "存档及其备份均已损坏，一切需要重新开始。非常抱歉。"}},
};

void PutInto(Visit& visit, PlayerId player, KeptMail mail) {
    Mailbox& mailbox = visit.Of<Mailbox>(player);
    mail.uuid = std::to_string(++mailbox.lastId);
    mail.sendTime = visit.now;
    mail.expireTime = visit.now + 30 * kDay;
    if (mailbox.mails.size() >= kMostMails) { // rewards stay as long as anything else can go
        const auto empty = std::ranges::find(mailbox.mails, false, &Mail::CanGetReward);
        mailbox.mails.erase(empty == mailbox.mails.end() ? mailbox.mails.begin() : empty);
    }
    mailbox.mails.push_back(std::move(mail));
}

void CollectMailsToAll(Visit& visit) {
    const MailsToAll& toAll = visit.Of<MailsToAll>(0);
    int& last = visit.Mine<Mailbox>().lastToAll;
    if (last == toAll.lastId) return;
    for (const Mail& mail : toAll.mails)
        if (engine::ParseNumber<int>(mail.uuid).value_or(0) > last && mail.expireTime > visit.now)
            SendMail(visit, visit.me, mail);
    last = toAll.lastId;
}

std::vector<KeptMail>& MyMails(Visit& visit) {
    CollectMailsToAll(visit);
    auto& mails = visit.Mine<Mailbox>().mails;
    std::erase_if(mails, [&](const Mail& mail) { return mail.expireTime <= visit.now; });
    return mails;
}

Mail InWords(Visit& visit, const KeptMail& kept) {
    Mail mail = kept;
    if (kept.letter < 0 || kept.letter >= int(std::size(kLetters))) return mail;
    const Words& words = kLetters[kept.letter][IsChinese(visit.Mine<Profile>().language)];
    mail.title = engine::Format(words.title, kept.name);
    mail.content = engine::Format(words.content, engine::EscapeMarkup(kept.name));
    return mail;
}

ServerMsg<std::vector<Mail>> ListMails(Visit& visit, const RequestPlayer&) {
    std::vector<Mail> mails;
    for (const KeptMail& mail : MyMails(visit)) mails.push_back(InWords(visit, mail));
    return {.data = std::move(mails)};
}

ServerMsg<EmptyResponse> Read(Visit& visit, const ReadMailRequest& request) {
    for (KeptMail& mail : MyMails(visit))
        if (mail.status == EMailStatus::Unread && Has(request.readMails, mail))
            mail.status = EMailStatus::Read;
    return {.data = EmptyResponse{}};
}

ServerMsg<EmptyResponse> Delete(Visit& visit, const DeleteMailRequest& request) {
    std::erase_if(MyMails(visit), [&](const Mail& mail) { return Has(request.deleteMails, mail); });
    return {.data = EmptyResponse{}};
}

ServerMsg<MailRewardResponse> TakeRewards(Visit& visit, const GetMailRewardRequest& request) {
    MailRewardResponse taken;
    for (KeptMail& mail : MyMails(visit)) {
        if (!mail.CanGetReward() || !Has(request.rewardMails, mail)) continue;
        std::ranges::move(Give(visit, PrizesOf(mail.reward)).items, std::back_inserter(taken.rewardItem));
        mail.status = EMailStatus::Reward;
        taken.rewardMail.push_back(InWords(visit, mail));
    }
    return {.data = std::move(taken)};
}

}

const char* ContentOf(Letter letter, bool isChinese) { return kLetters[int(letter)][isChinese].content; }

void SendMail(Visit& visit, PlayerId player, Mail mail) { PutInto(visit, player, {std::move(mail)}); }

void SendLetter(Visit& visit, PlayerId player, Letter letter, const std::string& name) {
    KeptMail mail{{.sender = "Lanecrest"}, int(letter), name};
    if (letter == Letter::Welcome) mail.reward = {{.type = EItemType::Coin, .num = 500}};
    const bool isKnown = std::ranges::any_of(visit.Of<Mailbox>(player).mails, [&](const KeptMail& each) {
        return each.letter == mail.letter && each.name == name && each.status == EMailStatus::Unread;
    });
    if (!isKnown) PutInto(visit, player, std::move(mail));
}

void SendToAll(Store& store, const Mail& mail) {
    Transaction change(store.database);
    Visit visit(store, {});
    if (!visit.GrantOnceToAnybody("mail/" + Secret(engine::WriteJson(mail)))) return;
    MailsToAll& toAll = visit.Mine<MailsToAll>();
    std::erase_if(toAll.mails, [&](const Mail& each) { return each.expireTime <= visit.now; });
    toAll.mails.push_back(mail);
    toAll.mails.back().uuid = std::to_string(++toAll.lastId);
    toAll.mails.back().expireTime = visit.now + 30 * kDay;
    visit.Save();
    change.Commit();
}

Routes MailRoutes() {
    static constexpr Route routes[] = {
        {"InboxList", Kind::Asks, Follow<ListMails>},
        {"InboxReadEmail", Kind::Changes, Follow<Read>},
        {"InboxDeleteEmail", Kind::Changes, Follow<Delete>},
        {"InboxReceiveEmail", Kind::Changes, Follow<TakeRewards>},
    };
    return routes;
}

}
