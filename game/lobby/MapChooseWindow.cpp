// The halls of the league, side by side: the player picks the one to play in. Each is a MapItemView.
#include "engine/tween/Tween.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/lobby/MapItemView.h"
#include "game/ui/cells/TopBar.h"
#include "game/ui/framework/WindowBase.h"
#include "game/ui/framework/widgets/Carousel.h"
#include "game/ui/guide/Guide.h"

using namespace engine;

namespace game {

namespace {

class MapChooseWindow final : public WindowBase {
public:
    void OnCreate() override {
        Object& row = maps->Owner().Need<ScrollView>().Content()->Owner();
        for (const SceneConfigData& scene : Tables().GetAllData<SceneConfigData>()) {
            if (scene.sceneType != 0) continue; // no hall
            items.push_back({&scene, NeedNew("Cell/MapItem", row).Need<MapItemView>()});
            items.back().view->SetData(scene);
        }
        maps->changed.Connect(this, &MapChooseWindow::ShowBackground);
    }

private:
    struct Item {
        const SceneConfigData* scene; // a row, which never changes
        Handle<MapItemView> view;
    };

    void OnEnterBegin(const std::any&) override {
        subscriptions.Clear();
        subscriptions.Add<EGameEvent::ChangeLanguage>(this, &MapChooseWindow::RefreshItems);
        subscriptions.Add<EGameEvent::OnSyncData>(this, &MapChooseWindow::RefreshItems);
        maps->Owner().Need<ScrollView>().SetEnabled(true);
        topBar->SetupPlayerInfo();
        topBar->UpdateAchievementDot();
        topBar->UpdateMailDot();
        RefreshItems();
        maps->ChangeTo(LastUnlocked(), false);
        ShowBackground(maps->Current());
        Tween::KillAll(*background, true); // the first one is there at once
    }
    // The tutorial leads to the first match.
    void OnEnterEnd(const std::any&) override {
        if (!GuideManager::guidingPVP() || items.empty()) return;
        maps->Owner().Need<ScrollView>().SetEnabled(false); // the button that it shows stays in its place
        GuideManager::GuideRect(&items[std::size_t(maps->Current())].view->PlayButton());
    }
    bool MayLeave() const override { return !GuideManager::guidingPVP() && WindowBase::MayLeave(); }
    void OnLeaveBegin() override { subscriptions.Clear(); }

    void RefreshItems() {
        for (Item& item : items) item.view->RefreshView();
    }
    // The place of the last open hall in the player's list. Without any, the one that was shown.
    int LastUnlocked() const {
        int last = maps->Current();
        for (const EloScene& hall : Player().eloSceneList) {
            if (!hall.isUnlock) continue;
            const auto found =
                std::ranges::find(items, hall.id, [](const Item& item) { return item.scene->id; });
            if (found != items.end()) last = int(found - items.begin());
        }
        return last;
    }
    // Fades from the hall that was in the middle to the one that is there now.
    void ShowBackground(int place) {
        constexpr float kSeconds = 0.4f;
        if (items.empty()) return;
        Tween::KillAll(*background);
        former->SetSprite(background->SpriteName());
        background->SetSprite(items[std::size_t(place)].scene->eloBackground);
        background->SetAlpha(0);
        Tween::Fade(*background, 1, kSeconds);
    }

    Part<Carousel> maps{this, "maps"};
    Part<TopBar> topBar{this, "topbar"};
    Part<Image> background{this, "background"}, former{this, "former"};
    std::vector<Item> items; // in the order of the cards
    Subscriptions subscriptions;
};
REGISTER_WINDOW(MapChooseWnd, MapChooseWindow, Page, "MapChooseWnd", "天梯选择地图界面")

}

}
