// The organisation's hosts, as administrators see them, page by page.
#pragma once

#include "core/utils/date_time_utils.h"
#include "data/datasources/admin_remote_datasource.h"
#include "data/models/host_model.h"
#include "toolkit/async/latest.h"
#include "toolkit/state/provider.h"

namespace app {

struct HostSearch {
  std::string text, status;  ///< as HostModel has it; empty: any
  std::optional<DateRange> created;
  int page = 0, size = 10;
  bool isFiltered() const { return !text.empty() || !status.empty() || created; }
  bool operator==(const HostSearch&) const = default;
};

struct HostList {
  HostSearch search;             ///< as the user wants it
  std::optional<HostPage> page;  ///< the last page that was loaded
  bool loading = false;
  std::string error;  ///< why the last load has failed; the page stays
  bool operator==(const HostList&) const = default;
};

class HostListNotifier : public StateNotifier<HostList> {
 public:
  HostListNotifier() : StateNotifier({}) {}
  void load() { spawn(fetch()); }
  void find(HostSearch search);

  // What administrators do. The list follows.
  Task<Result<>> invite(std::string name, std::string email);
  Task<Result<>> resend(HostModel invitation);
  Task<Result<>> revoke(HostModel invitation);
  Task<Result<>> remove(HostModel account);
  Task<Result<>> sendPasswordReset(HostModel account);
  Task<Result<>> change(HostModel account, std::string name, bool active);

 private:
  Task<void> fetch();
  Result<> listed(Result<> done);
  const std::shared_ptr<AdminApi> admin_ = adminApiProvider();
  Latest fetches_;
};
inline Provider<HostListNotifier> hostListProvider;

/// Whether the account is the user's own: nobody may lock themselves out.
bool isOwnAccount(const HostModel& host);

}  // namespace app
