/*
 * Keeps an index of textures by name and mask flag, a list of those whose file is still to be
 * loaded, and, while caching, shares that keep them alive. The index and the waiting list hold
 * plain pointers, so a base has to leave both through j3_UnregTexture before it ends. Loading on
 * demand and loading a few per frame both go through J3_CheckTextureLoading, which takes the base
 * off the waiting list.
 */
#include "j3/engine/resource_registry.h"

#include <algorithm>

#include "j3/files/texture_loader.h"
#include "j3/surface/texture.h"

namespace {

J3ResMgr::Key key_of(const J3TextureBase& base) { return {base.name, base.is_mask}; }

}  // namespace

void j3_RegTexture(J3ResMgr& registry, const Shared<J3TextureBase>& base)
{
    registry.textures.erase(key_of(*base));  // an older key lives in the older base
    // Emplace does not replace an entry that exists, so the erase above is also what lets the
    // newest base win.
    registry.textures.emplace(key_of(*base), base.get());
    if (registry.is_caching) registry.kept.push_back(base);
}

void j3_UnregTexture(J3ResMgr& registry, J3TextureBase& base)
{
    if (base.load_state == J3LoadState::waiting) std::erase(registry.waiting, &base);
    const auto entry = registry.textures.find(key_of(base));
    // The key may by now belong to a newer base of the same name, whose entry has to stay.
    if (entry != registry.textures.end() && entry->second == &base) registry.textures.erase(entry);
}

Shared<J3TextureBase> J3_FindTexture(const J3ResMgr& registry, std::string_view name, bool is_mask)
{
    const auto entry = registry.textures.find(J3ResMgr::Key(name, is_mask));
    return entry == registry.textures.end() ? nullptr : Shared<J3TextureBase>::of(entry->second);
}

void J3_AddLazyTexture(J3TextureBase& base)
{
    base.context.resources->waiting.push_back(&base);
    base.load_state = J3LoadState::waiting;
}

bool J3_CheckTextureLoading(J3TextureBase& base)
{
    if (base.load_state == J3LoadState::waiting) {
        // It has one try, also when that ends the pass for lack of memory.
        std::erase(base.context.resources->waiting, &base);
        base.load_state = J3LoadState::failed;
        if (J3_LoadTextureFromFile(base)) base.load_state = J3LoadState::done;
    }
    return base.load_state == J3LoadState::done;
}

namespace {

// The one owner left is the list `kept` itself.
bool is_unused(const Shared<J3TextureBase>& kept) { return kept.owner_count() == 1; }

}  // namespace

void J3_SetResMgrCaching(J3ResMgr& registry, bool is_caching)
{
    registry.is_caching = is_caching;
    // Gives up the shares of bases that have other owners, so nothing ends here. Unused ones stay
    // until J3_CompactResMgr.
    std::erase_if(registry.kept, std::not_fn(is_unused));
    if (!is_caching) return;
    for (const auto& [key, base] : registry.textures) {
        if (std::ranges::count(registry.kept, base, &Shared<J3TextureBase>::get) == 0) {
            registry.kept.push_back(Shared<J3TextureBase>::of(base));
        }
    }
}

void J3_CompactResMgr(J3ResMgr& registry) { std::erase_if(registry.kept, is_unused); }

int32_t J3_TextureLazyLoading(J3ResMgr& registry, int32_t frame_time)
{
    // With a budget of 50, a frame of 50 still loads and one of 51 does not.
    if (registry.frame_budget > 0 && registry.frame_budget < frame_time) return 0;

    int32_t loaded = 0;
    while (loaded < registry.lazy_loads_per_call && !registry.waiting.empty()) {
        // Failures do not count towards the limit, but they leave the waiting list too, so the
        // loop ends. With a limit of 1 and two bad files before a good one, three are tried and 1
        // is returned.
        if (J3_CheckTextureLoading(*registry.waiting.back())) ++loaded;
    }
    return loaded;
}
