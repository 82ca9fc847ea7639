#include <arpa/inet.h>
#include <fcntl.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>

#include "kernel/log.h"
#include "kernel/porting_layer.h"

namespace {

// Waits until a connection under way stands or has failed; 0 or the error.
int outcome_of_connect(int32_t socket, int32_t milliseconds)
{
    pollfd waiting = {.fd = socket, .events = POLLOUT, .revents = 0};
    const int ready = poll(&waiting, 1, milliseconds);
    if (ready == 0) return ETIMEDOUT;
    if (ready < 0) return errno;

    int error = 0;
    socklen_t size = sizeof error;
    return getsockopt(socket, SOL_SOCKET, SO_ERROR, &error, &size) == 0 ? error : errno;
}

// Connects without blocking for longer than the given time; 0 or the error.
int ConnectWait(int32_t socket, const sockaddr_in& address, int32_t milliseconds)
{
    const int flags = fcntl(socket, F_GETFL);
    if (flags < 0 || fcntl(socket, F_SETFL, flags | O_NONBLOCK) < 0) return errno;

    int error = 0;
    if (connect(socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) < 0) {
        error = errno == EINPROGRESS ? outcome_of_connect(socket, milliseconds) : errno;
    }
    if (fcntl(socket, F_SETFL, flags) < 0 && error == 0) error = errno;
    return error;
}

NetTransfer transfer_result(ssize_t size)
{
    if (size < 0) return {};
    return {.status = NetStatus::done, .size = size_t(size)};
}

}  // namespace

int32_t q5wa_netSocket()
{
    const int descriptor = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    return descriptor > 0 ? descriptor : 0;
}

NetStatus q5wa_netSocketConnect(int32_t socket, uint32_t address, uint16_t port,
                                int32_t milliseconds)
{
    sockaddr_in target{};
    target.sin_family = AF_INET;
    target.sin_port = htons(port);
    target.sin_addr.s_addr = address;
    const int error = ConnectWait(socket, target, milliseconds);
    if (error == 0) return NetStatus::done;
    log_line(LogLevel::warning, kLogTag, "No connection to port %d: %s", int(port),
             std::strerror(error));
    return NetStatus::failure;
}

// A peer that is gone is a failure like others, not a signal that ends the process.
NetTransfer q5wa_netSocketWrite(int32_t socket, const void* buffer, size_t size)
{
    return transfer_result(send(socket, buffer, size, MSG_NOSIGNAL));
}

NetTransfer q5wa_netSocketRead(int32_t socket, void* buffer, size_t size)
{
    return transfer_result(recv(socket, buffer, size, 0));
}

void q5wa_netSocketClose(int32_t socket) { close(socket); }
