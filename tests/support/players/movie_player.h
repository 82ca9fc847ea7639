// Plays a movie as an application does: through the Java host, in a real JVM, with real GL.
//
// The JVM starts with the first player of the process and stays. One player lives at a time, and
// all work happens on the thread that calls. Ticks follow each other without waiting. The engine is
// the one linked into the test program, so that a test can also ask for live_block_count() or let
// allocations fail while a movie plays.

#pragma once

#include <jni.h>

#include <cstdint>
#include <iosfwd>
#include <span>
#include <string>
#include <vector>

#include "support/pixel.h"

enum class HostEventCode : int32_t;

// An fscommand2 call of a script, as it reached the host.
struct HostCommand {
    std::string name;
    std::vector<std::string> arguments;

    bool operator==(const HostCommand&) const = default;
};
std::ostream& operator<<(std::ostream& out, const HostCommand& command);

struct ScreenSize {
    int width = 200, height = 200;  // pixels
};

// What all players so far have had the host do: texts, icons and the surface.
struct HostWork {
    int calls = 0;
    double seconds = 0;
};
HostWork work_of_host();

class MoviePlayer {
public:
    // Launches a movie and runs its first three frames: two belong to the launch, and with the
    // third the picture stands on an opaque background.
    explicit MoviePlayer(std::span<const uint8_t> movie, ScreenSize size = {});
    explicit MoviePlayer(const std::string& path, ScreenSize size = {});
    ~MoviePlayer();
    MoviePlayer(const MoviePlayer&) = delete;
    MoviePlayer& operator=(const MoviePlayer&) = delete;

    // True while the engine has asked for a next tick: false when the movie could not be opened or
    // an error has ended it.
    bool is_playing() const;
    // The delay it has asked for, in milliseconds; -1 when it has not.
    int next_delay() const;

    void tick(int count = 1);

    // Points are pixels of the screen, times are milliseconds and only matter to gestures.
    void touch_down(int x, int y, int time = 0);
    void touch_move(int x, int y, int time = 0);
    void touch_up(int x, int y, int time = 0);
    void key_down(int virtual_key, int character = 0);
    void key_up(int virtual_key, int character = 0);

    void resize(ScreenSize size);
    // The same without telling the engine.
    void change_surface(ScreenSize size);

    // An extended event: its name, and then its arguments.
    void send_event(const std::vector<std::string>& texts);

    // Entries of the host interface, by their own names.
    int launch(const std::string& path, int width, int height);
    int launchwithtype(const std::string& path, int width, int height, int type);
    int destroy();
    int handlePlayerEvent(HostEventCode code, int a, int b = 0, int c = 0);
    int eventQueueDeleteAll();
    int setFlashVar(const std::string& name, const std::string& value);
    int setFlashVarEx(const std::string& name, const std::string& value, int separator);
    int externalInterface();
    int resizeFrame(int width, int height);
    int setFullupdateMode(int mode);
    int setBackgroundColor(int red, int green, int blue, int alpha);
    int setBackgroundColorAlpha(int alpha);

    // Calls any other method of the host that gives an int, by its name and JNI signature:
    // call("support3DView", "(I)I", 1). Texts are made with text().
    int call(const char* name, const char* signature, ...);
    jstring text(const std::string& utf8);

    // What the screen shows. The first point is the upper left one; the whole picture goes row by
    // row, as 0xAARRGGBB.
    Pixel pixel(int x, int y);
    const std::vector<uint32_t>& picture();
    // How often a picture was shown.
    int shown_frames() const;

    // All fscommand2 calls since the launch, the oldest first.
    std::vector<HostCommand> commands() const;

private:
    void open(const std::string& path, ScreenSize size);
    void touch(int type, int x, int y, int time);
    void key(HostEventCode code, int virtual_key, int character);

    jobject host_ = nullptr;
    ScreenSize size_;
    std::vector<uint32_t> picture_;  // empty when it must be read again
};
