#include "display/tree/player_settings.h"

#include "display/tree/actor_pool.h"
#include "kernel/player_handle.h"
#include "kernel/porting_layer.h"
#include "kernel/services.h"

namespace {

constexpr std::string_view kScreenWidth = "screenResolutionX";
constexpr std::string_view kScreenHeight = "screenResolutionY";

// What the player is, but for the size of its screen.
const SystemCapability kCapabilities[] = {
    {"avHardwareDisable", true},
    {"hasAccessibility", true},
    {"hasAudio", true},
    {"hasMP3", false},
    {"language", "ko"},
    {"localFileReadDisable", false},
    {"playerType", "standalone"},
    {kScreenWidth, 0},
    {kScreenHeight, 0},
    {"hasAudioEncoder", false},
    {"hasEmbeddedVideo", false},
    {"hasPrinting", false},
    {"hasScreenBroadcast", false},
    {"hasScreenPlayback", false},
    {"hasStreamingAudio", false},
    {"hasStreamingVideo", false},
    {"hasVideoEncoder", false},
    {"isDebugger", false},
    {"manufacturer", "varkelo"},
    {"os", "OEM"},
    {"pixelAspectRatio", 1},
    {"screenColor", "color"},
    {"screenDPI", 72},
    {"serverString", ""},
    {"version", "7"},
    {"audioMIMETypes", "audio/bisic"},
    {"has4WayKeyAS", false},
    {"hasCMIDI", false},
    {"hasCompoundSound", false},
    {"hasDataLoading", false},
    {"hasEmail", false},
    {"hasMappableSoftKeys", false},
    {"hasMFI", false},
    {"hasMIDI", false},
    {"hasMMS", false},
    {"hasMouse", false},
    {"hasQWERTYKeyboard", false},
    {"hasSharedObjects", false},
    {"hasSMAF", false},
    {"hasSMS", false},
    {"hasStylus", false},
    {"MIMETypes", ""},
    {"softKeyCount", 1},
    {"videoMIMETypes", "video/mpeg"},
    {"hasIME", false},
};

}  // namespace

void q5_vgFscommand(VgI&, const char* command, const char* argument)
{
    q5wa_knlFscommand(command, argument);
}

int32_t q5_vgFscommand2(VgI& vgi, const char* command, std::span<const String> arguments)
{
    q5a_knlFscommand2(*vgi.kernel, command, arguments);
    return kSuccess;
}

int32_t q5_vgIMECommand(VgI&, ImeCommand command, ImeRequest& request)
{
    return q5wa_IMECommand(command, request);
}

void q5_vgMouseShow(VgI& vgi, uint32_t bits)
{
    uint32_t& state = vgi.actor_pool->mouse_state;
    for (const uint32_t part : {0x0Fu, 0xF0u}) {
        if (bits & part) state = (state & ~part) | (bits & part);
    }
    q5wa_knlSetMouse(state);
}

void q5_vgSetAntialiasing(VgI& vgi, uint8_t quality)
{
    ActorPool& pool = *vgi.actor_pool;
    if (pool.quality == quality) return;
    pool.quality = quality;
    pool.dirty.full_redraw = true;
}

void q5_vgToggleQuality(VgI& vgi)
{
    uint8_t& quality = vgi.actor_pool->quality;
    quality = quality == 0 ? 1 : 0;
}

void take_movie_pace(ActorPool& pool, uint16_t frame_rate, uint16_t frame_count)
{
    pool.frame_rate = uint8_t(frame_rate >> 8);
    pool.frame_count = frame_count;
    pool.kernel.player->frame_interval = frame_rate == 0 ? 1 : (1000u << 8) / frame_rate;
}

void q5_vgSetFrameRate(VgI& vgi, int32_t frames_per_second)
{
    SwfPlayer* const player = vgi.kernel->player.get();
    if (!player) return;
    if (frames_per_second > 0) {
        player->saved_frame_interval = player->frame_interval;
        player->frame_interval = 1000 / uint32_t(frames_per_second);
    } else if (player->saved_frame_interval != 0) {
        player->frame_interval = player->saved_frame_interval;
    }
}

vspoint q5_vgGetPlayerInfo(const VgI& vgi)
{
    const vsrect2& screen = *vgi.actor_pool->screen_rect;
    return {screen.w, screen.h};
}

Vector<SystemCapability> q5_vgSystemCapabilitiesGetInfomation(const VgI& vgi)
{
    Vector<SystemCapability> capabilities(std::begin(kCapabilities), std::end(kCapabilities));
    const vspoint screen = q5_vgGetPlayerInfo(vgi);
    for (SystemCapability& each : capabilities) {
        if (each.name == kScreenWidth) each.value = screen.x / kUnitsPerPixel;
        if (each.name == kScreenHeight) each.value = screen.y / kUnitsPerPixel;
    }
    q5wa_knlGetSystemCapabilities(capabilities);
    return capabilities;
}

uint8_t q5_vgGetAntialiasing(const VgI& vgi) { return vgi.actor_pool->quality; }
