// A TCP server on a free port of this machine, which talks to one peer at a time.

#pragma once

#include <cstdint>
#include <string>
#include <string_view>

class LoopbackServer {
public:
    // Has its port, but refuses connections until it starts.
    LoopbackServer();
    ~LoopbackServer();
    LoopbackServer(const LoopbackServer&) = delete;
    LoopbackServer& operator=(const LoopbackServer&) = delete;

    uint16_t port() const { return port_; }
    void start();

    // All of these wait. The peer before this one is closed.
    void accept_peer();
    // False when the peer has gone.
    bool send(std::string_view bytes);
    // Fewer bytes when the peer has gone.
    std::string receive(size_t size);
    void close_peer();

private:
    int socket_;
    int peer_ = -1;
    uint16_t port_ = 0;
};
