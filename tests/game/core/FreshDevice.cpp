// Each test begins on a device as players have it, whatever the one before has made of it: after each, this
// takes away the services that it has provided, and all settings and texts. So tests needn't.
#include "engine/audio/Audio.h"
#include "engine/base/Localization.h"
#include "engine/base/Settings.h"
#include "engine/platform/Screen.h"
#include "game/core/providers/Analytics.h"
#include "game/core/providers/AppleAuthentication.h"
#include "game/core/providers/Attribution.h"
#include "game/core/providers/NativeServices.h"
#include "game/core/providers/PushService.h"
#include "game/core/providers/Reports.h"
#include "game/core/providers/SocialNetwork.h"
#include "game/core/providers/StoreService.h"
#include "game/core/providers/SysInfo.h"
#include "game/core/providers/VideoProvider.h"
#include "game/core/providers/WeChatApp.h"

#include <cstdlib>
#include <gtest/gtest.h>

using namespace game;

namespace {

// A new service belongs in the list that OnTestEnd gives to this.
template <class... Service> void TakeAway() { (Service::Provide(nullptr), ...); }

class FreshDevice final : public testing::EmptyTestEventListener {
    void OnTestProgramStart(const testing::UnitTest&) override {
        setenv("SDL_AUDIODRIVER", "dummy", 0); // nobody hears the tests, unless they ask for it
    }
    void OnTestEnd(const testing::TestInfo&) override {
        TakeAway<AppleAuthentication, AttributionService, CrashReports, EventAnalytics, NativeServices,
                 ProgressAnalytics, PushService, SocialNetwork, StoreService, VideoProvider, WeChatApp>();
        SysInfo::country = SysInfo::DeviceCountry();
        engine::Screen::SetSize(width, height);
        engine::Localization::Clear();
        engine::Localization::SetLanguage({});
        engine::Settings::RemoveAll();
    }
    void OnTestSuiteEnd(const testing::TestSuite&) override { engine::LeaveOutAudio(false); }

    const int width = engine::Screen::Width(), height = engine::Screen::Height(); // constants, before main
};

// Before main, since gtest has it. The list of listeners owns this one.
[[maybe_unused]] const bool isListening = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new FreshDevice);
    return true;
}();

}
