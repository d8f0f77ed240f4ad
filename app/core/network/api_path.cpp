/*
 * Puts each id, percent-encoded, into the next "{}" of the pattern, which needs one for each id.
 */
#include "core/network/api_path.h"

#include <glib.h>

#include <memory>

namespace app {

std::string ApiPath::fill(std::string_view pattern, const std::vector<std::string>& ids) {
  std::string path;
  for (const std::string& id : ids) {
    // Escaping leaves dots as they are, so ".." could still lead to another path.
    if (id.empty() || id == "." || id == "..") return "";
    const auto place = pattern.find("{}");
    const std::unique_ptr<char, void (*)(void*)> encoded(g_uri_escape_string(id.c_str(), nullptr, FALSE), g_free);
    path.append(pattern.substr(0, place)).append(encoded.get());
    pattern.remove_prefix(place + 2);
  }
  return path.append(pattern);
}

}  // namespace app
