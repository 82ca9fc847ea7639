// How many files and connections the engine could have left open.

#pragma once

#include <cstdint>

// Those of the process. Threads of Java look into the system's own folders now and then, to learn
// how much memory there is, so what lies there does not count.
int64_t count_open_files();
