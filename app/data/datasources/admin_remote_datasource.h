// Administration: hosts and invitations, and the settings of the whole service. The pages read the members of these
// replies themselves. The calls about the service, single sign-on and the audit are unused: this build has no pages for
// them.
#pragma once

#include <map>

#include "core/network/api_client.h"

namespace app {

class AdminApi : public Lifetime {
 public:
  explicit AdminApi(std::shared_ptr<ApiClient> client = apiClientProvider()) : client_(std::move(client)) {}

  // Users and invitations.

  Task<Result<ValueList>> listUsers(std::string search = "");
  Task<Result<>> setUserActive(std::int64_t userId, bool active);
  Task<Result<>> setUserRole(std::int64_t userId, std::string role);
  Task<Result<>> setUserName(std::int64_t userId, std::string name);
  Task<Result<>> sendPasswordReset(std::int64_t userId);
  /// The result is the number of days in which this can be taken back.
  Task<Result<std::int64_t>> deleteHost(std::int64_t userId);
  Task<Result<>> inviteUser(std::string email, std::string name);
  Task<Result<ValueList>> listInvitations();
  Task<Result<>> revokeInvitation(std::int64_t invitationId);
  Task<Result<>> reinvite(std::int64_t invitationId);

  struct HostFilter {
    std::string search;
    std::string status;    ///< "ACTIVE", "BLOCKED", "PENDING", "EXPIRED", "REJECTED", "REVOKED"
    std::string from, to;  ///< "2026-12-24"
    int page = 0, size = 10;
  };
  Task<Result<Value>> listHosts(HostFilter filter);

  // The service.

  /// `range`: "daily", "weekly" or "monthly".
  Task<Result<Value>> getAnalytics(std::string range);
  Task<Result<Value>> getStorageStats();
  Task<Result<Value>> getServiceHealth();

  using Settings = std::map<std::string, std::string>;
  Task<Result<Settings>> getSettings();
  Task<Result<Settings>> updateSettings(Settings settings);
  struct TestEmail {
    bool success = false;
    std::string message;
  };
  Task<Result<TestEmail>> sendTestEmail(std::string recipient);

  /// By platform: latestVersion, minSupportedVersion, downloadUrl.
  using AppUpdates = std::map<std::string, Settings>;
  Task<Result<AppUpdates>> getAppUpdates();
  Task<Result<AppUpdates>> updateAppUpdates(AppUpdates updates);

  // Single sign-on.

  struct SsoClient {
    std::string clientKey;  ///< chosen once
    std::string clientName, allowedIps;
    bool active = true;
    std::string secret;  ///< empty: stays as it is. It cannot be read back.
  };
  Task<Result<ValueList>> listSsoClients();
  Task<Result<>> createSsoClient(SsoClient client);
  Task<Result<>> updateSsoClient(std::int64_t clientId, SsoClient client);
  Task<Result<>> deleteSsoClient(std::int64_t clientId);
  Task<Result<ValueList>> listAudit();

 private:
  const std::shared_ptr<ApiClient> client_;
};

inline Provider<AdminApi> adminApiProvider{Keep::always};

}  // namespace app
