#include "common/tables/GlobalConfigData.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Text.h"
#include "game/api/ReportRoutes.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/actions/LobbyOffers.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/MainLobbyWindowData.h"

using namespace engine;

namespace game {

namespace {

// A question of the makers with the answers yes and no. Players get some cash for either.
class QuestWindow final : public WindowBase {
public:
    static QuestWindowData Sample() { return {.questId = 1}; }

private:
    enum Answer { None, Yes, No }; // as the server numbers them

    void OnEnterBegin(const std::any& opened) override {
        const auto* given = OpenedWith<QuestWindowData>(opened);
        data = given ? *given : QuestWindowData();
        if (!given) return;
        content->SetKey(Concat("quest_of_game_quest_", data.questId));
        const GlobalConfigData* global = Tables().GlobalConfig();
        reward->SetText(GameUtil::GetCountString(global ? global->questCashReward : 0));
    }

    void OnYes() { Send(Yes); }
    void OnNo() { Send(No); }
    void Send(Answer answer) {
        auto send = [id = data.questId, answer](auto reply) {
            return NetworkManager::AnswerQuest(id, answer, std::move(reply));
        };
        Request(send, &QuestWindow::OnAnswered);
    }
    void OnAnswered(const std::optional<RewardItem>& item) {
        if (item) UIManager::Instance().ShowReward(*item);
        Close();
    }

    // Who leaves without an answer isn't asked again.
    void OnLeaveBegin() override {
        if (!Player().IsQuestAnswered(data.questId)) NetworkManager::AnswerQuest(data.questId, None, {});
    }
    void OnLeaveEnd() override {
        if (data.lobbyPageQuest)
            UIManager::Instance().OfferNext([](UIManager&) { CheckLobbyDisplayQuest(); });
    }

    Part<Text> content{this, "content"}, reward{this, "reward"};
    Part<Button> yes{this, "yes", &QuestWindow::OnYes}, no{this, "no", &QuestWindow::OnNo};
    QuestWindowData data;
};

REGISTER_WINDOW(Quest, QuestWindow, Popup, "Popup/Quest", "问答界面")

}

}
