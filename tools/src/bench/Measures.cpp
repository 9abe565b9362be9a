/*
 * Counts each call of the plain operator new, from whatever thread, for AllocationCount, and takes
 * the memory from malloc and free.
 */
#include "tools/src/bench/Measures.h"

#include <atomic>
#include <cstdlib>
#include <new>

static std::atomic<std::int64_t> allocations;

std::int64_t AllocationCount() { return allocations; }

// In place of the library's functions, for the whole program.
void* operator new(std::size_t size) {
    allocations.fetch_add(1, std::memory_order_relaxed);
    // malloc may answer null for zero bytes, which would look like a failure here.
    if (void* memory = std::malloc(size ? size : 1)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }
