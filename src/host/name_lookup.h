// Host names are looked up on threads of their own, which touch nothing of the engine. Their
// answers wait here until the player thread takes them.
//
// A lookup begins with q5wa_netSocketGetHostAddr and ends with take_name_answer.

#pragma once

// Whoever asked for the lookups under way is gone: there will be no answers to them.
void forget_name_lookups();
