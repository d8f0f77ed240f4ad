// What one can choose from in the settings. The stored value is always among it, even if it isn't offered any more.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace app {

template <class T>
using Choices = std::vector<std::pair<T, std::string>>;

/// None: the system's language.
Choices<std::optional<std::string>> languageChoices();
/// Zones have names such as "Europe/Berlin"; none: this device's zone.
Choices<std::optional<std::string>> timeZoneChoices(const std::optional<std::string>& stored);
/// In minutes, as far as the plan allows.
Choices<std::int64_t> durationChoices(std::int64_t stored);
/// How many days recordings are kept; none: for ever.
Choices<std::optional<std::int64_t>> retentionChoices(const std::optional<std::int64_t>& stored);

}  // namespace app
