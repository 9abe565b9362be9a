#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Text.h"
#include "engine/render/Library.h"
#include "game/core/log/GameLog.h"
#include "game/core/settings/Preferences.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

// The terms that players agree to before their first game, in two columns. Whoever refuses can only quit.
class LicenseWindow final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::Login;

private:
    // The package has the terms in each of its languages, and no server has brought another one yet.
    void OnEnterBegin(const std::any&) override {
        const std::filesystem::path file =
            Assets::PackageFolder() / "license" / (Localization::Language() + ".txt");
        const std::optional<std::string> terms = ReadFile(file);
        if (!terms) return GameLog::LogErrorFormat("Cannot load license file {0}", file.string());
        mascot = SharedPicture(Assets::FindSprite("mascot").image);
        const std::vector<std::string> lines = Split(*terms, "\n");
        const std::size_t half = lines.size() / 2;
        first->SetText(Trim(Join(lines, 0, half)));
        second->SetText(Trim(Join(lines, half, lines.size())));
    }
    static std::string Join(const std::vector<std::string>& lines, std::size_t from, std::size_t to) {
        std::string text;
        for (std::size_t i = from; i < to; i++) text += lines[i] + "\n";
        return text;
    }

    void OnAgree() {
        Preferences::licenseAgreed = true;
        Close();
        SignalMgr::Raise<EGameEvent::LicenseAgree>();
    }
    void OnRefuse() {
        UIManager::Instance().ShowCommonPopup("", LocalizeKey::Get("license_refuse_tip"),
                                              LocalizeKey::Get("quit"), LocalizeKey::Get("cancel"),
                                              GameFramework::QuitGame);
    }
    void OnBack() override { OnRefuse(); }

    std::shared_ptr<Texture> mascot; // which the question of OnRefuse shows
    Part<engine::Text> first{this, "first"}, second{this, "second"};
    Part<Button> agree{this, "agree", &LicenseWindow::OnAgree},
        refuse{this, "refuse", &LicenseWindow::OnRefuse};
};
REGISTER_WINDOW(License, LicenseWindow, Popup, "Popup/License", "许可协议界面")

}
