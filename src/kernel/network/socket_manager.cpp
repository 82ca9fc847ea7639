/*
 * Keeps a player's sockets and pending lookups under ids and turns what the porting layer reports
 * into callbacks. poll_sockets delivers the lookup answers, then polls the sockets in order of id;
 * what it finds passes through q5w_socketEventProcess to a callback, which is expected to call
 * q5a_netRead. The bytes read there are counted in the record, and the poll goes on or stops by
 * that count. Since a callback may erase records, code that needs its socket afterwards looks it
 * up again.
 */
#include "kernel/network/socket_manager.h"

#include "kernel/player_handle.h"

struct SocketRecord {
    SocketRecord() = default;
    // Erasing a record closes its descriptor; 0 marks a record whose socket could not be opened.
    ~SocketRecord()
    {
        if (descriptor) q5wa_netSocketClose(descriptor);
    }
    SocketRecord(const SocketRecord&) = delete;
    SocketRecord& operator=(const SocketRecord&) = delete;

    int32_t descriptor = 0;
    size_t bytes_read = 0;  // since the poll began
    SocketCallback on_status = nullptr;
    SocketCallback on_data = nullptr;
    SocketCallback on_written = nullptr;  // while a write is pending
};

struct SocketManager {
    SocketId last_id = 0;
    Map<SocketId, SocketRecord> sockets;
    Map<uint16_t, DnsCallback> lookups;
};

namespace {

constexpr size_t kMostBytesInOnePoll = 64 * 1024;  // of each socket

SocketManager& manager_of(PlayerHandle& handle)
{
    if (!handle.kernel.sockets) handle.kernel.sockets = make_shared_value<SocketManager>();
    return *handle.kernel.sockets;
}

SocketRecord* find_socket(PlayerHandle& handle, SocketId id)
{
    if (!handle.kernel.sockets) return nullptr;
    auto& sockets = handle.kernel.sockets->sockets;
    const auto found = sockets.find(id);
    return found == sockets.end() ? nullptr : &found->second;
}

bool ends_connection(NetStatus status)
{
    return status == NetStatus::ended || status == NetStatus::closed;
}

bool run_callback(SocketCallback callback, PlayerHandle& handle, SocketId id, NetStatus status)
{
    if (callback) callback(handle, id, status);
    return callback != nullptr;
}

bool end_connection(PlayerHandle& handle, SocketId id, NetStatus status)
{
    // Saved first, because closing destroys the record. The callback then runs with the id already
    // gone, so a read in it gets no_socket. Callers must have found the id beforehand.
    const SocketCallback on_status = find_socket(handle, id)->on_status;
    q5a_netClose(handle, id);
    return run_callback(on_status, handle, id, status);
}

bool q5w_callDnsCB(PlayerHandle& handle, uint16_t lookup_id, NetStatus status, uint32_t address)
{
    // Taken out before the call, so the callback can start another lookup under the same id, and
    // its entry is not erased afterwards.
    const auto lookup = manager_of(handle).lookups.extract(lookup_id);
    if (lookup) lookup.mapped()(handle, lookup_id, status, address);
    return !lookup.empty();
}

void poll_socket(PlayerHandle& handle, SocketId id)
{
    SocketRecord* socket = find_socket(handle, id);
    socket->bytes_read = 0;
    // The limit is tested between events, so the last one may pass it: with reads of 40 KiB the
    // count goes 0, 40, 80 and the loop ends after two.
    while (socket && socket->bytes_read < kMostBytesInOnePoll) {
        const SocketInput input = q5wa_netSocketPoll(socket->descriptor);
        if (input == SocketInput::nothing) return;
        const size_t read_before = socket->bytes_read;
        const auto event =
            input == SocketInput::data ? SocketEvent::data_waiting : SocketEvent::closed_by_peer;
        q5w_socketEventProcess(handle, event, id, NetStatus::done, 0);
        socket = find_socket(handle, id);
        // Unread data would be reported again at once and the loop would not end; it waits for the
        // next poll.
        if (socket && socket->bytes_read == read_before) return;  // nobody takes the data
    }
}

}  // namespace

NetStatus q5a_netGetHostByName(PlayerHandle& handle, const char* name, uint16_t lookup_id,
                               DnsCallback callback, uint32_t& address)
{
    auto& lookups = manager_of(handle).lookups;
    lookups[lookup_id] = callback;
    const NetStatus status = q5wa_netSocketGetHostAddr(name, lookup_id, address);
    if (status != NetStatus::pending) lookups.erase(lookup_id);
    return status;
}

Connection q5a_netConnect(PlayerHandle& handle, const ConnectRequest& request)
{
    if (request.type != SocketType::stream && request.type != SocketType::datagram) return {};
    SocketManager& manager = manager_of(handle);
    // Counted up before use, so the first id is 1 and 0 stays free for none.
    const SocketId id = ++manager.last_id;
    SocketRecord& socket = manager.sockets[id];
    socket.descriptor = q5wa_netSocket(request.type);
    socket.on_status = request.on_status;
    socket.on_data = request.on_data;

    const NetStatus status = socket.descriptor
                                 ? q5wa_netSocketConnect(socket.descriptor, request.address,
                                                         request.port, request.time_out)
                                 : NetStatus::no_socket;
    if (status == NetStatus::done || status == NetStatus::pending) return {id, status};
    // on_status stays silent here; the returned status tells the caller.
    q5a_netClose(handle, id);
    return {.status = status};
}

NetTransfer q5a_netRead(PlayerHandle& handle, SocketId id, std::span<char> buffer)
{
    SocketRecord* const socket = find_socket(handle, id);
    if (!socket) return {.status = NetStatus::no_socket};
    const NetTransfer read = q5wa_netSocketRead(socket->descriptor, buffer.data(), buffer.size());
    // Counted before end_connection, which destroys the record.
    socket->bytes_read += read.size;
    if (ends_connection(read.status)) end_connection(handle, id, read.status);
    return read;
}

NetTransfer q5a_netWrite(PlayerHandle& handle, SocketId id, std::span<const char> bytes,
                         SocketCallback on_written, int32_t time_out)
{
    SocketRecord* const socket = find_socket(handle, id);
    if (!socket) return {.status = NetStatus::no_socket};
    const NetTransfer written =
        q5wa_netSocketWrite(socket->descriptor, bytes.data(), bytes.size(), time_out);
    // Replaces the callback of an earlier write, with nullptr when this one ends at once.
    socket->on_written = written.status == NetStatus::pending ? on_written : nullptr;
    if (ends_connection(written.status)) end_connection(handle, id, written.status);
    return written;
}

void q5a_netClose(PlayerHandle& handle, SocketId id)
{
    if (handle.kernel.sockets) handle.kernel.sockets->sockets.erase(id);
}

bool q5w_socketEventProcess(PlayerHandle& handle, SocketEvent event, uint32_t id, NetStatus status,
                            uint32_t address)
{
    if (event == SocketEvent::name_answer) {
        return q5w_callDnsCB(handle, uint16_t(id), status, address);
    }
    const SocketRecord* const socket = find_socket(handle, id);
    if (!socket) return false;
    // The result is false even if on_status ran, since the event itself was not handed on.
    if (ends_connection(status)) {
        end_connection(handle, id, status);
        return false;
    }
    switch (event) {
        case SocketEvent::connected:
            return run_callback(socket->on_status, handle, id, status);
        case SocketEvent::written:
            return run_callback(socket->on_written, handle, id, status);
        case SocketEvent::data_waiting:
            return run_callback(socket->on_data, handle, id, status);
        case SocketEvent::closed_by_peer:
            return end_connection(handle, id, NetStatus::closed);
        default:
            return false;
    }
}

void poll_sockets(PlayerHandle& handle)
{
    if (!handle.kernel.sockets) return;
    // Answers come first, so a socket opened by an answer's callback is polled in this same call.
    while (const auto answer = take_name_answer()) {
        q5w_callDnsCB(handle, answer->request_id, answer->status, answer->address);
    }
    const auto& sockets = handle.kernel.sockets->sockets;
    for (auto next = sockets.begin(); next != sockets.end();) {
        const SocketId id = next->first;
        poll_socket(handle, id);
        // Callbacks may erase the entry behind an iterator, so the next one is sought by id: of 3,
        // 5 and 8, if polling 3 closes 3 and 5, 8 follows.
        next = sockets.upper_bound(id);
    }
}
