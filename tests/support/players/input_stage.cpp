/*
 * Feeds input to a movie and hands back what its scripts noted meanwhile. An event is queued, a
 * tick works through the engine's steps in a fixed order, and the notes are then read and emptied,
 * so that each answer covers only what came since the last one. The constructor sets up what a
 * host would otherwise provide: the screen, the renderer's size and a paused clock. A movie writer
 * with a ready square supplies simple movies for it.
 */
#include "support/players/input_stage.h"

#include <stdexcept>

#include "content/library/resource_cache.h"
#include "display/input/clip_events.h"
#include "display/render/update_walk.h"
#include "display/text_fields/field_life.h"
#include "script/events/timers.h"
#include "script/objects/variables.h"
#include "script/run/scheduler.h"
#include "script/script_engine.h"

namespace {

void check(int32_t result)
{
    if (result < 0) throw std::runtime_error("the tick failed with " + std::to_string(result));
}

// Repeats the code in three bytes: 'a' is 0x61 and gives 0x616161.
uint32_t key_value(char key) { return uint32_t(key) * 0x010101; }

}  // namespace

InputStage::InputStage(std::vector<uint8_t> movie, int scale)
    : player_(std::move(movie)), vgi_(bridge_of(player_.engine()))
{
    // The rectangle is in the movie's units, the renderer's size below in pixels. The pool keeps
    // the address of this member, not a copy.
    screen_ = {0, 0, pool().frame_rect.x2 * scale, pool().frame_rect.y2 * scale};
    vgi_.cache->parser = vgi_.parser;
    pool().screen_rect = &screen_;
    pool().renderer.width = screen_.w / kUnitsPerPixel;
    pool().renderer.height = screen_.h / kUnitsPerPixel;
    // Must come before the first tick, which adds its time to paused_at.
    pool().clock.pause();
    q5_actorPoolFitScreen(pool());
    // Defined before the first tick, so that scripts of the first frame can already call note.
    // What they note is taken by that tick and dropped here.
    run("notes = ''; _global.note = function(text) { _level0.notes += text + ' '; };");
    tick();
}

std::string InputStage::run(const std::string& source)
{
    check(player_.run(source));
    check(q5_actorPoolMakeAllRenderingObject(pool(), *pool().root));
    return take_notes();
}

std::string InputStage::press(int x, int y)
{
    // Only queued, without a tick of its own, so that it stands ahead of the mouse_down.
    // Coordinates wrap at 16 bits: -1 would become 65535.
    q5_eventQueuePush(
        queue_, {.type = PlayerEventType::mouse_position, .x = uint16_t(x), .y = uint16_t(y)});
    return pointer(PlayerEventType::mouse_down, x, y);
}

std::string InputStage::key_down(char key)
{
    return send({.type = PlayerEventType::key_down, .value = key_value(key)});
}

std::string InputStage::key_up(char key)
{
    return send({.type = PlayerEventType::key_up, .value = key_value(key)});
}

std::string InputStage::send(const PlayerEvent& event)
{
    q5_eventQueuePush(queue_, event);
    return tick();
}

std::string InputStage::tick(uint32_t milliseconds)
{
    *pool().clock.paused_at += milliseconds;
    // Time has moved on before any of this, so timers see the new time. Input goes ahead of timers
    // and scripts, and rendering objects are made last, from the state these leave. A negative
    // result throws and leaves the notes for the next call to take.
    announce_text_changes(pool());
    check(q5_eventProcess_ExternalEvent(vgi_, queue_));
    q5_eventProcess_TimerEvent(player_.engine());
    check(q5_scriptProcess(player_.engine()));
    check(player_.tick());
    check(q5_actorPoolMakeAllRenderingObject(pool(), *pool().root));
    return take_notes();
}

std::string InputStage::pointer(PlayerEventType type, int x, int y)
{
    return send({.type = type, .x = uint16_t(x), .y = uint16_t(y)});
}

std::string InputStage::take_notes()
{
    // Each note ends with a space, so notes "a" and "b" read "a b " and the last space is cut off
    // below.
    std::string notes = player_.text("notes");
    set_variable_in_sprite(player_.main_movie(), "notes", "");
    if (!notes.empty()) notes.pop_back();
    return notes;
}

MovieWithSquare::MovieWithSquare(int swf_version)
    : MovieWriter({.width = 200, .height = 200, .swf_version = swf_version}),
      shape(define_shape({{.fill = 0, .outlines = {rectangle(0, 0, 20, 20)}}})),
      square(define_sprite([&](TimelineWriter& frames) {
          frames.place({.character = shape});
          frames.show_frame();
      }))
{
}

void MovieWithSquare::place_square(const std::string& name, int depth, double x, double y)
{
    place({.character = square, .depth = depth, .x = x, .y = y, .name = name});
}

std::vector<uint8_t> MovieWithSquare::done()
{
    show_frame();
    return finish();
}
