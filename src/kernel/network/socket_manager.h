// The sockets and name lookups of a player, with the callbacks that hear what becomes of them.
//
// Nothing here waits for a peer to speak: each tick asks once what has come. A callback may close
// any socket, so sockets are known by ids, which are never given out twice. All sockets close with
// the player's SocketManager.

#pragma once

#include <cstdint>
#include <span>

#include "kernel/porting_layer.h"

struct PlayerHandle;

using SocketId = uint32_t;  // 0: none

using SocketCallback = void (*)(PlayerHandle&, SocketId, NetStatus);
// The address is in network order.
using DnsCallback = void (*)(PlayerHandle&, uint16_t lookup_id, NetStatus, uint32_t address);

// ---- Names

// done: `address` is set; pending: the callback gets the answer in a later tick.
NetStatus q5a_netGetHostByName(PlayerHandle& handle, const char* name, uint16_t lookup_id,
                               DnsCallback callback, uint32_t& address);

// ---- Sockets

struct ConnectRequest {
    SocketType type = SocketType::stream;
    uint32_t address = 0;  // in network order
    uint16_t port = 0;
    int32_t time_out = 0;                // milliseconds
    SocketCallback on_status = nullptr;  // a pending connect has ended, or the connection has
    SocketCallback on_data = nullptr;
};

struct Connection {
    SocketId id = 0;  // with the status done or pending
    NetStatus status = NetStatus::no_socket;
};

Connection q5a_netConnect(PlayerHandle& handle, const ConnectRequest& request);

// When a transfer finds the connection ended, the status callback runs and the socket is gone.
NetTransfer q5a_netRead(PlayerHandle& handle, SocketId id, std::span<char> buffer);
// `on_written` is told when a pending write has ended.
NetTransfer q5a_netWrite(PlayerHandle& handle, SocketId id, std::span<const char> bytes,
                         SocketCallback on_written, int32_t time_out);

// No callback runs.
void q5a_netClose(PlayerHandle& handle, SocketId id);

// ---- Events

enum class SocketEvent : int32_t {
    name_answer = 50,
    connected = 51,
    written = 52,
    data_waiting = 53,
    closed_by_peer = 54,
};

// `id` is that of a socket, or of a lookup, whose answer is `address`. True when the callback for
// this event ran.
bool q5w_socketEventProcess(PlayerHandle& handle, SocketEvent event, uint32_t id, NetStatus status,
                            uint32_t address);

// Raises the events of all answers and data that have come. A peer that floods gets a limited share
// of each call.
void poll_sockets(PlayerHandle& handle);
