#include "common/Find.h"
#include "common/tables/RewardTables.h"
#include "engine/canvas/DeliberateClick.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/Toggle.h"
#include "game/api/AccountRoutes.h"
#include "game/api/MailRoutes.h"
#include "game/core/settings/Preferences.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/GameDataHub.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

namespace {

// The player picks a language. The game speaks it at once; the server is told when the window closes.
class LanguageSettingWindow final : public WindowBase {
public:
    static constexpr bool kIsForLane = true;
    void OnCreate() override {
        for (const LocalizationData& language : Tables().GetAllData<LocalizationData>()) {
            Object& item = NeedNew("Cell/LanguageItem", list->Content()->Owner());
            NeedDeep(item, "name").Need<Text>().SetKey(language.nameKey);
            Toggle& toggle = item.Need<Toggle>();
            toggle.changed.Connect(this, [name = language.name](bool isOn) {
                if (isOn) Choose(name);
            });
            // This window opens under the finger that has tapped on its button. DeliberateClick drops the
            // second half of a double tap, and calls `doubt` for later ones, which count here.
            item.Need<DeliberateClick>().doubt = [&toggle] { toggle.Click(); }; // both are on the item
            items.push_back({language.name, toggle});
        }
    }

private:
    struct Item {
        std::string language;
        Handle<Toggle> toggle;
    };

    static void Choose(const std::string& language) {
        if (Preferences::defaultLanguage.Get() == language) return;
        Preferences::defaultLanguage = language;
        SignalMgr::Raise<EGameEvent::ChangeLanguage>();
    }

    void OnEnterBegin(const std::any&) override {
        if (items.empty()) return;
        // This is a language that the game speaks. Should the table lack it, the first one takes its place.
        const Item* current = FindBy(items, Preferences::defaultLanguage.Get(), &Item::language);
        (current ? *current : items.front()).toggle->Set(true);
    }

    void OnLeaveBegin() override {
        NetworkManager::SetLanguage(Preferences::defaultLanguage, [](EErrorCode, const std::string&) {
            // After a failure, these two only bring the same again.
            NetworkManager::GetMailRequest({}); // the server's letters are in the new language
            SignalMgr::Raise<EGameEvent::ServerChangedLanguage>(); // so are the names of its clubs
        });
    }

    std::vector<Item> items;
    Part<ScrollView> list{this, "languages"};
};
REGISTER_WINDOW(LanguageSetting, LanguageSettingWindow, Popup, "Popup/LanguageSetting", "语言设置界面")

}

}
