#pragma once

#include "data/records/record.h"

namespace app {

/// An entry of the user's address book.
struct ContactModel {
  RECORD(ContactModel);
  FIELD(std::int64_t, id);
  FIELD(std::string, contactName, "");
  FIELD(std::string, contactEmail, "");
  FIELD(std::optional<std::int64_t>, contactUserId);
  FIELD(bool, registered, false);  ///< has an account, so that they can be called
  FIELD(std::optional<std::string>, profilePictureUrl);

  std::string initials() const;
};

}  // namespace app
