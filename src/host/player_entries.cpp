// The functions of the Java class KetuInterface that start, drive and end the player.
//
// The host may call each of them from inside a callback, while the player is in the middle of its
// work. Nothing then ticks, draws or runs scripts, and the player is not started, resized or ended:
// a resize and the end wait for the end of the outermost entry. So do the focus and variables where
// they could change an actor that the engine has in hand.

#include <chrono>
#include <span>
#include <thread>
#include <utility>

#include "host/bitmap_pixels.h"
#include "host/device.h"
#include "host/full_update_mode.h"
#include "host/java_entry.h"
#include "host/java_text.h"
#include "host/player_life.h"
#include "host/touch_gestures.h"
#include "player/player_wrapper.h"

namespace {

constexpr jint kTick = 1, kPointer = 20, kFocus = 7000;
constexpr jint kFocusFirst = 1, kFocusNone = 2;
enum PointerType : jint {
    pointer_down = 1,
    pointer_up = 2,
    pointer_move = 3,
    pointer_position = 4
};

bool is_in_callback(const DeviceInfo& device) { return device.callbacks_at_work > 0; }

void set_variable(DeviceInfo& device, const HostVariable& variable)
{
    const auto& [name, value, separator] = variable;
    if (separator) {
        q5wi_setFlashVarEx(device.player, "_root", name.c_str(), value.c_str(), *separator);
    } else {
        q5wi_setFlashVar(device.player, name.c_str(), value.c_str(), nullptr);
    }
}

// A variable may be the text of the very field that is being laid out or drawn.
void set_or_keep_variable(DeviceInfo& device, HostVariable variable)
{
    // Only the innermost callback counts. Outside of one the optional is empty and equals none of
    // the three methods, so the variable is set at once.
    const std::optional<HostMethod> callback = device.innermost_callback;
    if (callback == HostMethod::choose_font || callback == HostMethod::measure_text ||
        callback == HostMethod::draw_text) {
        device.wanted_variables.push_back(std::move(variable));
    } else {
        set_variable(device, variable);
    }
}

jint resize(DeviceInfo& device, FrameSize size)
{
    // Cleared before the player resizes, so that a new wish made by a callback during
    // q5wi_resizeFrame is kept. The caller may pass *device.wanted_size, because size is a copy.
    device.wanted_size.reset();
    device.frame = size;
    return q5wi_resizeFrame(device.player);
}

// What the last scripts make the host ask for is void.
void end(DeviceInfo& device)
{
    // The player goes first, while the host object and the bitmap library are still there for its
    // last callbacks. The wishes are cleared afterwards, so that none made on the way reaches the
    // next player.
    DestroyPlayer(device);
    unload_bitmap_library();
    set_host(device.host, device.environment, nullptr);
    device.wanted_variables = Vector<HostVariable>();
    device.wanted_focus.reset();
    device.wanted_size.reset();
    device.is_end_wanted = false;
}

// A resize shows a picture. When that makes the host ask for another one, the next entry sees to
// it.
void do_what_has_waited(DeviceInfo& device)
{
    // Moved to a local list, because setting a variable may lead to a callback that adds to the
    // device's list during the loop. The focus below is likewise taken out before it is sent.
    const Vector<HostVariable> variables = std::move(device.wanted_variables);
    for (const HostVariable& variable : variables) set_variable(device, variable);
    if (const auto move = std::exchange(device.wanted_focus, std::nullopt)) {
        q5wi_handlePlayerEvent(device.player, kFocus, *move, 0, 0);
    }
    if (device.wanted_size && !device.is_end_wanted) resize(device, *device.wanted_size);
    // Tested after the resize, since a callback during it may have called destroy.
    if (device.is_end_wanted) end(device);
}

// Callbacks go through the environment of the thread that calls the engine.
template <class Work>
jint run_with_device(JNIEnv* java, Work work)
{
    device().environment = java;
    const jint result = run_entry([&] { return work(device()); });
    // A nested entry leaves here. What it asked for is done by the outermost one, when the count
    // is 0 again.
    if (is_in_callback(device())) return result;
    // This runs even when the work has failed, so that a wanted end is not lost. It may throw as
    // well and so has its own run_entry, whose failure replaces the result.
    return run_entry([&] {
        do_what_has_waited(device());
        return result;
    });
}

// The same for what runs scripts, which a callback is refused.
template <class Work>
jint run_between_others(JNIEnv* java, Work work)
{
    return run_with_device(java, [&](DeviceInfo& device) -> jint {
        if (!is_in_callback(device)) return work(device);
        log_line(LogLevel::error, kLogTag, "A callback has called what must wait for its end");
        return 0;
    });
}

template <class Work>
jint run_event(JNIEnv* java, jint code, Work work)
{
    // Of the events only the tick, code 1, is refused in a callback. A pointer event, code 20,
    // still goes to the player, and forward_event decides about the focus.
    return code == kTick ? run_between_others(java, work) : run_with_device(java, work);
}

jint launch(DeviceInfo& device, jobject host, jstring path, jint width, jint height)
{
    set_host(device.host, device.environment, host);
    // With a player alive, a second launch only exchanges the host object; path and size go
    // unused.
    if (device.player || is_in_callback(device)) return kSuccess;
    start_player(device, file_path(device.environment, path).c_str(), width, height);
    return kSuccess;
}

// The engine keeps no timer of its own: the host's tick waits here for what is left of the frame.
void wait_for_tick(jint milliseconds)
{
    using namespace std::chrono;
    // Blocks the calling thread. 40 gives 40,000 microseconds, while 0 or less gives 100. The
    // product is taken in 64 bits, because 3,000,000 milliseconds make 3,000,000,000 microseconds,
    // more than an int32_t holds.
    std::this_thread::sleep_for(milliseconds < 1 ? microseconds(100)
                                                 : microseconds(int64_t{milliseconds} * 1000));
}

// The focus changes the looks of buttons, which ends actors. A script that calls the host is
// prepared for that; layout, drawing and loading are not.
void forward_event(DeviceInfo& device, jint code, jint a, jint b, jint c)
{
    // Code 7000 with 1 or 2 waits when it comes from callback_FontDraw, but goes straight on from
    // callback_fscommand2. Other values of a are forwarded at once.
    const bool is_jump_of_focus = code == kFocus && (a == kFocusFirst || a == kFocusNone);
    if (is_jump_of_focus && is_in_callback(device) &&
        device.innermost_callback != HostMethod::fscommand2) {
        // There is room for one wish, so 1 and then 2 in the same callback leave 2.
        device.wanted_focus = a;
    } else {
        q5wi_handlePlayerEvent(device.player, code, a, b, c);
    }
}

void send_extended_event(DeviceInfo& device, std::span<const String> texts)
{
    Vector<const char*> pointers;
    for (const String& text : texts) pointers.push_back(text.c_str());
    q5wi_sendExtendedEvent(device.player, int32_t(pointers.size()), pointers.data());
}

void handle_touch(DeviceInfo& device, jint type, jint x, jint y, jint time)
{
    // Down, move and up come as separate entries, so the gesture must outlast each call. All
    // players of the process share this one tracker, and nothing here locks it: touches have to
    // come from one thread.
    static TouchTracker touch;
    const auto forward = [&](jint forwarded_type) {
        q5wi_handlePlayerEvent(device.player, kPointer, forwarded_type, x, y);
    };
    if (type == pointer_down) {
        OnLButtonDN(touch, x, y, time);
        forward(pointer_position);
        forward(pointer_down);
    } else if (type == pointer_move) {
        forward(pointer_move);
        OnLButtonDNMove(touch, x, y, time);
    } else if (type == pointer_up) {
        // The player gets the release before the extended event, which is made from the tracker
        // once OnLButtonUP has seen the end of the gesture.
        forward(pointer_up);
        OnLButtonUP(touch);
        send_extended_event(device, touch_event(touch));
    }
}

}  // namespace

extern "C" {

// ---- Life

JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_launch(JNIEnv* java, jobject host,
                                                                    jstring path, jint width,
                                                                    jint height)
{
    return run_with_device(
        java, [&](DeviceInfo& device) { return launch(device, host, path, width, height); });
}

JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_launchwithtype(
    JNIEnv* java, jobject host, jstring path, jint width, jint height, jint type)
{
    return run_with_device(java, [&](DeviceInfo& device) {
        // Set ahead of launch, so that it holds when start_player runs. In a callback launch
        // starts nothing, and the value stays as it was.
        if (!is_in_callback(device)) device.launch_type = type;
        return launch(device, host, path, width, height);
    });
}

JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_destroy(JNIEnv* java, jobject)
{
    return run_with_device(java, [](DeviceInfo& device) {
        // Only a flag: run_with_device ends the player after this returns, or leaves it to the
        // outermost entry when a callback is at work. There kSuccess means that the end is noted,
        // not done.
        device.is_end_wanted = true;
        return kSuccess;
    });
}

// ---- Events

JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_handlePlayerEvent(JNIEnv* java,
                                                                               jobject, jint code,
                                                                               jint a, jint b,
                                                                               jint c)
{
    return run_event(java, code, [&](DeviceInfo& device) {
        // The wait comes before the tick is forwarded. With b or c other than 0 there is none.
        if (code == kTick && b == 0 && c == 0) wait_for_tick(a);
        forward_event(device, code, a, b, c);
        return kSuccess;
    });
}

JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_handlePlayerEventTime(
    JNIEnv* java, jobject, jint code, jint a, jint b, jint c, jint time)
{
    return run_event(java, code, [&](DeviceInfo& device) {
        if (code == kPointer) {
            handle_touch(device, a, b, c, time);
        } else {
            forward_event(device, code, a, b, c);
        }
        return kSuccess;
    });
}

JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_eventQueueDeleteAll(JNIEnv* java,
                                                                                 jobject)
{
    return run_with_device(java, [](DeviceInfo& device) {
        q5wi_eventQueueDeleteAll(device.player);
        return kSuccess;
    });
}

// ---- Calls into the content

JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_sendExtendedEvent(JNIEnv* java,
                                                                               jobject,
                                                                               jobjectArray texts,
                                                                               jint count)
{
    return run_with_device(java, [&](DeviceInfo& device) {
        Vector<String> sent;
        const jint length = texts ? java->GetArrayLength(texts) : 0;
        // Both limits hold: count 5 with 3 texts sends 3, and a null array or a negative count
        // sends nothing. A null after the first text is sent as an empty one, so the others keep
        // their places.
        for (jint i = 0; i < count && i < length; ++i) {
            const auto text = static_cast<jstring>(java->GetObjectArrayElement(texts, i));
            if (i == 0 && !text) break;  // an event without a name
            sent.push_back(engine_text(java, text));
            // Let go in each turn, since local references otherwise pile up until the entry
            // returns, and room for them is limited.
            java->DeleteLocalRef(text);
        }
        if (!sent.empty()) send_extended_event(device, sent);
        return kSuccess;
    });
}

JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_setFlashVar(JNIEnv* java, jobject,
                                                                         jstring name,
                                                                         jstring value)
{
    return run_with_device(java, [&](DeviceInfo& device) {
        if (!name || !value) return kSuccess;
        set_or_keep_variable(device, {engine_text(java, name), engine_text(java, value)});
        return kSuccess;
    });
}

JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_setFlashVarEx(JNIEnv* java, jobject,
                                                                           jstring name,
                                                                           jstring value, jint flag)
{
    return run_with_device(java, [&](DeviceInfo& device) {
        if (!name || !value) return kSuccess;
        // The flag is cut to its low 8 bits: 44 becomes a comma, and so does 300, which is 256 +
        // 44.
        set_or_keep_variable(device,
                             {engine_text(java, name), engine_text(java, value), char(flag)});
        return kSuccess;
    });
}

JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_externalInterface(JNIEnv* java,
                                                                               jobject)
{
    return run_between_others(java, [](DeviceInfo& device) {
        ExternalInterfaceArg* result = nullptr;
        const int32_t answer =
            q5wi_externalInterface(device.player, "iconplay", nullptr, 0, &result);
        // The result is not read, only given back to the player, and the answer to that goes to
        // Java. Without a result it is the answer of the call itself.
        return result ? q5wi_externalInterfaceFree(device.player, result) : answer;
    });
}

// ---- Screen

JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_resizeFrame(JNIEnv* java, jobject,
                                                                         jint width, jint height)
{
    return run_with_device(java, [&](DeviceInfo& device) {
        if (!is_in_callback(device)) return resize(device, {width, height});
        // A later wish replaces this one, so two resizes in one callback lead to a single one, to
        // the last size.
        device.wanted_size = {width, height};
        return kSuccess;
    });
}

JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_setFullupdateMode(JNIEnv* java,
                                                                               jobject, jint mode)
{
    return run_with_device(java, [&](DeviceInfo& device) {
        // 0 and 1 go straight to the player. 2 and 3 ask EGL for the current surface, so they need
        // the thread on which it is current. Other values change nothing and still give kSuccess.
        if (mode == 0 || mode == 1) q5wi_setFullupdateMode(device.player, mode);
        if (mode == 2) setFullupdateModeAuto(device);
        if (mode == 3) setFullupdateModeForce(device);
        return kSuccess;
    });
}

JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_setBackgroundColor(
    JNIEnv* java, jobject, jint red, jint green, jint blue, jint alpha)
{
    return run_with_device(java, [&](DeviceInfo& device) {
        // Both functions take the same arguments; the storing one serves callbacks, in which
        // nothing may be drawn. Each part is cut to 8 bits: 255 stays, 256 becomes 0 and -1
        // becomes 255.
        const auto set = is_in_callback(device) ? store_background_color : q5wi_setBackgroundColor;
        set(device.player, uint8_t(red), uint8_t(green), uint8_t(blue), uint8_t(alpha));
        return kSuccess;
    });
}

JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_setBackgroundColorAlpha(JNIEnv* java,
                                                                                     jobject,
                                                                                     jint alpha)
{
    return run_with_device(java, [&](DeviceInfo& device) {
        q5wi_setBackgroundAlpha(device.player, uint8_t(alpha));
        return kSuccess;
    });
}

JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_support3DView(JNIEnv* java, jobject,
                                                                           jint on)
{
    return run_with_device(java, [&](DeviceInfo& device) {
        // Other numbers are not taken for "on": 2 leaves the setting as it was.
        if (on == 0 || on == 1) q5wi_setsupport3DView(device.player, on);
        return kSuccess;
    });
}

JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_set3DEyeAngle(JNIEnv* java, jobject,
                                                                           jfloat angle)
{
    return run_with_device(java, [&](DeviceInfo& device) {
        q5wi_set3DEyeAngle(device.player, angle);
        return kSuccess;
    });
}
}
