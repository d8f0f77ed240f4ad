#pragma once

#include "core/utils/text.h"

namespace app {

/// Somebody who is to be invited to a meeting. Addresses that differ only in capitals are the same person's.
struct Invitee {
  std::string name;  ///< may be empty, or the address
  std::string email;

  bool operator==(const Invitee& other) const { return lowerCase(email) == lowerCase(other.email); }
};

}  // namespace app
