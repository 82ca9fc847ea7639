// Short scripts and what they leave in the variable r.

#pragma once

#include <gtest/gtest.h>

#include <initializer_list>

#include "support/players/quiet_player.h"

struct ScriptResult {
    const char* source;
    const char* result;  // as text
};

// Each pair of version and script gets a new player, so no variable carries over to the next. A
// failed expectation does not end the loops, and its message names the script and the version.
inline void expect_results(std::initializer_list<int> swf_versions,
                           std::initializer_list<ScriptResult> scripts)
{
    for (const int swf_version : swf_versions) {
        for (const ScriptResult& script : scripts) {
            QuietPlayer player(swf_version);
            EXPECT_EQ(player.run(script.source), 1);
            EXPECT_EQ(player.text("r"), script.result)
                << script.source << "\nin SWF " << swf_version;
        }
    }
}
