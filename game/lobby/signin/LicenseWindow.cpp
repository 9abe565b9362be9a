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

// What players agree to before their first game.
class LicenseWindow final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::Login;

private:
    void OnEnterBegin(const std::any&) override {
        const std::filesystem::path file =
            Assets::PackageFolder() / "license" / (Localization::Language() + ".txt");
        const std::optional<std::string> terms = ReadFile(file);
        if (!terms) return GameLog::LogErrorFormat("Cannot load license file {0}", file.string());
        const std::vector<std::string> lines = Split(*terms, "\n");
        std::string columns[2];
        for (std::size_t i = 0; i < lines.size(); i++) columns[i >= lines.size() / 2] += lines[i] + "\n";
        mascot = SharedPicture(Assets::FindSprite("mascot").image);
        first->SetText(Trim(columns[0]));
        second->SetText(Trim(columns[1]));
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

    std::shared_ptr<Texture> mascot; // read by now when the player refuses and is asked again
    Part<engine::Text> first{this, "first"}, second{this, "second"};
    Part<Button> agree{this, "agree", &LicenseWindow::OnAgree},
        refuse{this, "refuse", &LicenseWindow::OnRefuse};
};
REGISTER_WINDOW(License, LicenseWindow, Popup, "Popup/License", "许可协议界面")

}
