// The window with one mail. Its button first collects what is enclosed, and then deletes the mail.
#include "engine/canvas/Button.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Text.h"
#include "engine/scene/Layout.h"
#include "game/api/MailRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/signal/Money.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/core/util/Times.h"
#include "game/data/keepers/MailDataKeeper.h"
#include "game/ui/cells/EquipItemView.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/TextSelector.h"
#include "game/ui/framework/widgets/Writer.h"

using namespace engine;

namespace game {

class MailInfoWindow final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::MailList;
    static std::string Sample() {
        const auto mails = Module<MailDataKeeper>::Instance()->GetAllMail();
        return mails.empty() ? "" : mails.front().uuid;
    }
    void OnCreate() override {
        // A link in the text leads to another window.
        links->leaving.Connect(this, [] { UIManager::Instance().CloseAllPopupWindow(); });
    }

private:
    // Null once it was deleted, which can happen on another device.
    const Mail* Shown() const { return Module<MailDataKeeper>::Instance()->GetMail(mailId); }

    void OnEnterBegin(const std::any& data) override {
        const auto* uuid = OpenedWith<std::string>(data);
        mailId = uuid ? *uuid : "";
        letter->SetPosition({0, 1});
        RefreshView();
    }
    void OnLeaveBegin() override { SignalMgr::Raise<EGameEvent::UpdateMail>(); }

    void RefreshView() {
        const Mail* found = Shown();
        const Mail mail = found ? *found : Mail();
        writer->Show({mail.title, mail.content, mail.sender}, *title, *content);
        date->SetText(found ? Util::GetUnixDateString(mail.sendTime) : "");
        ShowRewards(mail);
        ApplyStyle(Owner(), mail.reward.empty() ? "mail-plain" : "mail-enclosing");
        collects = mail.CanGetReward();
        ApplyStyle(button->Owner(), collects ? "mail-collect" : "mail-delete");
    }
    void ShowRewards(const Mail& mail) {
        DestroyChildren(*rewards);
        for (const Item& item : mail.reward) {
            Object& cell = NeedNew("Cell/EquipItem", *rewards);
            cell.SetLocalScale({0.82f, 0.82f, 1});
            auto& view = cell.Need<EquipItemView>();
            view.SetNewItem(item);
            view.SetChecked(!mail.CanGetReward()); // the player has it already
        }
    }

    void OnClickMailButton() {
        if (!Shown()) return Close();
        const std::vector<std::string> uuids{mailId};
        if (collects)
            Request([uuids](auto reply) { return NetworkManager::GetMailRewardRequest(uuids, reply); },
                    &MailInfoWindow::OnGotReward);
        else
            Request([uuids](auto reply) { return NetworkManager::DeleteMailRequest(uuids, reply); },
                    &MailInfoWindow::Close);
    }
    void OnGotReward(const std::vector<RewardItem>& items) {
        if (!items.empty()) UIManager::Instance().ShowReward(items, {}); // none: they were taken before
        RefreshView();
        RaiseMoneyChanged();
    }

    std::string mailId;
    bool collects = false; // what the button says, and so does, even if the mail has changed since
    Part<engine::Text> title{this, "title"}, date{this, "date"}, content{this, "content"};
    Part<Writer> writer{this, "paper"};
    Part<TextSelector> links{this, "content"};
    Part<ScrollView> letter{this, "letter"};
    Part<> rewards{this, "rewards/content"};
    Part<Button> button{this, "button", &MailInfoWindow::OnClickMailButton};
};
REGISTER_WINDOW(MailInfo, MailInfoWindow, Popup, "MailInfo", "邮件详情界面")

}
