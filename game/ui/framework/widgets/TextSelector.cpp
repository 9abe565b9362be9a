#include "game/ui/framework/widgets/TextSelector.h"

#include "engine/platform/Program.h"
#include "engine/text/Markup.h"
#include "game/core/log/GameLog.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(TextSelector)

void TextSelector::OnAwake() { Owner().Add<TextLinks>().clicked.Connect(this, &TextSelector::OnLink); }

// Servers write links too: the player sees first where one leads, all of it and as it is.
static void AskAndOpen(const std::string& address) {
    constexpr std::size_t kLongest = 160; // that there is room for
    const auto isPlain = [](char letter) { return letter > ' ' && letter <= '~'; };
    const bool canBeShown = address.size() <= kLongest && std::ranges::all_of(address, isPlain);
    if (!canBeShown) return TipTerm("not_available");
    UIManager::Instance().Confirm(LocalizeKey::Format("link_question", EscapeMarkup(address)),
                                  LocalizeKey::yes(), LocalizeKey::no(),
                                  [address] { OpenInBrowser(address); });
}

// The lobby leads to all places, but hears nothing while another page covers it. There is none before the
// sign-in has ended.
static void GoToLobby() {
    UIManager& ui = UIManager::Instance();
    const WindowBase* lobby = ui.GetWindow(EWindow::MainPage);
    if (lobby && lobby != ui.GetTop()) ui.BackToMainPage();
}

void TextSelector::OnLink(const TextLink& link) {
    if (link.id.empty()) return;
    GameLog::Log("Click link", link.id);
    if (link.id == "url") return AskAndOpen(link.text);
    const std::string id = link.id; // a copy: who hears of the leaving may change the text
    leaving.Raise();
    GoToLobby();
    SignalMgr::Raise<EGameEvent::OnClickLink>(id);
}

}
