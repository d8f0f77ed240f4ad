#pragma once

#include <compare>
#include <string_view>

namespace app {

/// Which name comes first in a list, as the language of the interface sorts: "Émile" comes before "Eve", and letters'
/// case matters only between names that are otherwise the same. Main thread only.
std::weak_ordering compareNames(std::string_view name, std::string_view other);

}  // namespace app
