// What the frame loop needs of tasks.
#pragma once

namespace engine::detail {

void RunTasks(bool endOfFrame);
void StopAllTasks();

}
