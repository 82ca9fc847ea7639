// Each lookup has a place in a fixed table, so that a worker needs no memory of the engine and may
// outlive the player that asked. A place goes round: free, looking up (the worker's), answered (the
// player thread's), free.

#include "host/name_lookup.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <pthread.h>

#include <atomic>
#include <cstring>

#include "kernel/porting_layer.h"

namespace {

enum class Stage : uint8_t { free, looking_up, answered };

struct NameLookup {
    std::atomic<Stage> stage = Stage::free;
    // The player thread's own.
    uint16_t request_id = 0;
    bool is_wanted = false;
    // Handed over with the stage.
    char name[NI_MAXHOST] = "";
    uint32_t address = 0;  // in network order, 0 when the name has none
};

NameLookup lookups[16];

uint32_t address_of(const char* name)
{
    addrinfo wish{};
    wish.ai_family = AF_INET;
    wish.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    if (getaddrinfo(name, nullptr, &wish, &found) != 0 || !found) return 0;
    sockaddr_in address;
    std::memcpy(&address, found->ai_addr, sizeof(address));
    freeaddrinfo(found);
    return address.sin_addr.s_addr;
}

void* Async_getHostByName(void* argument)
{
    auto& lookup = *static_cast<NameLookup*>(argument);
    lookup.address = address_of(lookup.name);
    lookup.stage.store(Stage::answered, std::memory_order_release);
    return nullptr;
}

bool start_worker(NameLookup& lookup)
{
    pthread_t worker;
    if (pthread_create(&worker, nullptr, Async_getHostByName, &lookup) != 0) return false;
    pthread_detach(worker);
    return true;
}

NameLookup* free_lookup()
{
    for (NameLookup& lookup : lookups) {
        if (lookup.stage.load(std::memory_order_acquire) == Stage::free) return &lookup;
    }
    return nullptr;
}

}  // namespace

NetStatus q5wa_netSocketGetHostAddr(const char* name, uint16_t request_id, uint32_t& address)
{
    in_addr written_out{};
    if (inet_aton(name, &written_out)) {
        address = written_out.s_addr;
        return NetStatus::done;
    }
    NameLookup* const lookup = free_lookup();
    const size_t size = std::strlen(name) + 1;
    if (!lookup || size > sizeof lookup->name) return NetStatus::failure;

    std::memcpy(lookup->name, name, size);
    lookup->request_id = request_id;
    lookup->is_wanted = true;
    lookup->stage.store(Stage::looking_up, std::memory_order_relaxed);
    if (start_worker(*lookup)) return NetStatus::pending;
    lookup->stage.store(Stage::free, std::memory_order_relaxed);
    return NetStatus::failure;
}

std::optional<NameAnswer> take_name_answer()
{
    for (NameLookup& lookup : lookups) {
        if (lookup.stage.load(std::memory_order_acquire) != Stage::answered) continue;
        const NameAnswer answer = {.request_id = lookup.request_id,
                                   .status = lookup.address ? NetStatus::done : NetStatus::failure,
                                   .address = lookup.address};
        lookup.stage.store(Stage::free, std::memory_order_relaxed);
        if (lookup.is_wanted) return answer;
    }
    return {};
}

void forget_name_lookups()
{
    for (NameLookup& lookup : lookups) lookup.is_wanted = false;
}
