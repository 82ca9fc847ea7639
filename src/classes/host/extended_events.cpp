#include "classes/host/extended_events.h"

// The channels that scripts listen on are not there yet, so nobody does.
bool q5_scriptSendExtendedEvent(ScriptEngine&, std::span<const String>) { return false; }
