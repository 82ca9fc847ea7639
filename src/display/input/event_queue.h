// Input of the host on its way to the next tick.
//
// A ring without allocations. A pointer that moves on replaces its last queued position, so a slow
// tick sees where the pointer is, not where it was.

#pragma once

#include <array>
#include <cstdint>

enum class PlayerEventType : uint32_t {
    none = 0,
    mouse_down = 1,
    mouse_up = 2,
    mouse_move = 3,  // while it is down
    mouse_position = 4,
    key_down = 5,
    key_up = 6,
    timer = 14,
    ime = 16,
    focus_previous = 44,
    focus_next = 45,
};

struct PlayerEvent {
    PlayerEventType type = PlayerEventType::none;
    uint16_t x = 0, y = 0;  // of the pointer, in pixels

    // Keys: the virtual key in bits 16 to 23, the character in 8 to 15, the SWF key code below.
    // Composed text: a character of the local code page.
    uint32_t value = 0;
    char text[32] = {};  // of a key, closed by a NUL
};

// Of the value of a key. Scripts call the virtual key its code.
inline uint8_t q5_getKeyCodeValue(uint32_t key) { return uint8_t(key >> 16); }
inline uint8_t q5_getKeyAsciiValue(uint32_t key) { return uint8_t(key >> 8); }

struct EventQueue {
    static constexpr uint16_t kSlots = 46;  // one always stays free

    std::array<PlayerEvent, kSlots> slots;
    uint16_t write_index = 0;
    uint16_t read_index = 0;
    uint16_t last_mouse_slot = 0;  // while mouse events are queued
    uint16_t queued_mouse_count = 0;
};

// Drops all that is queued.
void q5_eventQueueInitialize(EventQueue& queue);

// False when the queue is full. Events that nobody takes are accepted and dropped.
bool q5_eventQueuePush(EventQueue& queue, const PlayerEvent& event);

// Takes the oldest event; false when there is none.
bool q5_eventQueuePop(EventQueue& queue, PlayerEvent& event);
