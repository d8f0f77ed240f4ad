#pragma once

#include <string>

namespace app {

/// A version-4 UUID from the system's cryptographic random source, in lower case.
std::string randomUuid();

}  // namespace app
