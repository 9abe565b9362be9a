// Each test begins on a device as players have it, whatever the one before has made of it.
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

#include <gtest/gtest.h>

using namespace game;

namespace {

template <class... Service> void TakeAway() { (Service::Provide(nullptr), ...); }

const struct {
    int width = engine::Screen::Width(), height = engine::Screen::Height();
} kScreen;

class FreshDevice final : public testing::EmptyTestEventListener {
    void OnTestEnd(const testing::TestInfo&) override {
        TakeAway<AppleAuthentication, AttributionService, CrashReports, EventAnalytics, NativeServices,
                 ProgressAnalytics, PushService, SocialNetwork, StoreService, VideoProvider, WeChatApp>();
        SysInfo::country = SysInfo::DeviceCountry();
        engine::Screen::SetSize(kScreen.width, kScreen.height);
        engine::Localization::Clear();
        engine::Localization::SetLanguage({});
        engine::Settings::RemoveAll();
    }
    void OnTestSuiteEnd(const testing::TestSuite&) override { engine::LeaveOutAudio(false); }
};

const bool isListening = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new FreshDevice);
    return true;
}();

}
