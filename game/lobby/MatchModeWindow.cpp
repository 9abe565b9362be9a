// The lobby's page to play from: a card for each way to play, and what else waits for the player beside them.
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/ObjectView.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Slider.h"
#include "engine/canvas/Text.h"
#include "engine/scene/Layout.h"
#include "game/core/service/Module.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/TokenManager.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/Carousel.h"
#include "game/ui/framework/widgets/CountdownLabel.h"

using namespace engine;

namespace game {

namespace {

struct Mode {
    const char *title, *picture, *stage;
    EWindow window; // that its button leads to
    bool hasHost;
};
constexpr Mode kModes[] = {
    {"mode_ladder", "mode_ground", "Prefab/ModeLadder", EWindow::MatchSearch, true},
    {"mode_levels", "mode_ground", "Prefab/ModeLevels", EWindow::ChooseLevel, true},
    {"mode_cup", "mode_ground", "Prefab/ModeCup", EWindow::Tournament, false},
};

}

class ModeCard final : public View {
public:
    void Show(const Mode& shown) {
        mode = &shown;
        title->SetKey(mode->title);
        picture->SetSprite(mode->picture);
        stage->Show(mode->stage);
        host->SetActive(mode->hasHost);
    }
    void Refresh() {
        const UserInfoKeeper& user = *Module<UserInfoKeeper>::Instance();
        season->SetActive(mode->window == EWindow::MatchSearch && !user.seasonUpdateRemain.IsOver());
        switch (mode->window) {
        case EWindow::MatchSearch:
            if (const auto* band =
                    FindRow<EloData>(Module<GameDataHub>::Instance()->GetEloDataId(user.eloScore)))
                name->SetKey(band->nameKey);
            badge->SetSprite(GameResManager::GetEloIcon(user.eloScore));
            note->SetText(LocalizeKey::Format("mode_points", GameUtil::FormatCurrency(user.eloScore)));
            left->CountDown(user.seasonUpdateRemain);
            break;
        case EWindow::ChooseLevel:
            badge->SetSprite(GameResManager::GetStarBright());
            name->SetText(Format(LocalizeKey::levelNum(), user.currentLevel + 2));
            note->SetKey("next_level");
            break;
        default:
            badge->SetSprite(GameResManager::GetCupSprite());
            name->SetKey(mode->title);
            note->SetKey("mode_cup_goal");
        }
    }

private:
    void OnPlay() { UIManager::Instance().ShowWindowIfOpen(mode->window); }

    const Mode* mode = nullptr;
    Part<> host{this, "host"}, season{this, "season"};
    Part<Text> title{this, "title"}, name{this, "name"}, note{this, "note"};
    Part<Image> picture{this, "picture"}, badge{this, "badge"};
    Part<ObjectView> stage{this, "stage"};
    Part<CountdownLabel> left{this, "left"};
    Part<Button> play{this, "play", &ModeCard::OnPlay};
};
REGISTER_COMPONENT(ModeCard)

namespace {

class MatchModeWindow final : public WindowBase {
public:
    void OnCreate() override {
        Object& row = modes->Owner().Need<ScrollView>().Content()->Owner();
        for (const Mode& mode : kModes)
            if (Object* cell = Instantiate("Cell/ModeCard", &row)) {
                cards.push_back(cell->Need<ModeCard>());
                cards.back()->Show(mode);
            }
    }

private:
    void OnEnterBegin(const std::any&) override {
        for (auto& card : cards) card->Refresh();
        modes->ChangeTo(first ? OpenMode() : modes->Current(), false);
        first = false;
        ShowSeason();
    }
    // The first one that can be played.
    static int OpenMode() {
        const auto* mode = std::ranges::find_if(
            kModes, [](const Mode& shown) { return Windows::KindOf(shown.window).type != nullptr; });
        return mode == std::end(kModes) ? 0 : int(mode - std::begin(kModes));
    }
    void ShowSeason() {
        const TokenManager& pass = *Module<TokenManager>::Instance();
        const int points = pass.GetCurrentLevelVitality(), wanted = pass.PointsOfCurrentLevel();
        seasonLevel->SetText(LocalizeKey::Format("lobby_season_level", pass.GetCurrentLevel()));
        seasonPoints->SetText(Concat(points, " / ", wanted));
        progress->Set(wanted ? float(points) / float(wanted) : 0);
    }
    void OnWheel() { UIManager::Instance().ShowPopupIfOpen(EWindow::Wheel); }
    void OnBonus() { UIManager::Instance().ShowPopupIfOpen(EWindow::Bonus); }
    void OnLeague() { UIManager::Instance().ShowWindowIfOpen(EWindow::LadderTournament); }
    void OnCup() { UIManager::Instance().ShowWindowIfOpen(EWindow::Tournament); }
    void OnSeason() { UIManager::Instance().ShowWindowIfOpen(EWindow::TokenWnd); }

    Part<Carousel> modes{this, "modes"};
    Part<Slider> progress{this, "progress"};
    Part<Text> seasonLevel{this, "level"}, seasonPoints{this, "progress"};
    Part<Button> wheel{this, "wheel", &MatchModeWindow::OnWheel},
        bonus{this, "bonus", &MatchModeWindow::OnBonus}, league{this, "league", &MatchModeWindow::OnLeague},
        cup{this, "cup", &MatchModeWindow::OnCup}, season{this, "season", &MatchModeWindow::OnSeason};
    std::vector<Handle<ModeCard>> cards;
    bool first = true;
};
REGISTER_WINDOW(MatchMode, MatchModeWindow)

}

}
