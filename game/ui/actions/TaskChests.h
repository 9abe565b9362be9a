// The chests for watching videos and for linking an account.
#pragma once

namespace game {

enum class ETaskRewardType;
struct BoxData;
struct GetTaskRewardResponse;

const BoxData* TaskChest(ETaskRewardType type);                                // null: there is no such row
void ShowTaskChests(const GetTaskRewardResponse& reply, ETaskRewardType type); // opens what was given

}
