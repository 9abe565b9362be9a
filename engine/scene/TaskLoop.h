// What the frame loop in World.cpp needs of tasks. For all others there is Task.h.
#pragma once

namespace engine::detail {

void RunTasks();           // those that are due
void RunTasksAtFrameEnd(); // those that wait for the end of the frame
void StopAllTasks();

}
