// The chests that players get for a task: watching videos, or linking an account.
#pragma once

namespace game {

enum class ETaskRewardType;
struct BoxData;
struct GetTaskRewardResponse;

const BoxData* TaskChest(ETaskRewardType type); // null: the tables have no such chest
// Opens the chests that the server has given for this task.
void ShowTaskChests(const GetTaskRewardResponse& reply, ETaskRewardType type);

}
