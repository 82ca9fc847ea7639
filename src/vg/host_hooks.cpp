#include "vg/host_hooks.h"

#include "base/memory.h"
#include "kernel/services.h"

void* vgMallocZKA(PlayerHandle*, size_t size) { return q5a_knlMalloc(size); }

void vgFreeZKA(PlayerHandle*, void* block) { q5a_knlFree(block); }

void vgGetShaderPathZKA(PlayerHandle*, char*, int32_t) {}

int32_t vgFOpenZKA(PlayerHandle*, const char* path, FileMode mode)
{
    return q5wa_fileOpen(path, mode);
}

void vgFCloseZKA(PlayerHandle*, int32_t file) { q5wa_fileClose(file); }

size_t vgFReadZKA(PlayerHandle*, int32_t file, void* buffer, size_t size)
{
    return q5wa_fileRead(file, buffer, size);
}

size_t vgFWriteZKA(PlayerHandle*, int32_t file, const void* buffer, size_t size)
{
    return q5wa_fileWrite(file, buffer, size);
}

int32_t vgFSeekZKA(PlayerHandle*, int32_t file, int64_t offset, SeekOrigin origin)
{
    return q5wa_fileSeek(file, offset, origin) ? 0 : -1;
}

int64_t vgFTellZKA(PlayerHandle*, int32_t file) { return q5wa_fileGetCurPos(file); }

void vgTraceZKA(PlayerHandle*, const char* text)
{
    q5a_knlReportError(ErrorCode::script_failure, text);
}
