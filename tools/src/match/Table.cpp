/*
 * Places the table in anonymous memory that processes forked afterwards share, so all of them read
 * and write the same one.
 */
#include "tools/src/match/Table.h"

#include <new>
#include <stdexcept>
#include <sys/mman.h>

SharedTable& SharedTable::Share() {
    void* memory =
        mmap(nullptr, sizeof(SharedTable), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    if (memory == MAP_FAILED) throw std::runtime_error("no memory to share");
    return *new (memory) SharedTable;
}
