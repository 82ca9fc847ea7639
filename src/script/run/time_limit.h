// Ends scripts that do not come to an end by themselves.
//
// Each action list has a bound of its own (see action_list.h), but lists call others, go to
// frames with actions, and place clips that do the same again, and a single action can take long.
// So the time of a whole run is bounded as well. Only what the thread itself has computed counts.

#pragma once

#include <cstdint>

class TimeLimit {
public:
    // A run begins. When the time was up once, no later run gets any.
    void begin();

    // Counts actions, or whatever else could go on for ever. When it says so, ask is_up. That
    // happens the more often the longer single actions take.
    bool is_look_due(int32_t actions) { return (left_ -= actions) <= 0; }
    bool is_up();

private:
    int32_t interval_ = 1;
    int32_t left_ = 1;
    bool has_looked_ = false;
    uint32_t last_look_ = 0;      // in milliseconds of the common clock
    uint32_t last_question_ = 0;  // to the clock of the thread
    int64_t start_ = 0;           // in microseconds of that
    bool is_over_ = false;
};

// ---- The player calls none of this

// How long a run may take, in milliseconds. Tests make it shorter.
void set_longest_run(int64_t milliseconds);
