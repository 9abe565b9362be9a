// Stands in for the services of analytics and attribution, and remembers what the game tells them:
//
//     TestReports reports;
//     …
//     EXPECT_THAT(reports.Take(), testing::Contains("pack_buy_1"));
#pragma once
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "game/core/providers/Analytics.h"
#include "game/core/providers/Attribution.h"

#include <vector>

namespace game {

// The constructor puts three receivers in place that all write into the one list, so lines of
// different services keep their common order. Each receiver holds a reference to that list: an
// object of this type has to stay where it is and outlive whatever reports to it.
class TestReports {
public:
    TestReports() {
        AttributionService::Provide(std::make_unique<Milestones>(told));
        ProgressAnalytics::Provide(std::make_unique<Levels>(told));
        EventAnalytics::Provide(std::make_unique<Events>(told));
    }
    ~TestReports() {
        // The receivers go here, while the list they refer to still exists; members are destroyed
        // only after this body.
        AttributionService::Provide(nullptr);
        ProgressAnalytics::Provide(nullptr);
        EventAnalytics::Provide(nullptr);
    }
    // What was told since the last call, a line for each, in the order in which it came.
    std::vector<std::string> Take() { return std::exchange(told, {}); }

private:
    using Lines = std::vector<std::string>;
    struct Milestones : AttributionService {
        explicit Milestones(Lines& told) : told(told) {}
        void TrackEvent(const std::string& token) override { told.push_back(token); }
        void TrackRevenue(const std::string& token, double price, const std::string& currency) override {
            // Two decimals whatever the price: 4.5 in USD gives "token 4.50 USD".
            told.push_back(engine::Format("{0} {1:F2} {2}", token, price, currency));
        }
        // Only the JSON is kept; the first text is dropped, so tests can't check it.
        void TrackAdRevenue(const std::string&, const std::string& json) override { told.push_back(json); }
        Lines& told;
    };
    struct Levels : ProgressAnalytics {
        explicit Levels(Lines& told) : told(told) {}
        void Progress(EProgression status, const std::string& level) override {
            // The status is written as its number, as in "2 PVP_7".
            told.push_back(engine::Concat(int(status), " ", level));
        }
        void Design(const std::string& event, std::optional<float> value) override {
            // Without a value the event stands alone, with no space after it; a 3 is written as
            // "3", without decimals.
            told.push_back(value ? engine::Concat(event, " ", *value) : event);
        }
        Lines& told;
    };
    struct Events : EventAnalytics {
        explicit Events(Lines& told) : told(told) {}
        void SetUserId(const std::string& id) override { told.push_back("user " + id); }
        void LogEvent(const std::string& event, const std::optional<Parameter>& parameter) override {
            // A parameter adds its name and its value with two decimals, as in
            // "iap_value_buycash_allvalue allvalue 9.98".
            told.push_back(parameter
                               ? engine::Format("{0} {1} {2:F2}", event, parameter->name, parameter->value)
                               : event);
        }
        Lines& told;
    };

    Lines told;
};

}
