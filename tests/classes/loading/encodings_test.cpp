#include <gtest/gtest.h>

#include <chrono>

#include "authoring/compiler/script_code.h"
#include "authoring/writers/movies/text_writer.h"
#include "classes/loading/loading_player.h"
#include "support/loopback_server.h"

namespace {

using namespace std::string_literals;

// A letter between "a" and "z", as movies, files and servers write it.
struct Letter {
    int swf_version;
    std::string text, escaped;
    std::vector<std::string> own_roads = {};
};

// The text names a frame and a clip, too.
MovieWriter movie_with(const Letter& letter)
{
    MovieWriter movie({.swf_version = letter.swf_version});
    movie.place({.character = define_edit_text(movie, {.text = letter.text}), .name = "field"});
    const int clip = movie.define_sprite([&](TimelineWriter& frames) {
        frames.show_frame();
        frames.label(letter.text);
        frames.show_frame();
    });
    movie.place({.character = clip, .depth = 2, .name = letter.text});
    movie.show_frame();
    return movie;
}

// Calls a function whose name begins with the text, and whose parameter has it for its name.
std::vector<uint8_t> call_in_plain_code(const std::string& text)
{
    ConstantTexts none;
    ScriptCode body(none);
    body.push_plain_text(text);
    body.action(kGetVariable);
    body.action(kReturn);

    const std::string function = text + "_of";
    ActionBytes head;
    append_text(head, function);
    append_word(head, 1);
    append_text(head, text);
    append_word(head, body.bytes.size());

    ScriptCode code(none);
    code.action(kDefineFunction, head);
    code.append(body.bytes);
    code.push_plain_text("t");
    code.push_plain_text(text);
    code.push_number(1);
    code.push_plain_text(function);
    code.action(kCallFunction);
    code.action(kSetVariable);
    code.action(0);
    return code.bytes;
}

class Roads {
public:
    explicit Roads(const Letter& letter) : player(movie_with(letter))
    {
        const auto& [version, text, escaped, own_roads] = letter;
        player.put(text, "n=file");
        player.put(
            text + ".swf",
            file_of(one_frame("say(_url.substr(_url.lastIndexOf('/') + 1) == '" + text + ".swf');",
                              {.swf_version = version})));
        player.put("plain", "t=" + text);
        player.put("escaped", "t=" + escaped);
        player.put("text", text);
        player.put("xml", "<a>" + text + "</a>");
        server.start();
        player.run("s = new XMLSocket(); s.connect('127.0.0.1', " + std::to_string(server.port()) +
                   "); s.onData = function (d) { t = d; };");
        server.accept_peer();
        player.tick();
    }

    // Waits for the variable t, and tells what becomes of it on its way to all who may get it.
    std::string out()
    {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (player.value("t").is_undefined() && std::chrono::steady_clock::now() < end) {
            player.tick();
        }
        player.requests.clear();
        player.run(R"(
            say([t.length, t.charAt(3), escape(t)]);
            eval(t).gotoAndStop(t); say(eval(t)._currentframe); eval(t).gotoAndStop(1);
            v = new LoadVars(); v.t = t; say(v);
            v.onLoad = function () { say(this.n); }; v.load(t);
            createEmptyMovieClip('m', 9).loadMovie(t + '.swf');
            s.send(t);
            x = new XML('<a>' + t + '</a>'); x.addRequestHeader('t', t);
            x.sendAndLoad('http://h/' + t, new XML());)");
        std::string told = player.said_in_tick() + " ";
        for (std::string byte = server.receive(1); byte > "\0"s; byte = server.receive(1)) {
            told += byte;
        }
        const SentRequest& request = player.requests.at(0);
        return told + " " + request.url + " " + request.headers + request.body;
    }

    LoopbackServer server;
    LoadingPlayer player;
};

TEST(Letters, AreTheSameByEveryRoadInAndOut)
{
    const Letter letters[] = {
        {8,
         "a\U0001F600z",
         "a%F0%9F%98%80z",
         {"t = new XML('<a>a&#128512;z</a>').firstChild.firstChild.nodeValue;",
          "t = new XML('<a b=\"a&#xD83D;&#xDE00;z\"/>').firstChild.attributes.b;",
          "t = 'a' + String.fromCharCode(0xD83D, 0xDE00) + 'z';"}},
        {5, "a\xF0\xA1\xB0\xA1z", "a%F0%A1%B0%A1z"},  // two letters of the local code page
    };
    for (const Letter& letter : letters) {
        const auto& [version, text, escaped, own_roads] = letter;
        const std::string outcome = "4,z," + escaped + " 2 t=" + escaped + " file true " + text +
                                    " http://h/" + text + " t: " + text + "\r\n<a>" + text + "</a>";
        std::vector<std::string> roads_in = {
            "t = '" + text + "';",
            "t = field.text;",
            "for (name in this) if (eval(name)._totalframes == 2) t = name;",
            "t = unescape('" + escaped + "');",
            "loadVariables('plain', this);",
            "loadVariables('escaped', this);",
            "v = new LoadVars(); v.onData = function (d) { t = d; }; v.load('text');",
            "x = new XML(); x.load('xml');"
            "x.onLoad = function () { t = this.firstChild.firstChild.nodeValue; };",
        };
        roads_in.insert(roads_in.end(), own_roads.begin(), own_roads.end());

        Roads roads(letter);
        for (const std::string& road : roads_in) {
            roads.player.run("delete t;" + road);
            EXPECT_EQ(roads.out(), outcome) << road;
        }
        roads.player.run("delete t;");
        roads.player.run_actions(call_in_plain_code(text));
        EXPECT_EQ(roads.out(), outcome) << "plain code";
        roads.player.run("delete t;");
        roads.server.send(text + '\0');
        EXPECT_EQ(roads.out(), outcome) << "socket";
    }
}

}  // namespace
