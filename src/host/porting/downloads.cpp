// The Java host downloads while it is asked, and opens no pages. Tests of the loaders put functions
// of their own in place of this file.

#include "host/host_callback.h"
#include "host/java_text.h"
#include "kernel/porting_layer.h"
#include "kernel/streams/file_stream.h"

// The callback has no place for headers and body. Its result says nothing: the file does.
HttpTransfer q5wa_downloadHttpContents(DeviceInfo& device, const HttpRequestInfo& request)
{
    if (HostCallback host{device}) {
        host.call_int(HostMethod::download, jint(request.request_id),
                      java_text(host.java(), std::string_view(request.url)),
                      java_text(host.java(), std::string_view(request.local_path)));
    }
    const int32_t size = get_file_size(request.local_path);
    return {.status = NetStatus::done, .size = size < 0 ? std::nullopt : std::optional(size)};
}

void q5wa_getUrl(std::string_view, std::string_view, std::string_view) {}
