// The operations of the display list for running code. It names clips that may be gone: then
// nothing happens, and the result is the one for "nothing to do".

#pragma once

#include <type_traits>
#include <utility>

#include "display/script_ops/clip_operations.h"
#include "display/timeline/timeline.h"
#include "display/tree/actor.h"

template <auto operation, bool (*is_valid)(const Actor*), auto refused>
struct GuardedCall {
    template <class... Arguments>
    auto operator()(VgI& vgi, Actor* actor, Arguments&&... arguments) const
    {
        using Result = std::invoke_result_t<decltype(operation), VgI&, Actor&, Arguments...>;
        if (!actor || !is_valid(actor)) return Result(refused);
        return operation(vgi, *actor, std::forward<Arguments>(arguments)...);
    }
};

// The actor is alive.
template <auto operation, auto refused = 1>
using PlainCall = GuardedCall<operation, q5_isActorValid, refused>;

// Its script object still stands for it, too.
template <auto operation, auto refused = 1>
using StrictCall = GuardedCall<operation, q5_isActorValidStrict, refused>;

inline constexpr StrictCall<q5_vgPlay> q5_vgPlayWrapper;
inline constexpr StrictCall<q5_vgStop> q5_vgStopWrapper;
inline constexpr StrictCall<q5_vgNextFrame> q5_vgNextFrameWrapper;
inline constexpr StrictCall<q5_vgPreviousFrame> q5_vgPreviousFrameWrapper;
inline constexpr StrictCall<q5_vgGotoFrame> q5_vgGotoFrameWrapper;
inline constexpr PlainCall<q5_vgCall> q5_vgCallWrapper;
inline constexpr PlainCall<q5_vgCallLabel> q5_vgCallLabelWrapper;
inline constexpr StrictCall<q5_vgRemoveMovieclip> q5_vgRemoveMovieclipWrapper;
inline constexpr StrictCall<q5_vgDuplicateMovieclip, nullptr> q5_vgDuplicateMovieclipWrapper;
