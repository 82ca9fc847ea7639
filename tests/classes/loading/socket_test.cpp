#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "classes/loading/loading_player.h"
#include "player/player_wrapper.h"
#include "support/loopback_server.h"

namespace {

using namespace std::string_literals;

struct XmlSocket : testing::Test {
    void connect(const std::string& host)
    {
        player.run("port = " + std::to_string(server.port()) + R"(;
            s = new XMLSocket();
            s.onConnect = function (ok) { say('connect:' + ok); };
            s.onClose = function () { say('close'); };
            s.onXML = function (xml) { say('xml:' + xml.firstChild.nodeName); };
            say(s.connect(')" +
                   host + "', port + 65536));");
    }

    // Ticks until scripts have said as much as is expected of them.
    void expect_said(const std::string& expected)
    {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        std::string said;
        while (said.size() < expected.size() && std::chrono::steady_clock::now() < end) {
            const std::string more = player.said_in_tick();
            said += said.empty() || more.empty() ? more : " " + more;
        }
        EXPECT_EQ(said, expected);
    }

    LoopbackServer server;
    LoadingPlayer player;
};

TEST_F(XmlSocket, MessagesArriveWholeHoweverTheyAreCut)
{
    server.start();
    connect("localhost");
    expect_said("true connect:true");
    server.accept_peer();
    player.run("s.send(5); s.send(); s.send(new XML('<a/>'));");
    EXPECT_EQ(server.receive(7), "5\0<a/>\0"s);

    server.send("<one/>\0<t"s);
    expect_said("xml:one");
    player.run("s.onData = function (text) { say(text.length); }; delete s;");
    server.send("wo/>\0\0"s + std::string(100000, 'x') + "\0cut"s);
    server.close_peer();
    expect_said("6 0 100000 close");
}

TEST_F(XmlSocket, FailuresAreReportedAndClosingIsNot)
{
    connect("127.0.0.1");
    expect_said("true connect:false");
    connect("not..a.name");
    expect_said("true connect:false");
    player.run("say([s.connect(null, port), s.connect('localhost')]); s.send('lost'); s.close();");
    expect_said("false,false");

    server.start();
    connect("127.0.0.1");
    server.accept_peer();
    player.run("s.close(); s.send('late');");
    EXPECT_EQ(server.receive(1), "");
    EXPECT_EQ(player.said_in_tick(), "true connect:true");
}

TEST_F(XmlSocket, HostCanEndAConnectionOnce)
{
    constexpr int32_t connected = 51, closed_by_peer = 54, first_socket = 1;
    server.start();
    connect("127.0.0.1");
    server.accept_peer();
    for (const int32_t code : {closed_by_peer, closed_by_peer, connected}) {
        q5wi_handlePlayerEvent(&player.handle(), code, first_socket, 1, 0);
    }
    EXPECT_EQ(server.receive(1), "");
    EXPECT_EQ(player.said_in_tick(), "true connect:true close");
}

TEST_F(XmlSocket, PeerThatNeverEndsItsMessageIsCutOff)
{
    server.start();
    connect("127.0.0.1");
    server.accept_peer();
    std::jthread flood([&] {
        const std::string bytes(1 << 20, 'x');
        for (int i = 0; i < 64 && server.send(bytes); ++i) continue;
    });
    EXPECT_EQ(player.said_in_tick(), "true connect:true");
    expect_said("close");
}

TEST_F(XmlSocket, MessageThatIsTooMuchForTheMemoryEndsTheConnection)
{
    server.start();
    connect("127.0.0.1");
    server.accept_peer();
    expect_said("true connect:true");
    std::string message;
    while (message.size() < 200'000) message += "<a/>";
    const ScarceMemory two_megabytes(2 << 20);
    const std::jthread peer([&] { server.send(message + "\0<b/>\0"s); });
    expect_said("close");
}

}  // namespace
