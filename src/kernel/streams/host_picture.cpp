/*
 * Fetches a picture that the host lends and returns a copy of it.
 */
#include "kernel/streams/host_picture.h"

#include "kernel/porting_layer.h"

Vector<uint8_t> q5a_knlGetMemMovie(DeviceInfo& device, std::string_view name)
{
    // The destructor runs after the returned copy is built, and also when copying throws, so the
    // loan is given back either way.
    struct Loan {
        std::string_view name;
        ~Loan() { q5wa_knlGetMemMovieFree(name); }
    } const loan = {name};
    const std::span<const uint8_t> picture = q5wa_knlGetMemMovie(device, name);
    return {picture.begin(), picture.end()};
}
