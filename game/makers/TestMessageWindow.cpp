// For makers: sends single requests to the game server, and shows what comes back. There is a button for
// each request; two fields at the top have what it needs, such as the id of a ball and how many.
#include "common/records/CommonRecords.h"
#include "common/records/Enums.h"
#include "common/records/FriendRecords.h"
#include "common/records/FunPlayRecords.h"
#include "common/records/LoginRecords.h"
#include "common/records/MatchRecords.h"
#include "common/records/ProfileRecords.h"
#include "common/records/ServerConfigRecords.h"
#include "common/records/ShopRecords.h"
#include "common/records/WheelRecords.h"
#include "common/tables/ShopTables.h"
#include "engine/base/Json.h"
#include "engine/base/Text.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Text.h"
#include "game/api/AccountRoutes.h"
#include "game/api/AchievementRoutes.h"
#include "game/api/BonusRoutes.h"
#include "game/api/EquipmentRoutes.h"
#include "game/api/FriendRoutes.h"
#include "game/api/FunPlayRoutes.h"
#include "game/api/LevelRoutes.h"
#include "game/api/MailRoutes.h"
#include "game/api/MatchRoutes.h"
#include "game/api/ProfileRoutes.h"
#include "game/api/RankRoutes.h"
#include "game/api/ShopRoutes.h"
#include "game/api/TournamentRoutes.h"
#include "game/api/WheelRoutes.h"
#include "game/core/log/GameException.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/LoginController.h"
#include "game/net/IRequest.h"
#include "game/ui/framework/NetworkErrors.h"
#include "game/ui/framework/WindowBase.h"

using namespace engine;

namespace game {

class TestMessageWindow final : public WindowBase {
public:
    void OnCreate() override {
        for (const Test& test : kTests) {
            Object& button = NeedNew("Cell/TestRequest", *tests);
            button.name = test.name;
            NeedInside<Text>(button).SetText(test.name);
            button.Need<Button>().clicked.Connect(this, [this, &test] { Send(test); });
        }
    }

private:
    struct NoNumber {}; // thrown when a field should have a number, and hasn't
    using Self = TestMessageWindow;
    struct Test {
        const char* name;
        IRequest* (*send)(Self&); // returns null when nothing was sent
    };

    void OnEnterBegin(const std::any&) override { StartTask(*this, Begin()); }
    void OnLeaveBegin() override {
        if (matchRequest) matchRequest->Abort();
    }

    // This window also opens before the game has loaded its tables. If they are there, they stay, since
    // open windows point to their rows. Then it signs in.
    Task Begin() {
        const auto isOpen = ThisOpening();
        GameDataHub& tables = Tables();
        if (!tables.GlobalConfig()) {
            co_await ReleaseInBackground();
            co_await ReadTablesAhead();
            tables.LoadGameData(Player().tag);
        }
        if (isOpen()) Send(kTests[0]);
    }

    void Send(const Test& test) {
        sent = test.name;
        Say(sent, "...");
        try {
            if (!test.send(*this)) Say(sent, "not sent");
        } catch (const NoNumber&) {
            Say(sent, "that is no number");
        }
    }
    void Say(const std::string& name, const std::string& text) { reply->SetText(name + ": " + text); }

    // The callback of the request that is being sent. It shows the code and whatever else the request hands
    // to its callback, under the name of that request, though others may have been sent meanwhile.
    auto Reply() {
        return [isOpen = ThisOpening(), this, name = sent](EErrorCode code, const auto&... parts) {
            if (!isOpen()) return;
            std::string text = NameOf(code);
            ((text += "\n" + ToText(parts)), ...); // for each of them
            Say(name, text);
        };
    }
    static std::string ToText(const std::string& text) { return text; }
    template <class T> static std::string ToText(const T& part) { return WriteReadableJson(part); }

    // ---- what is written in the fields

    std::string Text1() const { return input1->Value(); }
    std::string Text2() const { return input2->Value(); }
    static int ToInt(const std::string& text) {
        const auto number = ParseNumber<int>(text);
        if (!number) throw NoNumber{};
        return *number;
    }
    int Int1() const { return ToInt(Text1()); }
    int Int2() const { return ToInt(Text2()); }
    static std::vector<std::string> ToList(const std::string& text) { return Split(text, ","); }

    // ---- requests that take more than one call

    IRequest* SignIn() {
        const auto account = LoginController::AccountAt(Player().loginType);
        return NetworkManager::LoginRequest(account.id, account.email, Reply());
    }
    IRequest* BuyCurrency() {
        const int id = Int1();
        if (FindRow<ShopData>(id)) return NetworkManager::BuyShopCurrency(id, Reply());
        GameLog::LogError(Concat("shop data config id error ", id));
        return nullptr;
    }

    // The next two go on asking until something has come. Only one of them does so at a time.
    IRequest* GetEmoji() {
        if (matchRequest) matchRequest->Abort();
        matchRequest = NetworkManager::GetOpponentEmoji(Reply());
        return matchRequest.Get();
    }
    IRequest* Match(EMatchType type) {
        if (matchRequest) matchRequest->Abort();
        game::Match().InitializeMatch(type, {}, 0, Equipment().useEquipBallList);
        matchRequest =
            NetworkManager::MatchRequest([show = Reply(), then = WhileShown(&Self::OnMatchResponse)](
                                             EErrorCode code, const std::string& info) {
                show(code, info);
                then(code, info);
            });
        return matchRequest.Get();
    }
    void OnMatchResponse(EErrorCode code, const std::string& info) {
        if (code == EErrorCode::MatchSearching) return GameLog::Log("searching...");
        if (matchRequest) matchRequest->Abort();
        if (code == EErrorCode::None) return GameLog::Log("search complete");
        GameUtil::CommonNetworkErrorOK(code, {}, info);
    }

    static const std::vector<Test> kTests;

    std::string sent;              // the name of the last request, for its Reply
    Handle<IRequest> matchRequest; // the one that goes on asking
    Part<InputField> input1{this, "input1"}, input2{this, "input2"};
    Part<> tests{this, "tests"};
    Part<engine::Text> reply{this, "reply"};
};
REGISTER_WINDOW(TestMessage, TestMessageWindow, Page, "TestMessage")

// In each call, `w` is this window. Where it takes yes or no, an empty field is a yes.
#define SEND(name, call) {#name, [](Self& w) -> IRequest* { return call; }}
// clang-format off
const std::vector<TestMessageWindow::Test> TestMessageWindow::kTests = {
    SEND(TestLogin, w.SignIn()), // the first: Begin sends it
    SEND(TestGetBonusInfo, NetworkManager::GetBonusInfoRequest(w.Reply())),
    SEND(DownloadServerConfig, NetworkManager::DownloadServerConfig(w.Reply())),
    SEND(TestReply, NetworkManager::Test(w.Reply())),
    SEND(GetMail, NetworkManager::GetMailRequest(w.Reply())),
    SEND(DeleteMails, NetworkManager::DeleteMailRequest(ToList(w.Text1()), w.Reply())),
    SEND(GetMailReward, NetworkManager::GetMailRewardRequest(ToList(w.Text1()), w.Reply())),
    SEND(ReadMail, NetworkManager::ReadMailRequest(ToList(w.Text1()), w.Reply())),
    SEND(RankData, NetworkManager::GetRankDataRequest(w.Reply())),
    SEND(EquipItem, NetworkManager::EquipItem(w.Text1(), w.Reply())),
    SEND(EquipLevelup, NetworkManager::EquipLevelUp(w.Text1(), ToList(w.Text2()), w.Reply())),
    SEND(LockEquip, NetworkManager::LockEquipRequest(w.Text1(), w.Text2().empty(), w.Reply())),
    SEND(EquipUpgrade, NetworkManager::EquipUpgrade(w.Text1(), w.Reply())),
    SEND(ResetAttr, NetworkManager::ResetEquipAttribute(w.Text1(), w.Reply())),
    SEND(BuyPinDuration, NetworkManager::BuyPinDuration(w.Int1(), w.Int2(), w.Reply())),
    SEND(GetWheelData, NetworkManager::GetWheelData({EWheelType::FreeWheel, EWheelType::SuperWheel}, w.Reply())),
    SEND(SpinWheel, NetworkManager::SpinWheel(w.Text1(), EWheelSpinType::Free, w.Reply())),
    SEND(GetFreeReward, NetworkManager::GetFreeReward(w.Int1(), w.Reply())),
    SEND(GetSevenDayReward, NetworkManager::GetSevenDayReward(w.Text1().empty(), w.Reply())),
    SEND(GetShopInfo, NetworkManager::GetShopInfo(w.Reply())),
    SEND(GetShopPackage, NetworkManager::GetShopPackage(w.Text1(), w.Reply())),
    SEND(GetShopBox, NetworkManager::GetShopBox(w.Int1(), EGetShopBoxMethod(w.Int2()), w.Reply())),
    SEND(BuyShopCurrency, w.BuyCurrency()),
    SEND(BuyShopMaterial, NetworkManager::BuyShopMaterial(w.Int1(), w.Int2(), w.Reply())),
    SEND(GetTournamentInfo, NetworkManager::GetTournamentInfo(w.Reply())),
    SEND(EnterTournament, NetworkManager::EnterTournamentRequest(false, w.Reply())),
    SEND(GetCareerData, NetworkManager::GetCareerData(w.Reply())),
    SEND(GetSeasonInfo, NetworkManager::GetSeasonInfo(w.Reply())),
    SEND(GetAchievementInfo, NetworkManager::GetAchievementInfo(w.Reply())),
    SEND(ChangeAvatar, NetworkManager::ChangeAvatarRequest(w.Int1(), w.Reply())),
    SEND(ChangeNation, NetworkManager::ChangeNationRequest(w.Int1(), w.Reply())),
    SEND(SetLanguage, NetworkManager::SetLanguage(w.Text1(), w.Reply())),
    SEND(ViewPlayerInfo, NetworkManager::ViewPlayerInfo(w.Text1(), w.Reply())),
    SEND(SearchPlayer, NetworkManager::SearchPlayer(w.Text1(), w.Reply())),
    SEND(FriendListRequest, NetworkManager::FriendListRequest(w.Reply())),
    SEND(FriendOperationRequest, NetworkManager::FriendOperation(game::FriendOperation(w.Int2()), w.Text1(), w.Reply())),
    SEND(SendEmoji, NetworkManager::SendEmoji(w.Int1(), w.Reply())),
    SEND(GetEmoji, w.GetEmoji()),
    SEND(GetFunPlayInfo, NetworkManager::GetFunPlayInfo(w.Reply())),
    SEND(FunPlayWatchAd, NetworkManager::FunPlayWatchAd(FunPlayType(w.Int1()), w.Reply())),
    SEND(StartFunPlay, NetworkManager::StartFunPlay(FunPlayType(w.Int1()), w.Reply())),
    SEND(UploadFunplayResult, NetworkManager::UploadFunPlayResult(FunPlayType(w.Int1()), w.Int2(), w.Reply())),
    SEND(PassLevelResult, NetworkManager::PassLevelRequest(w.Int1(), true, 0, w.Reply())),
    SEND(LevelWatchAdDoubleReward, NetworkManager::SingleLevelDoubleReward(w.Int1(), w.Reply())),
    SEND(SoloMatch, w.Match(EMatchType::Solo)),
    SEND(TournamentMatch, w.Match(EMatchType::Tournament)),
};
// clang-format on
#undef SEND

}
