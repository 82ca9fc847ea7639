#include "support/loopback_server.h"

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>

LoopbackServer::LoopbackServer() : socket_(socket(AF_INET, SOCK_STREAM, 0))
{
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    bind(socket_, reinterpret_cast<sockaddr*>(&address), size);
    getsockname(socket_, reinterpret_cast<sockaddr*>(&address), &size);
    port_ = ntohs(address.sin_port);
}

LoopbackServer::~LoopbackServer()
{
    close_peer();
    close(socket_);
}

void LoopbackServer::start() { listen(socket_, SOMAXCONN); }

void LoopbackServer::accept_peer()
{
    close_peer();
    peer_ = accept(socket_, nullptr, nullptr);
    const int on = 1;
    setsockopt(peer_, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
}

bool LoopbackServer::send(std::string_view bytes)
{
    return ::send(peer_, bytes.data(), bytes.size(), MSG_NOSIGNAL) == ssize_t(bytes.size());
}

std::string LoopbackServer::receive(size_t size)
{
    std::string bytes(size, '\0');
    bytes.resize(size_t(std::max<ssize_t>(recv(peer_, bytes.data(), size, MSG_WAITALL), 0)));
    return bytes;
}

void LoopbackServer::close_peer()
{
    if (peer_ >= 0) close(peer_);
    peer_ = -1;
}
