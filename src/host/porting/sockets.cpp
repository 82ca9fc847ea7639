/*
 * Wraps IPv4 stream and datagram sockets of the POSIX interface, with waits limited in
 * milliseconds. A connection attempt makes the descriptor non-blocking for its own length only,
 * while writes and reads ask for that call by call with MSG_DONTWAIT. Connecting and writing wait
 * through wait_until_writable; polling and reading share receive and do not wait. Failures travel
 * as errno values inside and come out as a NetStatus, so errno has to be read before another call
 * can change it.
 */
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

// As poll: 0 when the time is over.
int wait_until_writable(int32_t socket, int32_t milliseconds)
{
    pollfd waiting = {.fd = socket, .events = POLLOUT, .revents = 0};
    return poll(&waiting, 1, milliseconds);
}

// Waits until a connection under way stands or has failed; 0 or the error.
int outcome_of_connect(int32_t socket, int32_t milliseconds)
{
    const int ready = wait_until_writable(socket, milliseconds);
    // A poll that runs out of time sets no errno, so the error is supplied here.
    if (ready == 0) return ETIMEDOUT;
    if (ready < 0) return errno;

    int error = 0;
    socklen_t size = sizeof error;
    // A socket turns writable when the attempt has failed too; only SO_ERROR tells the two apart,
    // with 0 for a connection that stands.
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
    // The old flags come back on success and failure alike. An error in restoring them counts only
    // when there is no earlier one to report.
    if (fcntl(socket, F_SETFL, flags) < 0 && error == 0) error = errno;
    return error;
}

bool is_only_busy() { return errno == EAGAIN || errno == EINTR; }

// A datagram may be empty; a stream gives no bytes only at its end.
bool is_stream(int32_t socket)
{
    // If the type can't be read, this initial value stays, and zero bytes count as the end.
    int type = SOCK_STREAM;
    socklen_t size = sizeof type;
    getsockopt(socket, SOL_SOCKET, SO_TYPE, &type, &size);
    return type == SOCK_STREAM;
}

NetTransfer receive(int32_t socket, void* buffer, size_t size, int flags)
{
    const ssize_t received = recv(socket, buffer, size, flags | MSG_DONTWAIT);
    if (received < 0) return {.status = is_only_busy() ? NetStatus::done : NetStatus::failure};
    // Asking for 0 bytes also yields 0, so without the test of size an open stream would look
    // closed.
    if (received == 0 && size > 0 && is_stream(socket)) return {.status = NetStatus::closed};
    return {.status = NetStatus::done, .size = size_t(received)};
}

}  // namespace

int32_t q5wa_netSocket(SocketType type)
{
    const int kind = type == SocketType::stream ? SOCK_STREAM : SOCK_DGRAM;
    const int descriptor = socket(AF_INET, kind | SOCK_CLOEXEC, 0);
    // Callers see 0, not -1, when there is no socket.
    return descriptor > 0 ? descriptor : 0;
}

NetStatus q5wa_netSocketConnect(int32_t socket, uint32_t address, uint16_t port,
                                int32_t milliseconds)
{
    sockaddr_in target{};
    target.sin_family = AF_INET;
    target.sin_port = htons(port);
    // Only the port is converted, so the address must arrive in network byte order.
    target.sin_addr.s_addr = address;
    const int error = ConnectWait(socket, target, milliseconds);
    if (error == 0) return NetStatus::done;
    log_line(LogLevel::warning, kLogTag, "No connection to port %d: %s", int(port),
             std::strerror(error));
    return NetStatus::failure;
}

// A peer that is gone is a failure like others, not a signal that ends the process.
NetTransfer q5wa_netSocketWrite(int32_t socket, const void* buffer, size_t size,
                                int32_t milliseconds)
{
    const uint32_t start = q5wa_knlGetTick();
    size_t sent = 0;
    while (sent < size) {
        const ssize_t part = send(socket, static_cast<const char*>(buffer) + sent, size - sent,
                                  MSG_NOSIGNAL | MSG_DONTWAIT);
        if (part >= 0) {
            sent += size_t(part);
            continue;
        }
        if (!is_only_busy()) break;
        // The limit covers the whole write, not each part. Unsigned subtraction survives a wrap of
        // the tick: from 4294967290 to 4 is 10 ms.
        const int32_t time_left = milliseconds - int32_t(q5wa_knlGetTick() - start);
        // A negative time would make poll wait without limit, hence the first test. An error from
        // poll leads to another send, which meets the socket's own error.
        if (time_left <= 0 || wait_until_writable(socket, time_left) == 0) break;
    }
    if (sent == size) return {.status = NetStatus::done, .size = sent};
    // If 600 of 1000 bytes went out, the answer is closed with size 600; failure means that not
    // one byte was taken.
    return {.status = sent == 0 ? NetStatus::failure : NetStatus::closed, .size = sent};
}

SocketInput q5wa_netSocketPoll(int32_t socket)
{
    char first = 0;
    // MSG_PEEK leaves the byte in the queue for the next q5wa_netSocketRead.
    const NetTransfer waiting = receive(socket, &first, 1, MSG_PEEK);
    // A failure is reported as the end as well, not only an orderly close.
    if (waiting.status != NetStatus::done) return SocketInput::end;
    return waiting.size > 0 ? SocketInput::data : SocketInput::nothing;
}

NetTransfer q5wa_netSocketRead(int32_t socket, void* buffer, size_t size)
{
    return receive(socket, buffer, size, 0);
}

void q5wa_netSocketClose(int32_t socket) { close(socket); }
