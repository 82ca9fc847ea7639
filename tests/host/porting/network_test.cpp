#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <map>

#include "host/name_lookup.h"

namespace {

constexpr int32_t kPatience = 10000;  // milliseconds, for what answers at once

// A socket of this machine that waits for others.
class Server {
public:
    Server() : socket_(socket(AF_INET, SOCK_STREAM, 0))
    {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        bind(socket_, reinterpret_cast<sockaddr*>(&address), size);
        getsockname(socket_, reinterpret_cast<sockaddr*>(&address), &size);
        port = ntohs(address.sin_port);
    }
    ~Server() { close(socket_); }

    void start() { listen(socket_, 1); }
    int accept_peer() { return accept(socket_, nullptr, nullptr); }

    uint16_t port = 0;

private:
    int socket_;
};

TEST(Sockets, TransferUntilThePeerGoes)
{
    const uint32_t address = htonl(INADDR_LOOPBACK);
    Server server;
    const int32_t early = q5wa_netSocket();
    EXPECT_EQ(q5wa_netSocketConnect(early, address, server.port, kPatience), NetStatus::failure);
    q5wa_netSocketClose(early);

    server.start();
    const int32_t socket = q5wa_netSocket();
    ASSERT_GT(socket, 0);
    ASSERT_EQ(q5wa_netSocketConnect(socket, address, server.port, kPatience), NetStatus::done);
    const int peer = server.accept_peer();
    EXPECT_EQ(q5wa_netSocketWrite(socket, "ask", 4).size, 4u);
    char text[10] = "";
    EXPECT_EQ(recv(peer, text, sizeof text, 0), 4);
    send(peer, "answer", 7, 0);
    const NetTransfer answer = q5wa_netSocketRead(socket, text, sizeof text);
    EXPECT_EQ(answer.status, NetStatus::done);
    EXPECT_EQ(answer.size, 7u);
    EXPECT_STREQ(text, "answer");

    close(peer);
    const NetTransfer end = q5wa_netSocketRead(socket, text, sizeof text);
    EXPECT_EQ(end.status, NetStatus::done);
    EXPECT_EQ(end.size, 0u);
    NetTransfer transfer;
    do {
        transfer = q5wa_netSocketWrite(socket, "?", 1);
    } while (transfer.status == NetStatus::done);  // until the peer's refusal has come back
    EXPECT_EQ(transfer.status, NetStatus::failure);
    q5wa_netSocketClose(socket);
}

TEST(NameLookup, AddressesNeedNoneAndNamesAnswerLater)
{
    uint32_t address = 0;
    EXPECT_EQ(q5wa_netSocketGetHostAddr("10.1.2.3", 1, address), NetStatus::done);
    EXPECT_EQ(address, htonl(0x0A010203));

    EXPECT_EQ(q5wa_netSocketGetHostAddr("localhost", 2, address), NetStatus::pending);
    EXPECT_EQ(q5wa_netSocketGetHostAddr("not..a.name", 3, address), NetStatus::pending);
    EXPECT_EQ(q5wa_netSocketGetHostAddr("3..not.an.address", 4, address), NetStatus::pending);
    std::map<int, NameAnswer> answers;
    while (answers.size() < 3) {
        if (const auto answer = take_name_answer()) answers[answer->request_id] = *answer;
    }
    EXPECT_EQ(answers[2].status, NetStatus::done);
    EXPECT_EQ(answers[2].address, htonl(INADDR_LOOPBACK));
    for (const int request : {3, 4}) {
        EXPECT_EQ(answers[request].status, NetStatus::failure);
        EXPECT_EQ(answers[request].address, 0u);
    }
}

}  // namespace
