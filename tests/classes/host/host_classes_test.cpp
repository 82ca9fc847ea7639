#include <gtest/gtest.h>

#include "classes/host/extended_events.h"
#include "classes/host/external_interface.h"
#include "kernel/player_handle.h"
#include "player/player_operations.h"
#include "script/script_engine.h"
#include "support/script_results.h"

namespace {

// Whether a handler was queued, and what the handlers have added to `r`.
std::string send(QuietPlayer& player, Vector<String> texts, std::string_view target = {},
                 char separator = 0)
{
    player.run("r = '';");
    const bool is_heard = q5_scriptSendExtendedEvent(player.engine(), texts, target, separator);
    player.tick();
    return (is_heard ? "heard:" : "unheard:") + player.text("r");
}

TEST(ExtendedEvents, ReachTheListenersOfTheirChannel)
{
    QuietPlayer player(8);
    EXPECT_EQ(send(player, {"Icon", "1"}), "unheard:");
    player.run(R"(
        function Ear(name) { this.name = name; }
        Ear.prototype.onEvent = function (a, b) { r += this.name + arguments.length + a + b + ' '; };
        one = new Ear('one'); two = new Ear('two');
        icon = _global.ExtendedEvents.Icon;
        icon.addListener(one); icon.addListener(5); icon.addListener({}); icon.addListener(two);
        ExtendedEvents.Icon.addListener(one);
        ExtendedEvents.Other.addListener({});)");
    EXPECT_EQ(send(player, {"Icon", "a", "b"}), "heard:one2ab two2ab one2ab ");
    EXPECT_EQ(send(player, {"Other", "a"}), "unheard:");
    player.run("icon.removeListener(one); icon.removeListener({}); icon.removeListener();");
    EXPECT_EQ(send(player, {"Icon"}), "heard:two0undefinedundefined one0undefinedundefined ");

    player.run(
        "box = {ExtendedEvents: {Icon: ExtendedEvents.Boxed}};"
        "box.ExtendedEvents.Icon.addListener({onEvent: function (a) { r = a[1]; }});");
    EXPECT_EQ(send(player, {"Icon", "x;y"}, "box", ';'), "heard:y");
    EXPECT_EQ(send(player, {"Icon"}, "nobody"), "unheard:");
    player.run("_global.ExtendedEvents = 5;");
    EXPECT_EQ(send(player, {"Icon"}), "unheard:");
}

TEST(ExtendedEvents, UpdateGoesToTheLastChannelThatWantsIt)
{
    QuietPlayer player(8);
    player.run(R"(
        ExtendedEvents.A.addListener({onUpdate: function (list) { r = list.length + list.join('|'); }});
        ExtendedEvents.B.addListener({onEvent: function () { r = 'b'; }});)");
    EXPECT_EQ(send(player, {"UPDATE", "x"}), "unheard:");
    EXPECT_EQ(send(player, {"A"}), "unheard:");
    EXPECT_EQ(send(player, {"B"}), "heard:b");
    EXPECT_EQ(send(player, {"UPDATE", "x", "y"}), "heard:2x|y");
}

TEST(ExternalInterface, MethodsTakeAnything)
{
    expect_results(
        {8}, {
                 {"r = flash.external.ExternalInterface.available;", "true"},
                 {"e = flash.external.ExternalInterface; r = [e.call(), e.call('f', 1, 'a', {}),"
                  " e.call('f', function () {}), 1].join();",
                  "undefined,undefined,undefined,1"},
                 {"e = flash.external.ExternalInterface; r = [e.addCallback('f', this),"
                  " e.addCallback('f', this, 'x'), e.addCallback('f', 5, function () {})].join();",
                  "undefined,false,true"},
             });
}

// What the callback gives for the argument: the answer, and the result's type and value.
std::string call(QuietPlayer& player, std::string_view name, ExternalInterfaceArg argument = {})
{
    SwfPlayer& movie = *player_of(player.engine()).player;
    ExternalInterfaceArg* result = nullptr;
    std::string text = std::to_string(swf_externalInterface(movie, name, {&argument, 1}, result));
    if (!result) return text;
    text += " type " + std::to_string(int(result->type));
    if (result->has_text()) text += std::string(" ") + result->text;
    if (result->type == ExternalType::number) text += " " + std::to_string(int(result->number));
    swf_externalInterfaceFree(movie, result);
    return text;
}

TEST(ExternalInterface, HostCallsWhatScriptsOffer)
{
    QuietPlayer player(8);
    player.run(R"(
        e = flash.external.ExternalInterface; name = 'root';
        e.addCallback('echo', null, function () { return 'replaced'; });
        e.addCallback('echo', null, function (value) { return value; });
        e.addCallback('root', 5, function () { return this.name; });
        e.addCallback('own', {name: [1, 2]}, function () { return this.name; });
        e.addCallback('function', null, function () { return function () {}; });
        e.addCallback('nothing', null, function () { r = 'called'; });)");
    for (const uint32_t type : {1, 2, 3, 5, 6, 7}) {
        EXPECT_EQ(call(player, "echo", {.type = ExternalType(type), .number = 0}),
                  "1 type " + std::to_string(type));
    }
    char text[] = "text";
    EXPECT_EQ(call(player, "echo", {.type = ExternalType::object, .text = text}), "1 type 10 text");
    EXPECT_EQ(call(player, "echo", {.type = ExternalType::number, .number = 42}), "1 type 9 42");
    EXPECT_EQ(call(player, "root"), "1 type 10 root");
    EXPECT_EQ(call(player, "own"), "1 type 8 1,2");
    EXPECT_EQ(call(player, "function"), "0");
    EXPECT_EQ(call(player, "Echo"), "0");
    EXPECT_EQ(call(player, "nothing"), "1");
    EXPECT_EQ(player.text("r"), "called");
}

}  // namespace
