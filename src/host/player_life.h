// Starts and ends the one player of the process.

#pragma once

#include <cstdint>

struct DeviceInfo;

// Reads the content file, then makes, starts and plays its player. What goes wrong is logged, and
// there is no player then.
void start_player(DeviceInfo& device, const char* path, int32_t width, int32_t height);

// Ends the player, if there is one, and frees its content.
void DestroyPlayer(DeviceInfo& device);

// ---- The player calls none of this

// As start_player, on the screen that the device has, for a movie that stays in its file while it
// plays.
void PlayFileBrumova(DeviceInfo& device, const char* path);

// The player stays, and can be started again.
void StopBrumova(DeviceInfo& device);
