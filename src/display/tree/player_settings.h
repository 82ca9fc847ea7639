// What scripts ask and tell the player about itself: quality, frame rate, capabilities, and
// commands for the host.

#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <variant>

#include "base/affine_matrix.h"
#include "base/memory.h"

struct ActorPool;
struct ImeRequest;
struct VgI;
enum class ImeCommand : int32_t;

// ---- Commands for the host

void q5_vgFscommand(VgI& vgi, const char* command, const char* argument);
// 1, which is what scripts get.
int32_t q5_vgFscommand2(VgI& vgi, const char* command, std::span<const String> arguments);

int32_t q5_vgIMECommand(VgI& vgi, ImeCommand command, ImeRequest& request);

// ---- The cursor

inline constexpr uint32_t kMouseShown = 1, kMouseHidden = 2;

// The low four bits say whether it is seen, the next four how it looks; 0 leaves either as it is.
void q5_vgMouseShow(VgI& vgi, uint32_t bits);

// ---- Quality: 1 for smooth edges

void q5_vgSetAntialiasing(VgI& vgi, uint8_t quality);
void q5_vgToggleQuality(VgI& vgi);

// ---- Frame rate

// The pace that the header of a movie gives. Its rate has 8 bits behind the point.
void take_movie_pace(ActorPool& pool, uint16_t frame_rate, uint16_t frame_count);

// Frames in a second from now on; 0 goes back to the rate before.
void q5_vgSetFrameRate(VgI& vgi, int32_t frames_per_second);

// ---- What the player is

// The size of the screen, in 1/32 pixel.
vspoint q5_vgGetPlayerInfo(const VgI& vgi);

struct SystemCapability {
    std::string_view name;
    std::variant<bool, int32_t, std::string_view> value;
};

// In the order in which scripts find them.
Vector<SystemCapability> q5_vgSystemCapabilitiesGetInfomation(const VgI& vgi);

// ---- The player calls none of this

uint8_t q5_vgGetAntialiasing(const VgI& vgi);
