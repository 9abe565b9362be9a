// Each test begins on a device as players have it, whatever services the one before has put there.
#include "game/core/providers/Analytics.h"
#include "game/core/providers/AppleAuthentication.h"
#include "game/core/providers/Attribution.h"
#include "game/core/providers/NativeServices.h"
#include "game/core/providers/PushService.h"
#include "game/core/providers/Reports.h"
#include "game/core/providers/SocialNetwork.h"
#include "game/core/providers/StoreService.h"
#include "game/core/providers/VideoProvider.h"
#include "game/core/providers/WeChatApp.h"

#include <gtest/gtest.h>

using namespace game;

namespace {

template <class... Service> void TakeAway() { (Service::Provide(nullptr), ...); }

class FreshDevice final : public testing::EmptyTestEventListener {
    void OnTestEnd(const testing::TestInfo&) override {
        TakeAway<AppleAuthentication, AttributionService, CrashReports, EventAnalytics, NativeServices,
                 ProgressAnalytics, PushService, SocialNetwork, StoreService, VideoProvider, WeChatApp>();
    }
};

const bool isListening = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new FreshDevice);
    return true;
}();

}
