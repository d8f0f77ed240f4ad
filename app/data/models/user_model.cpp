/*
 * Derives what is shown of a user, and ranks the role so that a super admin also passes as admin.
 * Names fall back to the username when they are missing, and roles are compared without regard to
 * ASCII case.
 */
#include "data/models/user_model.h"

#include <glib.h>

#include "core/utils/initials.h"
#include "core/utils/text.h"
#include "data/records/define_record.h"

namespace app {

DEFINE_RECORD(UserModel)

std::string UserModel::fullName() const {
  if (firstName && lastName) {
    const auto whole = trimmed(*firstName + " " + *lastName);
    if (!whole.empty()) return whole;
  }
  return firstName ? *firstName : lastName ? *lastName : username;
}

std::string UserModel::initials() const {
  const auto first = upperInitial(firstName.value_or("")), last = upperInitial(lastName.value_or(""));
  // The last initial only ever follows a first one; otherwise the username supplies it.
  if (!first.empty()) return first + last;
  return username.empty() ? "?" : upperInitial(username);
}

bool UserModel::isAdmin() const {
  return isSuperAdmin() || g_ascii_strcasecmp(role.c_str(), "OWNER") == 0 ||
         g_ascii_strcasecmp(role.c_str(), "ADMIN") == 0;
}

bool UserModel::isSuperAdmin() const { return g_ascii_strcasecmp(role.c_str(), "SUPER_ADMIN") == 0; }

std::string UserModel::formattedPmi() const { return groupedNumber(personalMeetingId.value_or("")); }

}  // namespace app
