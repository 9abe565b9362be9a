// Test scenes for records as JSON, for files that the game keeps, and for its log.
#include "engine/assets/Assets.h"
#include "engine/assets/ImageFile.h"
#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Text.h"
#include "engine/platform/Screen.h"
#include "engine/render/RenderTarget.h"
#include "game/core/log/GameException.h"
#include "game/core/util/Random.h"
#include "game/data/managers/PurchaseCacher.h"
#include "game/makers/scenes/TestScene.h"

#include <filesystem>
#include <fstream>

using namespace engine;

namespace game {

// Writes a record as JSON, and reads it again.
class JsonTest final : public TestScene {
    struct Man {
        std::string type = "Man", Name = "Marlow";
        int Age = 25;
        std::string HH = "Hello world";
        FIELDS(type, Name, Age, HH)
    };
    void OnStart() override {
        const std::string json = WriteJson(Man());
        GameLog::Log("textJson: " + json);
        Man man{.HH = ""};
        if (const JsonResult result = ReadJson(json, man); !result) GameLog::LogError(result.error);
        text->SetText(man.HH);
    }
    Part<Text> text{this, "text"};
};
REGISTER_COMPONENT(JsonTest)

// The list of purchases that the server doesn't know of yet. This one is in a file of its own, so that it
// changes nothing for the player. A purchase that was kept here the last time is logged and removed.
class PurchaseCacheTest final : public TestScene {
    void OnStart() override {
        if (kept.GetAllCache().empty()) return;
        const CacheResult first = kept.GetAllCache().front();
        GameLog::Log(Concat(first.skus, " ", int(first.purchaseType), " ", first.productId));
        kept.UnCachePurchaseResult(first);
    }
    void Cache() {
        kept.CachePurchaseResult(
            {.skus = "sample_cash", .purchaseType = PurchaseType::Cash, .productId = "1"});
        kept.CachePurchaseResult(
            {.skus = "sample_cup", .purchaseType = PurchaseType::Tournament, .productId = "2"});
        GameLog::Log("Cached");
    }
    PurchaseCacher<CacheResult> kept{"PurchaseCacheTest"};
    Part<Button> cache{this, "cache", &PurchaseCacheTest::Cache};
};
REGISTER_COMPONENT(PurchaseCacheTest)

// Counts the errors in the log, and writes them to a file. Its buttons try what may cause one.
class LogCallbackTest final : public TestScene {
public:
    void OnCreate() override { ShowCount(); }
    void OnLog(const std::string& line, bool isError) override {
        if (!isError) return;
        file << "Exception: " << line << std::endl;
        exceptions++;
        ShowCount();
    }

private:
    void ShowCount() { count->SetText(Concat("Count: ", exceptions)); }
    void OnException() { throw GameException("on purpose"); }
    void OnNull() {
        const Handle<Object> nobody;
        GameLog::Log(nobody->name); // throws
    }
    void OnFloat() {
        const volatile float zero = 0;
        GameLog::Log(1 / zero); // infinity, and no error
    }
    // Two buttons try nothing: dividing an integer by zero, or endless calls, would end the program.
    void OnInteger() { GameLog::Log(0); }
    void OnOverflow() {}

    std::ofstream file{Assets::WritableFolder() / "exceptions.txt"};
    int exceptions = 0;
    using Self = LogCallbackTest;
    Part<Text> count{this, "count"};
    Part<Button> exception{this, "exception", &Self::OnException}, null{this, "null", &Self::OnNull},
        byFloat{this, "float", &Self::OnFloat}, byInteger{this, "integer", &Self::OnInteger},
        overflow{this, "overflow", &Self::OnOverflow};
};
REGISTER_COMPONENT(LogCallbackTest)

class ScreenCaptureTest final : public TestScene {
    std::string_view Keys() const override { return "q"; }
    void OnKey(char) override { StartTask(*this, Capture()); }

    Task Capture() {
        co_await NextFrame(); // what was drawn last is whole by then
        RenderTarget* picture = Screen::Picture();
        if (!picture) co_return;
        GameLog::Log("Captured");
        const std::filesystem::path folder = Assets::WritableFolder() / "OutputPNG";
        const auto path = folder / Concat(RandomBelow(1'000'000'000), ".png");
        if (!WriteFile(path, EncodePng(picture->Read()))) GameLog::LogError("It can't be saved");
        GameLog::Log(folder.string());
        GameLog::Log(path.string());
    }
};
REGISTER_COMPONENT(ScreenCaptureTest)

}
