// The downloads that are under way. What becomes of each reaches the player as HttpEvents:
// progress, and exactly one end unless it is cancelled.
//
// The host of this platform downloads while it is asked. So the events come before the call that
// starts a download returns, and its caller must have everything in place by then.

#pragma once

#include <cstdint>
#include <string_view>

#include "kernel/porting_layer.h"

struct PlayerHandle;

enum class HttpEventCode : uint32_t { progress = 80, end = 81 };

enum class DownloadStatus : uint8_t { success = 0, refused = 1, failed = 4 };

inline constexpr uint32_t kHttpOk = 200;

struct HttpEvent {
    HttpEventCode code = HttpEventCode::end;
    uint16_t request_id = 0;
    int32_t bytes_total = 0;
    int32_t bytes_loaded = 0;

    // Of the end.
    DownloadStatus status = DownloadStatus::success;
    std::string_view local_path = {};  // good until the player returns
    uint32_t http_status = 0;
};

// Records a download and hands it to the porting layer.
void q5a_recordHttpContentsInfo(PlayerHandle& handle, const HttpRequestInfo& request);

// No event follows.
void q5a_cancelHttpDownload(PlayerHandle& handle, uint16_t request_id);

// -1 for a download that is not under way.
int32_t q5a_httpGetBytesTotal(const PlayerHandle& handle, uint16_t request_id);
int32_t q5a_httpGetBytesLoaded(const PlayerHandle& handle, uint16_t request_id);

// ---- The player calls none of this

// What a porting layer tells of a download that it has left pending.
struct HttpHostReport {
    uint16_t request_id = 0;
    NetStatus status = NetStatus::done;
    int32_t bytes_loaded = 0;
    int32_t bytes_total = 0;
    uint32_t http_status = 0;
    std::string_view local_path = {};  // when it is another than the one asked for
};

// False for a download that is not under way.
bool q5w_httpEventProcess(PlayerHandle& handle, HttpEventCode code, const HttpHostReport& report);

// Ends a download as a success, without an HTTP status.
void q5a_downloadEnd(PlayerHandle& handle, uint16_t request_id);
