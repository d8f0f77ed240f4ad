/*
 * Picks a link out of a program's arguments, turns it into a location for the router, and drops
 * repeats. A link is first reduced to its path segments. Pages that read their own links get path
 * and query unchanged; any other accepted link becomes a join location with the meeting's id and
 * passcode.
 */
#include "core/router/links.h"

#include <algorithm>

#include "core/utils/deep_link_utils.h"

namespace app {

namespace {

/// These pages read their links themselves.
bool takesLinksAsTheyAre(const std::string& page) {
  return page == "reset-password" || page == "accept-invite" || page == "decline-invite" || page == "sso";
}

}  // namespace

std::optional<std::string> linkAmong(const std::vector<std::string>& arguments) {
  const auto isLink = [](const std::string& argument) {
    const auto uri = Uri::parse(argument);
    return uri && (uri->isWeb() || DeepLinkUtils::isClientLink(*uri));
  };
  const auto link = std::ranges::find_if(arguments, isLink);
  return link == arguments.end() ? std::nullopt : std::optional(*link);
}

std::optional<std::string> locationOfLink(const std::string& link) {
  const auto uri = Uri::parse(link);
  if (!uri) return std::nullopt;
  const bool client = DeepLinkUtils::isClientLink(*uri);
  if (!client && !uri->isWeb()) return std::nullopt;

  // A client link writes the page where a web link has its host.
  std::vector<std::string> path = uri->segments;
  if (client && !uri->host.empty()) path.insert(path.begin(), uri->host);
  if (path.empty()) return std::nullopt;
  if (path.size() == 1 && takesLinksAsTheyAre(path[0])) {
    return "/" + path[0] + (uri->rawQuery.empty() ? "" : "?" + uri->rawQuery);
  }
  if (!client && std::ranges::find(path, "join") == path.end()) return std::nullopt;

  const std::string id = DeepLinkUtils::extractMeetingId(link).value_or("");
  if (id.empty()) return "/join";
  const std::string passcode = DeepLinkUtils::extractMeetingPassword(link).value_or("");
  return "/join/" + encodeUriComponent(id) +
         (passcode.empty() ? "" : "?pwd=" + DeepLinkUtils::encodePasscode(passcode));
}

bool RecentLinks::add(const std::string& link, Time now) {
  // Only accepted links set a time, so of three arrivals at 0, 2 and 4 seconds the first and the
  // third count.
  std::erase_if(handled_, [&](const auto& entry) { return now - entry.second >= std::chrono::seconds(3); });
  return handled_.emplace(link, now).second;
}

}  // namespace app
