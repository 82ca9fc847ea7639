#include "kernel/network/http_downloads.h"

#include <algorithm>

#include "kernel/player_handle.h"

struct HttpDownload {
    String url;
    String local_path;
    int32_t bytes_total = 0;
    int32_t bytes_loaded = 0;
};

struct HttpDownloads {
    Map<uint16_t, HttpDownload> by_request_id;
};

namespace {

HttpDownload* find_download(const PlayerHandle& handle, uint16_t request_id)
{
    if (!handle.kernel.downloads) return nullptr;
    auto& downloads = handle.kernel.downloads->by_request_id;
    const auto found = downloads.find(request_id);
    return found == downloads.end() ? nullptr : &found->second;
}

void tell_player(PlayerHandle& handle, const HttpEvent& event)
{
    handle.functions.handle_http_event(*handle.player, event);
}

void q5w_downloadProgress(PlayerHandle& handle, uint16_t request_id, const HttpDownload& download)
{
    tell_player(handle, {.code = HttpEventCode::progress,
                         .request_id = request_id,
                         .bytes_total = download.bytes_total,
                         .bytes_loaded = download.bytes_loaded});
}

// The record goes first, since the player may answer the end with the same request again.
void q5w_downloadEnd(PlayerHandle& handle, uint16_t request_id, DownloadStatus status,
                     std::string_view other_path, uint32_t http_status)
{
    if (!find_download(handle, request_id)) return;
    HttpDownload download =
        std::move(handle.kernel.downloads->by_request_id.extract(request_id).mapped());
    if (status == DownloadStatus::success) {
        const String copy =
            other_path.empty() ? q5wa_existLocalHttpContents(download.url) : String(other_path);
        if (!copy.empty()) download.local_path = copy;
        download.bytes_loaded = download.bytes_total;
        q5w_downloadProgress(handle, request_id, download);
    }
    tell_player(handle, {.code = HttpEventCode::end,
                         .request_id = request_id,
                         .bytes_total = download.bytes_total,
                         .bytes_loaded = download.bytes_loaded,
                         .status = status,
                         .local_path = download.local_path,
                         .http_status = http_status});
}

}  // namespace

void q5a_recordHttpContentsInfo(PlayerHandle& handle, const HttpRequestInfo& request)
{
    if (!handle.kernel.downloads) handle.kernel.downloads = make_shared_value<HttpDownloads>();
    const uint16_t id = request.request_id;
    handle.kernel.downloads->by_request_id.insert_or_assign(
        id, HttpDownload{request.url, request.local_path});

    const HttpTransfer transfer = q5wa_downloadHttpContents(*handle.kernel.device, request);
    if (HttpDownload* const download = find_download(handle, id)) {
        download->bytes_total = transfer.size.value_or(0);
    }
    if (transfer.status == NetStatus::done) {
        const auto status = transfer.size ? DownloadStatus::success : DownloadStatus::failed;
        q5w_downloadEnd(handle, id, status, {}, kHttpOk);
    } else if (transfer.status != NetStatus::pending) {
        q5w_downloadEnd(handle, id, DownloadStatus::refused, {}, 0);
    }
}

void q5a_cancelHttpDownload(PlayerHandle& handle, uint16_t request_id)
{
    if (!find_download(handle, request_id)) return;
    q5wa_cancelHttpDownload(request_id);
    handle.kernel.downloads->by_request_id.erase(request_id);
}

int32_t q5a_httpGetBytesTotal(const PlayerHandle& handle, uint16_t request_id)
{
    const HttpDownload* const download = find_download(handle, request_id);
    return download ? download->bytes_total : -1;
}

int32_t q5a_httpGetBytesLoaded(const PlayerHandle& handle, uint16_t request_id)
{
    const HttpDownload* const download = find_download(handle, request_id);
    return download ? download->bytes_loaded : -1;
}

bool q5w_httpEventProcess(PlayerHandle& handle, HttpEventCode code, const HttpHostReport& report)
{
    HttpDownload* const download = find_download(handle, report.request_id);
    if (!download) return false;
    if (code == HttpEventCode::progress) {
        download->bytes_total = report.bytes_total;
        download->bytes_loaded = report.bytes_loaded;
        q5w_downloadProgress(handle, report.request_id, *download);
    } else {
        const auto status =
            report.status == NetStatus::done ? DownloadStatus::success : DownloadStatus::failed;
        q5w_downloadEnd(handle, report.request_id, status, report.local_path, report.http_status);
    }
    return true;
}

void q5a_downloadEnd(PlayerHandle& handle, uint16_t request_id)
{
    q5w_downloadEnd(handle, request_id, DownloadStatus::success, {}, 0);
}
