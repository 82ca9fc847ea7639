// Most programs call their methods by functions that a shared class has made. Such a function knows
// its object only as a member: compilers keep variables that it does not name in registers.

#include <gtest/gtest.h>

#include <vector>

#include "movies/widgets/two_widgets.h"

namespace {

// Checks whose timers, listeners and loads go on when one of several movies that share classes is
// closed, opened again or joined by another. The strings hold script classes, put together so that
// each case has what its widgets call. Their methods report by fscommand2 or by a counter, so the
// printed words tell which callbacks still ran. cases pairs these classes with scripts for the
// home and its widgets, and the test hands each pair to expect_prints. Delegate.create finds
// object and method through arguments.callee, so the function it returns carries both itself.
const std::string kDelegate = once("Delegate", R"(
    Delegate.create = function (object, method) {
        var call = function () {
            var callee = arguments.callee;
            return callee.method.apply(callee.object, arguments);
        };
        call.object = object;
        call.method = method;
        return call;
    };)");

// The timer starts in the constructor, and get makes a Clock only when Clock.only is empty. A
// second call therefore adds no second timer.
const std::string kClock = kDelegate + once("Clock", R"(
    _global.Clock = function () { setInterval(Delegate.create(this, this.tick), 350); };
    Clock.get = function () { return Clock.only || (Clock.only = new Clock()); };
    Clock.prototype.tick = function () { fscommand2('clock'); };)");

// Uses Delegate without bringing it, so a case with Blinker needs another string that does, such
// as kClock or kTicker. Its pace of 350 is that of Clock on purpose of the first case: only the
// function called tells the two timers apart.
const std::string kBlinker = once("Blinker", R"(
    _global.Blinker = function () { setInterval(Delegate.create(this, this.blink), 350); };
    Blinker.prototype.blink = function () { fscommand2('blinker'); };)");

// Keeps one Bell for each name as a member of the class itself, so naming the same bell twice
// starts one timer. Bells hold no name of their own, and their timers have the same method and
// pace.
const std::string kBells = kDelegate + once("Bell", R"(
    _global.Bell = function () { setInterval(Delegate.create(this, this.ring), 350); };
    Bell.named = function (name) { if (!Bell[name]) Bell[name] = new Bell(); };
    Bell.prototype.ring = function () { fscommand2('bell'); };)");

// Queue.last is set before the work runs and is not cleared after it. The queue thus still holds
// the last delegate, and through it the object, when the movie that added it has gone.
const std::string kQueue = kDelegate + once("Queue", R"(
    Queue.add = function (work) { Queue.last = {work: work}; work(); };)");

// begin shows the first slide at once and the next after 350 ms. A case that closes the movie
// before then sees a single 'slide', even though Queue.last still reaches the Slides object. Queue
// and Delegate come from kQueue.
const std::string kSlides = once("Slides", R"(
    Slides.main = function () { new Slides().begin(); };
    Slides.prototype.begin = function () { this.next(); setInterval(this, 'next', 350); };
    Slides.prototype.next = function () { Queue.add(Delegate.create(this, this.show)); };
    Slides.prototype.show = function () { fscommand2('slide'); };)");

// No interval here: step and wait each set a timeout of 50 ms for the other, so the chain lives
// only as long as each link sets the next. Loaded again at 150 ms, the old chain has printed step,
// wait, step and must end there; the new one adds step, wait. If the old one ran on, its words
// would be mixed in.
const std::string kApp = once("App", R"(
    App.get = function () { return App.only || (App.only = new App()); };
    App.prototype.step = function () {
        fscommand2('step');
        setTimeout(Delegate.create(this, this.wait), 50);
    };
    App.prototype.wait = function () {
        fscommand2('wait');
        setTimeout(Delegate.create(this, this.step), 50);
    };)");

// Each answer asks again, whether the load succeeded or not, since show ignores what onLoad is
// given. onLoad is set before load, so that no answer is missed. A chain left over from an earlier
// opening would add to the same counter in _level0 and raise the number printed.
const std::string kNews = once("News", R"(
    News.open = function () { News.only = new News(); News.only.ask(); };
    News.prototype.ask = function () {
        var xml = new XML();
        xml.onLoad = Delegate.create(this, this.show);
        xml.load('nothing.xml');
    };
    News.prototype.show = function () { _level0.answers++; this.ask(); };)");

// Fade prints the label of the clip it was given, which tells whose fade is running. Keys makes a
// new listener object on each call, and nothing but Key is given it.
const std::string kFade = kDelegate + once("Fade", R"(
    Fade.begin = function (clip) {
        var fade = new Fade();
        fade.clip = clip;
        setInterval(Delegate.create(fade, fade.step), 350);
    };
    Fade.prototype.step = function () { fscommand2('fade ' + this.clip.label); };)") +
                          once("Keys", R"(
    Keys.listen = function (object, method) {
        Key.addListener({onKeyDown: Delegate.create(object, method)});
    };)");

// tick calls hear as a method of the ticker, so a plain method passed in would see the ticker as
// this. Panel.fade passes a delegate instead, and each beat goes through two of them: first to the
// ticker, then to the panel.
const std::string kTicker = kDelegate + once("Ticker", R"(
    _global.Ticker = function (hear) {
        this.hear = hear;
        setInterval(Delegate.create(this, this.tick), 350);
    };
    Ticker.prototype.tick = function () { this.hear(); };)");

// main and make do the same under two names. The methods differ in who holds the timer: show sets
// it on the panel itself, fade leaves it to a Ticker that calls back, and blink to a Blinker that
// knows nothing of the panel. Only show works without Delegate, so a case that calls just that
// needs no further classes.
const std::string kPanel = once("Panel", R"(
    _global.Panel = function (clip) { this.clip = clip; };
    Panel.main = function (clip) { return new Panel(clip); };
    Panel.make = function (clip) { return new Panel(clip); };
    Panel.prototype.show = function () { setInterval(this, 'step', 350); };
    Panel.prototype.fade = function () { new Ticker(Delegate.create(this, this.step)); };
    Panel.prototype.blink = function () { new Blinker(); };
    Panel.prototype.step = function () { fscommand2('panel of ' + this.clip._name); };)");

// At its next beat each visitor begins to move its clip.
const std::string kBeat = kDelegate + once("Beat", R"(
    _global.Beat = function () {
        this.visitors = [];
        setInterval(Delegate.create(this, this.tell), 50);
    };
    Beat.get = function () { return Beat.only || (Beat.only = new Beat()); };
    Beat.prototype.tell = function () { for (var i in this.visitors) this.visitors[i].onBeat(); };
    _global.Visitor = function (clip) { this.clip = clip; Beat.get().visitors.push(this); };
    Visitor.prototype.onBeat = function () {
        if (!this.has_begun) new Slide(this.clip);
        this.has_begun = true;
    };
    _global.Slide = function (clip) {
        this.clip = clip;
        setInterval(Delegate.create(this, this.step), 150);
    };
    Slide.prototype.step = function () { fscommand2('slide of ' + this.clip.label); };)");

// Keep the order: many a behaviour reads on from the one before, as 'so does' and 'also when'
// show. The words in prints stand in the order in which the callbacks run.
std::vector<TwoWidgets> cases()
{
    // In the case with b.visit, both visitors wait for the next beat, at most 50 ms away, and
    // their slides then need 150 ms more for a first step. The timeout set at the start has
    // unloaded b by then, so only the home's slide prints, although the Beat came from a widget
    // that is closed.
    return {
        {.behaviour =
             "a clock of all ticks on when another movie begins something at the same pace",
         .outer = kOpenNext,
         .widget = "Clock.get();",
         .prints = "clock, blinker, ",
         .other_widget = "new Blinker();",
         .classes = kBlinker,
         .outer_classes = kClock},
        {.behaviour = "so does one of several that only their names tell apart",
         .outer = kOpenNext,
         .widget = "Bell.named('door');",
         .prints = "bell, bell, ",
         .other_widget = "Bell.named('gate');",
         .outer_classes = kBells},
        {.behaviour =
             "a program ends with its movie, though a queue of all remembers its last wish",
         .outer = kClosePlace,
         .widget = "Slides.main();",
         .prints = "slide, ",
         .classes = kSlides,
         .outer_classes = kQueue},
        {.behaviour = "one that asks for each next step keeps its pace when it is opened again",
         .outer = kLoadWidget + "setTimeout(function () { place.loadMovie('a.swf'); }, 150);",
         .widget = "App.get().step();",
         .prints = "step, wait, step, step, wait, ",
         .classes = kApp,
         .outer_classes = kDelegate},
        {.behaviour = "so does one that asks again with each answer",
         .outer = kOpenAnew + R"(
             setTimeout(function () { answers = 0; }, 50);
             setTimeout(function () { fscommand2(answers + ' answers'); }, 350);)",
         .widget = "News.open();",
         .prints = "3 answers, ",
         .classes = kNews,
         .outer_classes = kDelegate},
        {.behaviour =
             "what classes do for the home goes on, though a widget has brought them first",
         .outer = kLoadWidget + R"(
             var label = 'of home';
             function first() { gotoAndStop(2); }
             function second() {
                 Fade.begin(_level0);
                 Keys.listen({}, function () { fscommand2('key of home'); });
                 place.unloadMovie();
             })",
         .widget = "Fade.begin(this); Keys.listen({}, function () { fscommand2('key of a'); });",
         .prints = "key of home, fade of home, ",
         .classes = kFade,
         .later_classes = kFade,
         .package = "Fade"},
        {.behaviour = "what the home has a widget's object do ends with the widget",
         .outer = kLoadWidget + "function first() { place.panel.show(); } "
                                "function second() { place.unloadMovie(); }",
         .widget = "var panel = new Panel(this);",
         .prints = "",
         .classes = kPanel},
        {.behaviour = "also when a class of the home helps with it",
         .outer = kLoadBoth + R"(
             function first() { a.picture.fade(); b.panel.fade(); b.unloadMovie(); }
             function second() { a.panel.fade(); }
             setTimeout(function () { a.unloadMovie(); }, 150);)",
         .widget = "var panel = Panel.main(this), picture = Panel.make(this);",
         .prints = "",
         .other_widget = "var panel = Panel.make({clip: this});",
         .classes = kPanel,
         .outer_classes = kTicker},
        {.behaviour = "what one widget has an object of another do goes on without that",
         .outer = kLoadBoth + "function first() { b.unloadMovie(); }",
         .widget = "Panel.only.blink();",
         .prints = "blinker, ",
         .other_widget = "Panel.only = Panel.make(this);",
         .classes = kPanel + kBlinker,
         .outer_classes = kTicker},
        {.behaviour = "what the clock of a closed widget begins is for the one that it calls",
         .outer = kLoadBoth + R"(
             var label = 'home';
             function first() { b.visit(); new Visitor(_level0); a.unloadMovie(); }
             setTimeout(function () { b.unloadMovie(); }, 150);)",
         .widget = "Beat.get();",
         .prints = "slide of home, ",
         .other_widget = "var label = 'b'; function visit() { new Visitor(this); }",
         .outer_classes = kBeat},
        {.behaviour = "also when the home has brought the classes after the widget",
         .outer = kLoadWidget + R"(
             var label = 'home';
             function first() { gotoAndStop(2); }
             function second() { new Visitor(_level0); }
             setTimeout(function () { place.unloadMovie(); }, 150);)",
         .widget = "Beat.get();",
         .prints = "slide of home, ",
         .classes = kBeat,
         .later_classes = kBeat,
         .package = "Beat"},
    };
}

TEST(Delegates, WorkForThoseWhoNeedThem)
{
    // The loop has no look at HasFailure, so a failed case does not keep the later ones from
    // running. The vector that cases returns lives until the loop ends, so the reference stays
    // valid.
    for (const TwoWidgets& home : cases()) expect_prints(home);
}

}  // namespace
