// Who may host meetings in the organisation, and who is invited to.
#pragma once

#include "data/records/record.h"

namespace app {

/// An account, or an invitation to make one. Each kind has its own ids.
struct HostModel {
  RECORD(HostModel);
  FIELD(std::int64_t, id);
  FIELD(std::string, name, "");
  FIELD(std::string, email, "");
  /// "ACTIVE", "BLOCKED"; of an invitation "PENDING", "ACCEPTED", "EXPIRED", "REJECTED", "REVOKED"
  FIELD(std::string, status, "");
  LENIENT_FIELD(std::optional<Time>, createdAt);
  LENIENT_FIELD(std::optional<Time>, invitedAt);

  bool isInvitation() const { return invitedAt.has_value(); }
  std::string key() const { return (isInvitation() ? "invitation " : "account ") + std::to_string(id); }
};

struct HostPage {
  RECORD(HostPage);
  FIELD(std::vector<HostModel>, hosts);
  FIELD(std::int64_t, page, 0);
  FIELD(std::int64_t, size, 10);
  FIELD(std::int64_t, totalElements, 0);
  // For the whole organisation, whatever the search.
  FIELD(std::int64_t, totalHosts, 0);
  FIELD(std::int64_t, activeHosts, 0);
  FIELD(std::int64_t, pendingInvitations, 0);
};

}  // namespace app
