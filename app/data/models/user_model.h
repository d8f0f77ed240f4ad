#pragma once

#include "data/records/record.h"

namespace app {

/// A user of the meeting service: the signed-in one, or one that a search found.
struct UserModel {
  RECORD(UserModel);
  FIELD(std::int64_t, id);
  FIELD(std::string, email);
  FIELD(std::string, username);
  FIELD(std::optional<std::string>, firstName);
  FIELD(std::optional<std::string>, lastName);
  FIELD(std::optional<std::string>, profilePictureUrl);
  FIELD(std::optional<std::string>, personalMeetingId);
  FIELD(bool, isActive, true);
  FIELD(bool, emailVerified, false);
  FIELD(bool, passwordLoginEnabled, true);
  FIELD(std::string, provisionedVia, "DIRECT");
  FIELD(std::string, role, "USER");
  FIELD(std::optional<Time>, createdAt);
  FIELD(std::optional<Time>, updatedAt);

  std::string fullName() const;
  std::string initials() const;
  bool isAdmin() const;
  bool isSuperAdmin() const;
  std::string formattedPmi() const;  ///< the personal meeting id in groups of four
};

}  // namespace app
