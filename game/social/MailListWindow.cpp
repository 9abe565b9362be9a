// The list of all mail, with buttons that collect all rewards or delete everything.
#include "engine/canvas/Button.h"
#include "engine/scene/Layout.h"
#include "game/api/MailRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/MailDataKeeper.h"
#include "game/social/MailItemView.h"
#include "game/social/SocialSamples.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/ListView.h"

using namespace engine;

namespace game {

class MailListWindow final : public WindowBase {
public:
    static void FillSample() { Keeper().SetMailData(SampleMails()); }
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
        // Tells the server which mails were read. If that fails, it hears of them the next time.
        const auto& read = Keeper().GetCacheReadMails();
        if (!read.empty()) NetworkManager::ReadMailRequest(read, {});
    }

    void RefreshAtSamePlace() { Refresh(ListView::Place::Kept); }
    void Refresh(ListView::Place place) {
        mails = Keeper().GetAllMail();
        list->Show(int(mails.size()), place);
        empty->SetActive(mails.empty() && Keeper().isKnown);
        ApplyStyle(receiveAll->Owner(), WithReward().empty() ? "gifts-none" : "gifts-there");
    }

    // The uuids of the mails whose rewards can still be collected.
    std::vector<std::string> WithReward() const {
        std::vector<std::string> uuids;
        for (const Mail& mail : mails)
            if (mail.CanGetReward()) uuids.push_back(mail.uuid);
        return uuids;
    }

    void OnReceiveAll() {
        if (!Keeper().isKnown) return GameUtil::TipTrouble(EErrorCode::NetworkError);
        const std::vector<std::string> wanted = WithReward();
        if (wanted.empty()) return UIManager::Instance().ShowTip(LocalizeKey::mailNoReward(), true);
        Request([wanted](auto reply) { return NetworkManager::GetMailRewardRequest(wanted, reply); },
                &MailListWindow::OnReceived);
    }
    void OnReceived(const std::vector<RewardItem>& rewards) {
        if (!rewards.empty()) UIManager::Instance().ShowReward(rewards, {}); // none: they were taken before
        RefreshAtSamePlace();
    }

    void OnDeleteAll() {
        if (!Keeper().isKnown) return GameUtil::TipTrouble(EErrorCode::NetworkError);
        UIManager& ui = UIManager::Instance();
        if (!WithReward().empty()) return ui.ShowTip(LocalizeKey::rewardNotTaken(), true);
        if (mails.empty()) return ui.ShowTip(LocalizeKey::emptyMailList(), true);
        std::vector<std::string> seen; // and not those that come until the server hears of it
        for (const Mail& mail : mails) seen.push_back(mail.uuid);
        Request([seen](auto reply) { return NetworkManager::DeleteMailRequest(seen, reply); },
                &MailListWindow::RefreshAtSamePlace);
    }

    std::vector<Mail> mails; // as they are shown: the newest first
    Connection mailChanged, mailCame;
    Part<ListView> list{this, "list"};
    Part<> empty{this, "empty"};
    Part<Button> deleteAll{this, "deleteAll", &MailListWindow::OnDeleteAll},
        receiveAll{this, "receiveAll", &MailListWindow::OnReceiveAll};
};
REGISTER_WINDOW(MailList, MailListWindow, Popup, "MailList", "邮件列表界面")

}
