// The operations behind the player's function table.

#pragma once

#include "kernel/swf_player.h"

PlayerFunctionTable player_operations();

// ---- Start and stop (start_stop.cpp)

// Builds the display list, the tag reader and the scripts, and shows the first frame: kSuccess, or
// 0 with nothing left of it.
int32_t swf_StartPlayer(SwfPlayer& player);

// Takes all of that down again, so that the player can start anew.
void swf_StopPlayer(SwfPlayer& player);

// ---- Ticks (tick.cpp)

// One tick. When a stage fails, the player is destroyed: nobody may use it after the call.
void swf_timerProcess(SwfPlayer& player);

// How many milliseconds after a tick that took `elapsed` the next one is due: what is left of the
// frame interval. A movie that has shown nothing new for a while gets fewer ticks.
uint32_t delay_of_next_tick(SwfPlayer& player, uint32_t elapsed);

// Shows what was drawn.
void swf_flushLCD(SwfPlayer& player);

// A paused player still draws what changes, but takes no input.
void swf_pausePlayer(SwfPlayer& player);
void swf_resumePlayer(SwfPlayer& player);

// ---- Events of the host (player_events.cpp)

// kSuccess when the event was taken or means nothing, 0 when the player's state or a full queue
// refuses it.
int32_t swf_handlePlayerEvent(SwfPlayer& player, const HostEvent& event);
void swf_handleHttpEvent(SwfPlayer& player, const HttpEvent& event);

// ---- What the host sets (player_commands.cpp)

void swf_additionalCommandHandler(SwfPlayer& player, const PlayerCommand& command);
void swf_setBackgroundAlpha(SwfPlayer& player, uint8_t alpha);
int32_t swf_resizeFrame(SwfPlayer& player);
void swf_updateFullFrameBuffer(SwfPlayer& player);

// Forgets what the host has measured and drawn, as after it has changed its fonts.
void flush_edit_texts(SwfPlayer& player);

// ---- What the host tells the scripts and asks of them (script_calls.cpp)

// Variables set before there are scripts wait for them.
int32_t swf_setFlashVar(SwfPlayer& player, std::string_view name, std::string_view value,
                        std::string_view target);
int32_t swf_setFlashVarEx(SwfPlayer& player, std::string_view name, std::string_view value,
                          std::string_view target, char separator);

// Queues texts for the listeners of the event that the first text names.
int32_t swf_sendExtendedEvent(SwfPlayer& player, ExtendedEventRecord event);

// Runs the scripts of a frame of a clip, by its label or by its number from 1.
int32_t swf_callFrameAction(SwfPlayer& player, std::string_view target, std::string_view label,
                            uint32_t frame);

// Calls a function that scripts offer under this name: 0 when there is none, when the scripts fail
// and when it gives a function. `result` is set unless it gives nothing.
int32_t swf_externalInterface(SwfPlayer& player, std::string_view name,
                              std::span<const ExternalInterfaceArg> arguments,
                              ExternalInterfaceArg*& result);
int32_t swf_externalInterfaceFree(SwfPlayer& player, ExternalInterfaceArg* result);
