#include "engine/canvas/Button.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Text.h"
#include "game/core/state/GameFramework.h"
#include "game/lobby/SeasonResult.h"
#include "game/ui/actions/LobbyOffers.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/TextSelector.h"
#include "game/ui/framework/widgets/Writer.h"
#include "game/ui/openings/BulletinWindowData.h"

using namespace engine;

namespace game {

namespace {

// A letter from the makers: news or, while the server is closed, why. Then the game ends after it.
class BulletinWindow final : public WindowBase {
public:
    static BulletinWindowData Sample() {
        return {
            {"Lantern Pier is open",
             "A new lane hangs over the water, and the first night is free.\n\nWho makes three strikes in a "
             "row there finds a chest.\n\n<link=chest><color=#4a2fc4>See the chests</color></link>",
             "The Lanecrest team"},
            EBulletinType::Game};
    }
    void OnCreate() override {
        links->leaving.Connect(this, [this] { Close(); });
    }

private:
    void OnEnterBegin(const std::any& opened) override {
        const auto* given = OpenedWith<BulletinWindowData>(opened);
        type = given ? given->type : EBulletinType::Game;
        const GameBulletin bulletin = given ? given->bulletin : GameBulletin();
        writer->Show({bulletin.title, bulletin.content, bulletin.sign}, *title, *content);
        letter->SetPosition({0, 1});
    }
    void OnClickOk() {
        if (type == EBulletinType::PauseServer) GameFramework::QuitGame();
        Close();
    }
    void OnBack() override { OnClickOk(); }

    // The lobby opens one popup at a time: now it is the next one's turn. Elsewhere, this does nothing.
    void OnLeaveEnd() override {
        UIManager::Instance().OfferNext([](UIManager&) {
            if (!ShowSeasonResult()) CheckOffers();
        });
    }

    Part<Text> title{this, "title"}, content{this, "content"};
    Part<Writer> writer{this, "paper"};
    Part<TextSelector> links{this, "content"}; // they lead to other windows
    Part<ScrollView> letter{this, "letter"};
    Part<Button> ok{this, "ok", &BulletinWindow::OnClickOk};
    EBulletinType type{}; // news, or a pause of the server
};

REGISTER_WINDOW(Bulletin, BulletinWindow, Popup, "Popup/Bulletin", "公告界面")

}

}
