// The lucky wheels: a free one, with a spin each day and more for videos, and the super wheel, for cash.
#include "common/records/WheelRecords.h"
#include "common/tables/ShopTables.h"
#include "engine/base/Log.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "server/rules/Prizes.h"
#include "server/rules/Rows.h"
#include "server/rules/Subscriptions.h"
#include "server/rules/Times.h"
#include "server/rules/Videos.h"

namespace game::server {

namespace {

struct Spins { // of one wheel
    std::int64_t day = 0;
    int free = 0, videos = 0;     // without paying, and for videos; on that day
    std::int64_t nextVideoAt = 0; // when another video can be watched
    int all = 0;                  // ever
    FIELDS(day, free, videos, nextVideoAt, all)
};

struct AllSpins {
    static constexpr const char* kTopic = "wheels";
    Spins freeWheel, superWheel;
    FIELDS(freeWheel, superWheel)
};

// Corrects a day that a wrong clock has noted. TellWheel, which games ask first, saves that; a refused spin
// doesn't.
Spins& SpinsOf(Visit& visit, EWheelType type) {
    AllSpins& all = visit.Mine<AllSpins>();
    Spins& spins = type == EWheelType::SuperWheel ? all.superWheel : all.freeWheel;
    if (CorrectAndTellIfOver(spins.day, visit)) {
        spins.day = Today(visit);
        spins.free = 0;
        spins.videos = 0;
    }
    return spins;
}

bool HasFreeSpin(Visit& visit, EWheelType type) {
    const int mostADay = type == EWheelType::FreeWheel ? 1 : PerkOf(visit, &SubscriptionData::superWheelAdd);
    return SpinsOf(visit, type).free < mostADay;
}

int VideosLeft(Visit& visit) {
    return std::max(visit.tables.Global().spinVideoTimes - SpinsOf(visit, EWheelType::FreeWheel).videos, 0);
}

std::int64_t SecondsUntilVideo(Visit& visit) {
    if (VideosLeft(visit) == 0) return DayLeft(visit);
    return WaitLeft(visit, SpinsOf(visit, EWheelType::FreeWheel).nextVideoAt,
                    visit.tables.Global().spinVideoCoolDown);
}

// Another one for each spin, so that a request which arrives late spins nothing.
std::string NameOf(Visit& visit, EWheelType type) {
    return engine::Concat(type == EWheelType::SuperWheel ? "super-" : "free-", SpinsOf(visit, type).all);
}

WheelInfo Describe(Visit& visit, EWheelType type) {
    WheelInfo wheel{.wheelType = type, .wheelUuid = NameOf(visit, type)};
    for (const WheelData& place : visit.tables.GetAllData<WheelData>())
        if (place.wheelType == int(type)) wheel.wheelItemIdList.push_back(place.id);
    const bool isSuper = type == EWheelType::SuperWheel;
    wheel.spinType = isSuper ? EWheelSpinType::Cash : EWheelSpinType::Ad;
    if (HasFreeSpin(visit, type)) wheel.spinType = EWheelSpinType::Free;
    if (!isSuper) {
        wheel.adRemainCD = SecondsUntilVideo(visit);
        wheel.adRemainCnt = VideosLeft(visit);
    }
    return wheel;
}

ServerMsg<WheelDataResponse> TellWheel(Visit& visit, const WheelDataRequest& request) {
    WheelDataResponse reply;
    for (auto type : {EWheelType::FreeWheel, EWheelType::SuperWheel})
        if (std::ranges::count(request.wheelTypes, type)) reply.wheelInfos.push_back(Describe(visit, type));
    return {.data = std::move(reply)};
}

// Takes what the spin costs, or says why it can't be had.
EErrorCode PayFor(Visit& visit, EWheelType type, EWheelSpinType payment) {
    const bool isSuper = type == EWheelType::SuperWheel;
    const bool isFree = HasFreeSpin(visit, type);
    Spins& spins = SpinsOf(visit, type);
    switch (payment) {
    case EWheelSpinType::Free:
        if (!isFree)
            return isSuper && !IsSubscriber(visit, visit.me) ? EErrorCode::SubscriptionEnd
                                                             : EErrorCode::WheelAdCd;
        spins.free++;
        return EErrorCode::None;
    case EWheelSpinType::Ad:
        if (isSuper || SecondsUntilVideo(visit) > 0 || !TakeVideo(visit)) return EErrorCode::WheelAdCd;
        spins.videos++;
        spins.nextVideoAt = visit.now + visit.tables.Global().spinVideoCoolDown;
        return EErrorCode::None;
    case EWheelSpinType::Cash:
        if (!isSuper || isFree) return EErrorCode::WheelUuidError; // the player doesn't know that it is free
        return Pay(visit, CurrencyType::Cash, visit.tables.Global().superWheelCost);
    }
    return EErrorCode::WheelUuidError;
}

// Draws one of these rows of WheelData, and returns its index.
int DrawPlace(Visit& visit, const std::vector<int>& rows) {
    std::vector<int> weights;
    for (int id : rows) weights.push_back(RowOf<WheelData>(visit.tables, id).weight);
    return std::discrete_distribution<int>(weights.begin(), weights.end())(visit.store.random);
}

ServerMsg<WheelSpinResult> Spin(Visit& visit, const WheelSpinRequest& request) {
    const bool isSuper = request.wheelUuid == NameOf(visit, EWheelType::SuperWheel);
    const EWheelType type = isSuper ? EWheelType::SuperWheel : EWheelType::FreeWheel;
    if (request.wheelUuid != NameOf(visit, type)) return {EErrorCode::WheelUuidError};
    if (const EErrorCode refusal = PayFor(visit, type, request.wheelType); refusal != EErrorCode::None)
        return {refusal, WheelSpinResult{.wheelInfo = Describe(visit, type), .resultIndex = -1}};
    SpinsOf(visit, type).all++;
    Did(visit, visit.me, Deed::WheelSpin);
    const std::vector<int> rows = Describe(visit, type).wheelItemIdList;
    const int place = DrawPlace(visit, rows);
    Given given = Give(visit, PrizesOf(RowOf<WheelData>(visit.tables, rows.at(std::size_t(place)))));
    return {.data = WheelSpinResult{Describe(visit, type), place, std::move(given.items)}};
}

}

static constexpr Route kWheelRoutes[] = {
    {"SpinInfo", Kind::Asks, Follow<TellWheel>},
    {"SpinReceive", Kind::Changes, Follow<Spin>},
};
Routes WheelRoutes() { return kWheelRoutes; }

}
