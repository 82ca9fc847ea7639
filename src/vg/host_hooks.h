// What a host gives the library: memory, files and a place for messages. Here the host is the
// player's kernel, and each hook hands the call on.
//
// The player calls none of this.

#pragma once

#include <cstddef>
#include <cstdint>

#include "kernel/porting_layer.h"

struct PlayerHandle;

// Throws std::bad_alloc.
void* vgMallocZKA(PlayerHandle* device, size_t size);
void vgFreeZKA(PlayerHandle* device, void* block);

// The folder of the GL programs. There is none, because the library holds their texts itself, so
// the buffer stays as it is.
void vgGetShaderPathZKA(PlayerHandle* device, char* buffer, int32_t size);

int32_t vgFOpenZKA(PlayerHandle* device, const char* path, FileMode mode);
void vgFCloseZKA(PlayerHandle* device, int32_t file);
size_t vgFReadZKA(PlayerHandle* device, int32_t file, void* buffer, size_t size);
size_t vgFWriteZKA(PlayerHandle* device, int32_t file, const void* buffer, size_t size);
// 0 on success.
int32_t vgFSeekZKA(PlayerHandle* device, int32_t file, int64_t offset, SeekOrigin origin);
int64_t vgFTellZKA(PlayerHandle* device, int32_t file);

void vgTraceZKA(PlayerHandle* device, const char* text);
