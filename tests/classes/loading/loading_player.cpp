#include "classes/loading/loading_player.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>

#include "content/library/resource_cache.h"
#include "kernel/network/http_downloads.h"
#include "script/script_engine.h"

namespace {

LoadingPlayer* living_player = nullptr;

void write_text(const std::filesystem::path& path, const std::string& bytes)
{
    std::filesystem::create_directories(path.parent_path());
    std::filesystem::remove(path);
    std::ofstream(path, std::ios::binary) << bytes;
}

// The size of the file, if the web has one.
std::optional<int32_t> download(const SentRequest& request)
{
    const auto file = living_player->web.find(request.url);
    if (file == living_player->web.end()) return std::nullopt;
    write_text(request.local_path, file->second);
    return int32_t(file->second.size());
}

}  // namespace

HttpTransfer q5wa_downloadHttpContents(DeviceInfo&, const HttpRequestInfo& info)
{
    living_player->requests.push_back({info.request_id, info.url.c_str(), info.local_path.c_str(),
                                       info.headers.c_str(), info.body.c_str(),
                                       info.content_type.c_str()});
    if (living_player->leaves_downloads_pending) return {.status = NetStatus::pending};
    return {.status = NetStatus::done, .size = download(living_player->requests.back())};
}

void q5wa_getUrl(std::string_view url, std::string_view window, std::string_view variables)
{
    living_player->pages.push_back(std::string(url) + " " + std::string(window) + " " +
                                   std::string(variables));
}

LoadingPlayer::LoadingPlayer(const MovieWriter& movie) : QuietPlayer(movie.finish())
{
    living_player = this;
    SwfPlayer& player = *handle().player;
    player.state = PlayerState::playing;
    player.location = (folder.path / "main.swf").c_str();
    player.temporary_folder = (folder.path / "down_load").c_str();
    run("_global.said = ''; _global.say = function (t) { _global.said += ' ' + t; };");
}

MovieWriter one_frame(std::string_view script, const MovieSettings& settings)
{
    MovieWriter movie(settings);
    movie.script(script);
    movie.show_frame();
    return movie;
}

PlayerHandle& LoadingPlayer::handle() { return player_of(engine()); }

size_t LoadingPlayer::open_pools()
{
    return size_t(std::ranges::count_if(
        handle().player->cache->pools, [](const auto& pool) { return bool(pool->main_timeline); }));
}

void LoadingPlayer::put(const std::string& name, const std::string& bytes)
{
    write_text(folder.path / name, bytes);
}

std::string LoadingPlayer::said()
{
    EXPECT_EQ(run(""), 1);
    EXPECT_EQ(run("heard = _global.said; _global.said = '';"), 1);
    const std::string words = text("heard");
    return words.empty() ? words : words.substr(1);
}

std::string LoadingPlayer::said_in_tick()
{
    EXPECT_EQ(tick(), 1);
    return said();
}

void LoadingPlayer::finish(const SentRequest& request)
{
    const bool is_there = download(request).has_value();
    q5w_httpEventProcess(handle(), HttpEventCode::end,
                         {.request_id = request.id,
                          .status = is_there ? NetStatus::done : NetStatus::failure,
                          .http_status = is_there ? 200u : 404u});
}
