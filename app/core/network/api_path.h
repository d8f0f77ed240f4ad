#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace app {

/// The path of a call, with ids in their places: ApiPath("/meetings/{}/start", meetingId). Each id
/// is encoded, so that one from a link or the keyboard ("a/../x?y") cannot reach another call.
class ApiPath {
 public:
  ApiPath(const char* path) : text_(path) {}
  template <class... Ids>
    requires(sizeof...(Ids) > 0)
  ApiPath(std::string_view pattern, const Ids&... ids) : text_(fill(pattern, {segment(ids)...})) {}

  /// Empty if an id cannot stand in a path: an empty one, "." or "..".
  const std::string& text() const { return text_; }

 private:
  static std::string segment(const std::string& id) { return id; }
  static std::string segment(std::int64_t id) { return std::to_string(id); }
  static std::string fill(std::string_view pattern, const std::vector<std::string>& ids);

  std::string text_;
};

}  // namespace app
