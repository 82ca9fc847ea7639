// What a closed movie has left ends when another one begins it anew, and goes on beside all else.

#include <gtest/gtest.h>

#include <vector>

#include "movies/widgets/two_widgets.h"

namespace {

// Works for an object of the home, so it goes on when its movie is closed.
const std::string kReporter = "var model = {}; " + once("Reporter", R"(
    _global.Reporter = function (model, subject) {
        this.model = model;
        this.subject = subject;
        setInterval(this, 'report', 350);
    };
    Reporter.prototype.show = function () {};
    Reporter.prototype.report = function () {
        fscommand2(typeof(this.subject) == 'movieclip' ? this.subject._name : this.subject);
    };)");

const std::string kHall = once("Hall", R"(
    Hall.begin = function (method, time) {
        if (!Hall.only) Hall.only = new Hall();
        setInterval(Hall.only, method, time);
    };
    Hall.prototype.ring = function () { fscommand2('ring'); };
    Hall.prototype.hum = function () { fscommand2('hum'); };)");

std::vector<TwoWidgets> cases()
{
    return {
        {.behaviour = "the same report does not come twice",
         .outer = kOpenNext,
         .widget = "new Reporter(_level0.model, 'weather');",
         .prints = "weather, ",
         .other_widget = "new Reporter(_level0.model, 'weather');",
         .outer_classes = kReporter},
        {.behaviour = "reports on two subjects do",
         .outer = kOpenNext,
         .widget = "new Reporter(_level0.model, 'weather');",
         .prints = "weather, news, ",
         .other_widget = "new Reporter(_level0.model, 'news');",
         .outer_classes = kReporter},
        {.behaviour = "and on two clips",
         .outer = "createEmptyMovieClip('door', 8); createEmptyMovieClip('window', 9);" + kOpenNext,
         .widget = "new Reporter(_level0.model, _level0.door);",
         .prints = "door, window, ",
         .other_widget = "new Reporter(_level0.model, _level0.window);",
         .outer_classes = kReporter},
        {.behaviour = "and those that the home keeps by their names",
         .outer = kOpenNext,
         .widget = "_level0.model.first = new Reporter(_level0.model, 'weather');",
         .prints = "weather, weather, ",
         .other_widget = "_level0.model.second = new Reporter(_level0.model, 'weather');",
         .outer_classes = kReporter},
        {.behaviour = "and those of a list for a clip of the home",
         .outer = "createEmptyMovieClip('door', 8); var all = []; " + kOpenNext,
         .widget = "_level0.all.push(new Reporter(_level0.model, _level0.door));",
         .prints = "door, door, ",
         .other_widget = "_level0.all.push(new Reporter(_level0.model, _level0.door));",
         .outer_classes = kReporter},
        {.behaviour = "but not one that the home has called in between",
         .outer = "var dock = []; " + kLoadWidget +
                  "function first() { place.unloadMovie(); dock[0].show(); } "
                  "function second() { place.loadMovie('b.swf'); }",
         .widget = "_level0.dock.push(new Reporter(null, this));",
         .prints = "place, ",
         .other_widget = "_level0.dock.push(new Reporter(null, this));",
         .outer_classes = kReporter},
        {.behaviour = "nor what the home begins anew for each page",
         .outer = kLoadWidget +
                  "function first() { new Reporter(null, place); place.loadMovie('b.swf'); } "
                  "function second() { new Reporter(null, place); }",
         .widget = "",
         .prints = "place, ",
         .outer_classes = kReporter},
        {.behaviour = "functions are the same that have the same variables",
         .outer = "var model = {}; " + kOpenNext,
         .widget = "Watch.begin(_level0.model, 'sun'); Watch.begin(_level0.model, 'moon');",
         .prints = "moon, sun, stars, ",
         .other_widget = "Watch.begin(_level0.model, 'sun'); Watch.begin(_level0.model, 'stars');",
         .outer_classes = once("Watch", R"(
             Watch.begin = function (model, name) {
                 setInterval(function () { model.seen = name; fscommand2(name); }, 350);
             };)")},
        {.behaviour = "also while a text among them is still empty",
         .outer = "var model = {}; " + kOpenNext,
         .widget = "News.write(_level0.model);",
         .prints = "writes, ",
         .other_widget = "News.write(_level0.model);",
         .outer_classes = once("News", R"(
             News.write = function (model) {
                 var text = '';
                 setInterval(function () { model.text = text; fscommand2('writes'); }, 350);
                 text = 'news';
             };)")},
        {.behaviour = "also when the next movie begins at the same moment",
         .outer = kLoadBoth + "function first() { a.unloadMovie(); b.begin(); }",
         .widget = "Pulse.get().begin();",
         .prints = "beat, beat, ",
         .other_widget = "function begin() { Pulse.get().begin(); }",
         .outer_classes = once("Pulse", R"(
             Pulse.get = function () { return Pulse.only || (Pulse.only = new Pulse()); };
             Pulse.prototype.begin = function () {
                 var pulse = this;
                 setInterval(function () { pulse.beat(); }, 150);
             };
             Pulse.prototype.beat = function () { fscommand2('beat'); };)")},
        {.behaviour = "listeners, too",
         .outer = kOpenNext,
         .widget = "Watch.begin(_level0);",
         .prints = "key, ",
         .other_widget = "Watch.begin(_level0);",
         .outer_classes = "var model = {};" + once("Watch", R"(
             Watch.begin = function (home) {
                 Key.addListener({model: home.model, onKeyDown: function () { fscommand2('key'); }});
             };)")},
        {.behaviour = "all that an object has begun ends with it",
         .outer = "var model = {}; " + kOpenNext,
         .widget = "Duo.begin(_level0.model);",
         .prints = "first, second, ",
         .other_widget = "Duo.begin(_level0.model);",
         .outer_classes = once("Duo", R"(
             Duo.begin = function (model) {
                 var duo = new Duo();
                 duo.model = model;
                 setInterval(duo, 'play_first', 350);
                 setInterval(duo, 'play_second', 350);
             };
             Duo.prototype.play_first = function () { fscommand2('first'); };
             Duo.prototype.play_second = function () { fscommand2('second'); };)")},
        {.behaviour = "large objects are the same that are alike for long enough",
         .outer = "var model = {}; " + kOpenNext,
         .widget = "Atlas.open(_level0.model, 'north');",
         .prints = "turn, ",
         .other_widget = "Atlas.open(_level0.model, 'south');",
         .outer_classes = once("Atlas", R"(
             Atlas.open = function (model, last) {
                 var atlas = new Atlas();
                 atlas.model = model;
                 atlas.pages = [];
                 for (var i = 0; i < 300; i++) atlas.pages.push({text: 'sea'});
                 atlas.pages.push({text: last});
                 setInterval(atlas, 'turn', 350);
             };
             Atlas.prototype.turn = function () { fscommand2('turn'); };)")},
        {.behaviour = "one object may have several timers",
         .outer = kOpenNext,
         .widget = "Hall.begin('ring', 350);",
         .prints = "ring, ring, hum, ring, ",
         .other_widget = "Hall.begin('hum', 350); Hall.begin('ring', 150);",
         .outer_classes = kHall},
    };
}

TEST(WorkOfClasses, EndsWhenAnotherMovieBeginsItAnew)
{
    for (const TwoWidgets& home : cases()) expect_prints(home);
}

}  // namespace
