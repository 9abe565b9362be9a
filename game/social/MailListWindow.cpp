#include "engine/canvas/Button.h"
#include "engine/scene/Layout.h"
#include "game/api/MailRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/MailDataKeeper.h"
#include "game/social/MailItemView.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/ListView.h"

using namespace engine;

namespace game {

// All mail, the newest first.
class MailListWindow final : public WindowBase {
public:
    static void FillSample() {
        constexpr std::int64_t kDay = 24 * 3600;
        constexpr std::int64_t kNow = 1766599500; // in December 2025, so that pictures stay the same
        const struct {
            const char *title, *content;
            EMailStatus status;
            std::vector<Item> reward;
        } mails[] = {
            {"Season rewards",
             "Well played! You finished the season #12 in the Neon League. Here is your share.\n\n"
             "<link=elo><color=#4a2fc4>See the new season</color></link>",
             EMailStatus::Unread,
             {{.type = EItemType::Coin, .num = 5000},
              {.type = EItemType::Cash, .num = 40},
              {.id = 17, .type = EItemType::Fragment, .num = 12},
              {.id = 36, .type = EItemType::Equip, .num = 1}}},
            {"A gift from Keiko T.",
             "For you!",
             EMailStatus::Unread,
             {{.type = EItemType::Coin, .num = 200}}},
            {"Lantern Pier is open", "Come and see.", EMailStatus::Unread, {}},
            {"Thanks for your help!",
             "We found it.",
             EMailStatus::Read,
             {{.type = EItemType::Cash, .num = 10}}},
            {"Ladder season 7 begins", "Good luck!", EMailStatus::Read, {}},
            {"Welcome to Lanecrest", "Have fun.", EMailStatus::Read, {}},
            {"Your first strike", "May many follow.", EMailStatus::Read, {}},
            {"Hello", "Here is your mail.", EMailStatus::Read, {}},
        };
        std::vector<Mail> mailbox;
        for (auto& mail : mails)
            mailbox.push_back({.uuid = std::to_string(mailbox.size()),
                               .title = mail.title,
                               .sender = "The Lanecrest team",
                               .sendTime = kNow - std::int64_t(mailbox.size()) * kDay,
                               .content = mail.content,
                               .status = mail.status,
                               .reward = mail.reward});
        Module<MailDataKeeper>::Instance()->SetMailData(mailbox);
    }
    void OnCreate() override {
        list->AddKind<MailItemView>("Cell/MailItem", [this](MailItemView& row, int index) {
            row.SetData(mails[std::size_t(index)]);
        });
    }

private:
    static MailDataKeeper& Keeper() { return *Module<MailDataKeeper>::Instance(); }

    void OnEnterBegin(const std::any&) override {
        mailChanged = SignalMgr::Subscribe<EGameEvent::UpdateMail>(this, &MailListWindow::RefreshAtSamePlace);
        mailCame = SignalMgr::Subscribe<EGameEvent::SyncMailList>(this, &MailListWindow::RefreshAtSamePlace);
        Refresh(ListView::Place::Top);
        NetworkManager::GetMailRequest({}); // something may have come since
    }
    void OnLeaveBegin() override {
        mailChanged.Reset();
        mailCame.Reset();
        SignalMgr::Raise<EGameEvent::UpdateMailDot>();
        // All that were read since the last time; what fails is told with the next ones.
        if (const auto& read = Keeper().GetCacheReadMails(); !read.empty())
            NetworkManager::ReadMailRequest(read, {});
    }

    void RefreshAtSamePlace() { Refresh(ListView::Place::Kept); }
    void Refresh(ListView::Place place) {
        mails = Keeper().GetAllMail();
        list->Show(int(mails.size()), place);
        empty->SetActive(mails.empty() && Keeper().isKnown);
        ApplyStyle(receiveAll->Owner(), WithReward().empty() ? "gifts-none" : "gifts-there");
    }

    template <class F> std::vector<std::string> MailsThat(F&& fits) const {
        std::vector<std::string> uuids;
        for (const Mail& mail : mails)
            if (std::invoke(fits, mail)) uuids.push_back(mail.uuid);
        return uuids;
    }
    std::vector<std::string> WithReward() const { return MailsThat(&Mail::CanGetReward); }
    std::vector<std::string> All() const {
        return MailsThat([](const Mail&) { return true; });
    }

    void OnReceiveAll() {
        if (!Keeper().isKnown) return GameUtil::TipTrouble(EErrorCode::NetworkError);
        const std::vector<std::string> wanted = WithReward(); // also when it is tried again
        if (wanted.empty()) return UIManager::Instance().ShowTip(LocalizeKey::mailNoReward(), true);
        Request([wanted](auto reply) { return NetworkManager::GetMailRewardRequest(wanted, reply); },
                &MailListWindow::OnReceived);
    }
    void OnReceived(const std::vector<RewardItem>& rewards) {
        if (!rewards.empty()) UIManager::Instance().ShowReward(rewards, {});
        RefreshAtSamePlace();
    }

    void OnDeleteAll() {
        if (!Keeper().isKnown) return GameUtil::TipTrouble(EErrorCode::NetworkError);
        UIManager& ui = UIManager::Instance();
        if (!WithReward().empty()) return ui.ShowTip(LocalizeKey::rewardNotTaken(), true);
        if (mails.empty()) return ui.ShowTip(LocalizeKey::emptyMailList(), true);
        Request([seen = All()](auto reply) { return NetworkManager::DeleteMailRequest(seen, reply); },
                &MailListWindow::RefreshAtSamePlace);
    }

    std::vector<Mail> mails;
    Connection mailChanged, mailCame;
    Part<ListView> list{this, "list"};
    Part<> empty{this, "empty"};
    Part<Button> deleteAll{this, "deleteAll", &MailListWindow::OnDeleteAll},
        receiveAll{this, "receiveAll", &MailListWindow::OnReceiveAll};
};
REGISTER_WINDOW(MailList, MailListWindow, Popup, "MailList", "邮件列表界面")

}
