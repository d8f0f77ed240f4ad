// Where administrators see who may host meetings, invite others, and change or delete accounts.
#pragma once

#include "providers/hosts/host_list_provider.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/common/filter_button.h"
#include "ui/widgets/common/pager.h"
#include "ui/widgets/common/rows_as_read.h"

namespace app {

class HostsPage : public ui::Component {
 public:
  HostsPage();

 private:
  ui::El filters();
  ui::El statusButton();
  ui::El hostRow(const HostModel& host, int number);
  void refresh();
  void find(const std::function<void(HostSearch&)>& change);
  Task<void> resend(HostModel invitation);
  Task<void> revoke(HostModel invitation);
  Task<void> remove(HostModel account);

  const std::shared_ptr<HostListNotifier> hosts_ = hostListProvider();
  ui::TextField* const text_;
  Pager* const pager_;
  DateRangeFilter* const created_;
  RowsAsRead<std::string> rowsAsRead_;
  HostSearch shownFor_;
  const ui::El total_, active_, pending_, clear_, rows_, table_, loading_, empty_, reason_, failure_;
};

}  // namespace app
