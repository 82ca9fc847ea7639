#include <arpa/inet.h>
#include <gtest/gtest.h>

#include <map>
#include <thread>

#include "kernel/porting_layer.h"
#include "support/loopback_server.h"

namespace {

constexpr int32_t kPatience = 10000;  // milliseconds, for what answers at once

// Tries until the socket has something to tell.
NetTransfer read_waiting(int32_t socket, std::span<char> buffer)
{
    while (q5wa_netSocketPoll(socket) == SocketInput::nothing) continue;
    return q5wa_netSocketRead(socket, buffer.data(), buffer.size());
}

TEST(Sockets, TransferUntilThePeerGoes)
{
    const uint32_t address = htonl(INADDR_LOOPBACK);
    LoopbackServer server;
    const int32_t early = q5wa_netSocket(SocketType::stream);
    EXPECT_EQ(q5wa_netSocketConnect(early, address, server.port(), kPatience), NetStatus::failure);
    q5wa_netSocketClose(early);

    server.start();
    const int32_t socket = q5wa_netSocket(SocketType::stream);
    ASSERT_GT(socket, 0);
    ASSERT_EQ(q5wa_netSocketConnect(socket, address, server.port(), kPatience), NetStatus::done);
    server.accept_peer();
    char text[10] = "";
    const NetTransfer silence = q5wa_netSocketRead(socket, text, sizeof text);
    EXPECT_EQ(silence.status, NetStatus::done);
    EXPECT_EQ(silence.size, 0u);

    EXPECT_EQ(q5wa_netSocketWrite(socket, "ask", 3, kPatience).size, 3u);
    EXPECT_EQ(server.receive(3), "ask");
    server.send("answer");
    server.close_peer();
    EXPECT_EQ(read_waiting(socket, text).size, 6u);
    EXPECT_STREQ(text, "answer");
    EXPECT_EQ(read_waiting(socket, text).status, NetStatus::closed);

    NetTransfer transfer;
    do {
        transfer = q5wa_netSocketWrite(socket, "?", 1, kPatience);
    } while (transfer.status == NetStatus::done);  // until the peer's refusal has come back
    EXPECT_EQ(transfer.status, NetStatus::failure);
    q5wa_netSocketClose(socket);
}

TEST(Sockets, LongMessagesGoOutWholeOrEndTheConnection)
{
    LoopbackServer server;
    server.start();
    const int32_t socket = q5wa_netSocket(SocketType::stream);
    q5wa_netSocketConnect(socket, htonl(INADDR_LOOPBACK), server.port(), kPatience);
    server.accept_peer();
    const std::string message(32 << 20, 'm');

    std::thread reader([&] { EXPECT_TRUE(server.receive(message.size()) == message); });
    EXPECT_EQ(q5wa_netSocketWrite(socket, message.data(), message.size(), kPatience).status,
              NetStatus::done);
    reader.join();

    const std::string unread(128 << 20, 'u');
    EXPECT_EQ(q5wa_netSocketWrite(socket, unread.data(), unread.size(), 20).status,
              NetStatus::closed);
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
