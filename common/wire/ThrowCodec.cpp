#include "common/wire/ThrowCodec.h"

#include "common/lane/MatchThrowRecords.h"
#include "common/wire/ObjectClasses.h"
#include "common/wire/ObjectGraphReader.h"
#include "common/wire/ObjectGraphWriter.h"
#include "engine/base/Compress.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

// How object graphs name the records of throws and their members. All of it is sent: names and order stay.
namespace game::graph {

template <> constexpr bool kInPlace<XVector2> = true;
template <> constexpr bool kInPlace<XVector3> = true;
template <> constexpr bool kInPlace<XQuaternion> = true;

OBJECT_CLASS(XVector2, "Data.XVector2", MEMBERS(x, y));
OBJECT_CLASS(XVector3, "Data.XVector3", MEMBERS(x, y, z));
OBJECT_CLASS(XQuaternion, "Data.XQuaternion", MEMBERS(x, y, z, w));

template <class T> struct ObjectClass<TimeStampParam<T>> {
    static std::string Name() {
        return engine::Concat("GameLogic.Data.TimeStampParam`1[[", QualifiedName<T>(), "]]");
    }
    static constexpr std::tuple members{Member{"v", &TimeStampParam<T>::v},
                                        Member{"t", &TimeStampParam<T>::t}};
};

OBJECT_CLASS(SimulatePinMovementData, "Data.SimulatePinMovementData", MEMBERS(pinIndex),
             Member{"<hitTime>k__BackingField", &Self::hitTime}, MEMBERS(positionData, rotationData));

OBJECT_CLASS(PlaybackData, "Data.PlaybackData",
             MEMBERS(releaseTime, throwTime, velocityX, veloctyZ, acceleration, stickRatio, pinMovementData,
                     enterGutterTime, ballMoveData, ballRadius, touchPos, finishTime),
             Member{"<resultRecorded>k__BackingField", &Self::resultRecorded},
             Member{"<pinStatus>k__BackingField", &Self::pinStatus}, MEMBERS(pinActiveStatus),
             Member{"_ballThrowPos", &Self::ballThrowPos});

OBJECT_CLASS(TutorialStrikeData, "Data.TutorialStrikeData",
             MEMBERS(velocityX, velocityZ, acceleration, pinMovementData, ballMoveData, ballActiveStatus,
                     pinActiveStatus, finishTime, ballThrowPos, ballRadius));

OBJECT_CLASS(ChooseBowlingParam, "Data.ChooseBowlingParam", MEMBERS(id, pos, deltaTime));
OBJECT_CLASS(AdjustData, "Data.AdjustData", MEMBERS(ballAdjustData, ballChangeData));
OBJECT_CLASS(ChooseData, "Data.ChooseData", MEMBERS(chooseIndex, chooseTime));

OBJECT_CLASS(ThrowData, "Data.ThrowData",
             MEMBERS(roundEnterElapsedTime, releaseTime, throwTime, velocityX, veloctyZ, acceleration,
                     stickRatio, pinMovementData, enterGutterTime, ballAdjustData, ballChangeData,
                     adjustDataList, ballMoveData, ballRadius, finishTime),
             Member{"<resultRecorded>k__BackingField", &Self::resultRecorded},
             Member{"<pinStatus>k__BackingField", &Self::pinStatus},
             MEMBERS(pinActiveStatus, ball, pin, chooseBallIndexList, chooseDataList, chooseIndex,
                     chooseTime),
             Member{"_ballThrowPos", &Self::ballThrowPos});

}

namespace game::GameUtil {

namespace {

// Bytes. Even a long throw only has a thirtieth of it.
constexpr std::size_t kMaxPacked = 1 << 20, kMaxGraph = 4 << 20;

template <class T> std::string Pack(const T& record) {
    const std::string graph = graph::Writer::Write(record);
    engine::LogInfo(engine::Format("record before packing: {0:F} KB", double(graph.size()) / 1024));
    std::string packed = engine::Gzip(graph);
    engine::LogInfo(engine::Format("record after packing: {0:F} KB", double(packed.size()) / 1024));
    return packed;
}

// Throws a Fault for pins that can't be. Brings rotations to the length 1, which those who show pins rely on.
// They go by a pin's place in the list, not by its index.
template <class Pins> void CheckAndMendPins(Pins& pins, int count) {
    for (PinMovement& pin : pins) {
        if (!pin) continue;
        if (pin->pinIndex < 0 || pin->pinIndex >= count)
            throw engine::Fault(engine::Concat("there is no pin ", pin->pinIndex));
        for (auto& [q, time] : pin->rotationData) {
            constexpr float kTolerance = 1e-5f; // so that sound rotations stay as they are, to the bit
            const float square = q.x * q.x + q.y * q.y + q.z * q.z + q.w * q.w;
            if (square < kTolerance || !std::isfinite(square)) throw engine::Fault("a pin has no rotation");
            if (std::abs(square - 1) > kTolerance) q = q.Normalized();
        }
    }
}

}

std::string PackThrowData(const PlaybackData& record) { return Pack(record); }
std::string PackThrowData(const ThrowData& record) { return Pack(record); }

template <class T> std::optional<T> UnpackThrowData(std::string_view bytes) {
    if (bytes.empty()) return {};
    try {
        if (bytes.size() > kMaxPacked) throw engine::Fault("too much data");
        const std::optional<std::string> graph = engine::Gunzip(bytes, kMaxGraph);
        if (!graph) throw engine::Fault("not gzip, or too much of it");
        T record = graph::Reader::Read<T>(*graph);
        CheckAndMendPins(record.pinMovementData, kPinCount);
        return record;
    } catch (const std::exception& error) {
        engine::LogError(engine::Format("Get throw data error {0}", error.what()));
        return {};
    }
}
template std::optional<PlaybackData> UnpackThrowData(std::string_view);
template std::optional<ThrowData> UnpackThrowData(std::string_view);

// ---- the tutorial's strikes

std::string GetStrikeData(const TutorialStrikeData& record) { return graph::Writer::Write(record); }

TutorialStrikeData GetStrikeData(std::string_view bytes) {
    auto record = graph::Reader::Read<TutorialStrikeData>(bytes);
    CheckAndMendPins(record.pinMovementData, int(record.pinMovementData.size()));
    return record;
}

}
