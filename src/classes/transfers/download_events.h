// What becomes of a download goes to the loader that waits for it.

#pragma once

struct HttpEvent;
struct ScriptEngine;

// Nothing happens for a request that has been deleted meanwhile.
void handle_download_event(ScriptEngine& engine, const HttpEvent& event);
