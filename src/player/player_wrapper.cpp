/*
 * Offers the player to the host as plain functions over a handle. Raw pointers and numbers are
 * checked and turned into views, fixed-point values or the player's own ids, then passed on
 * through the handle's function table. `call` and `tell` do so only for a running player and keep
 * std::bad_alloc from reaching the host. A handle is created, initialized, fed with ticks and
 * events, stopped and destroyed; after a stop it can be initialized again.
 */
#include "player/player_wrapper.h"

#include <new>

#include "base/fixed_point.h"
#include "base/numbers.h"
#include "base/small_block_pool.h"
#include "content/library/resource_cache.h"
#include "content/tags/record_readers.h"
#include "content/tags/tag_parser.h"
#include "display/input/event_queue.h"
#include "display/tree/actor_pool.h"
#include "kernel/network/socket_manager.h"
#include "kernel/player_handle.h"
#include "kernel/porting_layer.h"
#include "kernel/services.h"
#include "kernel/sound_service.h"
#include "kernel/streams/content_type.h"
#include "player/movie_file.h"
#include "player/player_operations.h"
#include "player/stage_transform.h"
#include "text/device/device_font_pool.h"

namespace {

// Small blocks of the player. Some may be held for longer than it lives, by the host layer for
// example; then the pool stays, and the next player goes on with it. It even outlives the process's
// static values, which give their blocks back at the end.
struct SmallBlocks {
    Owned<SmallBlockPool> pool;
    ~SmallBlocks() { static_cast<void>(pool.release()); }
} small_blocks;

void make_room(void* handle)
{
    // Memory can run short while swf_createPlayer is still at work, when the handle has no player
    // yet.
    SwfPlayer* const player = static_cast<PlayerHandle*>(handle)->player.get();
    if (player && player->cache) q5_cacheCompact(*player->cache);
}

void begin_memory(PlayerHandle& handle)
{
    constexpr uint32_t share_of_small_blocks = 5;
    // A pool kept from an earlier player goes on with the size it was given then; the new budget
    // does not change it. For a new pool, a budget of 10,000,000 gives 2,000,000.
    if (!small_blocks.pool) {
        small_blocks.pool =
            make_owned<SmallBlockPool>(handle.kernel.heap_budget / share_of_small_blocks);
    }
    set_memory_support({small_blocks.pool.get(), make_room, &handle});
}

void end_memory()
{
    // The handle is gone by now, so make_room must not be called with it again. The pool is still
    // needed as long as a block is out. It is withdrawn from the memory support before it is
    // deleted, as otherwise later allocations would reach a dead pool.
    set_memory_support({small_blocks.pool.get(), nullptr, nullptr});
    if (!small_blocks.pool || !small_blocks.pool->is_unused()) return;
    set_memory_support({});
    small_blocks.pool = nullptr;
}

// None for what is no movie.
Owned<ContentInputStream> open_movie(const ContentSource& source)
{
    // A path takes precedence over a buffer.
    if (source.path) {
        const bool is_movie = q5w_GetContentMIMEType(source.path) == ContentType::movie;
        return is_movie ? q5a_cisCreateFromFile(source.path, 0) : nullptr;
    }
    // A null buffer gives an empty span, whatever size came with it.
    const std::span bytes(source.buffer, source.buffer ? source.size : 0);
    const bool is_movie = q5w_GetContentMIMEType(bytes) == ContentType::movie;
    return is_movie ? q5a_cisCreateFromMemory(bytes, 0) : nullptr;
}

PlayerHandle* create(DeviceInfo* device, uint32_t heap, const ContentSource& source)
{
    Owned<PlayerHandle> handle;
    try {
        handle = make_owned<PlayerHandle>();
        handle->kernel.device = device;
        handle->kernel.heap_budget = heap;
        // Needs the budget set above, and comes before the player so that the memory support is in
        // place while the player is built.
        begin_memory(*handle);
        handle->player = swf_createPlayer(*handle, open_movie(source));
    } catch (const std::bad_alloc&) {
    }
    // On success the host owns the handle until q5wi_destroy. Otherwise, for lack of memory or for
    // content that is no movie, the handle goes first: its blocks must be back before end_memory
    // asks whether the pool is unused.
    if (handle && handle->player) return handle.release();
    handle = nullptr;
    end_memory();
    return nullptr;
}

void read_screen(PlayerHandle& handle)
{
    FrameInfo screen;
    q5wa_disGetFrameInfo(*handle.kernel.device, screen);
    // The rectangle is kept in units, so the device's pixels are multiplied; pitch and depth stay
    // as reported.
    handle.display = {{screen.x * kUnitsPerPixel, screen.y * kUnitsPerPixel,
                       screen.width * kUnitsPerPixel, screen.height * kUnitsPerPixel},
                      screen.pitch,
                      screen.bits_per_pixel};
}

// A string_view must not be made from a null pointer, since its constructor would look for the end
// of the text.
std::string_view text_or_empty(const char* text) { return text ? text : std::string_view(); }

bool is_running(const PlayerHandle* handle)
{
    // A paused player counts as running, so it can still be resumed, resized and stopped.
    return handle && handle->player && handle->player->state != PlayerState::stopped;
}

// Runs an operation of a running player. `refused` is the result without one, and for lack of
// memory, which ends here.
template <class Operation>
int32_t call(PlayerHandle* handle, int32_t refused, Operation operation)
{
    if (!is_running(handle)) return refused;
    try {
        return operation(handle->functions, *handle->player);
    } catch (const std::bad_alloc&) {
        // What the operation had done before memory ran out is not undone.
        return refused;
    }
}

// The same for operations without a result.
template <class Operation>
void tell(PlayerHandle* handle, Operation operation)
{
    call(handle, 0, [&](const PlayerFunctionTable& functions, SwfPlayer& player) {
        operation(functions, player);
        return kSuccess;
    });
}

// The host names sounds by the platform's ids, the player by its own.
void route_event(PlayerHandle& handle, int32_t code, int32_t a, int32_t b, int32_t c)
{
    // Socket codes form a range of their own and keep their arguments at full width. For other
    // events, b and c are cut to 16 bits below: 65537 arrives as 1.
    if (code >= int32_t(SocketEvent::name_answer) && code <= int32_t(SocketEvent::closed_by_peer)) {
        q5w_socketEventProcess(handle, SocketEvent(code), uint32_t(a), NetStatus(b), uint32_t(c));
        return;
    }
    HostEvent event{HostEventCode(code), a, uint16_t(b), uint16_t(c)};
    if (event.code == HostEventCode::sound_end) {
        // The lookup must come before the removal, which drops the entry that links the two ids. A
        // stream's entry is kept in the branch below.
        event.value = q5w_soundFindIDBySoundID(handle, uint16_t(a));
        q5w_soundRemoveIDBySoundID(handle, uint16_t(a));
    } else if (event.code == HostEventCode::stream_sound) {
        event.value = q5w_streamFindIDBySoundID(handle, uint16_t(a));
    }
    handle.functions.handle_event(*handle.player, event);
}

void command(PlayerHandle* handle, PlayerCommandCode code, std::array<int32_t, 4> values = {})
{
    // Without a running player the command is dropped, not kept for the start. Looping, for
    // example, has to be set after q5wi_initialize.
    tell(handle, [=](auto& functions, auto& player) { functions.command(player, {code, values}); });
}

}  // namespace

// Constructors and destructors are defined here because owning pointers need the complete types of
// what they delete, and the player's header only declares them.
SwfPlayer::SwfPlayer(PlayerHandle& owner) : handle(owner), event_queue(make_owned<EventQueue>()) {}
SwfPlayer::~SwfPlayer() = default;

PlayerHandle::PlayerHandle() = default;
PlayerHandle::~PlayerHandle() = default;

PlayerHandle* q5wi_createFromMemory(DeviceInfo* device, const uint8_t* buffer, size_t size,
                                    uint32_t heap)
{
    return create(device, heap, {.buffer = buffer, .size = size});
}

PlayerHandle* q5wi_createFromFile(DeviceInfo* device, const char* path, uint32_t heap)
{
    return create(device, heap, {.path = path});
}

int32_t q5wi_getPreferredSize(PlayerHandle* handle, vrect* size)
{
    // The player need not be running: the size comes from the cache, which exists from creation
    // on.
    if (!handle || !size) return 0;
    try {
        return handle->functions.get_preferred_size(*handle->player, *size);
    } catch (const std::bad_alloc&) {
        return 0;
    }
}

int32_t q5wi_initialize(PlayerHandle* handle, const char* first, const char* second)
{
    // A player that runs or is paused cannot be started a second time; it must be stopped first.
    if (!handle || is_running(handle)) return 0;
    try {
        handle->first_string = text_or_empty(first);
        handle->second_string = text_or_empty(second);
        // The screen and the font pool have to be there before the start, which already shows the
        // first frame.
        read_screen(*handle);
        handle->kernel.font_draw_pool = q5a_deviceFontDrawPoolInit();
        return handle->functions.start(*handle->player);
    } catch (const std::bad_alloc&) {
        return 0;
    }
}

int32_t q5wi_play(PlayerHandle* handle)
{
    return q5wi_handlePlayerEvent(handle, int32_t(HostEventCode::tick), 0, 0, 0);
}

int32_t q5wi_handlePlayerEvent(PlayerHandle* handle, int32_t code, int32_t a, int32_t b, int32_t c)
{
    if (!is_running(handle)) return 0;
    if (HostEventCode(code) == HostEventCode::tick) {
        // The tick has no slot in the table, so it is called directly.
        swf_timerProcess(*handle->player);  // may have ended the player
        return kSuccess;
    }
    // The host learns only that the player was running. An event that a full queue refuses still
    // gives kSuccess.
    tell(handle, [=](auto&, auto&) { route_event(*handle, code, a, b, c); });
    return kSuccess;
}

void q5wi_pause(PlayerHandle* handle)
{
    tell(handle, [](auto& functions, auto& player) { functions.pause(player); });
}

void q5wi_resume(PlayerHandle* handle)
{
    tell(handle, [](auto& functions, auto& player) { functions.resume(player); });
}

void q5wi_stop(PlayerHandle* handle)
{
    // The player stops first, while its sockets and downloads still exist. For a player already
    // stopped this does nothing, and only the clearing below runs.
    tell(handle, [](auto& functions, auto& player) { functions.stop(player); });
    if (!handle) return;
    VmBlock& kernel = handle->kernel;
    kernel.sockets = nullptr;
    kernel.downloads = nullptr;
    kernel.sound_ids.clear();
    kernel.stream_ids.clear();
}

void q5wi_destroy(PlayerHandle* handle)
{
    if (!handle) return;
    // The destroy operation requires a stopped player.
    q5wi_stop(handle);
    handle->functions.destroy(*handle->player);
    // Fetched while the handle still exists; the device does not belong to the handle and is
    // needed after it.
    DeviceInfo& device = *handle->kernel.device;
    // Takes back the ownership that create gave to the host and deletes the handle, so that
    // end_memory can find the pool unused.
    Owned<PlayerHandle>(handle).reset();
    end_memory();
    q5wa_knlFinalize(device);
}

int32_t q5wi_resizeFrame(PlayerHandle* handle)
{
    if (!is_running(handle)) return 0;
    // A copy, because read_screen overwrites the display in place. The operation must see the new
    // screen while it runs; if it fails, the handle goes back to the old one.
    const KernelDisplay earlier = handle->display;
    read_screen(*handle);
    const int32_t result = call(
        handle, 0, [](auto& functions, auto& player) { return functions.resize_frame(player); });
    if (result != kSuccess) handle->display = earlier;
    return result;
}

void q5wi_updateFullFrameBuffer(PlayerHandle* handle)
{
    tell(handle, [](auto& functions, auto& player) { functions.update_full_frame_buffer(player); });
}

int32_t q5wi_rotateFrame(PlayerHandle* handle, int32_t quarters)
{
    // kSuccess is returned even when there is no running player to turn.
    tell(handle, [=](auto&, auto& player) { turn_screen(player, quarters); });
    return kSuccess;
}

int32_t q5wi_isAvailableScaleAndPanning(PlayerHandle*) { return 0; }

void q5wi_rotate(PlayerHandle* handle, double degrees)
{
    // In 16.16, 90 degrees become 90 * 65536 = 5898240.
    command(handle, PlayerCommandCode::rotate, {convert_double_to_fixed(degrees)});
}

void q5wi_scale(PlayerHandle* handle, double x, double y)
{
    // A factor of 1 is 65536 and 1.5 is 98304.
    command(handle, PlayerCommandCode::scale,
            {convert_double_to_fixed(x), convert_double_to_fixed(y)});
}

void q5wi_translate(PlayerHandle* handle, double x, double y)
{
    command(handle, PlayerCommandCode::translate,
            {convert_double_to_fixed(x), convert_double_to_fixed(y)});
}

void q5wi_resetTransform(PlayerHandle* handle)
{
    command(handle, PlayerCommandCode::reset_transform);
}

void q5wi_flushEditTextBuffer(PlayerHandle* handle)
{
    tell(handle, [](auto&, auto& player) { flush_edit_texts(player); });
}

// The new colour only marks the picture as stale and shows with the next tick;
// q5wi_setBackgroundColor draws at once.
void store_background_color(PlayerHandle* handle, uint8_t red, uint8_t green, uint8_t blue,
                            uint8_t alpha)
{
    command(handle, PlayerCommandCode::background_color, {red, green, blue, alpha});
}

void q5wi_setBackgroundColor(PlayerHandle* handle, uint8_t red, uint8_t green, uint8_t blue,
                             uint8_t alpha)
{
    // The colour must be stored before the update, which would otherwise draw the old background.
    store_background_color(handle, red, green, blue, alpha);
    q5wi_updateFullFrameBuffer(handle);
}

void q5wi_setBackgroundAlpha(PlayerHandle* handle, uint8_t alpha)
{
    tell(handle,
         [=](auto& functions, auto& player) { functions.set_background_alpha(player, alpha); });
}

void q5wi_setFullupdateMode(PlayerHandle* handle, int32_t mode)
{
    command(handle, PlayerCommandCode::update_mode, {mode});
}

void q5wi_setsupport3DView(PlayerHandle* handle, int32_t on)
{
    command(handle, PlayerCommandCode::support_3d_view, {on});
}

void q5wi_set3DEyeAngle(PlayerHandle* handle, float angle)
{
    // Counted in eighths of a degree: 2.5 becomes 20.
    command(handle, PlayerCommandCode::eye_angle, {to_integer<int32_t>(angle * 8)});
}

void q5wi_setLooping(PlayerHandle* handle, int32_t on)
{
    command(handle, PlayerCommandCode::loop, {on});
}

void q5wi_eventQueueDeleteAll(PlayerHandle* handle)
{
    // Empties the queue of keys, pointer and focus steps. Extended events wait in a queue of their
    // own and stay.
    if (is_running(handle)) q5_eventQueueInitialize(*handle->player->event_queue);
}

int32_t q5wi_setFlashVar(PlayerHandle* handle, const char* name, const char* value,
                         const char* target)
{
    if (!handle || !name || !value) return kNoTarget;
    try {
        // Unlike q5wi_setFlashVarEx, this works before the start: the player keeps the variable
        // until there are scripts.
        return handle->functions.set_flash_var(*handle->player, name, value, text_or_empty(target));
    } catch (const std::bad_alloc&) {
        return kFailure;
    }
}

int32_t q5wi_setFlashVarEx(PlayerHandle* handle, const char* target, const char* name,
                           const char* value, char separator)
{
    // A missing name or value gives kNoTarget and a player that is not running kFailure. A null
    // target is allowed and passed as an empty text.
    if (!handle || !name || !value) return kNoTarget;
    return call(handle, kFailure, [=](auto& functions, auto& player) {
        return functions.set_flash_var_ex(player, name, value, text_or_empty(target), separator);
    });
}

int32_t q5wi_sendExtendedEvent(PlayerHandle* handle, int32_t count, const char* const* texts)
{
    // The first text names the event, so it must be there. `texts` must hold `count` entries;
    // later null ones become empty texts, so the others keep their places.
    if (!handle || count < 1 || !texts[0]) return 0;
    return call(handle, 0, [=](auto& functions, auto& player) {
        ExtendedEventRecord event;
        for (int32_t i = 0; i < count; ++i) event.texts.emplace_back(text_or_empty(texts[i]));
        return functions.send_extended_event(player, std::move(event));
    });
}

int32_t q5wi_callFrameAction(PlayerHandle* handle, const char* target, const char* label,
                             uint32_t frame)
{
    // `call` would answer kOutOfMemory for a stopped player too. Tested here, having nothing to
    // run counts as success, and kOutOfMemory means only lack of memory.
    if (!is_running(handle)) return kSuccess;
    return call(handle, kOutOfMemory, [=](auto& functions, auto& player) {
        return functions.call_frame_action(player, text_or_empty(target), text_or_empty(label),
                                           frame);
    });
}

int32_t q5wi_externalInterface(PlayerHandle* handle, const char* name,
                               const ExternalInterfaceArg* arguments, int32_t count,
                               ExternalInterfaceArg** result)
{
    *result = nullptr;
    // A null array gives no records, whatever the count. The count is signed, and a plain cast
    // would make a huge length of -1.
    const std::span records(arguments, arguments ? saturate<size_t>(count) : 0);
    return call(handle, 0, [=](auto& functions, auto& player) {
        // The lambda copies the outer pointer, but *result is still the host's own variable, and
        // the operation sets it by reference.
        return functions.external_interface(player, text_or_empty(name), records, *result);
    });
}

int32_t q5wi_externalInterfaceFree(PlayerHandle* handle, ExternalInterfaceArg* result)
{
    return call(handle, 0, [=](auto& functions, auto& player) {
        return functions.external_interface_free(player, result);
    });
}

namespace {

ContentInfo q5_swfGetContentInfo(SwfPlayer& player)
{
    constexpr int32_t movie_kind = 17;
    ContentInputStream& stream = *q5_cacheGetCis(*player.cache, 0);
    const ResourceIndexPool& movie = *player.cache->pools.front();
    vrect frame;
    // The reads below depend on their order: rectangle, frame rate and frame count follow one
    // another in the stream.
    q5a_cisSeek(stream, movie_header_position(player));
    q5_parserReadRect(stream, frame);
    // The rate is in 256ths of a frame per second, so 256000 divided by it gives milliseconds: 24
    // frames are 6144, which gives 41. A rate of 0 gives 1 instead of a division by zero.
    const uint32_t frame_rate = q5a_cisReadWord(stream);
    return {.kind = movie_kind,
            .right = frame.x2,
            .bottom = frame.y2,
            .frame_count = read_frame_count(stream),
            .frame_interval = frame_rate == 0 ? 1 : 256000 / frame_rate,
            .swf_version = movie.swf_version,
            .length = uint32_t(movie.content_length)};
}

}  // namespace

ContentInfo q5hi_getContentInfo(const ContentSource& source)
{
    // This handle lives only for the call and takes its player with it. begin_memory is left out,
    // so the memory support of a player that is running stays as it is. Content that is no movie
    // gives a default ContentInfo.
    PlayerHandle handle;
    handle.player = swf_createPlayer(handle, open_movie(source));
    return handle.player ? q5_swfGetContentInfo(*handle.player) : ContentInfo();
}
