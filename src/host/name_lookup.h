// Host names are looked up on threads of their own, which touch nothing of the engine. Their
// answers wait here until the player thread takes them.
//
// A lookup begins with q5wa_netSocketGetHostAddr.

#pragma once

#include <cstdint>
#include <optional>

#include "kernel/porting_layer.h"

struct NameAnswer {
    uint16_t request_id = 0;
    NetStatus status = NetStatus::failure;
    uint32_t address = 0;  // in network order
};

// An answer that has come, if there is one.
std::optional<NameAnswer> take_name_answer();

// Whoever asked for the lookups under way is gone: there will be no answers to them.
void forget_name_lookups();
